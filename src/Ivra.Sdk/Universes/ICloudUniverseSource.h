#pragma once

#include <QDateTime>
#include <any>
#include <optional>

#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

// Between a source that lies in a cloud and the plug-in that reaches it.
namespace Ivra::Sdk {

enum class SourceCacheUpdateMode { Resume, FullUpdate, Auto };
enum class BackgroundUpdateStatus { NotStarted, Running, Done };
enum class BackgroundUpdateEndStatus { Undefined, Success, Warn, Error };

constexpr auto NamesOf(BackgroundUpdateStatus) {
  using enum BackgroundUpdateStatus;
  return EnumNames<BackgroundUpdateStatus>({{NotStarted, "NotStarted"}, {Running, "Running"}, {Done, "Done"}});
}

constexpr auto NamesOf(BackgroundUpdateEndStatus) {
  using enum BackgroundUpdateEndStatus;
  return EnumNames<BackgroundUpdateEndStatus>(
      {{Undefined, "Undefined"}, {Success, "Success"}, {Warn, "Warn"}, {Error, "Error"}});
}

/// How far the local copy of a source has been brought up to date. `Changed` tells of its status too.
class IBackgroundUpdateProgress : public UIProgressInfo {
 public:
  virtual ~IBackgroundUpdateProgress() = default;

  virtual BackgroundUpdateStatus Status() const = 0;
  virtual BackgroundUpdateEndStatus EndStatus() const = 0;
  /// For a plug-in that has thrown its local copy away.
  virtual void Reset() = 0;
};

/// What a source has in addition when a cloud keeps it: `std::dynamic_pointer_cast<ICloudUniverseSource>(source)`.
class ICloudUniverseSource : public virtual IUniverseSource {
 public:
  /// Whatever the plug-in gave when it registered the source.
  virtual const std::any& ConnectionInfo() const = 0;
  virtual bool CanBackgroundUpdate() const = 0;
  virtual std::shared_ptr<IBackgroundUpdateProgress> BackgroundUpdateProgress() const = 0;
  /// Joins the update that is running. `Undefined` at once where there can be none.
  virtual Task<BackgroundUpdateEndStatus> StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode mode) = 0;
  /// Never fails.
  virtual Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync() = 0;
};

/// What a link says of a library that is to be added.
struct UniverseSourceActivationAttributes {
  QString Path;
  /// Where it is empty, the path's first part.
  QString ProviderId;
  QString ChannelRelativeUrl;
  QString GroupId;
  QString Category;
  QString Name;
};

/// An entry of the menu that adds a location.
struct AddSourceCommand {
  QString Name;
  /// Asks the user for a library, and registers it.
  std::function<Task<>()> ExecuteAsync;
  bool CanExecute = true;
};

class ICloudSourcesProvider {
 public:
  virtual ~ICloudSourcesProvider() = default;

  /// Both register what they find with the application's list of sources.
  virtual Task<> LoadSourcesAsync() = 0;
  virtual Task<> AddSourceAsync(QString relativeId, UniverseSourceActivationAttributes attributes) = 0;
  /// Asked each time that the menu opens.
  virtual std::vector<AddSourceCommand> AddSourceCommands() { return {}; }
  /// The user has removed it.
  virtual void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>& source) = 0;
  /// The form under which it registers the source that a link names so.
  virtual QString GetRegisteredRelativeId(const QString& relativeId) const { return relativeId; }

  /// The top of the source's library. After null or a failure it is asked again.
  virtual Task<std::shared_ptr<Framework::IIvraFolder>> GetRootFolderAsync(
      std::shared_ptr<ICloudUniverseSource> source, std::shared_ptr<IBackgroundUpdateProgress> progress) = 0;
};

class ICloudSourcesBackgroundCacheUpdater {
 public:
  virtual ~ICloudSourcesBackgroundCacheUpdater() = default;

  virtual Task<BackgroundUpdateEndStatus> UpdateSourceCacheAsync(std::shared_ptr<ICloudUniverseSource> source,
                                                                 std::shared_ptr<IBackgroundUpdateProgress> progress,
                                                                 SourceCacheUpdateMode mode) = 0;
  virtual Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync(
      std::shared_ptr<ICloudUniverseSource> source) = 0;
};

/// A cloud storage, as its plug-in declares it.
struct StorageProviderInfo {
  /// Part of identifiers in users' projects.
  QString Id;
  QString Name;
  std::shared_ptr<ICloudSourcesProvider> Provider;
  /// Null where it keeps no local copy.
  std::shared_ptr<ICloudSourcesBackgroundCacheUpdater> BackgroundCacheUpdater;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::BackgroundUpdateEndStatus, Sdk::BackgroundUpdateStatus, Sdk::IBackgroundUpdateProgress,
    Sdk::ICloudUniverseSource, Sdk::SourceCacheUpdateMode, Sdk::StorageProviderInfo;
}
