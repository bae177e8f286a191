#pragma once
#include <memory>

#include "Ivra.Sdk/Universes/IProjectFileInfo.h"

namespace Ivra::Core::UI {

/// What has become of a project's package since this program last read or wrote it, on a disk as in a cloud.
enum class PackageFate {
  Unchanged,
  Renamed,          ///< Or its folder is, or a sync program has put it aside. It is the same save.
  Copied,           ///< Its folder is gone, and one that is younger than the save has it.
  MadeFromOurs,     ///< Somebody has gone on with what this program has saved.
  MadeWithoutOurs,  ///< Somebody has replaced what this program has saved, or deleted the package alone.
  Deleted,          ///< With its folder.
  OutOfReach
};

struct PackageNews {
  PackageFate Fate = PackageFate::Unchanged;
  /// What the next opening would show, and the next save would replace. Null where nothing has changed, and where there
  /// is no package.
  std::shared_ptr<IProjectFileInfo> Latest = {};
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::PackageFate, Core::UI::PackageNews;
}
