#include "Ivra.Core.UI/Storage/Package/Internal/OlderFormats.h"

#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Core::UI {
namespace {

struct OldPair {
  QString Key;
  QString Value;

  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("Value", self.Value);
  }
};
using OldData = std::vector<OldPair>;

struct OldOrigin {
  ItemRelativeOriginType Type = ItemRelativeOriginType::None;

  static void Fields(auto& field, auto& self) { field("Type", self.Type); }
};

struct OldInstance {
  QString Id;
  QString ParentRelativePath;
  QString RelativePath;
  QString ItemTypeId;
  std::optional<OldOrigin> RelativeOrigin;
  /// Its pages, their ink and what is attached to them lie in here too.
  OldData Data;

  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("ParentRelativePath", self.ParentRelativePath);
    field("RelativePath", self.RelativePath);
    field("ItemTypeId", self.ItemTypeId);
    field("RelativeOrigin", self.RelativeOrigin);
    field("Data", self.Data);
  }

  QString Value(QStringView key) const {
    const auto found = std::ranges::find(Data, key, &OldPair::Key);
    return found == Data.end() ? QString() : found->Value;
  }
  /// For each page, the ids of what is attached to it, with commas between them.
  QStringList AttachedByPage() const { return Value(u"board.attached").split(u';'); }
};

struct OldState {
  OldData Data;
  std::vector<OldInstance> Instances;
  QStringList Workspace;
  QStringList Favorites;

  static void Fields(auto& field, auto& self) {
    field("Data", self.Data);
    field("Instances", self.Instances);
    field("Workspace", self.Workspace);
    field("Favorites", self.Favorites);
  }
};

const QStringList ReservedKeys{"annotations",    "annotations.analyzed", "pageIndex",
                               "board.attached", "board.attachedTo",     "board.attachedIndex"};

JsonObject toObject(const OldData& data, const QStringList& except = {}) {
  JsonObject object;
  for (const auto& [key, value] : data) {
    if (except.contains(key)) continue;
    if (object.FindExact(key)) throw InvalidDataException("The key \"" + key + "\" is there twice.");
    object.Set(key, value);
  }
  return object;
}

ItemReferenceData toReference(const OldInstance& old) {
  using enum ItemRelativeOriginType;
  ItemReferenceData reference{.ParentRelativePath = old.ParentRelativePath,
                              .RelativePath = old.RelativePath,
                              .TypeId = old.ItemTypeId,
                              .RelativeOrigin = old.RelativeOrigin ? old.RelativeOrigin->Type : Plugin};
  if (old.RelativeOrigin && (reference.RelativeOrigin == Plugin || reference.RelativeOrigin == None)) {
    // Each format of paper used to be a kind of its own.
    reference.RelativeOrigin = Plugin;
    reference.RelativePath = old.ItemTypeId;
    reference.TypeId.replace(".Vertical", ".").replace(".Horizontal", ".");
  }
  return reference;
}

/// Turns instances that name what is attached to them into trees. Each is placed once, whatever the lists say.
class Converter {
 public:
  explicit Converter(const OldState& old)
      : _old(old.Instances),
        _onBoard(old.Workspace.begin(), old.Workspace.end()),
        _favorites(old.Favorites.begin(), old.Favorites.end()),
        _isPlaced(_old.size()) {
    for (size_t i = _old.size(); i-- > 0;) _indexById.insert(_old[i].Id, i);
  }

  std::vector<ItemInstanceData> Convert() && {
    QSet<QString> attached;
    for (const OldInstance& old : _old)
      for (const QString& page : old.AttachedByPage())
        for (const QString& id : page.split(u',', Qt::SkipEmptyParts)) attached.insert(id);

    for (size_t i = 0; i < _old.size(); ++i)
      if (!attached.contains(_old[i].Id)) addRoot(i);
    // What is left is attached in a circle.
    for (size_t i = 0; i < _old.size(); ++i)
      if (!_isPlaced[i] && isKept(i)) addRoot(i);

    std::vector<ItemInstanceData> roots;
    for (auto& [index, root] : _roots) roots.push_back(std::move(root));
    return roots;
  }

 private:
  bool isKept(size_t index) const { return _onBoard.contains(_old[index].Id) || _favorites.contains(_old[index].Id); }

