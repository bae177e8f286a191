#include "Ivra.Core/Metadata/EncodingHelper.h"

#include <uchardet/uchardet.h>
#include <unicode/unistr.h>
#include <QStringConverter>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Core::EncodingHelper {
namespace {

constexpr Logger logger{"EncodingHelper"};

constexpr qsizetype SampleSize = 1 << 20;
/// Of one or two accents the detector makes anything. Most often they are Western European.
constexpr qsizetype LeastToTell = 3;

/// ICU has other names for some character sets, and lacks others: nearly the same one will do.
std::string nameForIcu(const std::string& detected) {
  if (detected == "ISO-8859-1") return "windows-1252";  // The same, and quotation marks.
  if (detected == "UHC") return "windows-949";
  if (detected == "ISO-8859-16") return "ISO-8859-2";
  return detected.empty() ? "utf-8" : detected;
}

/// What the detector does not know: UTF-16 and UTF-32 without a mark. There the letters of ASCII bring a NUL each, or
/// three, always on the same side. Empty for other texts.
std::string wideCharacterSet(const QByteArray& bytes) {
  const qsizetype size = std::min(bytes.size(), SampleSize);
  std::array<qsizetype, 4> nuls{};
  for (qsizetype i = 0; i < size; ++i) nuls[size_t(i % 4)] += bytes[i] == 0;
  const qsizetype most = size / 8, first = nuls[0] + nuls[2], second = nuls[1] + nuls[3];
  if (nuls[2] > most && nuls[3] > most) return "UTF-32LE";
  if (nuls[0] > most && nuls[1] > most) return "UTF-32BE";
  const qsizetype least = 1 + size / 50;  // A text in 8 bits may have lost NULs in it.
  if (second > least && second > 2 * first) return "UTF-16LE";
  if (first > least && first > 2 * second) return "UTF-16BE";
  return {};
}

std::string DetectCharacterSet(const QByteArray& bytes) {
  if (const std::string wide = wideCharacterSet(bytes); !wide.empty()) return wide;
  const auto isForeign = [](char each) { return static_cast<unsigned char>(each) >= 0x80; };
  const auto foreign = std::ranges::count_if(bytes, isForeign);
  if (foreign > 0 && foreign < LeastToTell) return "windows-1252";

  const std::unique_ptr<uchardet, decltype(&uchardet_delete)> detector(uchardet_new(), uchardet_delete);
  if (uchardet_handle_data(detector.get(), bytes.constData(), size_t(std::min(bytes.size(), SampleSize))) != 0)
    logger.Error("Error detecting charset");
  uchardet_data_end(detector.get());
  const std::string detected = uchardet_get_charset(detector.get());
  // The detector takes a column of prices such as "1’850" for Greek. There, most letters stand beside another.
  qsizetype pairs = 0;
  for (qsizetype i = 1; i < bytes.size(); ++i) pairs += isForeign(bytes[i - 1]) && isForeign(bytes[i]);
  return detected == "ISO-8859-7" && 2 * pairs < foreign ? "windows-1252" : nameForIcu(detected);
}

}  // namespace

QString Decode(const QByteArray& bytes) {
  const bool hasMark = QStringConverter::encodingForData(bytes).has_value();
  const bool isPlainlyUtf8 = bytes.isValidUtf8() && !bytes.contains('\0') && !bytes.contains('\x1B');
  if (hasMark || isPlainlyUtf8) return Framework::DecodeText(bytes);

  const std::string name = DetectCharacterSet(bytes);
  if (!std::in_range<int>(bytes.size())) throw Exception("The text is too long.");
  const icu::UnicodeString text(bytes.constData(), static_cast<int>(bytes.size()), name.c_str());
  if (text.isBogus()) return Framework::DecodeText(bytes);  // Not a set that ICU knows.
  return QStringView(text.getBuffer(), text.length()).toString();
}

Task<QStringList> GetStringsAsync(std::shared_ptr<IIvraFile> file) {
  try {
    const QByteArray bytes = co_await file->ReadBytesAsync();
    co_return co_await RunInBackground([bytes] { return Framework::SplitLines(Decode(bytes)); });
  } catch (const std::exception&) {
    logger.Error("Error reading text file " + file->Path().ToString(), std::current_exception());
    co_return {};
  }
}

Task<std::vector<std::pair<QString, QString>>> GetKeyValuePairsAsync(std::shared_ptr<IIvraFile> file) {
  co_return Framework::ParseKeyValueLines(file ? Decode(co_await file->ReadBytesAsync()) : QString());
}

}  // namespace Ivra::Core::EncodingHelper
