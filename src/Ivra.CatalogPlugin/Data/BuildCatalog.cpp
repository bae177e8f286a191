#include "Ivra.CatalogPlugin/Data/BuildCatalog.h"

#include <QSet>

#include "Ivra.CatalogPlugin/Data/ReadDate.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr Logger logger{"CatalogExtension"};
constexpr QStringView parentPrefix = u"{parent}";

std::optional<double> numberAt(const MetadataContainer& data, const QString& key) {
  const Json stored = data.GetValue<Json>(key);
  if (const double* number = (stored.AsObject() ? stored["value"] : stored).AsDouble()) return *number;
  return Framework::ReadNumber(data.GetValue<QString>(key), Res::GetCurrentCulture());
}

/// A number keeps its format, also one that a CSV file has as a text. Any other value is a text.
QString formatted(const MetadataContainer& data, const QString& key, const QString& format) {
  const auto value = data.TryGetValue<QString>(key);
  if (!value || value->isEmpty() || format.isEmpty()) return value.value_or(QString());
  const Json plain = data.TryGetValue<Json>(key).value_or(Json());
  if (const qint64* integer = plain.AsInteger()) return TextOf(*integer, format);
  if (const double* number = plain.AsDouble()) return TextOf(*number, format);
  if (format.contains("{0:"))
    if (const auto number = numberAt(data, key)) return TextOf(*number, format);
  return TextOf(*value, format);
}

/// A key that begins with "{parent}" is looked for in the data of the product above.
QString textAt(const MetadataContainer& data, const QString& key, const QString& format,
               const MetadataContainer* parent = nullptr) {
  if (key.isEmpty()) return {};
  if (data.HasValue(key)) return formatted(data, key, format);
  if (!parent || !key.startsWith(parentPrefix, Qt::CaseInsensitive)) return {};
  QString rest = key.sliced(parentPrefix.size());
  while (rest.startsWith('.')) rest.remove(0, 1);
  while (rest.endsWith('.')) rest.chop(1);
  return formatted(*parent, rest, format);
}

/// The value of a column, or nothing.
std::optional<PropertyValue> readValue(const MetadataContainer& data, const FilterDescription& column,
                                       const QString& key) {
  const QString shown = data.GetValue<QString>(key + ".valueString");
  if (column.IsDouble())
    if (const auto number = numberAt(data, key)) return PropertyValue{*number, shown};
  const auto text = data.TryGetValue<QString>(key);
  if (!text) return std::nullopt;
  if (column.Type == u"price")
    if (const auto price = Framework::ReadPrice(*text, Res::GetCurrentCulture())) return PropertyValue{*price, shown};
  if (column.IsDouble())
    if (const auto number = ReadMeasure(*text)) return PropertyValue{*number, shown};
  if (column.IsDate())
    if (const auto date = ReadDate(*text)) return PropertyValue{*date, shown};
  return PropertyValue{*text, shown};
}

/// Below a product, a column belongs to those keys that name that level in brackets or that the data has.
void putValues(ItemProduct& product, const MetadataContainer& data, const FilterDescription& column, bool isChild) {
  for (const FilterDescription& member : column.Filters) putValues(product, data, member, /*isChild=*/false);
  if (!column.Filters.empty()) return;
  if (column.IsText()) {
    const QStringList keys = column.TextKeys(), valueKeys = column.ValueKeys();
    for (qsizetype i = 0; i < keys.size(); ++i) {
      const bool isHere = isChild ? keys[i].startsWith('[') || data.HasValue(keys[i]) : keys[i] == valueKeys[i];
      if (isHere) product.PutPropertyValue(valueKeys[i], {data.GetValue<QString>(valueKeys[i]), QString()});
    }
  } else if (const auto value = readValue(data, column, column.ValueKey())) {
    product.PutPropertyValue(column.ValueKey(), *value);
  }
}

/// Both coordinates or none.
void putPosition(ItemProduct& product, const MetadataContainer& data, const Display& display) {
  const auto latitude = ReadCoordinate(data.GetValue<QString>(display.LatitudeKey));
  const auto longitude = ReadCoordinate(data.GetValue<QString>(display.LongitudeKey));
  if (!latitude || !longitude) return;
  product.PutPropertyValue(display.LatitudeKey, {*latitude, QString()});
  product.PutPropertyValue(display.LongitudeKey, {*longitude, QString()});
}

