#include "Ivra.Core/Metadata/Internal/CsvRows.h"

#include <QRegularExpression>

#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Core {

JsonObject ReadCsvRows(const QStringList& lines, const QString& separator) {
  JsonObject rows;
  if (lines.isEmpty() || separator.isEmpty()) return rows;

  static const QRegularExpression padding("^[\r\t]+|[\r\t]+$");
  const QStringList columns = Framework::SplitCells(QString(lines.first()).remove(padding), separator);
  for (const QString& line : lines.sliced(1)) {
    const QStringList cells = Framework::SplitCells(line, separator);
    const QString id = cells.first().trimmed();
    JsonObject row{{"Id", id}};
    for (qsizetype i = 1; i < std::min(columns.size(), cells.size()); ++i) row.Set(columns[i], cells[i].trimmed());
    if (row.Size() > 1) rows.Set(id, std::move(row));
  }
  return rows;
}

}  // namespace Ivra::Core
