#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

// What is still being written has a hidden name beside its place. For the pool, like all of `Disk`.
namespace Ivra::Framework::Disk {

/// A new folder that takes several steps to fill, and is not seen before it is finished.
/// If it never is, it goes with this object; if the program dies, with the next sweep.
class UnfinishedFolder {
 public:
  explicit UnfinishedFolder(const FilePath& parent);
  UnfinishedFolder(const UnfinishedFolder&) = delete;
  ~UnfinishedFolder();

  const FilePath& Path() const { return _path; }
  /// Gives it its name, or a similar one if that is taken. Returns the path.
  FilePath Finish(const FilePath& wanted);

 private:
  FilePath _path;
  int _lock = -1;
};

/// Deletes what lies half written in that very folder because a program died. What may still be in the making stays,
/// and failures are only logged.
void SweepUnfinished(const FilePath& folder);

}  // namespace Ivra::Framework::Disk
