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

QList<QStringList> SplitTable(QString table, const QString& separator) {
  const QString text = table.replace("\r\n", "\n").replace('\r', '\n');
  const auto endsRow = [&](qsizetype at) { return at == text.size() || text[at] == '\n'; };
  const auto endsCell = [&](qsizetype at) { return endsRow(at) || QStringView(text).sliced(at).startsWith(separator); };
  QList<QStringList> rows;
  bool areQuotesMissing = false;
  const auto isWholeRow = [&](qsizetype at) {
    const qsizetype start = text.lastIndexOf('\n', at) + 1, end = text.indexOf('\n', at);
    return text.sliced(start, (end < 0 ? text.size() : end) - start).count(separator) + 1 == rows.value(0).size();
  };
  // Behind the quote that closes the cell; nothing where its quotes are part of its text.
  const auto endOfQuoted = [&](qsizetype cell) -> std::optional<qsizetype> {
    if (endsRow(cell) || text[cell] != '"') return {};
    qsizetype quote = text.indexOf('"', cell + 1);
    while (quote >= 0 && QStringView(text).sliced(quote).startsWith(uR"("")")) quote = text.indexOf('"', quote + 2);
    if (quote < 0 || !endsCell(quote + 1)) return {};
    // A ditto mark has a cell for itself, and meets the next one, or the inches in another row.
    const bool isDitto = endsCell(cell + 1), meetsDitto = QStringView(text).first(quote).endsWith(separator);
    if (isDitto && (meetsDitto || isWholeRow(quote))) return {};
    // That of a text that was cut meets one far below, too, and neither row lacks a cell.
    const bool hasLines = QStringView(text).sliced(cell, quote - cell).contains('\n');
    if (areQuotesMissing && hasLines && isWholeRow(cell) && isWholeRow(quote)) return {};
    return quote + 1;
  };
  const auto read = [&] {
    rows.clear();
    bool isSound = true;
    for (qsizetype at = 0; at < text.size(); ++at) {
      QStringList row;
      for (;; at += separator.size()) {
        const qsizetype start = at;
        if (const auto end = endOfQuoted(start)) {
          at = *end;
          row << text.sliced(start + 1, at - start - 2).replace(R"("")", R"(")");
        } else {
          while (!endsCell(at)) ++at;
          row << text.sliced(start, at - start);
          isSound &= !row.last().contains('"');
        }
        if (endsRow(at)) break;
      }
      if (!rows.isEmpty() || !row.join("").trimmed().isEmpty()) rows << row;
      isSound &= rows.isEmpty() || row.size() == rows[0].size();
    }
    return isSound;
  };
  areQuotesMissing = !read();  // Spreadsheets leave no quote over, and write whole rows.
  if (areQuotesMissing) read();
  return rows;
}

}  // namespace Ivra::Framework
