#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.UI/Controls/Standby/IdleTimer.h"

class QQuickWindow;

namespace Ivra::UI {

class DialogService;
class IAppActivation;
class NoticeService;
class ShellViewModel;
class ShellWindow;

/// Owns the window. What goes beyond `IUIService` is for this library alone.
class UIService final : public IUIService {
 public:
  using Dependencies = Needs<DialogService, NoticeService>;
  UIService(std::shared_ptr<DialogService> dialogs, std::shared_ptr<NoticeService> notices);
  ~UIService() override;

  /// Hands the activation to the shell. The first call also makes the window, which opens with `firstPage`, or with
  /// the page that follows it at once.
  void ActivateShell(std::shared_ptr<IAppActivation> activation, Framework::Page firstPage);
  /// As the window's close button does, in the event loop's next turn. The program ends with its window.
  void CloseWindow();
  /// Ends the page and the window, while the services that they use still live.
  void CloseShell();

  /// Null before the first activation.
  QQuickWindow* Window() const;
  /// Ends when all changes so far are on the screen, or when it is clear that nothing is drawn.
  Task<> NextFrameAsync();
  /// Once the next frame is there, frees what is kept of the pages before it.
  Task<> TidyUpAsync();
  /// Ends when the first page after the waiting screens has been drawn. At once where there is no window.
  Task<> FirstPageAsync() const;

  /// The presenter's view lies over the page and fills the window.
  void DisplayNotification(Framework::UI::HostedView presenter);
  void ClearNotification() { DisplayNotification({}); }
  void SetSystemTheme(Framework::ApplicationTheme theme) { _systemTheme = theme; }

  using IUIService::GoBackTo, IUIService::NavigateTo;
  void NavigateTo(Framework::Page page) override;
  void GoBack() override;
  void GoBackTo(Framework::Page page) override;
  std::shared_ptr<QObject> CurrentPage() const override;
  QSize ScreenSize() const override;
  bool IsFullscreen() const override;
  bool TryEnterFullscreen() override;
  bool LeaveFullscreen() override;
  void UpdateShellBackgroundImage(std::shared_ptr<Framework::IIvraFile> background, Theme theme) override;
  std::shared_ptr<Framework::IIvraFile> AppBackground() const override;
  Theme CurrentTheme() const override;
  bool HasOpenPopups() const override;
  Framework::ApplicationTheme SystemTheme() const override { return _systemTheme; }

 private:
  void createWindow();
  void openWindow();
  void showWindow(bool isFullscreen);
  void updateScreenSaver();
  void onNavigated();
  void onFirstPage();
  void onDeserted();

  const std::shared_ptr<ShellViewModel> _shell;
  std::unique_ptr<ShellWindow> _window;
  IdleTimer _visit;                          // Of a kiosk.
  std::shared_ptr<const void> _screenSaver;  // Held while it is suspended.
  Framework::ApplicationTheme _systemTheme = Framework::ApplicationTheme::Light;
  bool _hasReachedFirstPage = false;
  TaskSource<> _firstPage;
  Timer _opening;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
