#include "Ivra.UI/Services/Shell/UIService.h"

#include <QFontDatabase>
#include <QPointer>
#include <QScreen>
#include <QSettings>

#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/UI/NextSignal.h"
#include "Ivra.Framework/UI/Readiness.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Platform/DesktopWindows.h"
#include "Ivra.Platform/ScreenSaver.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Services/Shell/ILoadingPage.h"
#include "Ivra.UI/Services/Shell/ShellViewModel.h"
#include "Ivra.UI/Services/Shell/ShellWindow.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"UIService"};
constexpr auto fullscreenKey = "fullscreen";
constexpr double shareOfScreenWhenRestored = 0.8;
/// Most starts have their first page sooner, and are spared the frames of the waiting screen.
constexpr Milliseconds longestWaitForFirstPage = 150ms;
/// What the first page shows comes with the window, if it is there by then. After that it could only follow the first
/// frame, for which the home thread waits.
constexpr Milliseconds longestWaitForContent = 100ms;

QSettings windowPreferences() {
  return QSettings((ApplicationData::LocalFolder() / "window.ini").ToString(), QSettings::IniFormat);
}

/// Ends when the page has read what it shows first, all boards in that view have been filled, and the pictures and the
/// ink that are to be seen are there.
Task<> contentAsync(QPointer<QQuickItem> view, std::shared_ptr<ILoadingPage> page, std::stop_token token) {
  if (page) co_await WaitAsync(page->LoadedAsync(), token);
  const auto isFilling = [](Board* board) {  // Its items come one by one, as each is prepared.
    const auto instances = board->ItemsSource().Instances;
    return !board->Canvas().isVisible() || (instances && std::ssize(board->Canvas().Items()) < instances->Count());
  };
  while (view) {
    const std::vector<Board*> boards = FindChildrenImplementing<Board>(view);
    const auto filling = std::ranges::find_if(boards, isFilling);
    if (filling == boards.end()) break;
    NextSignal change;
    change.Watch(&(*filling)->Canvas(), &QQuickItem::visibleChanged);
    change.Watch(&(*filling)->Canvas(), &QQuickItem::childrenChanged);
    co_await change.WaitAsync(token);
  }
  co_await WaitUntilLoadedAsync(view, token);
  if (view) co_await SharpenAsync(view, token);
}

Task<> showFirstPageAsync(QPointer<ShellWindow> window, std::shared_ptr<ILoadingPage> page, std::function<void()> open,
                          TaskSource<> shown) {
  if (!window->isVisible()) {
    std::stop_source patience;
    const Task<> content = contentAsync(window->contentItem(), page, patience.get_token());
    co_await FailureOf(WithTimeout(content, longestWaitForContent, {}));
    patience.request_stop();
  }
  if (!window) co_return;
  const Task<bool> frame = window->NextFrameAsync();
  open();
  if (co_await frame) logger.Info("First page is on the screen");  // The benchmark of the start waits for this line.
  shown.SetResult();
}

}  // namespace

UIService::UIService(std::shared_ptr<DialogService> dialogs, std::shared_ptr<NoticeService> notices)
    : _shell(MakeShared<ShellViewModel>(std::move(dialogs), std::move(notices))) {
  const PageStack& pages = *_shell->NavigationFrame();
  _subscriptions += pages.Navigating.Subscribe([](const Page& page) { logger.Info("Navigate to " + page.Name()); });
  _subscriptions += pages.Navigated.Subscribe([this] { onNavigated(); });
  for (const Event<>* isDeserted : {&_visit.Idle, &_visit.HeldUpByDialog})
    _subscriptions += isDeserted->Subscribe([this] { onDeserted(); });
}

UIService::~UIService() = default;

void UIService::ActivateShell(std::shared_ptr<IAppActivation> activation, Page firstPage) {
  if (!_window) {
    createWindow();
    NavigateTo(std::move(firstPage));
    _opening.Start(longestWaitForFirstPage, [this] { openWindow(); });
  }
  _shell->OnActivation(std::move(activation));
}

void UIService::createWindow() {
  Safe::Forget(RunInBackground([] { QFontDatabase::families(); }));  // While this thread loads OpenGL.
  _window = std::make_unique<ShellWindow>(_shell);
  const QRect free = _window->screen()->availableGeometry();
  QRect restored({}, free.size() * shareOfScreenWhenRestored);
  restored.moveCenter(free.center());
  _window->setGeometry(Platform::DesktopArrangesWindows() ? restored : free);
  // Boards are filled once they have a size, and Qt would give them one only as the window is shown.
  _window->contentItem()->setSize(free.size());
  const auto onResized = [this] { Safe::Run([this] { FrameSizeChanged.Raise(_window->size()); }); };
  QObject::connect(_window.get(), &QWindow::widthChanged, _window.get(), onResized);
  QObject::connect(_window.get(), &QWindow::heightChanged, _window.get(), onResized);
  QObject::connect(_window.get(), &QWindow::visibilityChanged, _window.get(), [this] { updateScreenSaver(); });
}

/// An audience looks at the screen, and nobody touches it.
void UIService::updateScreenSaver() {
  const bool hasAudience = _window && (_shell->IsKiosk() || _window->visibility() == QWindow::FullScreen);
  _screenSaver = hasAudience ? Resolve<Platform::ScreenSaver>()->Suspend() : nullptr;
}

