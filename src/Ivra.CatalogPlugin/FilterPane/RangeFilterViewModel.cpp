#include "Ivra.CatalogPlugin/FilterPane/RangeFilterViewModel.h"

#include <QRegularExpression>
#include <cmath>

#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {
namespace {

/// So fine that the whole scale has some hundred steps.
double stepOf(double length) { return std::pow(10, std::max(0.0, std::floor(std::log10(length)) - 2)); }

}  // namespace

RangeFilterViewModel::RangeFilterViewModel(std::shared_ptr<RangeFilterBase> filter, Applied apply)
    : FilterViewModelBase(std::move(filter), std::move(apply)) {
  if (const double length = maxValue() - minValue(); length > 0 && length > stepOf(length))
    _halfStep = stepOf(length) / 2;
  _formatSymbols =
      Framework::Interpolate(Filter().Description().Format, [](const QString&) { return QString(""); }).trimmed();
  RangeFilterViewModel::Refresh();
}

void RangeFilterViewModel::Refresh() {
  setBounds(static_cast<double>(range().Min()), static_cast<double>(range().Max()));
  FilterViewModelBase::Refresh();
}

void RangeFilterViewModel::setBounds(double min, double max) {
  SetSelectedMinValue(min);
  SetSelectedMaxValue(max);
  RaisePropertiesChanged(&RangeFilterViewModel::minValueTextChanged, &RangeFilterViewModel::maxValueTextChanged,
                         &FilterViewModelBase::selectionSummaryChanged);
}

void RangeFilterViewModel::MoveMin(double place) {
  const double most = std::max(minValue(), std::floor(SelectedMaxValue() - _halfStep));
  const double rounded = std::floor(std::round(place) / _halfStep) * _halfStep;
  setBounds(std::clamp(rounded, minValue(), most), SelectedMaxValue());
}

void RangeFilterViewModel::MoveMax(double place) {
  const double least = std::min(maxValue(), std::ceil(SelectedMinValue() + _halfStep));
  const double rounded = std::ceil(std::round(place) / _halfStep) * _halfStep;
  setBounds(SelectedMinValue(), std::clamp(rounded, least, maxValue()));
}

void RangeFilterViewModel::UpdateSelectedValues() {
  const auto min = static_cast<qint64>(SelectedMinValue()), max = static_cast<qint64>(SelectedMaxValue());
  if (range().UpdateSelectedValues(min, max)) ApplyFilter();
}

QString RangeFilterViewModel::MinValueText() const {
  return range().FormatValue(static_cast<qint64>(SelectedMinValue()));
}

QString RangeFilterViewModel::MaxValueText() const {
  return range().FormatValue(static_cast<qint64>(SelectedMaxValue()));
}

QStringList RangeFilterViewModel::Details() const {
  const bool hasMin = SelectedMinValue() != minValue(), hasMax = SelectedMaxValue() != maxValue();
  if (hasMin && hasMax) return {MinValueText(), MaxValueText()};
  if (hasMin) return {"", MinValueText()};
  if (hasMax) return {"", MaxValueText()};
  return {};
}

QString RangeFilterViewModel::Separator() const {
  const bool hasMin = SelectedMinValue() != minValue(), hasMax = SelectedMaxValue() != maxValue();
  return hasMin && hasMax ? " → " : hasMin ? " ≥ " : " ≤ ";
}

// Typing

QString RangeFilterViewModel::EditorText(bool isMax) const {
  const double bound = isMax ? SelectedMaxValue() : SelectedMinValue();
  if (bound == (isMax ? maxValue() : minValue())) return {};
  if (minValue() < 0) return QString::number(static_cast<qint64>(bound));  // "($200)" refuses Backspace at its end.
  return isMax ? MaxValueText() : MinValueText();
}

int RangeFilterViewModel::CaretPosition(const QString& text) const {
  // Of "500", Backspace would leave "00", which is a bound there.
  if (minValue() < 0) return static_cast<int>(text.size());
  const QString skipped = "0,." + Framework::CurrencySymbol(Res::GetCurrentCulture()) + _formatSymbols;
  qsizetype end = text.size();
  while (end > 0 && (text[end - 1].isSpace() || skipped.contains(text[end - 1]))) --end;
  return static_cast<int>(end);
}

std::optional<qint64> RangeFilterViewModel::readNumber(QString text) const {
  const QLocale culture = Res::GetCurrentCulture();
  if (!_formatSymbols.isEmpty()) text.remove(_formatSymbols);
  text.remove(Framework::CurrencySymbol(culture));
  text = Framework::WithPlainDigits(text);
  text.removeIf([](QChar c) { return c.isSpace(); });
  // Whoever deletes a digit leaves it in an odd place, but not behind four digits: "1250.00" has cents in German, too.
  static const QRegularExpression foreignCents(R"((\d{4})[.,]\d{1,2}(?!\d))");
  if (!text.contains(culture.decimalPoint())) text.replace(foreignCents, "\\1");
  text.remove(culture.groupSeparator());
  if (text.isEmpty()) return 0;
  const bool isNegative = text.startsWith('(') && text.endsWith(')');
  if (isNegative) text = text.sliced(1, text.size() - 2);
  // Another country's mark: "1250.00" has cents in French, "1.250" has none.
  static const QRegularExpression foreignMark(R"([.,](\d{0,2}\z)?)");
  if (!text.contains(culture.decimalPoint())) text.remove(foreignMark);
  const std::optional<double> number = Framework::ReadNumber(text, culture);
  if (!number || *number != std::trunc(*number) || std::abs(*number) > 1e15) return std::nullopt;
  return static_cast<qint64>(isNegative ? -*number : *number);
}

void RangeFilterViewModel::SetText(bool isMax, const QString& text) {
  const auto number = static_cast<double>(readNumber(text).value_or(0));
  // Where some are in debt, "up to 0" finds them.
  const bool isOpen = number == 0 && (minValue() >= 0 || !Framework::WithPlainDigits(text).contains('0'));
  if (!isOpen && (isMax ? number < SelectedMinValue() : number > SelectedMaxValue())) return;
  if (isMax)
    setBounds(SelectedMinValue(), isOpen ? maxValue() : std::min(number, maxValue()));
  else
    setBounds(isOpen ? minValue() : std::max(number, minValue()), SelectedMaxValue());
  UpdateSelectedValues();
}

}  // namespace Ivra::CatalogPlugin
