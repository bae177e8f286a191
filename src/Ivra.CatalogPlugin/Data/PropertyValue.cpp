#include "Ivra.CatalogPlugin/Data/PropertyValue.h"

#include <QRegularExpression>
#include <cmath>

#include "Ivra.CatalogPlugin/Data/FilterDescription.h"
#include "Ivra.CatalogPlugin/Data/ReadDate.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"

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

std::optional<double> ReadCoordinate(const QString& text) {
  static const QLocale french("fr-FR");
  return Framework::ReadNumber(text, french);
}

std::optional<double> ReadMeasure(QString text) {
  static const QRegularExpression unit(R"((?<=\d)\h?m[²2]\z)");
  return Framework::ReadNumber(text.remove(unit), Res::GetCurrentCulture());
}

PropertyValue ReadCell(const FilterDescription& column, QString cell) {
  if (column.Type == u"price") {
    if (const auto price = Framework::ReadPrice(cell, Res::GetCurrentCulture())) return {std::trunc(*price), cell};
  } else if (column.IsDouble()) {
    const auto number = column.Type == u"geo" ? ReadCoordinate(cell) : ReadMeasure(cell);
    if (number) return {*number, cell};
  }
  if (column.IsDate())
    if (const auto date = ReadDate(cell)) return {*date, cell};
  return {cell, cell};
}

}  // namespace Ivra::CatalogPlugin
