#include "Ivra.BasePlugin/Form/FormElement.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Ivra::BasePlugin {
namespace {

constexpr auto OtherValueChoiceType = "othervalue";
constexpr auto NoValueChoiceType = "novalue";

/// The place of the text among the names, which may be given by its number instead. `fallback` for any other text.
template <size_t Count>
size_t PlaceOf(const QString& text, const std::array<const char*, Count>& names, size_t fallback) {
  for (size_t i = 0; i < Count; ++i)
    if (text == QLatin1StringView(names[i]) || text == QString::number(i)) return i;
  return fallback;
}

const FormElement* FindChoice(const FormElement& input, const char* type) {
  const auto choice = std::ranges::find(input.Content, type, &FormElement::Type);
  return choice == input.Content.end() ? nullptr : &*choice;
}

}  // namespace

bool FormElement::Flag(const QString& name) const {
  const QString text = Attribute(name);
  return text.toLower() == "true" || text.toInt() == 1;
}

std::optional<double> FormElement::Number(const QString& name) const {
  bool isNumber = false;
  const double number = Attribute(name).toDouble(&isNumber);
  return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::optional<qint64> FormElement::Integer(const QString& name) const {
  bool isNumber = false;
  const qint64 number = Attribute(name).toLongLong(&isNumber);
  return isNumber ? std::optional(number) : std::nullopt;
}

FormItemStyle FormElement::Style() const {
  constexpr std::array names{"center", "right", "left", "stretch"};
  return static_cast<FormItemStyle>(PlaceOf(Attribute("style"), names, 0));
}

bool FormElement::IsCompact() const {
  constexpr std::array names{"normal", "compact"};
  return PlaceOf(Attribute("size"), names, 0) == 1;
}

double FormElement::AspectRatioValue() const {
  // "1,5" is 15: the comma only groups digits.
  bool isNumber = false;
  const double ratio = Attribute("aspectratio").remove(',').toDouble(&isNumber);
  return isNumber && std::isfinite(ratio) ? std::clamp(ratio, 0.2, 5.0) : 1;
}

std::vector<const FormElement*> FormElement::Choices() const {
  std::vector<const FormElement*> choices;
  for (const FormElement& choice : Content)
    if (const QString type = choice.Type(); type != OtherValueChoiceType && type != NoValueChoiceType)
      choices.push_back(&choice);
  return choices;
}

const FormElement* FormElement::OtherValueChoice() const { return FindChoice(*this, OtherValueChoiceType); }
const FormElement* FormElement::NoValueChoice() const { return FindChoice(*this, NoValueChoiceType); }

QString FormElement::ChoiceValue() const {
  for (const char* name : {"value", "text", "image"})
    if (const QString text = Attribute(name); !text.isEmpty()) return text;
  return {};
}

QString FormElement::ChoiceText() const { return Text().isEmpty() ? Attribute("value") : Text(); }

}  // namespace Ivra::BasePlugin
