#include "Ivra.BasePlugin/Quizz/Pages/QuizzOrderPageViewModel.h"

#include <map>

namespace Ivra::BasePlugin {

void QuizzOrderPageViewModel::number(int count) {
  for (int row = 0; row < Shown().Count(); ++row) {
    Shown()[row]->SetIsChecked(row < count);
    Shown()[row]->SetOrder(row < count ? row + 1 : 0);
  }
}

void QuizzOrderPageViewModel::ChangeAnswerState(QuizzAnswerViewModel& answer) {
  ClassLogger().UIAction("OrderAnswer.Check");
  const auto count = static_cast<int>(SelectedAnswers().size());
  const bool isAdded = !answer.IsChecked();
  Shown().Move(Shown().IndexOf(&answer), isAdded ? count : Shown().Count() - 1);
  number(isAdded ? count + 1 : count - 1);
  OnAnswered({});
}

JsonArray QuizzOrderPageViewModel::GetStateData() const {
  JsonArray places;
  for (const auto& answer : InFile()) places.append(answer->IsChecked() ? Json(answer->Order()) : Json());
  if (ImageAnswers()) places.append(true);
  return places;
}

void QuizzOrderPageViewModel::ResetState(const JsonArray& data) {
  if (data.size() != std::ssize(InFile()) + (ImageAnswers() ? 1 : 0)) return;
  if (ImageAnswers() && data.last() != Json(true)) return;
  std::multimap<qint64, std::shared_ptr<QuizzAnswerViewModel>> numbered;
  Answers others;
  for (size_t index = 0; index < InFile().size(); ++index) {
    if (const qint64* place = data[static_cast<qsizetype>(index)].AsInteger())
      numbered.emplace(*place, InFile()[index]);
    else
      others.push_back(InFile()[index]);
  }
  Answers shown;
  for (const auto& [place, answer] : numbered) shown.push_back(answer);
  std::ranges::copy(others, std::back_inserter(shown));
  Shown().Reset(shown);
  number(static_cast<int>(numbered.size()));
}

}  // namespace Ivra::BasePlugin
