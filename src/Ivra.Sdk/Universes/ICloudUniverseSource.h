#pragma once

#include <QDateTime>
#include <any>
#include <optional>

#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

// What a source that lies in a cloud and the plug-in that reaches it ask of one another.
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

/// How far the local copy of a source has been brought up to date. `Changed` is also raised when `Status` has changed.
class IBackgroundUpdateProgress : public UIProgressInfo {
 public:
  virtual ~IBackgroundUpdateProgress() = default;

  virtual BackgroundUpdateStatus Status() const = 0;
  virtual BackgroundUpdateEndStatus EndStatus() const = 0;
  /// Goes back to `NotStarted`. A plug-in calls it when it has thrown its local copy away.
  virtual void Reset() = 0;
};

/// What a source has in addition when a cloud keeps it: `std::dynamic_pointer_cast<ICloudUniverseSource>(source)`.
class ICloudUniverseSource : public virtual IUniverseSource {
 public:
  /// Whatever the plug-in gave when it registered the source.
  virtual const std::any& ConnectionInfo() const = 0;
  virtual bool CanBackgroundUpdate() const = 0;
  virtual std::shared_ptr<IBackgroundUpdateProgress> BackgroundUpdateProgress() const = 0;
  /// Brings the local copy up to date, or joins the update that is running. Gives `Undefined` at once for a source that
  /// has no local copy.
  virtual Task<BackgroundUpdateEndStatus> StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode mode) = 0;
  /// When the local copy was last brought up to date. Never fails.
  virtual Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync() = 0;
};

/// What a link says of a library that is to be added.
struct UniverseSourceActivationAttributes {
  QString Path;
  /// The id of the cloud's plug-in. If it is empty, the first part of `Path` serves.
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

  /// Registers the cloud's known libraries with `IUniverseCloudSourceRegistar`, as `AddSourceAsync` does with a new
  /// one.
  virtual Task<> LoadSourcesAsync() = 0;
  virtual Task<> AddSourceAsync(QString relativeId, UniverseSourceActivationAttributes attributes) = 0;
  /// The entries of the menu that adds a location. Asked for each time that the menu opens.
  virtual std::vector<AddSourceCommand> AddSourceCommands() { return {}; }
  /// Called when the user has removed a source of this provider.
  virtual void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>& source) = 0;
  /// The relative id under which this provider registers the source that a link calls `relativeId`.
  virtual QString GetRegisteredRelativeId(const QString& relativeId) const { return relativeId; }

  /// The topmost folder of the source's library. After null or a failure the provider is asked again.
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
  /// Who updates the local copy; null for a cloud that keeps none.
  std::shared_ptr<ICloudSourcesBackgroundCacheUpdater> BackgroundCacheUpdater;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::BackgroundUpdateEndStatus, Sdk::BackgroundUpdateStatus, Sdk::IBackgroundUpdateProgress,
    Sdk::ICloudUniverseSource, Sdk::SourceCacheUpdateMode, Sdk::StorageProviderInfo;
}
