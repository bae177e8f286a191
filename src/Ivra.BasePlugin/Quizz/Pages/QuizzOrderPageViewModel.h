#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzAnswersPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// Answers to put in order, by tapping one after the other. Those that have a place come first.
class QuizzOrderPageViewModel : public Ivra::BasePlugin::QuizzAnswersPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")

 public:
  QuizzOrderPageViewModel(const AnyQuizzPage& page, QuizzRunner& runner)
      : QuizzAnswersPageViewModelBase(page, std::get<QuizzOrderPage>(page).Answers, runner) {}

  const QuizzOrderPage& Model() const { return std::get<QuizzOrderPage>(GenericModel()); }
  bool AllowMultiple() const override { return true; }
  /// Gives the answer the next place, or takes its place away and closes the gap.
  void ChangeAnswerState(QuizzAnswerViewModel& answer) override;

  bool CanGoNext() const override { return std::ssize(SelectedAnswers()) >= Model().AnswerNumberInt(); }
  /// The places in the order of the file. With pictures, a last element says so: older records kept those otherwise.
  JsonArray GetStateData() const override;
  void ResetState(const JsonArray& data) override;

 private:
  /// Numbers the first so many answers, as they are shown, and no others.
  void number(int count);
};

}  // namespace Ivra::BasePlugin
