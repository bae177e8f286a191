#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Framework {

QString FormatList(QStringView pattern, std::span<const QVariant> arguments) {
  QString text;
  for (qsizetype i = 0; i < pattern.size(); ++i) {
    const QChar c = pattern[i];
    if ((c == '{' || c == '}') && pattern.mid(i + 1).startsWith(c)) {
      ++i;
    } else if (const qsizetype end = c == '{' ? pattern.indexOf('}', i) : -1; end > 0) {
      bool isNumber = false;
      const uint index = pattern.sliced(i + 1, end - i - 1).toUInt(&isNumber);
      if (isNumber && index < arguments.size()) {
        text += arguments[index].toString();
        i = end;
        continue;
      }
    }
    text += c;
  }
  return text;
}

}  // namespace Ivra::Framework
