#include "Ivra.Core.UI/Storage/Universes/LocalUniverseSourceStore.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

// Each entry is named by the prefix and the path that it goes by, and holds the folder's own path.
// The coroutines work on a copy, since a store is a value that may be gone before they end.
namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"LocalUniverseSourceStore"};

}  // namespace

QStringList LocalUniverseSourceStore::GetAllPaths() const {
  QStringList paths;
  for (const QString& name : _list.Values().Names())
    if (name.startsWith(_prefix)) paths.append(name.mid(_prefix.size()));
  return paths;
}

void LocalUniverseSourceStore::Add(const IIvraFolder& folder, std::optional<QString> path) const {
  const QString own = folder.Path().ToString();
  if (!Contains(path.value_or(own))) _list.SetValue(_prefix + path.value_or(own), own);
}

void LocalUniverseSourceStore::Remove(const QString& path) const {
  try {
    for (const QString& stored : GetAllPaths())
      if (stored.compare(path, Qt::CaseInsensitive) == 0) _list.SetValue(_prefix + stored, Json());
  } catch (const Exception&) {
    logger.Warn("Failed to forget " + path, std::current_exception());
  }
}

Task<std::shared_ptr<IIvraFolder>> LocalUniverseSourceStore::TryGetAsync(QString path) const {
  const LocalUniverseSourceStore store = *this;
  const QString own = _list.Values()[QString(_prefix + path)].ToText();
  if (own.isEmpty()) co_return nullptr;

  if (co_await LookForAsync(FilePath(own)) != Presence::Deleted) co_return FolderAt(FilePath(own));
  store.Remove(path);
  co_return nullptr;
}

Task<std::vector<std::shared_ptr<IIvraFolder>>> LocalUniverseSourceStore::GetAllAsync() const {
  const LocalUniverseSourceStore store = *this;
  std::vector<std::shared_ptr<IIvraFolder>> folders;
  for (const QString& path : store.GetAllPaths())
    if (auto folder = co_await store.TryGetAsync(path)) folders.push_back(std::move(folder));
  co_return folders;
}

}  // namespace Ivra::Core::UI
