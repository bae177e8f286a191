#include "Ivra.BasePlugin/Quizz/Pages/QuizzQuestionPageViewModel.h"

#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"

namespace Ivra::BasePlugin {

void QuizzQuestionPageViewModel::check(QuizzAnswerViewModel& changed, bool isChecked) {
  if (isChecked && !AllowMultiple())
    for (const auto& answer : InFile())
      if (answer.get() != &changed) answer->SetIsChecked(false);
  changed.SetIsChecked(isChecked);
}

void QuizzQuestionPageViewModel::ChangeAnswerState(QuizzAnswerViewModel& changed) {
  check(changed, !changed.IsChecked());
  if (AllowMultiple())
    storeNames();  // Also when there are none left.
  else
    Runner().StoreValue(Model().ValueKey, changed.Model().ExportName());  // Also when it was unchecked.
  OnAnswered(Model().ValueKey);
}

void QuizzQuestionPageViewModel::StoreAnswer() {
  const auto selected = SelectedAnswers();
  if (selected.empty()) return;
  if (AllowMultiple())
    storeNames();
  else
    Runner().StoreValue(Model().ValueKey, selected.front()->ExportName());
}

void QuizzQuestionPageViewModel::storeNames() {
  QStringList names;
  for (const QuizzAnswer* answer : SelectedAnswers()) names.append(answer->ExportName());
  Runner().StoreValue(Model().ValueKey, ToJson(names), names.join(", "));
}

QString QuizzQuestionPageViewModel::NextPageId() const {
  if (!Model().NextPageId.isEmpty()) return Model().NextPageId;
  const auto selected = SelectedAnswers();
  return selected.empty() ? QString() : selected.front()->NextPageId;
}

bool QuizzQuestionPageViewModel::HasCloseMarker() const {
  return Model().HasCloseMarker || std::ranges::any_of(SelectedAnswers(), [](const QuizzAnswer* answer) {
           return answer->NextPageId == Quizz::CloseId;
         });
}

void QuizzQuestionPageViewModel::Enter() {
  Runner().RemoveValue(Model().ValueKey);
  QuizzAnswersPageViewModelBase::Enter();
}

JsonArray QuizzQuestionPageViewModel::GetStateData() const {
  JsonArray checked;
  for (const auto& answer : InFile()) checked.append(answer->IsChecked());
  return checked;
}

void QuizzQuestionPageViewModel::ResetState(const JsonArray& data) {
  if (data.size() != std::ssize(InFile())) return;
  for (qsizetype index = 0; index < data.size(); ++index)
    if (const bool* isChecked = data[index].AsBool()) check(*InFile()[index], *isChecked);
}

}  // namespace Ivra::BasePlugin
