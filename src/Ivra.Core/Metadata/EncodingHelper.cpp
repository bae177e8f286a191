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
  // The same, and quotation marks and the euro sign.
  if (detected == "ISO-8859-1") return "windows-1252";
  if (detected == "ISO-8859-9") return "windows-1254";
  if (detected == "ISO-8859-13") return "windows-1257";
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
  // "45 m²" is no Sami, and Central Europe has no letters where "²" and "½" stand.
  const auto isWestern = [](char each) { return QByteArrayView("\xA2\xB2\xBD").contains(each); };
  const bool isCentral = detected == "ISO-8859-2" || detected == "WINDOWS-1250";
  if (detected == "ISO-8859-10" || (isCentral && std::ranges::any_of(bytes, isWestern))) return "windows-1252";
  // Only Windows has letters there, such as the first one of "Španělsko".
  const auto isOfWindows = [](char each) { return static_cast<unsigned char>(each) >> 5 == 4; };
  if (detected == "ISO-8859-2" && std::ranges::any_of(bytes, isOfWindows)) return "windows-1250";
  // An old Mac's "á", "č", "é" and "ł" are where Windows has hardly a letter.
  const auto isOfMac = [](char each) { return QByteArrayView("\x87\x8B\x8E\xB8").contains(each); };
  if (detected == "MAC-CENTRALEUROPE" && std::ranges::any_of(bytes, isOfMac)) return detected;

  // It takes a column of prices such as "1’850" for Greek, and "Italië;€ 640" for Thai or an old Mac's letters. In
  // texts that really are Greek or Thai, most letters stand beside another.
  static constexpr std::array<std::string_view, 6> doubtful{"ISO-8859-3", "ISO-8859-7",   "ISO-8859-11",
                                                            "TIS-620",    "WINDOWS-1253", "MAC-CENTRALEUROPE"};
  qsizetype pairs = 0;
  for (qsizetype i = 1; i < bytes.size(); ++i) pairs += isForeign(bytes[i - 1]) && isForeign(bytes[i]);
  const bool isDoubtful = std::ranges::find(doubtful, detected) != doubtful.end();
  return isDoubtful && 2 * pairs < foreign ? "windows-1252" : nameForIcu(detected);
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
