#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::DocumentConversionPlugin {

/// A free place for files that go with this object. Not even the folder is there yet.
class ScratchFolder {
 public:
  ScratchFolder();
  ScratchFolder(const ScratchFolder&) = delete;
  ~ScratchFolder();

  const FilePath& Path() const { return _path; }

  /// Deletes what earlier runs of the program have left: nothing clears up as it ends.
  static void SweepLater();

 private:
  const FilePath _path;
};

}  // namespace Ivra::DocumentConversionPlugin
