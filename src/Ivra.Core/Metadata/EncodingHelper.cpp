#include "Ivra.Core/Metadata/EncodingHelper.h"

#include <unicode/ucsdet.h>
#include <unicode/unistr.h>
#include <QStringConverter>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Core::EncodingHelper {
namespace {

constexpr Logger logger{"EncodingHelper"};

constexpr int LeastConfidence = 50;  // Of 100.
constexpr qsizetype SampleSize = 1 << 20;
constexpr qsizetype LeastSample = 32;  // The detector is sure of anything in a few bytes.

std::string DetectCharacterSet(const QByteArray& bytes) {
  UErrorCode status = U_ZERO_ERROR;
  const icu::LocalUCharsetDetectorPointer detector(ucsdet_open(&status));
  ucsdet_setText(detector.getAlias(), bytes.constData(), static_cast<int>(std::min(bytes.size(), SampleSize)), &status);
  const UCharsetMatch* match = ucsdet_detect(detector.getAlias(), &status);
  if (U_FAILURE(status))
    logger.Error(QString("Error detecting charset: ") + u_errorName(status));
  else if (match && bytes.size() >= LeastSample && ucsdet_getConfidence(match, &status) >= LeastConfidence)
    return ucsdet_getName(match, &status);
  return bytes.isValidUtf8() ? "utf-8" : "windows-1252";
}

}  // namespace

QString Decode(const QByteArray& bytes) {
  const bool hasMark = QStringConverter::encodingForData(bytes).has_value();
  const bool isPlainlyUtf8 = bytes.isValidUtf8() && !bytes.contains('\0') && !bytes.contains('\x1B');
  if (hasMark || isPlainlyUtf8) return Framework::DecodeText(bytes);

  const std::string name = DetectCharacterSet(bytes);
  if (!std::in_range<int>(bytes.size())) throw Exception("The text is too long.");
  const icu::UnicodeString text(bytes.constData(), static_cast<int>(bytes.size()), name.c_str());
  if (text.isBogus()) throw Exception(QString("The character set %1 is not supported.").arg(name.c_str()));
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

}  // namespace Ivra::Core::EncodingHelper
