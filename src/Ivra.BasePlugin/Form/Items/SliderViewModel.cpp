#include "Ivra.BasePlugin/Form/Items/SliderViewModel.h"

#include <cmath>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

QString FirstOf(const FormElement& element, std::initializer_list<const char*> names) {
  for (const char* name : names)
    if (const QString text = element.Attribute(name); !text.isEmpty()) return text;
  return {};
}

}  // namespace

SliderViewModel::SliderViewModel(const FormElement& element, FormViewModel& form)
    : InputViewModelBase(element, form), _textValues(element.Choices()) {
  if (!_textValues.empty()) {
    _max = static_cast<double>(_textValues.size() - 1);
    _minText = _textValues.front()->ChoiceText();
    _maxText = _textValues.back()->ChoiceText();
    return;
  }
  _frequency = std::max(0.0, element.Number("Frequency").value_or(1));  // 0 takes every value.
  _min = element.Number("MinValue").value_or(0);
  _max = element.Number("MaxValue").value_or(10);
  if (_min > _max) std::swap(_min, _max);
  _format = element.Attribute("Format");
  const auto isWhole = [](double number) { return number == std::trunc(number); };
  if (_format.isEmpty()) _format = _frequency > 0 && isWhole(_frequency) && isWhole(_min) ? "N0" : "G";
  _minText = FirstOf(element, {"MinText", "minlabel"});
  _maxText = FirstOf(element, {"MaxText", "maxLabel"});
  if (_minText.isEmpty()) _minText = formatted(_min);
  if (_maxText.isEmpty()) _maxText = formatted(_max);
}

QString SliderViewModel::formatted(double value) const {
  return Framework::FormatValue(value, _format, Res::GetCurrentCulture());
}

QString SliderViewModel::textOf(double value) const {
  if (value == _min) return _minText;
  if (value == _max) return _maxText;
  if (_textValues.empty()) return formatted(value);
  const auto place = static_cast<size_t>(std::max(0.0, std::round(value)));
  return place < _textValues.size() ? _textValues[place]->ChoiceText() : QString();
}

void SliderViewModel::ReadAnswer() {
  if (_textValues.empty()) {
    const std::optional<double> number = Answer<double>();
    return show(number && std::isfinite(*number) ? number : std::nullopt);
  }
  const auto found = std::ranges::find(_textValues, Answer<QString>().value_or(""), &FormElement::ChoiceValue);
  show(found == _textValues.end() ? std::nullopt : std::optional<double>(found - _textValues.begin()));
}

void SliderViewModel::show(std::optional<double> answer) {
  _position = answer;
  const double middle = (_max - _min) / 2;
  const double first = _min + (_frequency > 0 ? std::floor(middle / _frequency) * _frequency : middle);
  SetValue(std::clamp(answer.value_or(first), _min, _max));
  SetStringValue(answer ? textOf(*answer) : "-");
}

/// A slider that appears begins with its default, so that reports and rules know it.
void SliderViewModel::OnShown() {
  InputViewModelBase::OnShown();
  const std::optional<double> first = Model().Number("DefaultValue");
  if (first && _textValues.empty() && !_position && !NoValueSelected() && !OtherValueSelected())
    MoveTo(std::clamp(*first, _min, _max));
}

void SliderViewModel::MoveTo(double value) {
  if (!std::isfinite(value) || _position == value || !Touch()) return;
  show(value);
  const auto place = static_cast<size_t>(std::max(0.0, std::round(value)));
  if (place < _textValues.size())
    StoreAnswer(_textValues[place]->ChoiceValue(), _textValues[place]->ChoiceText());
  else
    StoreAnswer(value, StringValue());
}

}  // namespace Ivra::BasePlugin
