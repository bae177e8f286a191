#include <gmock/gmock.h>

#include <QTemporaryDir>
#include <future>

#include "Ivra.Core.UI/Services/Plugins/ItemActionsService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Sdk/Plugins/ISlideshowIOPlugin.h"
#include "Ivra.Sdk/Services/IExternalAppService.h"
#include "Support/LogRecorder.h"
#include "Support/Matchers.h"
#include "Support/Project/ServedProject.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;

struct CloudPlugin : Sdk::ICloudStoragePlugin, Sdk::ICloudSourcesBackgroundCacheUpdater {
  static constexpr auto Id = "Test.Cloud";

  Task<> LoadSourcesAsync() override {
    Heard << "load";
    for (const char* name : {"By", "Ay", "Ax", "AX"}) add(name);
    co_return;
  }
  Task<> AddSourceAsync(QString relativeId, Sdk::UniverseSourceActivationAttributes) override {
    co_return add(relativeId, true);
  }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>& source) override {
    Heard << "removed " + source->Name();
  }
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource>,
                                                        std::shared_ptr<IBackgroundUpdateProgress>) override {
    co_return nullptr;
  }
  Task<BackgroundUpdateEndStatus> UpdateSourceCacheAsync(std::shared_ptr<ICloudUniverseSource> source,
                                                         std::shared_ptr<IBackgroundUpdateProgress>,
                                                         SourceCacheUpdateMode) override {
    Heard << "update " + source->Name();
    co_return BackgroundUpdateEndStatus::Success;
  }
  Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync(std::shared_ptr<ICloudUniverseSource>) override {
    co_return std::nullopt;
  }

  QStringList Heard;

 private:
  void add(const QString& name, bool isDefault = false) const {
    Resolve<Sdk::IUniverseCloudSourceRegistar>()->RegisterCloudSource(
        *this, {.RelativeId = name, .Name = name, .Category = name.first(1), .SetDefault = isDefault});
  }
};

struct OfflineCloudPlugin final : CloudPlugin {
  static constexpr auto Id = "Test.Offline";
  Task<> LoadSourcesAsync() override {
    Heard << "load";
    throw Exception("offline");
  }
};

class Sources : public testing::Test {
 protected:
  static UniverseService& registry() { return *Resolve<UniverseService>(); }

  static QStringList names() {
    QStringList list;
    for (const auto& source : registry().Sources()) list << source->Name();
    return list;
  }
  static QStringList loadedNames() {
    WaitFor(registry().EnsureSourcesLoadedAsync());
    Settle();
    return names();
  }

  static void nameInSettings(const FilePath& folder) {
    const MetadataContainer layer(JsonObject{
        {"kova", JsonObject{{"sources", JsonObject{{"local", JsonArray{"no whole path", folder.ToString()}}}}}}});
    Resolve<SettingsService>()->SetCurrentSource(&layer);
  }

  static QStringList heardBy(size_t provider) {
    return std::dynamic_pointer_cast<CloudPlugin>(registry().GetSourceProviders().at(provider).Provider)->Heard;
  }

  LogRecorder log;
  TempFolder disk;
  ServedProject services;
};

TEST_F(Sources, LoadInTheirOrderAndFoldersComeBackUntilTheyAreRemoved) {
  for (const char* folder : {"Work/Kovalis", "Shows", "Shows"})
    WaitFor(registry().AddCustomLocalSourceAsync(disk.MakeFolder(folder)));
  EXPECT_THROW(WaitFor(registry().AddCustomLocalSourceAsync(disk / "Missing")), Exception);

  Framework::Disk::Delete(disk / "Shows");  // As a stick that is not plugged in yet, while others are.
  services.Crash();
  services.Register<CloudPlugin>();
  nameInSettings(disk / "Company");
  Resolve<FakeDriveWatcher>()->Present["usb"] = disk.MakeFolder("Stick").ToString();
  EXPECT_THAT(loadedNames(),
              ElementsAre("Samples", "Documents", "Work", "Shows", "Company", "Stick", "Ax", "Ay", "By"));
  EXPECT_EQ(registry().Sources()[2]->Description(), disk.Path().ToString());

  const auto work = registry().Sources()[2];
  EXPECT_EQ(registry().GetSourceByPath(work->UId().toUpper()), work);
  Resolve<ISettings>()->Set(Settings::Start::Sources::Default, work->UId());
  registry().RemoveSource(work);
  EXPECT_EQ(Resolve<ISettings>()->Get(Settings::Start::Sources::Default), "");

  services.Crash();
  EXPECT_THAT(loadedNames(), ElementsAre("Samples", "Documents", "Shows"));
}

TEST_F(Sources, OneFolderIsOneSourceWhicheverWayItWasAdded) {
  loadedNames();
  const FilePath documents = services.Folder().Parent();
  EXPECT_EQ(WaitFor(registry().AddCustomLocalSourceAsync(documents))->Origin(), UniverseOrigin::Local);
  EXPECT_THAT(names(), ElementsAre("Samples", "Documents"));
}

