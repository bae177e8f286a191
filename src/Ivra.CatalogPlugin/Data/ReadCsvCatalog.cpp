#include "Ivra.CatalogPlugin/Data/ReadCsvCatalog.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::CatalogPlugin {
namespace {

struct Column {
  qsizetype Place;
  FilterDescription Description;
};

bool isIdentifier(QStringView type) { return type.compare(u"id", Qt::CaseInsensitive) == 0; }

qsizetype identifierPlace(const QStringList& types) {
  const auto found = std::ranges::find_if(types, isIdentifier);
  return found == types.end() ? 0 : found - types.begin();
}

std::vector<Column> readColumns(const QStringList& types, const QStringList& labels) {
  std::vector<Column> columns;
  for (qsizetype i = 0; i < types.size(); ++i) {
    if (types[i].contains(u"v2") || isIdentifier(types[i]) || types[i].trimmed().isEmpty()) continue;
    FilterDescription description;
    description.Type = types[i];
    description.Label = (i < labels.size() ? labels[i] : types[i]).simplified();  // One may have several lines.
    const qsizetype place = description.Type == u"itemName" ? identifierPlace(types) : i;
    description.RelativeKey = 'c' + QString::number(place);
    columns.push_back({place, std::move(description)});
  }
  return columns;
}

}  // namespace

std::shared_ptr<const Catalog> ReadCsvCatalog(const QString& text, const QString& fileName,
                                              std::span<const NamedItem> items) {
  QList<QStringList> rows = Framework::SplitTable(text);
  rows.removeIf([](const QStringList& cells) { return cells.size() == 1 && cells[0].trimmed().isEmpty(); });
  if (rows.size() < 2) throw Exception(Res::Format("Catalog.TooFewLines", fileName));
  QStringList types = rows.takeFirst();
  for (QString& type : types) type = type.trimmed();
  if (types.size() == 1 && types[0].contains(',')) throw Exception(Res::Format("DamagedFile.Commas", fileName));
  const std::vector<Column> columns = readColumns(types, rows.takeFirst());
  if (columns.empty()) throw Exception(Res::Get("Catalog.NoFilters"));

  const qsizetype identifier = identifierPlace(types);
  QStringList names;
  for (const QStringList& cells : rows) names.append(cells.value(identifier).trimmed());
  const QHash<QString, size_t> found = FindItems(items, names);

  std::vector<ItemProduct> products;
  for (const QStringList& cells : rows) {  // Many lack their last, empty cells.
    QString written = cells.value(identifier).trimmed();
    const auto item = found.constFind(written);
    if (item == found.cend()) continue;
    ItemProduct& product = products.emplace_back();
    product.Item = items[*item].Item;
    // "12 rue Hugo", whose file is shown as "rue Hugo".
    if (written.endsWith(items[*item].StoreExtension, Qt::CaseInsensitive))
      written.chop(items[*item].StoreExtension.size());
    const QStringView name = Tools::WithoutNumber(written, Tools::Number::Position);
    if (Tools::WithoutNumber(name) == product.Item.Name) product.GivenName = name.toString();
    for (const auto& [place, description] : columns)
      product.PutPropertyValue(description.RelativeKey, ReadCell(description, cells.value(place).trimmed()));
  }

  std::vector<FilterDescription> descriptions;
  for (const Column& column : columns) descriptions.push_back(column.Description);
  return std::make_shared<const Catalog>(std::move(products), std::move(descriptions));
}

}  // namespace Ivra::CatalogPlugin
