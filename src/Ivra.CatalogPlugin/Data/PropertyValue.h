#pragma once
#include <QDateTime>
#include <variant>

namespace Ivra::CatalogPlugin {

struct FilterDescription;

/// A value in the universe's culture. `format` has one place: "{0:C0}".
QString TextOf(const QVariant& value, const QString& format);

/// What a column holds for one product. A text in a column of numbers or dates is one that could not be read as such.
using TypedValue = std::variant<QString, double, QDateTime>;

struct PropertyValue {
  TypedValue Value;
  /// How the content itself writes the value. Null where the column's format decides.
  QString ValueString;

  /// For people to read, as `TextOf`.
  QString ToText(const QString& format) const;
};

/// Below, at or above zero, texts as in a dictionary, and behind all numbers and dates.
int Compare(const TypedValue& a, const TypedValue& b);

/// A latitude or longitude. Neither "48.137" nor "48,137" are thousands.
std::optional<double> ReadCoordinate(const QString& text);

/// As the universe's culture has it, perhaps with the unit of most areas: "62.5 m²".
std::optional<double> ReadMeasure(QString text);

/// The cell of a CSV file as its column's type says, and as a text where it doesn't fit. Prices count in whole units.
PropertyValue ReadCell(const FilterDescription& column, QString cell);

}  // namespace Ivra::CatalogPlugin
