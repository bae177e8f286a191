#pragma once
#include <QStringList>
#include <deque>
#include <list>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::Testing {

/// The window and its user, for tests without a window: it notes what is asked of it, and answers dialogs.
class FakeUI final : public IUIService, public IDialogService {
 public:
  /// Registers one as `IUIService` and `IDialogService`, with the real `ITaskService` on top.
  static std::shared_ptr<FakeUI> Install();

  /// Each as "To StartPage", "Back" or "Back to StartPage".
  QStringList Navigations;

  /// All messages, failures and questions so far, and their texts.
  std::vector<Question> Questions;
  QStringList Messages() const;

  /// The user's next answers. Where none is left, the user cancels at once.
  std::deque<DialogResult> Answers;
  std::deque<QString> TextAnswers;
  /// Leaves messages and questions open until `AnswerOldest`.
  bool KeepsQuestionsOpen = false;
  void AnswerOldest(DialogResult result = DialogResult::None);

  /// The dialogs shown by address. Each stays open until its view-model closes.
  std::vector<std::pair<QString, std::shared_ptr<Framework::Dialog>>> Views;

  struct Loading {
    UIProgress Progress;
    QString Title;
    std::function<void()> OnCancel;
  };
  /// The loading indicators that are open now, the oldest first.
  const std::list<Loading>& Loadings() const { return *_loadings; }

  QSize Screen{1920, 1080};
  bool Fullscreen = false;
  bool PopupIsOpen = false;
  std::shared_ptr<Framework::IIvraFile> Background;
  Theme ShellTheme;

  using IUIService::GoBackTo, IUIService::NavigateTo;
  void NavigateTo(Framework::Page page) override { Navigations.append("To " + page.Name()); }
  void GoBack() override { Navigations.append("Back"); }
  void GoBackTo(Framework::Page page) override { Navigations.append("Back to " + page.Name()); }
  std::shared_ptr<QObject> CurrentPage() const override { return nullptr; }
  QSize ScreenSize() const override { return Screen; }
  bool IsFullscreen() const override { return Fullscreen; }
  bool TryEnterFullscreen() override { return Fullscreen = true; }
  bool LeaveFullscreen() override { return std::exchange(Fullscreen, false); }
  void UpdateShellBackgroundImage(std::shared_ptr<Framework::IIvraFile> background, Theme theme) override {
    Background = std::move(background);
    ShellTheme = theme;
  }
  std::shared_ptr<Framework::IIvraFile> AppBackground() const override { return Background; }
  Theme CurrentTheme() const override { return ShellTheme; }
  bool HasOpenPopups() const override { return PopupIsOpen; }
  Framework::ApplicationTheme SystemTheme() const override { return Framework::ApplicationTheme::Light; }

  Task<DialogResult> AskAsync(Question question) override;
  Task<std::optional<QString>> AskTextAsync(Framework::TextQuestion question) override;
  Task<DialogResult> ShowAsync(QString view, std::shared_ptr<Framework::Dialog> viewModel) override;
  Subscription OnProgressLoading(UIProgress progress, QString title, std::function<void()> onCancel) override;

 private:
  std::deque<TaskSource<DialogResult>> _openQuestions;
  std::shared_ptr<std::list<Loading>> _loadings = std::make_shared<std::list<Loading>>();
};

}  // namespace Ivra::Testing
