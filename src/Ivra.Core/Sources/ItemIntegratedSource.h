#pragma once
#include "Ivra.Core/Sources/ItemStoreSourceBase.h"

namespace Ivra::Core {

/// The templates that come with the application. One such source serves all projects.
class ItemIntegratedSource final : public ItemStoreSourceBase {
 public:
  using FolderProvider = std::function<Task<std::shared_ptr<IIvraFolder>>()>;

  /// `isDisabled` reads the setting that turns the integrated toolbox off.
  explicit ItemIntegratedSource(FolderProvider getFolder, std::function<bool()> isDisabled = {})
      : ItemStoreSourceBase(ItemRelativeOriginType::IntegratedToolbox, "integrated"),
        _getFolder(std::move(getFolder)),
        _isDisabled(std::move(isDisabled)) {}

  Item::List GetItemsForPreparation() const override {
    return _isDisabled && _isDisabled() ? Item::List() : ItemStoreSourceBase::GetItemsForPreparation();
  }

 private:
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override { return _getFolder(); }
  bool Silent() const override { return true; }

  FolderProvider _getFolder;
  std::function<bool()> _isDisabled;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ItemIntegratedSource;
}
