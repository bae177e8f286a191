#include <gmock/gmock.h>
#include <private/qhighdpiscaling_p.h>
#include <qpa/qplatformscreen.h>
#include <qpa/qwindowsysteminterface.h>
#include <QQuickWindow>
#include <QSemaphore>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Activation/DefaultAppActivation.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"
#include "Support/App/RunningApp.h"
#include "Support/ManualClock.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

using Framework::Page;
using UI::AppActivationUIContext;

struct Activation final : UI::IAppActivation {
  Task<> HandleAsync(AppActivationUIContext context) override {
    Contexts.push_back(context);
    if (context == AppActivationUIContext::SetupLoading) OnWaitingScreen(*this);
    co_return;
  }

  std::function<void(Activation&)> OnWaitingScreen;
  std::vector<AppActivationUIContext> Contexts;
};

/// Takes no activations.
Page otherPage(const TempFolder& folder) {
  const FilePath view = folder.Write("Other.qml", R"(import QtQuick; import Ivra.Framework.UI
    Item {
      required property QtObject viewModel
      TextButton { x: 100; y: 100; text: "More"; onClicked: menu.open(); Flyout { id: menu; contentWidth: 99; contentHeight: 99 } }
      Rectangle { objectName: "themed"; color: Style.theme.baseColor }
      focus: true
      Keys.onReleased: event => event.accepted = event.key === Qt.Key_H
    })");
  return {view.ToUrl().toString(), [] { return MakeShared<PageViewModelBase>(); }};
}

struct Shell : testing::Test {
  TempFolder Folder;
  RunningApp App;
};

TEST_F(Shell, BackKeysGoToTheDialogThenToThePageButNeverToTheWaitingScreen) {
  App.Shell().NavigateTo(otherPage(Folder));
  const auto question = Resolve<IDialogService>()->AskAsync({.Text = "Sure?"});
  App.Key(Qt::Key_Back);
  WaitFor(question);
  Settle();
  EXPECT_TRUE(App.TryFind("More"));
  App.Key(Qt::Key_Left, Qt::AltModifier);
  EXPECT_TRUE(App.TryFind("Kova"));

  App.Shell().NavigateTo(otherPage(Folder));
  for (int i = 0; i < 2; ++i) App.Click({5, 5}, Qt::BackButton);
  EXPECT_TRUE(App.Page<UI::StartPageViewModel>());
}

TEST_F(Shell, OnlyTheLatestActivationWaitsForAPageThatTakesIt) {
  const auto older = std::make_shared<Activation>(), latest = std::make_shared<Activation>();
  const auto spent = std::make_shared<Activation>();
  spent->Handled = true;
  App.Shell().NavigateTo(otherPage(Folder));
  for (const auto& activation : {older, latest, spent}) UI::Setup::ActivateShell(activation);
  Settle();
  EXPECT_TRUE(latest->Contexts.empty());

  App.Shell().GoBack();
  Settle();
  EXPECT_THAT(latest->Contexts, testing::ElementsAre(AppActivationUIContext::Start));
  EXPECT_TRUE(older->Contexts.empty() && spent->Contexts.empty());
}

TEST(FirstPage, AnActivationThatDeclinesIsOfferedToTheStartPage) {
  const auto activation = std::make_shared<Activation>();
  activation->OnWaitingScreen = [](Activation& self) { self.Handled = false; };
  const RunningApp app({.Activation = activation});
  EXPECT_THAT(activation->Contexts,
              testing::ElementsAre(AppActivationUIContext::SetupLoading, AppActivationUIContext::Start));
}

TEST(FirstPage, AnActivationThatFailsSaysWhyAndEndsOnTheStartPage) {
  const auto activation = std::make_shared<Activation>();
  activation->OnWaitingScreen = [](Activation&) { throw Exception("The file is damaged."); };
  RunningApp app({.Activation = activation, .WaitsForStart = false});
  app.Find("The file is damaged.");
  app.Tap("Close");
  app.WaitForPage<UI::StartPageViewModel>();
}

TEST_F(Shell, TheLogViewerNeedsTwoDsInARow) {
  App.Shell().NavigateTo(otherPage(Folder));
  const struct {
    const char* Why;
    QString Keys;  // Capitals with Control.
    bool IsShown;
  } cases[] = {
      {"once", "D", false},  {"another key between", "DXD", false}, {"without Control between", "DdD", false},
      {"twice", "DD", true}, {"a third only arms", "D", true},      {"the page took the key between", "DHD", false},
  };
  for (const auto& c : cases) {
    App.Key(Qt::Key_X);
    for (const QChar key : c.Keys)
      App.Key(Qt::Key(key.toUpper().unicode()), key.isUpper() ? Qt::ControlModifier : Qt::NoModifier);
    EXPECT_EQ(App.TryFind("logViewer") != nullptr, c.IsShown) << c.Why;
  }
}

TEST_F(Shell, TheLogViewerFollowsTheLog) {
  for (int i = 0; i < 2; ++i) App.Key(Qt::Key_D, Qt::ControlModifier);
  App.Find("[Info] UIService > Navigate to StartPage");
  for (const int last : {199, 399}) {
    for (int i = last - 199; i <= last; ++i) Logger("Test").Warn(QString::number(i));
    App.Find(QString("[Warn] Test > %1").arg(last));
  }
  App.Tap("Close");
  EXPECT_FALSE(App.TryFind("logViewer"));
}

