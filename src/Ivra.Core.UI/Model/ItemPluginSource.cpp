#include "Ivra.Core.UI/Model/ItemPluginSource.h"

#include "Ivra.Core/Resources/ResourceService.h"

namespace Ivra::Core::UI {

std::shared_ptr<Item> ItemPluginSource::GetOrCreateItem(const std::type_info& extension, const QString& id,
                                                        const std::shared_ptr<Item>& parent,
                                                        const MetadataContainer* metadata) {
  for (const auto& kind : _resources->TypeExtensionsInfos())
    if (kind->Type && *kind->Type == extension) return getOrCreateItem(kind, id, parent, metadata);
  return nullptr;
}

std::shared_ptr<Item> ItemPluginSource::TryFindItem(const QString& typeId, const QString& id,
                                                    const std::shared_ptr<Item>& parent,
                                                    const MetadataContainer* metadata) {
  return getOrCreateItem(_resources->GetExtensionInfoById(typeId), id, parent, metadata);
}

std::shared_ptr<Item> ItemPluginSource::getOrCreateItem(const std::shared_ptr<const Sdk::ItemExtensionInfo>& kind,
                                                        const QString& id, const std::shared_ptr<Item>& parent,
                                                        const MetadataContainer* metadata) {
  if (!kind) return nullptr;
  const QString key = id.isEmpty() ? kind->Id : id;
  if (auto known = _items.value(key)) return known;

  auto item = MakeShared<Item>();
  if (!parent && _theme) item->SetTheme(*_theme);
  item->Setup({.Id = key, .ExtensionInfo = kind, .Source = weak_from_this(), .Parent = parent});
  if (metadata) item->Metadata().Merge(*metadata, false);
  _items.insert(key, item);
  return item;
}

void ItemPluginSource::SetTheme(const Theme& theme) {
  // A stored project makes its items before its theme is known.
  const Theme before = std::exchange(_theme, theme).value_or(Theme::Default());
  for (const auto& item : std::as_const(_items))
    if (!item->Parent() && item->Theme() == before) item->SetTheme(theme);
}

}  // namespace Ivra::Core::UI
