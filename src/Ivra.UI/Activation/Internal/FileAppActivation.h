#pragma once
#include "Ivra.UI/Activation/Internal/AppActivationBase.h"

namespace Ivra::UI {

/// Files to open. An open board takes all that are items; elsewhere a package comes first, then a packed universe,
/// and items go onto the board of a new project.
class FileAppActivation final : public AppActivationBase {
 public:
  explicit FileAppActivation(const std::vector<FilePath>& files);

  QString UIString() const override;
  void TakeAlong(IAppActivation& earlier) override;

 private:
  Task<> HandleCoreAsync(AppActivationUIContext context) override;
  std::optional<Trace> GetTrace() const override;
  Task<> importStoreItemsAsync() const;

  std::optional<FilePath> _kovaFile;
  std::optional<FilePath> _kvuniverseFile;
  std::vector<FilePath> _storeItems;
};

}  // namespace Ivra::UI
