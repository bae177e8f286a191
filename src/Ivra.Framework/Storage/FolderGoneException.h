#pragma once
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Framework {

/// Somebody has deleted the folder that was to be written to. One that is only out of reach fails in another way.
class FolderGoneException : public FileNotFoundException {
 public:
  using FileNotFoundException::FileNotFoundException;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::FolderGoneException;
}
