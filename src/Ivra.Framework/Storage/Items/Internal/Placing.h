#pragma once
#include "Ivra.Framework/Storage/Disk/Disk.h"

// For the pool: from a name and a collision option to one change on the disk. Each gives the path that the item got.
namespace Ivra::Framework::Placing {

/// Makes an item at that path.
using Put = std::function<void(const FilePath& target, Disk::IfTaken ifTaken)>;

/// What a collision option asks of the disk.
struct Request {
  FilePath Folder;
  QString Name;
  bool IsFolder = false;
  CreationCollisionOption Option = CreationCollisionOption::FailIfExists;
  QString UniquePattern = "{0} ({1})";
};

/// A name is taken in any letter case. What replaces an item gets the spelling that was asked for.
FilePath Place(const Request& request, const Put& put);

/// An item is not in its own way: onto itself it changes at most its letter case.
FilePath Move(const FilePath& source, const Request& request);

FilePath CreateFile(const Request& request);
FilePath CreateFolder(const Request& request);

constexpr CreationCollisionOption ToCreationOption(NameCollisionOption option) {
  return static_cast<CreationCollisionOption>(option);
}

}  // namespace Ivra::Framework::Placing
