#include "Ivra.Core.UI/Storage/Universes/LocalUniverseSourceStore.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

// Each entry is named by the prefix and the path that it goes by, and holds the folder's own path.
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

std::shared_ptr<IIvraFolder> LocalUniverseSourceStore::TryGet(const QString& path) const {
  const QString own = _list.Values()[QString(_prefix + path)].ToText();
  return own.isEmpty() ? nullptr : FolderAt(FilePath(own));
}

}  // namespace Ivra::Core::UI
