#include "Ivra.CatalogPlugin/Data/PropertyValue.h"

#include <cmath>

#include "Ivra.CatalogPlugin/Data/FilterDescription.h"
#include "Ivra.CatalogPlugin/Data/ReadDate.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::CatalogPlugin {

QString PropertyValue::ToText(const QString& format) const {
  if (!ValueString.isNull()) return ValueString;
  if (const auto* text = std::get_if<QString>(&Value)) return format.isEmpty() ? *text : Format(format, *text);
  if (const auto* number = std::get_if<double>(&Value)) return Format(format.isEmpty() ? "{0:G}" : format, *number);
  return Format(format.isEmpty() ? "{0:d}" : format, std::get<QDateTime>(Value));
}

int Compare(const TypedValue& a, const TypedValue& b) {
  if (a.index() != b.index()) return 0;
  if (const auto* text = std::get_if<QString>(&a)) return Framework::CompareForUser(*text, std::get<QString>(b));
  return (a > b) - (a < b);
}

PropertyValue ReadCell(const FilterDescription& column, const QString& cell) {
  if (column.IsDouble()) {
    bool isNumber = false;
    if (const double number = cell.toDouble(&isNumber); isNumber && std::isfinite(number)) return {number, cell};
  }
  if (column.IsDate())
    if (const auto date = ReadDate(cell)) return {*date, cell};
  return {cell, cell};
}

}  // namespace Ivra::CatalogPlugin
