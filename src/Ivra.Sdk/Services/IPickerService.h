#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Sdk {

/// The desktop's dialogs for choosing files. They begin in the user's documents, and give nothing when they are left.
class IPickerService {
 public:
  virtual ~IPickerService() = default;

  /// Asks for files with one of these extensions, which have their dot. Without any, all files are offered.
  virtual Task<std::vector<FilePath>> PickFilesAsync(QStringList extensions, bool allowsMany) = 0;
  /// The title says what folder is wanted, where any will not do.
  virtual Task<std::optional<FilePath>> PickSingleFolderAsync(QString title = {}) = 0;
  /// Asks where to save, and offers only the extension of the suggested name. If the chosen file exists, the user has
  /// agreed to replace it.
  virtual Task<std::optional<FilePath>> PickSaveFileAsync(QString suggestedName) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IPickerService;
}