TEST_F(Shell, WearsTheBackgroundAndThemeThatItIsGiven) {
  QImage picture(64, 36, QImage::Format_RGB32);
  picture.fill(Qt::green);
  picture.save((Folder / "green.png").ToString());
  const auto isGreen = [&] { return App.Picture().pixelColor(5, 5) == Qt::green; };
  App.Shell().NavigateTo(otherPage(Folder));

  IUIService& ui = App.Shell();
  ui.UpdateShellBackgroundImage(Folder.File("green.png"), Theme(Qt::blue, true));
  WaitUntil(isGreen);
  EXPECT_EQ(App.Property("themed", "color").value<QColor>().name(), "#0000ff");
  ui.UpdateShellBackgroundImage(nullptr);
  WaitUntil([&] { return !isGreen(); });
  EXPECT_EQ(App.Property("themed", "color").value<QColor>().name(), Theme().BaseColor.name());
}

TEST_F(Shell, FitsIntoItsWindowInAnotherScaleOfTheDesktop) {
  const QQuickWindow& window = *App.Shell().Window();
  const QSizeF size = window.contentItem()->size();
  QScreen* const screen = window.screen();
  const auto restore = qScopeGuard([screen] { QHighDpiScaling::setScreenFactor(screen, 1); });
  QHighDpiScaling::setScreenFactor(screen, 1.25);
  const QRect all = screen->handle()->geometry();
  QWindowSystemInterface::handleScreenGeometryChange(screen, all, all.adjusted(0, 50, 0, 0));  // Its bar grows, too.
  Settle();
  EXPECT_EQ(window.contentItem()->size(), size / 1.25);
}

/// Lets each frame of a window end only when it is told to.
struct SlowDrawing {
  QSemaphore Begun, MayEnd, Ended;

  static std::shared_ptr<SlowDrawing> Of(QQuickWindow& window, QObject& whileItLives) {
    const auto drawing = std::make_shared<SlowDrawing>();
    const auto draw = [drawing] { drawing->Begun.release(), Await(drawing->MayEnd); };
    QObject::connect(&window, &QQuickWindow::afterRendering, &whileItLives, draw, Qt::DirectConnection);
    const auto end = [drawing] { drawing->Ended.release(); };
    QObject::connect(&window, &QQuickWindow::afterFrameEnd, &whileItLives, end, Qt::DirectConnection);
    return drawing;
  }
  /// Without an event loop.
  static bool Await(QSemaphore& step) { return step.tryAcquire(1, 10'000); }
};

TEST_F(Shell, WaitsForNoFrameAlsoAfterOneThatWasPutOff) {
  QQuickWindow& window = App.Window();
  QObject slowly;
  const auto drawing = SlowDrawing::Of(window, slowly);
  const auto askForFrame = [&window] {
    window.update();
    QEvent request(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(&window, &request);
  };
  window.update();
  WaitUntil([&] { return drawing->Begun.tryAcquire(); });
  while (drawing->Ended.tryAcquire()) {
  }
  askForFrame();  // Put off.
  drawing->MayEnd.release();
  ASSERT_TRUE(SlowDrawing::Await(drawing->Ended));
  askForFrame();
  ASSERT_TRUE(SlowDrawing::Await(drawing->Begun));
  QCoreApplication::processEvents();
  EXPECT_FALSE(drawing->Ended.tryAcquire());
  drawing->MayEnd.release(1000);
}

TEST_F(Shell, KnowsOfOpenFlyouts) {
  App.Shell().NavigateTo(otherPage(Folder));
  EXPECT_FALSE(App.Shell().HasOpenPopups());
  App.Tap("More");
  EXPECT_TRUE(App.Shell().HasOpenPopups());
  App.Key(Qt::Key_Escape);
  WaitUntil([&] { return !App.Shell().HasOpenPopups(); });
}

TEST_F(Shell, ShowsANotification) {
  const Page presenter = otherPage(Folder);
  App.Shell().DisplayNotification({presenter.View, presenter.CreateViewModel()});
  EXPECT_TRUE(App.TryFind("More"));
  App.Shell().ClearNotification();
  EXPECT_FALSE(App.TryFind("More"));
}

TEST_F(Shell, ShowsANoticeUntilItIsClosed) {
  Resolve<INoticeService>()->Tell("The film is on the board.");
  App.Tap(Res::Get("Close"));
  Settle();
  EXPECT_FALSE(App.TryFind("The film is on the board."));
}

TEST(Notices, ComeBackUntilTheyAreClosedWhereTheirUserHasToKnow) {
  ManualClock clock;
  const auto notices = MakeShared<UI::NoticeService>();
  int closed = 0;
  notices->Tell("The work is a project of its own.", [&] { ++closed; });
  notices->Tell("The film is on the board.");
  QStringList shown;
  for (int i = 0; i < 4; ++i, clock.Advance(15s)) shown << notices->Message().section(u' ', 1, 1);
  EXPECT_THAT(shown, testing::ElementsAre("work", "film", "work", "work"));
  EXPECT_EQ(closed, 0);
  notices->Dismiss();
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(notices->Message(), "");
}

TEST(Fullscreen, IsRememberedForTheNextStart) {
  const auto start = [](const StartedApp& app) -> IUIService& {
    UI::Setup::ActivateShell(std::make_shared<UI::DefaultAppActivation>());
    WaitFor(app.Shell().FirstPageAsync());
    return app.Shell();
  };
  EXPECT_FALSE(start(StartedApp()).LeaveFullscreen());
  EXPECT_TRUE(start(StartedApp()).TryEnterFullscreen());
  EXPECT_TRUE(start(StartedApp()).LeaveFullscreen());
  EXPECT_FALSE(start(StartedApp()).IsFullscreen());
}

}  // namespace
}  // namespace Ivra::Testing
