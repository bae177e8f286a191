#pragma once
#include <algorithm>
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Core {

/// The way from the root of a resource tree down to one folder, through whatever links.
struct FolderTrail {
  /// No link leads out of it.
  FilePath LinkRoot;
  std::vector<FilePath> Folders;

  /// A link to a folder on the way, or to one that holds such a folder, would make the tree endless.
  bool Allows(const FilePath& target) const {
    return target.IsWithin(LinkRoot) &&
           std::ranges::none_of(Folders, [&](const FilePath& folder) { return folder.IsWithin(target); });
  }

  FolderTrail Into(FilePath folder) const {
    FolderTrail longer = *this;
    longer.Folders.push_back(std::move(folder));
    return longer;
  }
};

}  // namespace Ivra::Core
