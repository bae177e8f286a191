#include "Ivra.BasePlugin/Form/Items/NumericViewModel.h"

#include <cmath>

#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

/// Sliders and rules read an answer as a `double`, which keeps whole numbers up to this one.
constexpr qint64 MostExact = qint64{1} << 53;

qint64 Whole(double number) { return std::llround(std::clamp<double>(number, -MostExact, MostExact)); }

/// Nothing for a text that is no whole number: "12,50" is none, and "12.500" and "12,500" are one in any language.
std::optional<qint64> ReadInteger(const QString& typed) {
  static const QRegularExpression grouped(R"(\A-?[1-9]\d{0,2}([.,])\d{3}(\1\d{3})*\z)");
  QString text = Framework::WithPlainDigits(typed);
  if (text.contains(grouped)) text.remove('.').remove(',');
  const std::optional<double> number = Framework::ReadNumber(text, Res::GetCurrentCulture());
  return number && *number == std::trunc(*number) ? std::optional(Whole(*number)) : std::nullopt;
}

}  // namespace

QString NumericViewModel::formatted() const {
  if (!_number) return {};
  const QString format = Model().Attribute("format");
  return Framework::FormatValue(QVariant(*_number), format.isEmpty() ? QString("N0") : format,
                                Res::GetCurrentCulture());
}

std::optional<qint64> NumericViewModel::storedNumber() const {
  const std::optional<double> answer = Answer<double>();  // An integer beyond 64 bits is none.
  return answer && std::isfinite(*answer) ? std::optional(Whole(*answer)) : std::nullopt;
}

void NumericViewModel::ReadAnswer() {
  const auto before = std::exchange(_number, storedNumber());
  if (_number != before) SetMistake({});
  showNumber();
}

void NumericViewModel::showNumber() { SetInputText(_hasFocus && _number ? QString::number(*_number) : formatted()); }

void NumericViewModel::nameLimit() {
  SetMistake(Res::Format(_typed < _number ? "Form.AtLeast" : "Form.AtMost", formatted()));
}

void NumericViewModel::Enter() {
  InputViewModelBase::Enter();
  if (!_lastTyped) showNumber();
}

void NumericViewModel::Type(const QString& text) {
  OnTyped();
  SetInputText(text);
  _typed = ReadInteger(text);
  const bool isBlank = text.isEmpty() || text == u"-";
  if (isBlank) _number = storedNumber();  // A digit that was typed by mistake is no answer.
  SetMistake(_typed || isBlank || AllowText() ? QString() : Res::Get("Form.OnlyDigits"));
  if (!_typed) return;  // The last number comes back when the field is left.
  const qint64 least = Model().Integer("minValue").value_or(-MostExact);
  const qint64 most = Model().Integer("maxValue").value_or(MostExact);
  _number = std::clamp(*_typed, std::min(least, most), std::max(least, most));
  if (*_typed > *_number) nameLimit();  // Below the other one, more digits may be on their way.
}

void NumericViewModel::Accept() {
  StoreInput();
  showNumber();
}

void NumericViewModel::StoreTyped() {
  if (_number) StoreAnswer(*_number, formatted());
  if (_typed && _typed != _number) nameLimit();
  if (!_hasFocus) showNumber();
}

}  // namespace Ivra::BasePlugin