TEST_F(Sources, ThoseOfTheSettingsComeOnceALayerNamesThem) {
  loadedNames();
  nameInSettings(disk.MakeFolder("Company"));
  nameInSettings(disk.MakeFolder("Later"));
  EXPECT_THAT(loadedNames(), ElementsAre("Samples", "Documents", "Company"));
}

TEST_F(Sources, ComeAndGoWithTheirDrives) {
  loadedNames();
  disk.MakeFolder("Stick/Kovalis/Fair");
  const auto& drives = Resolve<FakeDriveWatcher>()->Report;
  drives.Added("usb", (disk / "Stick").ToString());
  Settle();
  const auto universe = WaitFor(registry().TryFindUniverseByPathAsync("ANY//Fair"));
  ASSERT_TRUE(universe);

  drives.Removed("usb");
  EXPECT_THAT(loadedNames(), ElementsAre("Samples", "Documents"));
  EXPECT_EQ(universe->Source()->Availability(), SourceAvailability::Unplugged);
  EXPECT_FALSE(WaitFor(registry().TryFindUniverseByPathAsync(universe->UId())));

  drives.Added("usb", (disk / "Stick").ToString());
  Settle();
  EXPECT_TRUE(WaitFor(registry().TryFindUniverseByPathAsync(universe->UId())));
}

TEST_F(Sources, ACardReaderThatFallsSilentHoldsUpNoOther) {
  const QTemporaryDir folder("/dev/shm/reader-XXXXXX");
  const FilePath reader(folder.path());
  Resolve<FakeDriveWatcher>()->Present["usb"] = folder.path();
  loadedNames();

  std::promise<void> silence;
  const auto wait = [answer = silence.get_future().share()] { return answer.wait(), true; };
  EXPECT_THROW(WaitFor(AskDisk(reader, wait, 0ms)), TimeoutException);
  for (int i = 0; i < 2 * QThread::idealThreadCount(); ++i) Safe::Forget(ReadDisk(reader, wait));
  EXPECT_NO_THROW(WaitFor(WithTimeout(registry().LookAtDisksAsync(nullptr), 10s, "A save waits for it.")));
  silence.set_value();
}

TEST_F(Sources, OnlyADefaultThatIsGoneForGoodIsForgotten) {
  const QString away = "CustomUserLocalLocation/" + QUrl::toPercentEncoding((disk / "Share").ToString());
  const struct {
    const char* Why;
    QString Default;
    bool IsForgotten;
  } cases[] = {
      {"a drive may be plugged in again", "RemovableDevice/stick", false},
      {"a share of the settings may be mounted", away, false},
      {"the same by its path", (disk / "Share").ToString(), false},
      {"a cloud may be within reach again", "Test.Offline/Ax", false},
      {"its cloud has it no longer", "Test.Cloud/Old", true},
      {"neither the user nor the settings name it any more", "CustomUserLocalLocation/%2Fgone", true},
  };
  for (const auto& c : cases) {
    services.Crash();
    services.Register<OfflineCloudPlugin>();
    services.Register<CloudPlugin>();
    nameInSettings(disk / "Share");
    Resolve<ISettings>()->Set(Settings::Start::Sources::Default, c.Default);
    loadedNames();
    EXPECT_EQ(Resolve<ISettings>()->Get(Settings::Start::Sources::Default).isEmpty(), c.IsForgotten) << c.Why;
  }
}

TEST_F(Sources, CloudsStandSortedAndOnlyAProviderThatFailedIsAskedAgain) {
  services.Register<OfflineCloudPlugin>();
  services.Register<CloudPlugin>();
  WaitFor(registry().BackgroundUpdateCloudSourcesAsync());
  EXPECT_THAT(names(), ElementsAre("Ax", "Ay", "By"));

  loadedNames();
  registry().RemoveSource(registry().GetSourceByPath("test.cloud/ay"));
  EXPECT_THAT(heardBy(0), ElementsAre("load", "load"));
  EXPECT_THAT(heardBy(1), ElementsAre("load", "update Ax", "update Ay", "update By", "removed Ay"));
}

TEST_F(Sources, ALinkAddsALibraryOnlyOfAKnownProvider) {
  services.Register<CloudPlugin>();
  WaitFor(registry().AddSourceAsync({.Path = "Test.Cloud/Team%20A/Sales"}));
  EXPECT_TRUE(registry().GetSourceByPath("Test.Cloud/Team%20A")->IsStartingSource());
  EXPECT_THROW(WaitFor(registry().AddSourceAsync({.Path = "test.cloud/B"})), Exception);
  EXPECT_THROW(WaitFor(registry().AddSourceAsync({})), Exception);
}

