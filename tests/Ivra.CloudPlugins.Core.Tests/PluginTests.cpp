/*
 * Follows a plugin's sources from the settings text to the list that the universe service hands
 * out. The plugin is registered and fetched back through the services, then the settings are
 * replaced and the visible names compared. Loading has to be requested once; later changes of the
 * settings are followed without it.
 */
#include <gmock/gmock.h>

#include "Ivra.CloudPlugins.Core/CloudStoragePluginBase.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/LogRecorder.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::Cloud::Core {
namespace {

using namespace Testing;
using testing::ElementsAre;

// The plugin base asks this before it makes a source, so an entry without connection text is left
// out.
struct LibrarySettings : CloudSettingSourceDataBase {
  bool IsValid() const { return !ConnectionInfo.isEmpty(); }
};

struct LibraryPlugin final : CloudStoragePluginBase<LibrarySettings> {
  static constexpr auto Id = "Test.Libraries";

  LibraryPlugin() : CloudStoragePluginBase(Logger("LibraryPlugin")) {}
  QString SettingsKey() const override { return "libraries"; }
  Task<> AddSourceAsync(QString, Sdk::UniverseSourceActivationAttributes) override { return CompletedTask(); }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>&) override {}
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource>,
                                                        std::shared_ptr<IBackgroundUpdateProgress>) override {
    return TaskFromResult<std::shared_ptr<IIvraFolder>>(nullptr);
  }
  Task<> ClearFileCacheAsync(ItemProgressInfo) override {
    ++Clearings;
    return CompletedTask();
  }

  int Clearings = 0;
};

// Puts the array below the plugin's own settings key, "libraries", and makes the result the
// current settings source.
void list(const QByteArray& sources) {
  const MetadataContainer layer(ParseJsonObject(R"({"libraries": {"sources": )" + sources + "}}"));
  Resolve<SettingsService>()->SetCurrentSource(&layer);
}

TEST(CloudStoragePlugin, FollowsTheSourcesThatTheSettingsList) {
  const LogRecorder log;
  ServedProject services;
  services.Register<LibraryPlugin>();
  UniverseService& universes = *Resolve<UniverseService>();
  const auto plugin = std::dynamic_pointer_cast<LibraryPlugin>(universes.GetSourceProviders().at(0).Provider);
  const auto names = [&] {
    QStringList found;
    for (const auto& source : universes.GetCloudSources(*plugin)) found << source->Name();
    return found;
  };

  // "b" has no ConnectionInfo and is therefore skipped, while its valid neighbour is still loaded.
  list(R"([{"RelativeId": "a", "Name": "Fair", "ConnectionInfo": "x"}, {"RelativeId": "b", "Name": "Broken"}])");
  WaitFor(plugin->LoadSourcesAsync());
  EXPECT_THAT(names(), ElementsAre("Fair"));
  // This list names only "c", yet "Fair" stays: new entries are added and missing ones are not
  // withdrawn.
  list(R"([{"RelativeId": "c", "Name": "Shop", "ConnectionInfo": "y", "ReadOnly": true}])");
  EXPECT_THAT(names(), ElementsAre("Fair", "Shop"));
  const auto shop = universes.GetCloudSources(*plugin).back();
  EXPECT_TRUE(shop->ReadOnly());
  EXPECT_EQ(plugin->GetSourceSettings(*shop)->ConnectionInfo, "y");

  LibrarySettings own;
  // The id matches "c" regardless of letter case, so the existing source comes back, although
  // these settings have no connection text. Settings without an id are refused.
  own.RelativeId = "C";
  EXPECT_EQ(plugin->RegisterAppInstanceSource(own), shop) << "it is there already";
  EXPECT_THROW(plugin->RegisterAppInstanceSource({}), ArgumentException);
  WaitFor(plugin->ClearCacheAsync({}));
  // Clearing the plugin's cache reaches the override exactly once.
  EXPECT_EQ(plugin->Clearings, 1);
}

}  // namespace
}  // namespace Ivra::Cloud::Core
