#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzAnswersPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// A question with one answer, or several. The answer may decide which page comes next.
class QuizzQuestionPageViewModel : public Ivra::BasePlugin::QuizzAnswersPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")

 public:
  QuizzQuestionPageViewModel(const AnyQuizzPage& page, QuizzRunner& runner)
      : QuizzAnswersPageViewModelBase(page, std::get<QuizzQuestionPage>(page).Answers, runner) {}

  const QuizzQuestionPage& Model() const { return std::get<QuizzQuestionPage>(GenericModel()); }
  bool AllowMultiple() const override { return Model().AllowMultiple; }
  void ChangeAnswerState(QuizzAnswerViewModel& answer) override;

  bool CanGoNext() const override { return !SelectedAnswers().empty(); }
  /// The page's own comes first, then that of the first checked answer.
  QString NextPageId() const override;
  bool HasCloseMarker() const override;
  void Enter() override;
  JsonArray GetStateData() const override;
  void ResetState(const JsonArray& data) override;
  void StoreAnswer() override;

 private:
  void check(QuizzAnswerViewModel& answer, bool isChecked);
  void storeNames();
};

}  // namespace Ivra::BasePlugin