TEST(Samples, AreInstalledIntoTheDocumentsAndKnownByTheirVersion) {
  const TempFolder installed;
  installed.Write("DemoContents/en/Demo/_meta.json", R"({"demo": {"version": "1"}})");
  Ioc::Instance().RegisterInstance(
      MakeShared<AppStorageService>(Core::UI::DefaultStorageSettings, FilePath(), installed.Path()));
  const ServedProject services;
  services.Write("_meta.json", R"({"demo": {"version": ""}})");

  EXPECT_FALSE(WaitFor(services.App().CheckSampleUniversesPresenceAsync()));
  WaitFor(services.App().InstallSampleUniversesAsync());
  EXPECT_TRUE(WaitFor(services.App().CheckSampleUniversesPresenceAsync()));
}

// Plug-ins.

struct DicePlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Test.Dice.DicePlugin";

  struct Cache final : Sdk::IPluginCache {
    Task<> ClearCacheAsync(ItemProgressInfo progress) override { co_return progress.OnProgress("Old rolls"); }
  };
  void Initialize(Info& kind) override {
    kind.AddIdentifier(ResourceStoreType::File, {"dice"});
    kind.CanImportFromUri = true;
    kind.Cache = std::make_shared<Cache>();
  }
};

struct BrokenPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Test.BrokenPlugin";
  void Initialize(Info&) override { throw Exception("broken"); }
};

struct PresentPlugin final : Sdk::IItemActionPlugin {
  static constexpr auto Id = "Test.PresentPlugin";
  Actions CreateActions(const std::shared_ptr<IWorkspaceItemInstance>&) override {
    return {MakeShared<MenuAction>("present")};
  }
};

struct MailPlugin final : Sdk::IExternalServicePlugin {
  static constexpr auto Id = "Test.MailPlugin";
  void Initialize(Info& info) override { info.Name = "mail"; }
};

struct Registrar final : Sdk::IPluginRegistar {
  void Register(Sdk::IPluginRegisterizer& plugins) override {
    plugins.Register<DicePlugin>();
    plugins.Register<BrokenPlugin>();
    plugins.Register<PresentPlugin>();
    plugins.Register<MailPlugin>();
    throw Exception("the rest is missing");
  }
};

TEST(Plugins, EachReachesTheServiceOfItsSortWhateverTheOthersDo) {
  struct Channel final : Sdk::IExternalAppService {
    Task<> LaunchAsync(QString) override { co_return; }
    void RegisterRequestHandler(const QString&, RequestHandler) override {}
    void RegisterExtension(const QString& key, std::shared_ptr<Sdk::IExternalServiceExtension>) override {
      Keys << key;
    }
    QStringList Keys;
  };
  const auto channel = std::make_shared<Channel>();
  Ioc::Instance().RegisterInstance<Sdk::IExternalAppService>(channel);
  const LogRecorder log;
  const ServedProject services;
  Resolve<PluginService>()->RegisterPlugins<Registrar>("Test plugins");

  QStringList names;
  for (const auto& plugin : Resolve<PluginService>()->Plugins()) names << plugin->Name;
  EXPECT_THAT(names, ElementsAre("DicePlugin", "PresentPlugin", "mail"));
  EXPECT_THAT(log.Troubles(), ElementsAre(Says("Warn PluginService > Failed to register plugin BrokenPlugin"),
                                          Says("Error PluginService > Failed to register plugins Test plugins")));
  EXPECT_TRUE(Resolve<ISessionService>()->IsFileTypeHandled(".dice"));
  EXPECT_FALSE(Resolve<ISessionService>()->IsFileTypeHandled(".cards"));
  EXPECT_EQ(Resolve<ItemActionsService>()->GetActions({}).at(0)->Key(), "present");
  EXPECT_THAT(channel->Keys, ElementsAre("mail"));

  const auto progress = std::make_shared<UIProgressInfo>();
  QStringList said;
  const auto listening = progress->Changed.Subscribe([&] { said << progress->UIMessage(); });
  WaitFor(services.App().ClearCacheAsync(progress));
  EXPECT_THAT(said, ElementsAre(Says("DicePlugin"), "Old rolls", Says("temporary")));
}

struct ConverterPlugin final : Sdk::ISlideshowIOPlugin {
  static constexpr auto Id = "Test.ConverterPlugin";

  struct Importer {
    void Initialize(Info&) { throw Exception("no engine"); }
  };
  struct Exporter {};

  void Initialize(Info& info) override {
    info.RegisterImporter<Importer, Importer>();
    info.RegisterExporter<Exporter, Exporter>();
  }
};

TEST(Plugins, AnImporterThatFailsCostsItsPluginNothingElse) {
  const LogRecorder log;
  PluginService plugins;
  plugins.Register<ConverterPlugin>();
  EXPECT_EQ(plugins.Plugins().Count(), 1);
  EXPECT_TRUE(TryResolve<ConverterPlugin::Exporter>());
  EXPECT_THAT(log.Troubles(), ElementsAre(Says("SlideshowImporter of type Test.ConverterPlugin")));
}

}  // namespace
}  // namespace Ivra::Testing
