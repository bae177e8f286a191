#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Sdk {

/// The desktop's dialogs for choosing files. They begin in the user's documents, and give nothing when they are left.
class IPickerService {
 public:
  virtual ~IPickerService() = default;

  /// Extensions have their dot; without any, all files are offered.
  virtual Task<std::vector<FilePath>> PickFilesAsync(QStringList extensions, bool allowsMany) = 0;
  virtual Task<std::optional<FilePath>> PickSingleFolderAsync() = 0;
  /// Offers only the name's extension. The user has agreed to replace what is there.
  virtual Task<std::optional<FilePath>> PickSaveFileAsync(QString suggestedName) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IPickerService;
}
