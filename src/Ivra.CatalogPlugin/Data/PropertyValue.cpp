#include "Ivra.CatalogPlugin/Data/PropertyValue.h"

#include <cmath>

#include "Ivra.CatalogPlugin/Data/FilterDescription.h"
#include "Ivra.CatalogPlugin/Data/ReadDate.h"

namespace Ivra::CatalogPlugin {

QString TextOf(const QVariant& value, const QString& format) {
  return Framework::FormatList(format, std::span(&value, 1), Res::GetCurrentCulture());
}

QString PropertyValue::ToText(const QString& format) const {
  if (!ValueString.isNull()) return ValueString;
  if (const auto* text = std::get_if<QString>(&Value)) return format.isEmpty() ? *text : TextOf(*text, format);
  if (const auto* number = std::get_if<double>(&Value)) return TextOf(*number, format.isEmpty() ? "{0:G}" : format);
  return TextOf(std::get<QDateTime>(Value), format.isEmpty() ? "{0:d}" : format);
}

int Compare(const TypedValue& a, const TypedValue& b) {
  if (a.index() != b.index()) return a.index() > b.index() ? -1 : 1;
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
