#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.UI/Controls/Board/Instance/IBoardServices.h"
#include "Support/App/RunningApp.h"
#include "Support/Project/ServedProject.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

struct NotePlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Test.NotePlugin";

  void Initialize(Info& kind) override {
    kind.SetExtension<Sdk::IItemExtension>();
    kind.AddIdentifier(ResourceStoreType::File, {"txt"});
  }
};

struct Registrar final : Sdk::IPluginRegistar {
  void Register(Sdk::IPluginRegisterizer& plugins) override { plugins.Register<NotePlugin>(); }
};

TEST(Services, TheStartedProgramOpensAProjectWithItsPluginsAndTheBoardFollowsTheSettings) {
  const RunningApp app({.Plugins = {.OtherPlugins = {UI::PluginAssembly::Of<Registrar>("Test plugins")}}});
  EXPECT_EQ(Resolve<UniverseService>()->Sources().Count(), 2);

  const auto board = Resolve<UI::IBoardServices>();
  std::optional<Core::ItemMenuPosition> position;
  const auto listening = board->SettingsChanged.Subscribe([&] { position = board->Settings().PresenterPosition; });
  const ServedProject project;
  project.Write("_meta.json", R"({"menu": {"position": "Left"}})");
  project.Write("hello.txt");
  project.Show("hello.txt");
  EXPECT_EQ(position, Core::ItemMenuPosition::Left);
  Resolve<ISettings>()->Set(Settings::Workspace::Presenter::Position, SideBarSide::Right);
  EXPECT_EQ(position, Core::ItemMenuPosition::Right);

  project.SaveAndReopen();
  ASSERT_EQ(project->Workspace().Count(), 1);
  EXPECT_EQ(project->Workspace()[0]->Item()->TypeId(), NotePlugin::Id);
  WaitFor(board->CloseItemInstanceAsync(project->Workspace()[0]));
  EXPECT_TRUE(project->Workspace().IsEmpty());
  EXPECT_EQ(app.Troubles(), QStringList());
}

TEST(Services, EndOnlyOnceNothingWritesIntoTheSessionAnyMore) {
  static std::atomic_bool isWriting;
  const auto write = [](Core::UI::ImportTarget target) -> Task<std::shared_ptr<IIvraFile>> {
    co_await RunInBackground([token = target.Progress.CancellationToken] {
      for (isWriting = true; !token.stop_requested();) QThread::msleep(1);
      isWriting = false;
    });
    throw OperationCanceledException();
  };
  std::optional<StartedApp> app(std::in_place);
  Resolve<AppService>()->OpenNewProject();
  WaitFor(Resolve<AppService>()->PrepareProjectAsync());
  auto film = Resolve<AppService>()->CurrentProject()->Imported().CreateImportItem("Film.txt", {Logger("Test"), write});
  Safe::Forget(std::exchange(film, {})->EnsureLoadedAsync());
  WaitUntil([] { return isWriting.load(); });
  app.reset();
  EXPECT_FALSE(isWriting);
}

TEST(Services, EndOnlyOnceAProjectThatIsBeingClosedHasGivenBackAllThatItTook) {
  const TempFolder documents;
  std::optional<StartedApp> app(std::in_place,
                                UI::SetupHandler{.OtherPlugins = {UI::PluginAssembly::Of<Registrar>("Test plugins")}});
  Resolve<AppService>()->OpenNewProject();
  WaitFor(Resolve<AppService>()->PrepareProjectAsync());
  for (const char* name : {"a.txt", "b.txt", "c.txt", "d.txt", "e.txt"}) {
    documents.Write(name);
    const auto project = Resolve<AppService>()->CurrentProject();
    WaitFor(project->Imported().CreateFileImportItem(documents.File(name), /*move=*/true)->EnsureLoadedAsync());
  }
  const QStringList left = documents.Tree();
  Safe::Forget(Resolve<AppService>()->CloseProjectAsync());
  app.reset();
  EXPECT_EQ(left, QStringList());
  EXPECT_EQ(documents.Tree().size(), 5);
}

}  // namespace
}  // namespace Ivra::Testing
