#pragma once
#include "Ivra.Sdk/Services/IPickerService.h"

namespace Ivra::UI {

/// Where the desktop has no dialogs of its own, Qt's open inside the window.
class PickerService final : public IPickerService {
 public:
  Task<std::vector<FilePath>> PickFilesAsync(QStringList extensions, bool allowsMany) override;
  Task<std::optional<FilePath>> PickSingleFolderAsync() override;
  Task<std::optional<FilePath>> PickSaveFileAsync(QString suggestedName) override;
};

}  // namespace Ivra::UI
