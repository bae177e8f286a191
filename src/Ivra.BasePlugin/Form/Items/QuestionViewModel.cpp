#include "Ivra.BasePlugin/Form/Items/QuestionViewModel.h"

#include "Ivra.Core/Images/ImageInfo.h"

namespace Ivra::BasePlugin {

Framework::PictureSource AnswerViewModel::Image() const { return GetImageSource(_choice.Image); }

void AnswerViewModel::Toggle() {
  if (!_question.Touch()) return;
  SetIsSelected(!IsSelected());
  _question.ChildSelectionChanged(*this);
}

QuestionViewModel::QuestionViewModel(const FormElement& element, FormViewModel& form)
    : InputViewModelBase(element, form) {
  std::vector<std::shared_ptr<AnswerViewModel>> answers;
  for (const FormElement* choice : element.Choices()) answers.push_back(MakeShared<AnswerViewModel>(*choice, *this));
  _answers.Reset(answers);
}

void QuestionViewModel::ReadAnswer() {
  QStringList chosen;
  if (MultiChoice())
    chosen = Answer<QStringList>().value_or(QStringList());
  else if (const std::optional<QString> answer = Answer<QString>())
    chosen = {*answer};
  bool isTaken = false;  // Of two choices that store the same, a single choice shows the first.
  for (const auto& answer : _answers.Snapshot()) {
    const bool isChosen = chosen.contains(answer->Value()) && (MultiChoice() || !isTaken);
    answer->ChangeSelection(isChosen);
    isTaken |= isChosen;
  }
}

void QuestionViewModel::ChildSelectionChanged(const AnswerViewModel& changed) {
  if (!MultiChoice()) {
    for (const auto& answer : _answers.Snapshot())
      if (answer.get() != &changed) answer->ChangeSelection(false);
    return changed.IsSelected() ? StoreAnswer(changed.Value(), changed.Text()) : StoreAnswer({}, {});
  }
  JsonArray values;
  QStringList texts;
  for (const auto& answer : _answers.Snapshot()) {
    if (!answer->IsSelected()) continue;
    values.append(answer->Value());
    texts.append(answer->Text());
  }
  StoreAnswer(values.isEmpty() ? Json() : Json(values), texts.join(","));
}

}  // namespace Ivra::BasePlugin
