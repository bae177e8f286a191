#include "Ivra.UI.Editor.Model/Items/ItemTemplate.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI::Editor {

std::shared_ptr<IIvraStoreItem> ItemTemplate::StoreItem() const {
  const auto& resource = _item->Resource();
  return resource->StandIn ? resource->StandIn : resource->StoreItem;
}

QString ItemTemplate::LocalizedFriendlyName() const {
  const auto names = _item->Metadata().GetData("designer.template.name");
  if (!names) return _item->Resource()->FriendlyName;
  const QString language = QLocale::languageToCode(Res::GetCurrentCulture().language());
  const auto all = names->GetDirectValues();
  for (const auto& [key, name] : all)
    if (key.section('.', -1).compare(language, Qt::CaseInsensitive) == 0) return name;
  return all.empty() ? _item->Resource()->FriendlyName : all.front().second;
}

QString ItemTemplate::GlyphOrPath() const { return GlyphOrPathOf(*_item); }

QString GlyphOrPathOf(const Item& item) {
  if (const auto glyph = item.Metadata().TryGetValue<QString>("designer.glyph")) return *glyph;
  const QString icon = item.ExtensionIcon();
  return icon.isEmpty() ? Glyphs::Folder : icon;
}

}  // namespace Ivra::UI::Editor
