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
  QStringList cells = row.split(separator);
  for (qsizetype first = 0; first < cells.size(); ++first) {
    if (!cells[first].startsWith('"')) continue;
    QString quoted = cells[first];
    qsizetype last = first;
    while (quoted.count('"') % 2 != 0 && ++last < cells.size()) quoted += separator + cells[last];
    const bool isMeant = last > first || quoted.contains(R"("")");
    if (last == cells.size() || !isMeant || !quoted.endsWith('"')) continue;
    cells[first] = quoted.sliced(1, quoted.size() - 2).replace(R"("")", R"(")");
    cells.remove(first + 1, last - first);
  }
  return cells;
}

}  // namespace Ivra::Framework