class Builder {
 public:
  explicit Builder(const CatalogContent& content)
      : _content(content), _source(*content.Config.DataSource), _data(content.Data) {
    const bool isTree = !_source.FolderTreeKey.isEmpty() && !content.Folder.Folders.empty();
    const bool isAsFolder = isTree && _source.ItemDisplay == ItemProductDisplay::Default;
    _config = std::make_shared<ItemProductConfig>(
        ItemProductConfig{.AltValueKey = _source.AltValueKey,
                          .BannerKey = _source.BannerKey,
                          .ItemDisplay = isAsFolder ? _source.FolderItemDisplay : _source.ItemDisplay,
                          .InstanceData = content.InstanceData});
    if (!_source.Children) return;
    const Children& children = *_source.Children;
    const bool hasOwnDisplay = children.ItemDisplay != ItemProductDisplay::Default;
    _childConfig = std::make_shared<ItemProductConfig>(
        ItemProductConfig{.AltValueKey = children.AltValueKey,
                          .BannerKey = children.BannerKey,
                          .ItemDisplay = hasOwnDisplay ? children.ItemDisplay : children.Display,
                          .InstanceData = content.ChildrenInstanceData});
  }

  std::vector<ItemProduct> Build() const {
    std::vector<NamedItem> items;
    for (const ProductItem& item : _content.Items) items.push_back(item.Item);
    const QStringList keys = _data.GetKeys(_source.ValueKey);
    const QHash<QString, size_t> found = FindItems(items, keys);

    std::vector<ItemProduct> products;
    for (const QString& key : keys)
      if (const auto item = found.constFind(key); item != found.cend())
        if (const auto data = _data.GetData(_source.ValueKey + '.' + key))
          products.push_back(makeProduct(_content.Items[*item], key, *data));
    return _source.FolderTreeKey.isEmpty() ? products
                                           : insertLocalTree(products, _content.Folder, _content.Folder.Item.Name);
  }

 private:
  ItemProduct makeProduct(const ProductItem& item, const QString& key, const MetadataContainer& data) const {
    ItemProduct product{.Item = item.Item.Item,
                        .Key = key,
                        .ValuePath = _source.ValueKey + '.' + key,
                        .Config = _config,
                        .GivenName = textAt(data, _source.TitleKey, _source.TitleFormat),
                        .Subtitle = textAt(data, _source.SubtitleKey, _source.SubtitleFormat),
                        .DisplayMessage = textAt(data, _source.DisplayMessageKey, _source.DisplayMessageFormat),
                        .Description = textAt(data, _source.DescriptionKey, _source.DescriptionFormat),
                        .BannerColor = ColorHelper::Parse(_source.BannerColor).value_or(QColor())};
    if (product.GivenName.isEmpty()) product.GivenName = key;  // "12 rue Hugo", whose file is shown as "rue Hugo".
    for (const FilterDescription& column : _content.Config.Filters)
      if (!column.Filters.empty() || column.IsText() || column.RelativeKey == column.ValueKey())
        putValues(product, data, column, /*isChild=*/false);
    if (_source.Display && DisplayTypeOf(*_source.Display) == DisplayType::Geo)
      putPosition(product, data, *_source.Display);
    if (_source.Children && !_source.Children->RelativeKey.isEmpty()) addChildren(product, item, data);
    return product;
  }

