#pragma once
#include "Ivra.Framework/Storage/Items/DiskFolder.h"
#include "Ivra.Framework/Storage/Items/ItemTree.h"

namespace Ivra::Framework {

/// A folder whose listings and `TryGet…` look-ups, and those of all below it, are answered at once from one walk over
/// the disk. The lists are never refreshed. All else goes to the disk, as for any brokered folder.
class IvraCacheFolder final : public IvraBrokeredFolder {
 public:
  static Task<std::shared_ptr<IvraCacheFolder>> CacheAllChildrenAsync(StorageFolder folder, std::stop_token token = {});

  using IvraBrokeredFolder::IvraBrokeredFolder;

  /// The folders, then the files.
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override;

 private:
  Task<std::shared_ptr<IIvraStoreItem>> FindAsync(QString name, StorageItemTypes type) override;
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetCandidatesAsync(QString name) override;

  ChildList _children;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IvraCacheFolder;
}
