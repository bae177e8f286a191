#include "Ivra.BasePlugin/Quizz/Pages/QuizzSliderPages.h"

#include <cmath>

#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

/// Nothing for what is no whole number of 32 bits.
std::optional<int> parse(const QString& text) {
  bool isNumber = false;
  const int number = text.toInt(&isNumber);
  return isNumber ? std::optional(number) : std::nullopt;
}

}  // namespace

void QuizzSliderPageViewModelBase::MoveTo(double value) {
  const double whole = std::trunc(value);
  if (!IsCurrent() || !(whole >= Minimum() && whole <= Maximum())) return;
  SetCurrentValue(static_cast<int>(whole));
  write();
  OnAnswered(Common().ValueKey);
}

void QuizzSliderPageViewModelBase::write() { Runner().StoreValue(Common().ValueKey, CurrentValue(), StoredText()); }

std::optional<int> QuizzSliderPageViewModelBase::storedValue() const {
  using Int = std::numeric_limits<int>;
  const std::optional<double> stored = Runner().ReadValue<double>(Common().ValueKey);
  return stored ? std::optional(qRound(std::clamp<double>(*stored, Int::min(), Int::max()))) : std::nullopt;
}

void QuizzSliderPageViewModelBase::Begin() { SetCurrentValue(Default()); }

void QuizzSliderPageViewModelBase::Enter() {
  const bool isAnswer = StoresDefault() && isWithin(Default());
  QuizzPageViewModelBase::Enter();
  if (isAnswer) write();
}

void QuizzSliderPageViewModelBase::ResetState(const JsonArray& data) {
  const qint64* value = data.size() == 1 ? data[0].AsInteger() : nullptr;
  if (value && CanShow(*value)) SetCurrentValue(static_cast<int>(*value));
}

void QuizzSliderPageViewModelBase::StoreAnswer() {
  if (isWithin(CurrentValue()) && (StoresDefault() || CurrentValue() != Default())) write();
}

// Numbers.

int QuizzNumericSliderPageViewModel::Maximum() const {
  return std::max(parse(Model().Max).value_or(10), std::numeric_limits<int>::min() + 1);
}

int QuizzNumericSliderPageViewModel::Minimum() const { return std::min(parse(Model().Min).value_or(0), Maximum() - 1); }

int QuizzNumericSliderPageViewModel::StepSize() const { return std::max(1, parse(Model().StepSize).value_or(1)); }

int QuizzNumericSliderPageViewModel::Default() const {
  if (const std::optional<int> own = parse(Model().Default)) return std::clamp(*own, Minimum(), Maximum());
  if (const std::optional<int> stored = storedValue()) return *stored;
  const qint64 step = StepSize();
  return static_cast<int>(Minimum() + step * ((qint64{Maximum()} - Minimum()) / (2 * step)));
}

QString QuizzNumericSliderPageViewModel::formatted(int value) const {
  return Framework::FormatValue(value, Model().Format, Res::GetCurrentCulture());
}

QString QuizzNumericSliderPageViewModel::MinLabel() const {
  return Model().MinLabel.isEmpty() ? formatted(Minimum()) : Model().MinLabel;
}

QString QuizzNumericSliderPageViewModel::MaxLabel() const {
  return Model().MaxLabel.isEmpty() ? formatted(Maximum()) : Model().MaxLabel;
}

QString QuizzNumericSliderPageViewModel::CurrentValueLabel() const {
  if (CurrentValue() == Minimum()) return MinLabel();
  return CurrentValue() == Maximum() ? MaxLabel() : formatted(CurrentValue());
}

// Labels.

QString QuizzLabelSliderPageViewModel::labelAt(int place) const {
  const QuizzAnswers& answers = Model().Answers;
  return place >= 0 && place < std::ssize(answers) ? answers[place].Label() : QString();
}

QString QuizzLabelSliderPageViewModel::LongestLabel() const {
  QString longest;
  for (const QuizzAnswer& answer : Model().Answers)
    if (answer.Label().size() > longest.size()) longest = answer.Label();
  return longest;
}

int QuizzLabelSliderPageViewModel::Default() const {
  const std::optional<int> own = parse(Model().Default);
  return std::max(0, std::min(own ? *own : storedValue().value_or(Maximum() / 2), Maximum()));
}

// Pictures.

int QuizzImageSliderPageViewModel::StepQuantity() const {
  const int steps = parse(Model().StepQuantity).value_or(0);
  return steps >= 3 && steps <= 19 ? steps : 5;
}

int QuizzImageSliderPageViewModel::Default() const {
  return std::clamp(storedValue().value_or(Maximum() / 2), 0, Maximum());
}

QString QuizzImageSliderPageViewModel::StoredText() const {
  return QString("%1%").arg(std::nearbyint(100.0 * CurrentValue() / StepQuantity()));
}

QString QuizzImageSliderPageViewModel::CurrentValueLabel() const {
  return QString("%1/%2").arg(CurrentValue() + 1).arg(StepQuantity());
}

QString QuizzImageSliderPageViewModel::Summary() const {
  return Res::Format("Quiz.Between", CurrentValue() + 1, StepQuantity(), MinLabel(), MaxLabel());
}

void QuizzImageSliderPageViewModel::StepLeft() {
  ClassLogger().UIAction("ImageSlider.LeftVisual");
  MoveTo(CurrentValue() - 1);
}

void QuizzImageSliderPageViewModel::StepRight() {
  ClassLogger().UIAction("ImageSlider.RightVisual");
  MoveTo(CurrentValue() + 1);
}

}  // namespace Ivra::BasePlugin
