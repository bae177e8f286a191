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

 private:
  const FilePath _path;
};

}  // namespace Ivra::DocumentConversionPlugin