void UIService::openWindow() {
  _opening.Stop();
  if (!_window->isVisible()) showWindow(windowPreferences().value(fullscreenKey).toBool());
}

/// One Wayland compositor ends the program when a window goes from the full screen to maximised in one step.
void UIService::showWindow(bool isFullscreen) {
  if (!isFullscreen && IsFullscreen() && QGuiApplication::platformName().startsWith("wayland")) {
    _window->showNormal();
    const auto maximize = [window = _window.get()] { window->showMaximized(); };
    QObject::connect(_window.get(), &QWindow::windowStateChanged, _window.get(), maximize,
                     Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
    return;
  }
  _window->setVisibility(isFullscreen ? QWindow::FullScreen : QWindow::Maximized);
}

void UIService::CloseWindow() {
  if (_window) QMetaObject::invokeMethod(_window.get(), &QWindow::close, Qt::QueuedConnection);
}

void UIService::CloseShell() {
  _opening.Stop();
  _firstPage = {};  // Whoever still waits is cancelled, and lets go of this service.
  _subscriptions.Clear();
  _visit.SetMinutes(0);
  _shell->NavigationFrame()->Clear();
  _shell->Dialogs()->AbandonAll();
  ClearNotification();
  _window.reset();
  updateScreenSaver();
}

void UIService::onNavigated() {
  const auto page = std::dynamic_pointer_cast<PageViewModelBase>(CurrentPage());
  if (_window && page && !page->IsTransient() && !std::exchange(_hasReachedFirstPage, true)) onFirstPage();
  Navigated.Raise();
}

void UIService::onFirstPage() {
  _opening.Stop();  // The window comes with what this page shows.
  const auto followKiosk = [this] {
    const auto settings = Resolve<ISettings>();
    _shell->SetIsKiosk(settings->Get(Settings::Kiosk));
    _visit.SetMinutes(_shell->IsKiosk() ? settings->Get(Settings::Workspace::AutoResetInterval) : 0);
    updateScreenSaver();
  };
  _subscriptions += Resolve<ISettings>()->ParameterChanged.Subscribe([followKiosk](const QString&) { followKiosk(); });
  followKiosk();
  const auto page = std::dynamic_pointer_cast<ILoadingPage>(CurrentPage());
  const Framework::UrgentScope beforeAllElse;
  Safe::Forget(showFirstPageAsync(_window.get(), page, [this] { openWindow(); }, _firstPage));
}

/// What a visitor has left open gives way to the board, as it does to what is opened from outside. The board and the
/// start page have a standby of their own.
void UIService::onDeserted() {
  const auto page = std::dynamic_pointer_cast<PageViewModelBase>(CurrentPage());
  if (!page || std::dynamic_pointer_cast<IActivationHandlerPage>(page)) return;
  _shell->Dialogs()->AbandonAll();
  page->OnPageWanted();
}

Task<> UIService::FirstPageAsync() const { return _window ? _firstPage.GetTask() : CompletedTask(); }

QQuickWindow* UIService::Window() const { return _window.get(); }

Task<> UIService::NextFrameAsync() {
  const QPointer<ShellWindow> window = _window.get();
  if (window && !window->isVisible()) co_await Yield();  // It may be about to open, with the page that asks.
  if (window && !window->isVisible() && _hasReachedFirstPage) co_return co_await FirstPageAsync();
  if (window && window->isVisible()) co_await window->NextFrameAsync();
}

Task<> UIService::TidyUpAsync() {
  co_await NextFrameAsync();
  if (_window) _window->TidyUp();
}

void UIService::DisplayNotification(Framework::UI::HostedView presenter) {
  _shell->SetNotification(std::move(presenter));
}

void UIService::NavigateTo(Page page) { _shell->NavigationFrame()->NavigateTo(std::move(page)); }

void UIService::GoBack() { _shell->NavigationFrame()->GoBack(); }

void UIService::GoBackTo(Page page) { _shell->NavigationFrame()->GoBackTo(std::move(page)); }

std::shared_ptr<QObject> UIService::CurrentPage() const { return _shell->NavigationFrame()->Current().ViewModel; }

QSize UIService::ScreenSize() const {
  const QScreen* screen = _window ? _window->screen() : QGuiApplication::primaryScreen();
  return screen ? screen->size() * screen->devicePixelRatio() : QSize();
}

bool UIService::IsFullscreen() const { return _window && _window->windowStates().testFlag(Qt::WindowFullScreen); }

bool UIService::TryEnterFullscreen() {
  if (!_window) return false;
  showWindow(true);
  windowPreferences().setValue(fullscreenKey, true);
  return true;
}

bool UIService::LeaveFullscreen() {
  if (!IsFullscreen()) return false;
  showWindow(false);
  windowPreferences().setValue(fullscreenKey, false);
  return true;
}

void UIService::UpdateShellBackgroundImage(std::shared_ptr<Framework::IIvraFile> background, Theme theme) {
  _shell->SetAppBackground(std::move(background));
  _shell->SetCurrentTheme(theme);
}

std::shared_ptr<Framework::IIvraFile> UIService::AppBackground() const { return _shell->AppBackground(); }

Theme UIService::CurrentTheme() const { return _shell->CurrentTheme(); }

bool UIService::HasOpenPopups() const { return _shell->Dialogs()->IsOpen() || (_window && _window->HasOpenPopups()); }

}  // namespace Ivra::UI
