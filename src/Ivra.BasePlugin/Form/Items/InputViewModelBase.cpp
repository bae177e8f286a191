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
  _listening = _answer.Changed.Subscribe([this] {
    if (!IsBeingTyped()) ReadAll();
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
  SetOtherValueSelected(false);
  SetNoValueSelected(false);
  _answer.Set(answer, display);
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
  if (!Form().StoresAnswers() || Form().IsAskedElsewhere(Model().ValueKey(), *this)) return;
  StoreInput();
  if (const auto answer = _answer.Get<Json>(); answer && FormViewModel::IsAnswering()) {
    _hidden = {*answer, _answer.Display(), _answer.HasNoValue(), FormViewModel::Person()};
    _forgetting.Start(5min, [this] { _hidden.reset(); });  // Somebody may type the next person's answers over these.
  }
  _answer.Remove();
  ReadAll();
}

void InputViewModelBase::OnShown() {
  const auto hidden = std::exchange(_hidden, {});
  if (!hidden || hidden->Person != FormViewModel::Person() || HasStoredAnswer()) return;
  if (hidden->IsNoValue)
    _answer.SetNoValue();
  else
    _answer.Set(hidden->Answer, hidden->Display);
  ReadAll();
}

}  // namespace Ivra::BasePlugin