  void addChildren(ItemProduct& product, const ProductItem& item, const MetadataContainer& data) const {
    const Children& children = *_source.Children;
    const QString level = '[' + children.RelativeKey + ']';
    const QStringList keys = data.GetKeys(children.RelativeKey);
    const QHash<QString, size_t> found = FindItems(item.ChildItems, keys);

    for (const QString& key : keys) {
      const auto childData = data.GetData(children.RelativeKey + '.' + key);
      if (!childData) continue;
      const auto childItem = found.constFind(key);
      ItemProduct child{
          .Item = childItem == found.cend() ? ItemReference() : item.ChildItems[*childItem].Item,
          .Key = key,
          .ValuePath = product.ValuePath + '.' + children.RelativeKey + '.' + key,
          .Config = _childConfig,
          .GivenName = textAt(*childData, children.TitleKey, children.TitleFormat),
          .Subtitle = textAt(*childData, children.SubtitleKey, children.SubtitleFormat),
          .Subtitle2 = textAt(*childData, children.Subtitle2Key, children.Subtitle2Format, &data),
          .BannerColor = ColorHelper::Parse(children.BannerColor).value_or(QColor()),
      };
      for (const FilterDescription& column : _content.Config.Filters)
        if (!column.Filters.empty() || column.IsText() || column.RelativeKey.startsWith(level))
          putValues(child, *childData, column, /*isChild=*/true);
      if (child.HasProperties()) product.Children.push_back(std::move(child));
    }
  }

  /// The products that belong to the folder itself, and then its folders that hold any. A product lies in every folder
  /// that its value names.
  std::vector<ItemProduct> insertLocalTree(const std::vector<ItemProduct>& products, const ProductFolder& folder,
                                           const QString& path) const {
    std::vector<ItemProduct> folders;
    QSet<QString> deeper;
    for (const ProductFolder& inner : folder.Folders) {
      std::vector<ItemProduct> content = insertLocalTree(products, inner, path + " > " + inner.Item.Name);
      if (content.empty()) continue;
      for (const ItemProduct& product : content) deeper.insert(product.ValuePath);
      ItemProduct& group = folders.emplace_back(ItemProduct{
          .Item = inner.Item, .Key = inner.Item.Name, .Config = _config, .Subtitle = path, .HideItem = true});
      group.Children = std::move(content);
      group.PutPropertyValue(_source.FolderTreeKey, {QString(""), QString("")});
    }
    const auto isNamedBy = [&](const QString& name) {
      return [&](const ItemProduct& product) {
        const auto* names = product.GetValue<QString>(_source.FolderTreeKey);
        return names && names->normalized(QString::NormalizationForm_C).contains(name, Qt::CaseInsensitive);
      };
    };
    QString name = folder.Item.Name.normalized(QString::NormalizationForm_C);
    if (std::ranges::none_of(products, isNamedBy(name))) name = Tools::WithoutNumber(name).toString();
    std::vector<ItemProduct> members;
    std::ranges::copy_if(products, std::back_inserter(members), isNamedBy(name));
    std::erase_if(members, [&](const ItemProduct& product) { return deeper.contains(product.ValuePath); });
    std::ranges::move(folders, std::back_inserter(members));
    return members;
  }

  const CatalogContent& _content;
  const DataSource& _source;
  MetadataContainer _data;
  std::shared_ptr<const ItemProductConfig> _config;
  std::shared_ptr<const ItemProductConfig> _childConfig;
};

}  // namespace

std::shared_ptr<const Catalog> BuildCatalog(const CatalogContent& content) {
  std::vector<ItemProduct> products;
  const auto& source = content.Config.DataSource;
  if (!source || source->ValueKey.isEmpty())
    logger.Warn("A catalog names no place of its products: it has no \"dataSource\", or that has no \"valueKey\".");
  else
    products = Builder(content).Build();
  if (source && source->Children && source->Children->RelativeKey.isEmpty())
    logger.Warn("The \"children\" of a catalog have no \"relativeKey\", and are skipped.");
  return std::make_shared<const Catalog>(std::move(products), content.Config.Filters);
}

std::shared_ptr<const Catalog> BuildUniverseCatalog(const std::vector<ItemReference>& documents) {
  const auto config =
      std::make_shared<const ItemProductConfig>(ItemProductConfig{.ItemDisplay = ItemProductDisplay::File});
  std::vector<ItemProduct> products;
  for (const ItemReference& document : documents) {
    ItemProduct& product =
        products.emplace_back(ItemProduct{.Item = document, .ValuePath = document.Name, .Config = config});
    product.PutPropertyValue("name", {document.Name, QString()});
  }
  FilterDescription byName;
  byName.Label = Res::Get("Catalog.UniverseDocuments");
  byName.Type = "text";
  byName.RelativeKeys = {"name"};
  return std::make_shared<const Catalog>(std::move(products), std::vector{byName});
}

}  // namespace Ivra::CatalogPlugin
