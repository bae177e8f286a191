#include "Ivra.Common/Data/NamedContent.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::Common {
namespace {

QString WithoutExtension(const QString& name) {
  const qsizetype dot = name.lastIndexOf('.');
  return dot < 0 ? name : name.first(dot);
}

std::shared_ptr<Core::Item> FindAmong(const Core::Item::List& items, const QString& name,
                                      Qt::CaseSensitivity sensitivity = Qt::CaseInsensitive) {
  const auto find = [&](auto nameOf, const QString& wanted) -> std::shared_ptr<Core::Item> {
    for (const auto& item : items)
      if (item->Resource() && wanted.compare(nameOf(*item->Resource()), sensitivity) == 0) return item;
    return nullptr;
  };
  const auto fileName = [](const Core::Resource& resource) { return resource.StoreItem->Name(); };
  const auto storeName = [](const Core::Resource& resource) { return resource.StoreName; };
  if (name.isEmpty()) return nullptr;
  if (auto item = find(fileName, name)) return item;
  if (auto item = find(storeName, name)) return item;
  return find(storeName, WithoutExtension(name));
}

}  // namespace

std::shared_ptr<Framework::IIvraFile> FindNamedFile(const Core::Item& item, const QString& wanted) {
  const QString name = wanted.trimmed();
  Core::Item::List candidates;
  for (const auto& child : item.Content().Snapshot()) {
    if (child->Resource() && child->Resource()->Folder())
      std::ranges::copy(child->Content().Snapshot(), std::back_inserter(candidates));
    else
      candidates.push_back(child);
  }
  if (const auto found = FindAmong(candidates, name); found && found->Resource()->File())
    return found->Resource()->File();
  for (const QString& sideName : {name, WithoutExtension(name)})
    if (const auto sideFile = item.Metadata().GetFileResource(sideName); sideFile && sideFile->File())
      return sideFile->File();
  return nullptr;
}

std::shared_ptr<Core::Item> FindNamedItem(const Core::Item& item, const QString& name,
                                          Qt::CaseSensitivity sensitivity) {
  return FindAmong(item.Content().Snapshot(), name.trimmed(), sensitivity);
}

}  // namespace Ivra::Common
