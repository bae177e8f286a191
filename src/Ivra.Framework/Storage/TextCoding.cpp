#include "Ivra.Framework/Storage/TextCoding.h"

#include <QStringConverter>

namespace Ivra::Framework {

QString DecodeText(const QByteArray& bytes) {
  const auto encoding = QStringConverter::encodingForData(bytes).value_or(QStringConverter::Utf8);
  return QStringDecoder(encoding, QStringConverter::Flag::Stateless).decode(bytes);
}

QByteArray EncodeText(const QString& text, UnicodeEncoding encoding) {
  if (encoding == UnicodeEncoding::Utf8) return text.toUtf8();
  QStringEncoder encoder(encoding == UnicodeEncoding::Utf16LE ? QStringConverter::Utf16LE : QStringConverter::Utf16BE);
  const QString marked = QChar(QChar::ByteOrderMark) + text;
  return encoder.encode(marked);
}

QStringList SplitLines(QString text) {
  QStringList lines = text.replace("\r\n", "\n").replace('\r', '\n').split('\n');
  if (lines.last().isEmpty()) lines.removeLast();
  return lines;
}

QStringList SplitRows(const QString& text) {
  QStringList rows = SplitLines(text);
  while (!rows.isEmpty() && QString(rows[0]).remove(u';').trimmed().isEmpty()) rows.removeFirst();
  return rows;
}

QStringList SplitCells(const QString& row, const QString& separator) {
  const QStringList parts = row.split(separator);
  const auto hasOddQuotes = [&](qsizetype part) { return parts[part].count('"') % 2 != 0; };
  QStringList cells;
  for (qsizetype first = 0; first < parts.size(); ++first) {
    cells << parts[first];
    if (!parts[first].startsWith('"')) continue;
    qsizetype last = first;
    if (hasOddQuotes(first))
      while (++last < parts.size() && !hasOddQuotes(last)) continue;
    const bool isMeant = last > first || parts[first].contains(R"("")");
    if (last == parts.size() || !isMeant || !parts[last].endsWith('"')) continue;
    const QString quoted = parts.mid(first, last - first + 1).join(separator);
    cells.last() = quoted.sliced(1, quoted.size() - 2).replace(R"("")", R"(")");
    first = last;
  }
  return cells;
}

}  // namespace Ivra::Framework
