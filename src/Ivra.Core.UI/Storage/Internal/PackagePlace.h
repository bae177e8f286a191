#pragma once

#include <vector>

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/PackageFate.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Core::UI {

/// "package.json": which package a session's work belongs to. Its name would not do: two projects may have one.
struct PackagePlace {
  ProjectStore Store = ProjectStore::Disabled;
  /// Empty for an external package.
  QString FolderName;
  /// As the package names it. Empty where that is not known.
  QString FolderId = {};
  QString FileName;
  /// Empty in a cloud.
  QString DiskPath;
  /// The save that this program has last read or written itself, and those that it was made from, as `ProjectMetaData`
  /// has them.
  QStringList Saves = {};
  /// Those that were begun since, the latest first: whichever a kill or a lost answer leaves is its own.
  QStringList NextSaves = {};
  /// Nobody could reach it when the work was recovered: what was imported since lies in the session.
  bool WasAway = false;
  /// The latest of its `Saves` lacks nothing that is in the session.
  bool HasAllWork = false;

  bool operator==(const PackagePlace&) const = default;

  static PackagePlace Of(const IProjectFileInfo& package, const QString& folderId = {});

  /// Of a package with these saves in the place of the one that this program knows.
  PackageFate FateOf(const QStringList& saves) const;
  /// Whether somebody else has saved the package since. So has whoever has renamed it; with its whole folder it is
  /// merely away. For a disk, on the pool.
  bool HasChanged() const;

  struct Found {
    PackageFate Fate = PackageFate::Unchanged;
    /// As in `PackageNews`.
    std::optional<ProjectFolders::StoredPackage> Latest = {};
  };
  /// On a disk, for the pool: `LookAtPackageAsync` serves clouds too. What is out of reach counts as deleted.
  Found Look() const;

  static void Fields(auto& field, auto& self) {
    field("Store", self.Store);
    field("FolderName", self.FolderName);
    field("FolderId", self.FolderId);
    field("FileName", self.FileName);
    field("DiskPath", self.DiskPath);
    field("Dates", self.Saves);  // Earlier versions knew a save by its date.
    field("NextSaves", self.NextSaves);
    field("WasAway", self.WasAway);
    field("HasAllWork", self.HasAllWork);
  }
};

/// Also under another name. Null where the package's folder is gone. `universe` may be null.
Task<std::shared_ptr<IIvraFolder>> FindFolderAsync(PackagePlace place, std::shared_ptr<IUniverseInfo> universe);
/// The latest of its project's packages there. Null where there is none.
Task<std::shared_ptr<IIvraFile>> FindPackageAsync(PackagePlace place, std::shared_ptr<IIvraFolder> projectFolder);

}  // namespace Ivra::Core::UI
