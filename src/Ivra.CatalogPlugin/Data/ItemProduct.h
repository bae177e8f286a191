#pragma once
#include <QColor>
#include <QHash>
#include <memory>
#include <vector>

#include "Ivra.CatalogPlugin/Data/CatalogConfig.h"
#include "Ivra.CatalogPlugin/Data/PropertyValue.h"

namespace Ivra::CatalogPlugin {

/// An item as the pool may know it. `CatalogItems` tells which one it is.
struct ItemReference {
  int Index = -1;
  QString Id;
  QString Name;

  explicit operator bool() const { return Index >= 0; }
};

/// What the products of one level have in common.
struct ItemProductConfig {
  QString AltValueKey;
  QString BannerKey;
  ItemProductDisplay ItemDisplay = ItemProductDisplay::Default;
  /// What the data of a product's item begins with when it is opened. Its texts may name the product: "{id}".
  JsonObject InstanceData;
};

/// One product of a catalogue: a building, a flat, a document. It never changes once its catalogue is made.
struct ItemProduct {
  /// Without one there is nothing to open.
  ItemReference Item;
  /// What the universe's data calls it: "12". Its item may have another name.
  QString Key;
  /// Where the universe's data has it: "homes.A.flats.12".
  QString ValuePath;
  std::shared_ptr<const ItemProductConfig> Config;
  QString GivenName;
  QString Subtitle;
  QString Subtitle2;
  QString DisplayMessage;
  QString Description;
  QColor BannerColor;  // Not valid where the theme decides.
  /// Its item isn't offered above its children.
  bool HideItem = false;
  std::vector<ItemProduct> Children;
  /// Null at the top, and until the catalogue is made.
  const ItemProduct* Parent = nullptr;
  /// By their keys in lower case: letter case never counts in one.
  QHash<QString, PropertyValue> Properties;

  const QString& Name() const { return GivenName.isEmpty() ? Item.Name : GivenName; }
  ItemProductDisplay Display() const { return Config ? Config->ItemDisplay : ItemProductDisplay::Default; }

  void PutPropertyValue(const QString& key, PropertyValue value) { Properties[key.toLower()] = std::move(value); }
  bool HasProperties() const { return !Properties.isEmpty(); }
  /// Null where it has none. Valid until the next change.
  const PropertyValue* GetProperty(const QString& key) const {
    const auto found = Properties.constFind(key.toLower());
    return found == Properties.cend() ? nullptr : &*found;
  }
  /// Null also where the value is of another kind.
  template <class T>
  const T* GetValue(const QString& key) const {
    const PropertyValue* property = GetProperty(key);
    return property ? std::get_if<T>(&property->Value) : nullptr;
  }
};

/// The one with that item among the product and those below it, or null. Children are looked at only where all of them
/// have an item.
const ItemProduct* TryFindItemProduct(const ItemProduct& product, const QString& itemId);
bool ChildrenExist(const ItemProduct& product);

}  // namespace Ivra::CatalogPlugin
