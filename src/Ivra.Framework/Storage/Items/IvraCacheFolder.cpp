#include "Ivra.Framework/Storage/Items/IvraCacheFolder.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Items/DiskFile.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Framework {

Task<std::shared_ptr<IvraCacheFolder>> IvraCacheFolder::CacheAllChildrenAsync(StorageFolder folder,
                                                                              std::stop_token token) {
  std::vector<Disk::Entry> entries = co_await ReadDisk(folder.Path, [path = folder.Path, token] {
    const std::vector<Disk::Entry> all = Disk::ListDeep(path, token);
    std::vector<Disk::Entry> foldersFirst;
    std::ranges::copy_if(all, std::back_inserter(foldersFirst), &Disk::Entry::IsFolder);
    std::ranges::remove_copy_if(all, std::back_inserter(foldersFirst), &Disk::Entry::IsFolder);
    return foldersFirst;
  });

  const auto tree = std::make_shared<ItemTree>();
  auto& root = tree->Add<IvraCacheFolder>(nullptr, folder.Path);
  QHash<FilePath, IvraCacheFolder*> folders{{folder.Path, &root}};
  TimeSlice slice;
  for (size_t i = 0; i < entries.size(); ++i) {
    Disk::Entry& entry = entries[i];
    IvraCacheFolder* const parent = folders.value(entry.Path.Parent());
    if (entry.IsFolder) {
      auto& child = tree->Add<IvraCacheFolder>(parent, std::move(entry));
      folders.insert(child.Path(), &child);
      parent->_children.Add(child);
    } else {
      parent->_children.Add(tree->Add<IvraBrokeredFile>(parent, std::move(entry)));
    }
    if (i % 256 == 0) co_await slice.GiveWayAsync();
  }
  ThrowIfStopped(token);
  co_return SharedFrom(&root);
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> IvraCacheFolder::GetItemsAsync() {
  return TaskFromResult(_children.All());
}

Task<std::shared_ptr<IIvraStoreItem>> IvraCacheFolder::FindAsync(QString name, StorageItemTypes type) {
  return IIvraFolder::FindAsync(std::move(name), type);
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> IvraCacheFolder::GetCandidatesAsync(QString name) {
  return TaskFromResult(_children.Named(name, *ItemTree::Of(*this)));
}

}  // namespace Ivra::Framework
