#pragma once

#include <QDateTime>
#include <memory>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Sdk/Project/IDataProvider.h"
#include "Ivra.Sdk/Universes/ProjectStore.h"

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::Core {
class ImageInfo;
}

namespace Ivra::Sdk {

class IProjectFileInfo;
class IUniverseInfo;

/// A project as it is known without opening it.
struct ProjectInfo {
  QString Name;
  /// The universe's `UId` and the project's name, as they were when the project was written.
  QString UId;
  /// Never null.
  std::shared_ptr<IUniverseInfo> Universe;
  /// The project's package; null where it has none.
  std::shared_ptr<IProjectFileInfo> ProjectFile;
  /// Whether the project has never been saved.
  bool IsNew = false;
  /// Whether this is what a session that was not closed has left behind.
  bool IsCrashed = false;
  /// Whether this is recovered work whose package was changed since. It is apart from that, as if never saved.
  bool IsOutdated = false;
  /// Whether a later version of the application wrote the project. It opens all the same.
  bool IsFutureVersion = false;
  /// May be null.
  std::shared_ptr<Core::ImageInfo> Thumbnail;
  QDateTime CreationTime;
  /// When the package was last written; invalid without one.
  QDateTime LastWriteTime;
  /// "#AARRGGBB"
  QString ThemeColor;
  Platform::PackageVersion AppVersion;
  UserInfos CreatedBy;
  UserInfos LastModifiedBy;
  /// As the package names them: see `IProjectFileInfo`.
  QStringList Saves;
};

/// The package of a saved project.
class IProjectFileInfo {
 public:
  virtual ~IProjectFileInfo() = default;

  /// The file's name without its extension.
  virtual QString Name() const = 0;
  /// The name of the project's own folder; empty for an external package.
  virtual QString RelativeId() const = 0;
  virtual QString UId() const = 0;
  virtual std::shared_ptr<IUniverseInfo> Universe() const = 0;
  virtual ProjectStore Store() const = 0;

  virtual std::shared_ptr<Framework::IIvraFile> StorageFile() const = 0;
  /// Whether the package lies outside the application's stores, and so has no folder of its own for imported files.
  virtual bool IsExternal() const = 0;
  /// When the package was made. This and `DateModified` are invalid where they are not known.
  virtual QDateTime ItemDate() const = 0;
  virtual QDateTime DateModified() const = 0;
  /// Which save of the project this program has last read or written there, and those that it was made from: see
  /// `ProjectMetaData`. Empty for one that is only listed, until it is described.
  virtual const QStringList& Saves() const = 0;
  /// Whether somebody else has changed the package since.
  virtual Task<bool> HasChangedAsync() = 0;
  /// Those of these imported files that somebody else may show, who has changed the package since.
  virtual Task<QStringList> NeededByOthersAsync(QStringList files) = 0;

  /// What is known of the project. The first call opens the package, and fails if that is damaged.
  virtual Task<ProjectInfo> GetProjectAsync() = 0;
  /// Deletes the package, with the project's own folder if it has one. A second call does nothing.
  virtual Task<> DeleteAsync() = 0;
  virtual bool IsDeleted() const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IProjectFileInfo, Sdk::ProjectInfo, Sdk::ProjectStore;
}
