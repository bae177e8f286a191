#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Sdk/Plugins/IItemActionPlugin.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "Start/StartPageFixture.h"
#include "Support/FakeDesktop.h"
#include "Support/FakePickers.h"

namespace Ivra::Testing {
namespace {

class SettingsPage : public StartPage {
 protected:
  SettingsPage() {
    Start();
    Tap("Settings");
  }
  /// Of the last in the list.
  static QString SourceName() {
    const auto source = Resolve<UniverseService>()->Sources().Snapshot().back();
    return source->Category() + " - " + source->Name();
  }
  static double Interval() { return Resolve<ISettings>()->Get(Settings::Workspace::AutoResetInterval); }

  const std::shared_ptr<FakePickers> Pickers = FakePickers::Install();
};

TEST_F(SettingsPage, AddsALocationStartsThereAndRemovesIt) {
  const QString documents = SourceName();
  Tap(documents);
  EXPECT_FALSE(App->Find("Remove")->isEnabled());

  Pickers->Answer = {Elsewhere.MakeFolder("Shows/Alpha")};
  Tap("Add a folder");
  WaitUntil([&] { return SourceName().endsWith("Shows"); });
  const QString shows = SourceName();
  Tap(shows);
  Tap("Start here");
  EXPECT_TRUE(Resolve<UniverseService>()->Sources().Snapshot().back()->IsStartingSource());
  EXPECT_FALSE(App->Find("Start here")->isEnabled());
  App->SavePicture("settings-page");

  Tap("Remove");
  WaitUntil([&] { return !App->TryFind(shows); });
  Tap("Back");
  EXPECT_THAT(SourceNames(), testing::ElementsAre("Documents"));
}

TEST_F(SettingsPage, KeepsTheLocationOfTheProjectThatWaitsBehindIt) {
  AddShows().AddUniverses({"Alpha"});
  const auto shows = Resolve<UniverseService>()->Sources().Snapshot().back();
  Resolve<AppService>()->OpenNewProject(WaitFor(shows->GetUniverseAsync("Alpha")));
  App->Shell().NavigateTo<UI::SettingsPageViewModel>(UI::SettingsPageArgs{.ReturnToProject = true});
  Tap(SourceName());
  EXPECT_FALSE(App->Find("Remove")->isEnabled());
}

TEST_F(SettingsPage, SwitchesTheKioskAndTakesTwoDigitsForItsInterval) {
  EXPECT_FALSE(App->TryFind("kioskOptions"));
  Tap("kioskSwitch");
  EXPECT_TRUE(Resolve<ISettings>()->Get(Settings::Kiosk));
  EXPECT_TRUE(Resolve<FakeScreenSaver>()->IsSuspended());
  EXPECT_EQ(App->Property("autoResetInterval", "text"), "10");
  App->SavePicture("settings-kiosk");

  Tap("autoResetInterval");
  App->Key(Qt::Key_A, Qt::ControlModifier);
  App->Type("４x57");
  EXPECT_EQ(Interval(), 45);
  App->Key(Qt::Key_A, Qt::ControlModifier);
  App->Type("1,5");
  EXPECT_EQ(Interval(), 1.5);
  App->Key(Qt::Key_A, Qt::ControlModifier);
  App->Key(Qt::Key_Delete);
  EXPECT_EQ(Interval(), 1.5);
  App->Key(Qt::Key_Return);
  EXPECT_EQ(Interval(), 0);

  Tap("kioskSwitch");
  EXPECT_FALSE(Resolve<ISettings>()->Get(Settings::Kiosk));
}

struct LatePlugin final : Sdk::IItemActionPlugin {
  static constexpr auto Id = "Test.LatePlugin";
  static inline QUrl Panel;
  struct Cache final : Sdk::IPluginCache {
    bool IsCleared = false;
    Task<> ClearCacheAsync(ItemProgressInfo) override {
      IsCleared = true;
      co_return;
    }
  };

  void Initialize(Info& info) override {
    info.SettingsPanel = Sdk::ViewInfo::Of<QObject>(Panel.toString());
    info.Cache = Resolve<Cache>();
  }
  Actions CreateActions(const std::shared_ptr<Sdk::IWorkspaceItemInstance>&) override { return {}; }
};

TEST_F(SettingsPage, ShowsTheSectionOfAPluginThatComesLateAndClearsItsCache) {
  LatePlugin::Panel = Elsewhere
                          .Write("Late.qml", R"(import QtQuick
    Item { required property QtObject viewModel; objectName: "late"; implicitHeight: 40 })")
                          .ToUrl();
  const auto cache = std::make_shared<LatePlugin::Cache>();
  Ioc::Instance().RegisterInstance(cache);
  Resolve<PluginService>()->Register<LatePlugin>();

  EXPECT_EQ(App->Find("late")->height(), 40);
  Tap("Clear the cache");
  WaitUntil([&] { return cache->IsCleared; });
}

TEST_F(SettingsPage, FullScreenIsEnteredAndLeftByTouch) {
  EXPECT_FALSE(Resolve<FakeScreenSaver>()->IsSuspended());
  Tap("Full screen");
  EXPECT_TRUE(App->Shell().IsFullscreen());
  EXPECT_TRUE(Resolve<FakeScreenSaver>()->IsSuspended()) << "an audience looks at it";
  Tap("Leave full screen");
  EXPECT_FALSE(App->Shell().IsFullscreen());
  EXPECT_FALSE(Resolve<FakeScreenSaver>()->IsSuspended());
}

}  // namespace
}  // namespace Ivra::Testing
