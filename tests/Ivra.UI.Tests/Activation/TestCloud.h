#pragma once
#include <QStandardPaths>

#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Universes/ICloudStoragePlugin.h"
#include "Ivra.UI/Setup/SetupHandler.h"

namespace Ivra::Testing {

/// A cloud whose libraries all show the user's documents. It begins with the library "Home".
struct TestCloud final : Sdk::ICloudStoragePlugin, Sdk::ICloudSourcesBackgroundCacheUpdater {
  static constexpr auto Id = "TestCloud";
  static inline int Updates = 0;
  /// Its answers wait for that.
  static inline std::function<Task<>()> Silence = CompletedTask;

  static UI::SetupHandler Plugins() {
    return {.BackgroundPlugins = {{"Cloud", [](auto& host) { host.template Register<TestCloud>(); }}}};
  }

  Task<> LoadSourcesAsync() override { return AddSourceAsync("Home", {.Name = "Home"}); }
  Task<> AddSourceAsync(QString relativeId, Sdk::UniverseSourceActivationAttributes link) override {
    Resolve<Sdk::IUniverseCloudSourceRegistar>()->RegisterCloudSource(
        *this, {.RelativeId = relativeId, .Name = link.Name, .Category = link.Category});
    co_return;
  }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>&) override {}
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource>,
                                                        std::shared_ptr<IBackgroundUpdateProgress>) override {
    co_await Silence();
    co_return FolderAt(FilePath(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)));
  }
  Task<BackgroundUpdateEndStatus> UpdateSourceCacheAsync(std::shared_ptr<ICloudUniverseSource>,
                                                         std::shared_ptr<IBackgroundUpdateProgress>,
                                                         SourceCacheUpdateMode) override {
    if (++Updates == 1) throw Exception("Offline.");
    co_return BackgroundUpdateEndStatus::Success;
  }
  Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync(std::shared_ptr<ICloudUniverseSource>) override {
    co_return std::nullopt;
  }
};

}  // namespace Ivra::Testing
