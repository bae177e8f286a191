#include "Ivra.CatalogPlugin/Data/FindItems.h"

#include <QSet>

#include "Ivra.Framework/Storage/LikenessInData.h"

namespace Ivra::CatalogPlugin {
namespace {

using Framework::FoldedName;

/// Spares the search through all items for each name.
class Index {
 public:
  explicit Index(std::span<const NamedItem> items) {
    for (size_t place = 0; place < items.size(); ++place) {
      const NamedItem& item = items[place];
      _names.push_back({item.StoreName + item.StoreExtension, item.StoreName, item.Item.Name});
      QSet<QString> keys;
      for (const QString& name : _names.back()) {
        keys.insert(FoldedName(name));
        keys.insert(FoldedName(Tools::WithoutNumber(name).toString()));
      }
      for (const QString& key : std::as_const(keys)) _places.insert(key, place);
    }
  }

  /// A file's name with its extension and without, and the name that is shown: they count in this order.
  using Names = std::array<QString, 3>;
  const Names& NamesOf(size_t place) const { return _names[place]; }

  std::optional<size_t> Find(const QString& written) const { return find(written, /*isNumbered=*/false); }
  std::optional<size_t> FindNumbered(const QString& written) const { return find(written, /*isNumbered=*/true); }

 private:
  std::optional<size_t> find(const QString& written, bool isNumbered) const {
    QList<size_t> places = _places.values(FoldedName(written));
    if (isNumbered) places += _places.values(FoldedName(Tools::WithoutNumber(written).toString()));
    std::ranges::sort(places);
    places.erase(std::unique(places.begin(), places.end()), places.end());
    for (size_t kind = 0; kind < Names().size(); ++kind) {
      const auto nameOf = [&](size_t place) -> const QString& { return _names[place][kind]; };
      const auto found =
          isNumbered ? Framework::FindWritten(places, written, nameOf) : Framework::FindByName(places, written, nameOf);
      if (found != places.cend()) return *found;
    }
    return std::nullopt;
  }

  std::vector<Names> _names;
  QMultiHash<QString, size_t> _places;  // By folded names, with and without the numbers before them.
};

}  // namespace

QHash<QString, size_t> FindItems(std::span<const NamedItem> items, const QStringList& written) {
  const Index index(items);
  QHash<QString, size_t> found;
  QSet<size_t> taken;
  QHash<size_t, QStringList> numbered;
  for (const QString& name : QSet(written.begin(), written.end())) {
    if (const auto place = index.Find(name)) {
      found.insert(name, *place);
      taken.insert(*place);
    } else if (const auto likely = index.FindNumbered(name)) {
      numbered[*likely].append(name);
    }
  }
  // A street has many houses, and perhaps a file for only one: "3 - rue Victor Hugo.pdf".
  for (const auto& [place, names] : numbered.asKeyValueRange())
    for (const QString& own : index.NamesOf(place))
      if (const auto only =
              Framework::FindSurest(names, [&](const QString& name) { return Framework::LikenessInData(name, own); });
          only != names.cend() && !taken.contains(place)) {
        found.insert(*only, place);
        taken.insert(place);
      }
  return found;
}

}  // namespace Ivra::CatalogPlugin
