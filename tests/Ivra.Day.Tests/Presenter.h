#pragma once
#include <gmock/gmock.h>
#include <filesystem>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Ivra.UI/Activation/Activations.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/App/PresentedProject.h"
#include "Support/FakePickers.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {

/// Somebody at the whole program, with its own plug-ins and in real time. Only the desktop is played.
class Presenter : public testing::Test {
 protected:
  static FilePath Samples() { return FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples"; }

  /// Ends the running program without a word, as a kill does.
  void Start(QSize size, QStringList arguments = {}) {
    if (App) EXPECT_THAT(Troubles(), testing::IsEmpty());
    App.reset();
    Pickers = FakePickers::Install();
    App.emplace(AppOptions{Plugins, UI::ActivationFromArgs({std::move(arguments), Files.Path()}), size});
  }
  void TearDown() override {
    if (HasFailure()) Look("failed");
    EXPECT_FALSE(HasFailure()) << "at or after " << _lastTapped.toStdString();
    EXPECT_THAT(Troubles(), testing::IsEmpty());
    if (Project()) WaitFor(Resolve<AppService>()->CloseProjectAsync());
  }

  /// What the log complains of, without what the day has in store.
  virtual QStringList Troubles() const { return App->Troubles(); }

  static std::shared_ptr<Core::UI::Project> Project() { return Resolve<AppService>()->CurrentProject(); }
  UI::Board& Board() const { return dynamic_cast<UI::Board&>(*App->Find("board")); }

  /// Once it is there, can be pressed, and stands still.
  QPointF WhereStill(const QString& name) {
    _lastTapped = name;
    QPointF place;
    WaitUntil([&] {
      for (int frame = 0; frame < 2; ++frame) WaitFor(App->Shell().NextFrameAsync());
      WaitFor(Delay(50ms));
      const QQuickItem* button = App->TryFind(name);
      return button && button->isEnabled() && std::exchange(place, App->CentreOf(name)) == App->CentreOf(name);
    });
    return place;
  }
  void Tap(const QString& name) {
    App->Tap(WhereStill(name));
    Settle();
  }
  void Choose(const char* key) { Tap(Res::Get(key)); }

  void OpenSideBar() {
    UI::SideBarViewModel& bar = *App->WaitForPage<UI::ProjectPageViewModel>()->LeftBar();
    if (!bar.IsOpen()) Tap("leftMenu");
    WaitUntil([&] { return App->Property("leftBar", "shown") == 1; });
    bar.OnUserInteraction();
  }
  void SaveAs(const QString& name) {
    OpenSideBar();
    Choose("ProjectPage.SideBar.Action.Save");
    App->Find("saveButton");
    App->Type(name);
    Look("save");
    Tap("saveButton");
    WaitUntil([&] { return Project() && Project()->Name() == name && !Resolve<IDialogService>()->IsLoading(); });
  }

  /// Waits until the board has so many items, all shown and at rest.
  void AwaitItems(qsizetype count) {
    WaitUntil([&] {
      if (!App->TryFind("board") || std::ssize(Board().AllItems()) != count) return false;
      return std::ranges::all_of(Board().AllItems(), [](const UI::BoardItem* item) {
        const QQuickItem* view = item->Content().View();
        return item->Instance().State() == ItemInstanceState::Prepared && view &&
               view->property("isInitialized") != false && !item->IsManipulatedOrAnimated();
      });
    });
  }

  /// No text on the screen is a key that a table lacks.
  void Look(const QString& step) const {
    App->SavePicture(Res::GetCurrentCulture().name().left(2) + '-' + step);
    for (const QQuickItem* item : FindChildrenImplementing<QQuickItem>(App->Window().contentItem()))
      EXPECT_FALSE(item->property("text").toString().contains(QRegularExpression(R"(\[[A-Z][\w.]+\])")))
          << step.toStdString() << ": " << item->property("text").toString().toStdString();
  }

  UI::SetupHandler Plugins = UI::ProgramPlugins();
  TempFolder Files;
  std::shared_ptr<FakePickers> Pickers;
  std::optional<RunningApp> App;

 private:
  QString _lastTapped;
};

}  // namespace Ivra::Testing
