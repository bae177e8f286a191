#include "Ivra.Core/Metadata/Internal/CsvRows.h"

#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Core {

JsonObject ReadCsvRows(const QStringList& lines, const QString& separator) {
  JsonObject rows;
  if (separator.isEmpty()) return rows;

  QStringList columns;
  for (const QStringList& cells : Framework::SplitTable(lines.join('\n'), separator)) {
    if (columns.isEmpty()) {
      columns = cells;
      columns.replaceInStrings("\n", " ");  // "Price\nin €" is "Price in €" in settings.
      while (columns.last().endsWith('\t')) columns.last().chop(1);
      continue;
    }
    const QString id = cells.first().trimmed();
    JsonObject row{{"Id", id}};
    for (qsizetype i = 1; i < std::min(columns.size(), cells.size()); ++i) {
      row.Set(columns[i], cells[i].trimmed());
      // Nobody sees a space behind a header. Settings may name the column with it all the same.
      const QString name = columns[i].trimmed();
      if (name != columns[i] && !name.isEmpty() && !columns.contains(name)) row.Set(name, cells[i].trimmed());
    }
    if (row.Size() > 1) rows.Set(id, std::move(row));
  }
  return rows;
}

}  // namespace Ivra::Core
