#pragma once
#include "Ivra.Sdk/Services/IPickerService.h"

namespace Ivra::UI {

/// Asks by the desktop's own dialogs, or by a `FileBrowser` where it has none.
class PickerService final : public IPickerService {
 public:
  Task<std::vector<FilePath>> PickFilesAsync(QStringList extensions, bool allowsMany) override;
  Task<std::optional<FilePath>> PickSingleFolderAsync(QString title) override;
  Task<std::optional<FilePath>> PickSaveFileAsync(QString suggestedName) override;
};

}  // namespace Ivra::UI