  void addRoot(size_t index) {
    _isPlaced[index] = true;
    ItemInstanceData root = convert(index, 0);
    root.IsRootWorkspaceInstance = _onBoard.contains(root.Id);
    root.IsFavorite = _favorites.contains(root.Id);
    if (isKept(index)) _roots.emplace(index, std::move(root));

    while (!_tooDeep.isEmpty()) {
      const size_t next = _tooDeep.takeLast();
      ItemInstanceData apart = convert(next, 0);
      apart.IsRootWorkspaceInstance = true;
      if (isKept(index)) _roots.emplace(next, std::move(apart));
    }
  }

  ItemInstanceData convert(size_t index, int depth) {
    const OldInstance& old = _old[index];
    ItemInstanceData record{.Id = old.Id,
                            .Item = toReference(old),
                            .Data = toObject(old.Data, ReservedKeys),
                            .CurrentPageId = old.Value(u"pageIndex")};

    QHash<qsizetype, size_t> placeOfPage;
    const auto page = [&](qsizetype number) -> ItemInstancePageData& {
      if (!placeOfPage.contains(number)) {
        placeOfPage.insert(number, record.Pages.size());
        record.Pages.push_back({.Id = QString::number(number)});
      }
      return record.Pages[placeOfPage[number]];
    };

    const QStringList ink = old.Value(u"annotations").split(u';');
    for (qsizetype number = 0; number < ink.size(); ++number)
      if (!ink[number].isEmpty()) page(number).Annotations = ink[number];

    const QStringList attached = old.AttachedByPage();
    for (qsizetype number = 0; number < attached.size(); ++number) {
      for (const QString& id : attached[number].split(u',', Qt::SkipEmptyParts)) {
        const auto child = _indexById.constFind(id);
        if (child == _indexById.cend() || _isPlaced[*child]) continue;
        _isPlaced[*child] = true;
        if (depth < ItemInstanceData::MaxDepth)
          page(number).Instances.push_back(convert(*child, depth + 1));
        else
          _tooDeep.append(*child);
      }
    }
    return record;
  }

  const std::vector<OldInstance>& _old;
  QSet<QString> _onBoard;
  QSet<QString> _favorites;
  QHash<QString, size_t> _indexById;  // Of the first that has it.
  std::vector<bool> _isPlaced;
  QList<size_t> _tooDeep;
  std::map<size_t, ItemInstanceData> _roots;  // In the old order.
};

OldState readVersion2(const ZipUnpacker& package) {
  qint64 room = ProjectStateData::MaxSize;
  const auto read = [&](const ZipUnpacker::Entry* entry) {
    if (!entry) return Json();
    const QByteArray text = package.Read(*entry, room);
    room -= text.size();
    return ParseJson(text);
  };

  OldState state{.Data = FromJson<OldData>(read(package.Find("data.json"))),
                 .Favorites = FromJson<QStringList>(read(package.Find("favorites.json")))};
  for (const ZipUnpacker::Entry& entry : package.Entries()) {
    if (!entry.Name.endsWith(u"/data.json")) continue;
    OldInstance& instance = state.Instances.emplace_back(FromJson<OldInstance>(read(&entry)));
    instance.RelativePath = instance.RelativePath.toLower().replace(u'\\', u'/');
    if (entry.Name.startsWith(u"workspace")) state.Workspace.append(instance.Id);
  }
  return state;
}

OldState readVersion3(const ZipUnpacker& package) {
  const ZipUnpacker::Entry* entry = package.Find(StorageNames::StateFile);
  if (!entry) throw InvalidDataException("The package has no state.");
  return JsonHelper::Deserialize<OldState>(package.Read(*entry, ProjectStateData::MaxSize));
}

ProjectStateData importFrom(const char* format, Logger logger, const std::function<OldState()>& read) {
  logger.Info(Format("converting project state from {0} format", format));
  try {
    const OldState old = read();
    return {.Data = toObject(old.Data), .Instances = Converter(old).Convert()};
  } catch (...) {
    logger.Error(Format("import from {0} format failed", format), std::current_exception());
    throw;
  }
}

}  // namespace

ProjectStateData V2Importer::Import(const ZipUnpacker& package) {
  return importFrom("V2", Logger("V2Importer"), [&] { return readVersion2(package); });
}

ProjectStateData V3Importer::Import(const ZipUnpacker& package) {
  return importFrom("V3", Logger("V3Importer"), [&] { return readVersion3(package); });
}

}  // namespace Ivra::Core::UI
