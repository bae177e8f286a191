#include "Support/FakeUI.h"

#include "Ivra.Framework/Services/TaskService.h"

namespace Ivra::Testing {
namespace {

template <class T>
std::optional<T> takeFirst(std::deque<T>& queue) {
  if (queue.empty()) return std::nullopt;
  T first = std::move(queue.front());
  queue.pop_front();
  return first;
}

}  // namespace

std::shared_ptr<FakeUI> FakeUI::Install() {
  auto ui = std::make_shared<FakeUI>();
  Ioc::Instance().RegisterInstance<IUIService>(ui);
  Ioc::Instance().RegisterInstance<IDialogService>(ui);
  Ioc::Instance().Register<ITaskService, Framework::TaskService>();
  return ui;
}

QStringList FakeUI::Messages() const {
  QStringList texts;
  for (const Question& question : Questions) texts.append(question.Text);
  return texts;
}

void FakeUI::AnswerOldest(DialogResult result) { takeFirst(_openQuestions).value().SetResult(result); }

Task<DialogResult> FakeUI::AskAsync(Question question) {
  Questions.push_back(std::move(question));
  if (KeepsQuestionsOpen) return _openQuestions.emplace_back().GetTask();
  return TaskFromResult(takeFirst(Answers).value_or(DialogResult::None));
}

Task<std::optional<QString>> FakeUI::AskTextAsync(Framework::TextQuestion question) {
  Questions.push_back({.Title = question.Title, .Text = question.Label, .Primary = question.Primary});
  return TaskFromResult(takeFirst(TextAnswers));
}

Task<DialogResult> FakeUI::ShowAsync(QString view, std::shared_ptr<Framework::Dialog> viewModel) {
  Views.emplace_back(std::move(view), viewModel);
  return viewModel->ClosedAsync();
}

Subscription FakeUI::OnProgressLoading(UIProgress progress, QString title, std::function<void()> onCancel) {
  const auto place = _loadings->insert(_loadings->end(), {std::move(progress), std::move(title), std::move(onCancel)});
  return Subscription([loadings = _loadings, place] { loadings->erase(place); });
}

}  // namespace Ivra::Testing
