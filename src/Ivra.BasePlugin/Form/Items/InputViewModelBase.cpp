#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"

#include "Ivra.BasePlugin/Form/FormViewModel.h"

namespace Ivra::BasePlugin {
namespace {

/// Numbers are nobody's "other".
QStringList TextsOf(const Json& answer) {
  if (answer.AsString()) return {*answer.AsString()};
  return answer.AsArray() ? Framework::TryFromJson<QStringList>(answer).value_or(QStringList()) : QStringList();
}

}  // namespace

InputViewModelBase::InputViewModelBase(const FormElement& element, FormViewModel& form)
    : FormItemViewModelBase(element, form), _answer(form.AnswerTo(element)) {}

void InputViewModelBase::Initialize() {
  // Not while somebody types. Once others have taken the answer away, the next person may go on in the same field.
  _listening = _answer.Changed.Subscribe([this] {
    const bool isTakenAway = _answer.Get<Json>().value_or("") == Json("");
    if (!_lastTyped && (!_hasFocus || isTakenAway)) ReadAll();
  });
  ReadAll();
  OnInitialized();
}

std::shared_ptr<IProject> InputViewModelBase::Project() const { return Form().Project(); }

void InputViewModelBase::ReadAll() {
  SetNoValueSelected(ShowNoValue() && _answer.HasNoValue());
  const QStringList texts = TextsOf(_answer.Get<Json>().value_or(Json()));
  const bool isOther = ShowOtherValue() && !NoValueSelected() && !texts.value(0).isEmpty() &&
                       std::ranges::none_of(texts, [this](const QString& text) { return IsRegular(text); });
  SetOtherValueSelected(isOther);
  SetCustomValue(isOther ? texts[0] : QString());
  ReadAnswer();
}

bool InputViewModelBase::IsRegular(const QString& text) const {
  return std::ranges::any_of(Model().Choices(),
                             [&](const FormElement* choice) { return choice->ChoiceValue() == text; });
}

void InputViewModelBase::StoreAnswer(const Json& answer, const QString& display) {
  if (!Form().StoresAnswers()) return;
  if (!IsVisible()) return ReadAll();  // A key was pressed as the question went.
  SetOtherValueSelected(false);
  SetNoValueSelected(false);
  _answer.Set(answer, display);
}

void InputViewModelBase::StoreInput(Milliseconds until) {
  if (!_lastTyped || *_lastTyped > until) return;
  _lastTyped.reset();
  StoreTyped();
}

void InputViewModelBase::Leave() {
  _hasFocus = false;
  if (_lastTyped)
    StoreInput();
  else
    ReadAnswer();  // Others may have changed it meanwhile.
}

void InputViewModelBase::SelectOther(bool isSelected) {
  if (isSelected == OtherValueSelected() || !Touch()) return;
  SetNoValueSelected(false);
  SetOtherValueSelected(isSelected);
  _answer.Set(isSelected ? CustomValue() : QString(), CustomValue());
  ReadAnswer();
}

void InputViewModelBase::TypeOther(const QString& text) {
  if (!SetCustomValue(text) || !OtherValueSelected() || !Form().StoresAnswers()) return;
  _answer.Set(text, text);
}

void InputViewModelBase::SelectNoValue(bool isSelected) {
  if (isSelected == NoValueSelected() || !Touch()) return;
  SetOtherValueSelected(false);
  SetNoValueSelected(isSelected);
  if (isSelected)
    _answer.SetNoValue();
  else
    _answer.Remove();
  ReadAnswer();
}

void InputViewModelBase::OnHidden() {
  if (!Form().StoresAnswers() || Form().AllForms().AskFor(Model().ValueKey())) return;
  _hidden.CopyFrom(_answer);
  _hiddenAt = Clock::Current().Elapsed();
  _answer.Remove();
  ReadAll();
}

void InputViewModelBase::OnShown() {
  const bool isRecent = Clock::Current().Elapsed() - _hiddenAt < 5min;  // Others may have typed theirs over the last.
  if (isRecent && _hidden.Get<Json>() && !HasStoredAnswer()) _answer.CopyFrom(_hidden);
  ForgetHidden();
  ReadAll();  // Its field may never have gone, and keep the keyboard.
}

}  // namespace Ivra::BasePlugin
