#pragma once

#include <vector>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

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
  /// has them. Empty in a cloud.
  QStringList Saves = {};
  /// The save that is being written: whichever a kill leaves is its own.
  QString NextSave = {};
  /// Nobody could reach it when the work was recovered: what was imported since lies in the session.
  bool WasAway = false;
  /// The latest of its `Saves` lacks nothing that is in the session.
  bool HasAllWork = false;

  bool operator==(const PackagePlace&) const = default;

  static PackagePlace Of(const IProjectFileInfo& package, const QString& folderId = {});

  /// Whether somebody else has saved the package since. So has whoever has renamed it; with its whole folder it is
  /// merely away. For the pool.
  bool HasChanged() const { return HasChanged(FilePath(DiskPath)); }
  /// The same, where it lies under another path by now.
  bool HasChanged(const FilePath& package) const;
  /// Whether that is the project's folder. Somebody may have renamed that, and given its name to another project. For
  /// the pool.
  bool IsIn(const FilePath& projectFolder) const;
  /// What the next opening would show, where that is not the package that this program knows: somebody else has saved
  /// it, or renamed it or its folder. Only with its former path where it is gone from its folder. Nothing where nobody
  /// has touched it, or all of it is away. For the pool.
  std::optional<Disk::Entry> FindChanged() const;

  static void Fields(auto& field, auto& self) {
    field("Store", self.Store);
    field("FolderName", self.FolderName);
    field("FolderId", self.FolderId);
    field("FileName", self.FileName);
    field("DiskPath", self.DiskPath);
    field("Dates", self.Saves);  // Earlier versions knew a save by its date.
    field("NextSave", self.NextSave);
    field("WasAway", self.WasAway);
    field("HasAllWork", self.HasAllWork);
  }
};

/// Also under another name. Null where the package's folder is gone. `universe` may be null.
Task<std::shared_ptr<IIvraFolder>> FindFolderAsync(PackagePlace place, std::shared_ptr<IUniverseInfo> universe);
/// The latest of its project's packages there. Null where there is none.
Task<std::shared_ptr<IIvraFile>> FindPackageAsync(PackagePlace place, std::shared_ptr<IIvraFolder> projectFolder);

}  // namespace Ivra::Core::UI
