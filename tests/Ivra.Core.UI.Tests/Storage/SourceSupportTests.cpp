#include <gmock/gmock.h>

#include "Ivra.Core.UI/Storage/DemoStore.h"
#include "Ivra.Core.UI/Storage/StorageDeviceMonitor.h"
#include "Ivra.Core.UI/Storage/UniverseSelectorFactory.h"
#include "Ivra.Core.UI/Storage/UniverseSourceMetadataReader.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Platform/Drives/UDisksWatcher.h"
#include "Support/FakeDesktop.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace Core::UI;
using testing::ElementsAre;

TEST(UniverseSourceMetadataReader, GathersValuesAndSideFiles) {
  const TempFolder source;
  source.Write("Universe/_meta.json", R"({"own": 1})");
  const auto read = [&] { return WaitFor(UniverseSourceMetadataReader::ReadSourceMetadataAsync(source.Folder())); };
  EXPECT_EQ(read(), nullptr);

  source.Write("_meta.txt", "tone = warm\n*.size = big\n");
  EXPECT_THAT(read()->GetDirectValues(), ElementsAre(std::pair("*.tone", "warm"), std::pair("*.size", "big")));

  source.Write("_META.json", R"({"kiosk": true})");
  for (const char* name : {"_standby/b.mp4", "_standby/_a.mp4", "_universeSelector.pdf", "_universeSelector.pptx",
                           "_background16_9.png", "_meta/logo.png"})
    source.Write(name);
  const auto metadata = read();
  QStringList files;
  for (const auto& file : metadata->GetFileResources()) files.append(file.Resource->File()->Name());
  EXPECT_TRUE(metadata->GetValue<bool>("kiosk"));
  EXPECT_THAT(files, ElementsAre("_background16_9.png", "_universeSelector.pdf", "_universeSelector.pptx", "b.mp4",
                                 "logo.png"));

  const LogRecorder log;
  source.Write("_META.json", R"({"kiosk": true, "/<a b>": {"loop": true}, "/<1b>": {"loop": true}})");
  EXPECT_TRUE(read()->GetValue<bool>("kiosk"));
  source.Write("_META.json", "{");
  EXPECT_FALSE(read()->GetValue<bool>("kiosk"));
  EXPECT_EQ(read()->GetFileResources().size(), 5u);
  EXPECT_TRUE(log.Contains("error in side file " + (source / "_META.json").ToString()));
}

TEST(UniverseSelectorFactory, BindsOnlyDocumentsThatAPluginReads) {
  struct Reader final : Sdk::IUniverseSelectorExtension {
    void Setup(const std::shared_ptr<Core::Resource>&) override {}
    Task<> PrepareAsync() override { return CompletedTask(); }
  };
  struct Page final : Sdk::ISourceViewModel {
    Theme SourceTheme() const override { return {Qt::red, true}; }
    std::vector<std::shared_ptr<Sdk::ISourceUniverseActionViewModel>> UniverseEntries() const override { return {}; }
  };
  const auto kind = std::make_shared<Sdk::UniverseSelectorExtensionInfo>();
  kind->ResourceIdentifiers = {{"pdf", ResourceStoreType::File}};
  kind->CreateExtension = [] { return std::make_shared<Reader>(); };
  Ioc::Instance().Register<ResourceService>();
  Resolve<ResourceService>()->RegisterUniverseSelectorInfo(kind);

  const TempFolder source;
  source.Write("_universeSelector.pdf");
  source.Write("_universeSelector.pptx");
  const auto files =
      WaitFor(UniverseSourceMetadataReader::ReadSourceMetadataAsync(source.Folder()))->GetFileResources();
  const auto page = std::make_shared<Page>();

  const auto selector =
      UniverseSelectorFactory::CreateUniverseSelector(*Resolve<ResourceService>(), page, files.at(0).Resource);
  ASSERT_TRUE(selector && selector->Extension());
  EXPECT_EQ(selector->Theme(), page->SourceTheme());
  EXPECT_EQ(UniverseSelectorFactory::CreateUniverseSelector(*Resolve<ResourceService>(), page, files.at(1).Resource),
            nullptr);
}

TEST(StorageDeviceMonitor, ReportsDrivesInTheirOrder) {
  const LogRecorder log;
  const TempFolder stick;
  const auto watcher = std::make_shared<FakeDriveWatcher>();
  watcher->Present = {{"stick", stick.Path().ToString()}, {"broken", (stick / "missing").ToString()}};
  const auto monitor = MakeShared<StorageDeviceMonitor>(watcher);
  QStringList heard;
  Subscriptions listening;
  listening += monitor->DeviceAdded.Subscribe([&](const QString& id, const auto&) { heard.append("+" + id); });
  listening += monitor->DeviceRemoved.Subscribe([&](const QString& id) { heard.append("-" + id); });

  WaitFor(monitor->StartMonitoringAsync());
  EXPECT_THAT(heard, ElementsAre("+stick"));
  EXPECT_TRUE(log.Contains("(id=broken)"));

  watcher->Report.Added("brief", stick.Path().ToString());
  watcher->Report.Removed("brief");
  Settle();
  EXPECT_THAT(heard, ElementsAre("+stick", "+brief", "-brief"));
}

TEST(StorageDeviceMonitor, WarnsOnceWhereTheDesktopCannotTell) {
  const LogRecorder log;
  const auto monitor =
      MakeShared<StorageDeviceMonitor>(std::make_shared<Platform::UDisksWatcher>(QDBusConnection("none")));
  WaitFor(monitor->StartMonitoringAsync());
  EXPECT_THAT(log.Troubles(), ElementsAre("Warn StorageDeviceMonitor > Failed to create watcher for USB devices"));
}

TEST(DemoStore, RemembersFoldersAcrossStarts) {
  DemoStore store;
  for (const char* id : {"a", "A", "a", "Retail, 100%2C"}) store.AddDemoFolderRelativeId(id);
  EXPECT_THAT(DemoStore().DemoFolderRelativeIds(), ElementsAre("a", "A", "Retail, 100%2C"));
  store.Clear();
  EXPECT_TRUE(DemoStore().DemoFolderRelativeIds().isEmpty());

  const LogRecorder log;
  ApplicationDataContainer("DemoContent").SetValue("Folders", 7);
  EXPECT_TRUE(DemoStore().DemoFolderRelativeIds().isEmpty());
  EXPECT_TRUE(log.Contains("Failed to load demo folder ids"));
}

}  // namespace
}  // namespace Ivra::Testing
