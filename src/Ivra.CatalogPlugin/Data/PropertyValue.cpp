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
  static const QRegularExpression around(R"(\A\D+|/\d{3}\D*\z|[^\d.,–—-]\D*\z)");  // "from 95,50 $ a day", "4.20/100 g"
  // Also that of a neighbour's country, as "1.532" francs are no fraction, and each of "₹12,50,000".
  static const QRegularExpression groupMark(R"((?<=\d)(?<!\b0)(?<!\d{4})([^\d–—-])(?=(\d\d\1)*\d{3}(?!\d)))");
  // "-Fr. 95", "CHF -95", "€ -95", "(95 €)"; not "VIP - 95", "+/- 95", "-.50" or "(450-650)".
  static const QRegularExpression owed(
      R"(\A([-−–]\pL|\D*\h[-−–]\d|[^\pL\d+]*([-−–][^\pL\d.,]*\d|\([^\pL+–-]+\)[^\pL\d]*\z)))");
  const QLocale culture = Res::GetCurrentCulture();
  if (column.Type == u"price") {
    const bool isOwed = QString(cell)
                            .remove(Framework::CurrencySymbol(culture))
                            .remove(Framework::CurrencySymbol(culture, QLocale::CurrencyIsoCode))
                            .contains(owed);
    cell.remove(around).remove(groupMark);
    if (isOwed) cell.prepend('-');
    if (const auto price = Framework::ReadNumber(Framework::CurrencySymbol(culture) + cell, culture))
      return {std::trunc(*price), cell};
  } else if (column.IsDouble()) {
    const auto number = column.Type == u"geo" ? ReadCoordinate(cell) : ReadMeasure(cell);
    if (number) return {*number, cell};
  }
  if (column.IsDate())
    if (const auto date = ReadDate(cell)) return {*date, cell};
  return {cell, cell};
}

}  // namespace Ivra::CatalogPlugin
