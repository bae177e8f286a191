#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Items/IFormerIds.h"
#include "Ivra.Sdk/Items/IFormerPageIds.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::Core::UI {
namespace {

using Sdk::BoardTransform;

constexpr Logger logger{"ProjectStateData"};

ItemReferenceData referenceTo(const Item& item) {
  ItemReferenceData reference{.RelativePath = item.Id(),
                              .TypeId = item.TypeId(),
                              .RelativeOrigin = item.RelativeOrigin().Type,
                              .Name = item.Name(),
                              .PublicWebUrl = item.Metadata().GetValue<QString>(u"publicWebUrl")};
  if (reference.RelativeOrigin == ItemRelativeOriginType::Plugin) {
    if (const auto parent = item.Parent()) reference.ParentRelativePath = parent->Id();
    reference.Metadata = item.Metadata().GetInternalStore();
  }
  if (const auto* cloud = item.Resource() ? dynamic_cast<IIvraCloudItem*>(item.Resource()->StoreItem.get()) : nullptr)
    reference.WebUrl = cloud->WebUri().toString();
  return reference;
}

const std::vector<JsonObject>& missingOn(const IItemInstancePage& page) {
  return static_cast<const ItemInstancePage&>(page).Missing;
}

/// All that may have records of missing items.
std::vector<ItemInstanceContainer*> containersOf(const Project& project) {
  std::vector<ItemInstanceContainer*> containers{&project.Root()};
  for (const auto& instance : project.AllInstances())
    for (const auto& page : instance->Pages()) containers.push_back(static_cast<ItemInstancePage*>(page.get()));
  return containers;
}

std::optional<BoardTransform> placeOf(const MetadataContainer& data) {
  return BoardTransform::TryDeserialize(data.GetValue(BoardTransform::PositionKey, ""));
}

/// What it lay on is missing, and it is still on the board where that has left it.
bool isLeftBehind(const Project& project, const IItemInstance& instance) {
  const auto left = project.Missing.LeftBehind.constFind(instance.Id());
  if (left == project.Missing.LeftBehind.cend()) return false;
  const auto place = placeOf(instance.Data());
  const bool isThere = place && *left ? place->IsNear(**left) : !place && !*left;
  const auto isIt = [&](const auto& favorite) { return favorite.get() == &instance; };
  return isThere && (instance.Parent() || project.IsRootWorkspaceInstance(instance)) &&
         std::ranges::none_of(project.Favorites(), isIt);
}

ItemInstanceData captureMissing(const Project& project, ItemInstanceData record, int depth,
                                Sdk::ItemInstances& tooDeep);

/// Adds to `tooDeep` what has to be stored apart.
ItemInstanceData capture(const Project& project, const IItemInstance& instance, int depth,
                         Sdk::ItemInstances& tooDeep) {
  ItemInstanceData record{
      .Id = instance.Id(), .Item = referenceTo(*instance.Item()), .Data = instance.Data().GetInternalStore()};
  if (instance.CurrentPageId() != instance.Item()->DefaultPageId) record.CurrentPageId = instance.CurrentPageId();

  for (const auto& page : instance.Pages()) {
    if (page->IsEmpty()) continue;
    ItemInstancePageData& stored = record.Pages.emplace_back(page->Id(), page->Data().GetInternalStore());
    stored.Annotations = page->Annotation()->CachedData();
    stored.ConvertedInk = page->Annotation()->SetAside();
    stored.HasNewInk = page->Annotation()->HasNewInk();
    for (const auto& attached : page->Instances()) {
      if (ItemImportSourceBase::LacksFile(*attached->Item()) || isLeftBehind(project, *attached)) continue;
      if (depth < ItemInstanceData::MaxDepth)
        stored.Instances.push_back(capture(project, *attached, depth + 1, tooDeep));
      else
        tooDeep.push_back(attached);
    }
    for (const JsonObject& missing : missingOn(*page))
      stored.Instances.push_back(captureMissing(project, FromJson<ItemInstanceData>(missing), depth + 1, tooDeep));
  }
  return record;
}

/// As it was stored, with what lies on it as that is now.
ItemInstanceData captureMissing(const Project& project, ItemInstanceData record, int depth,
                                Sdk::ItemInstances& tooDeep) {
  for (ItemInstancePageData& page : record.Pages) {
    for (ItemInstanceData& attached : std::exchange(page.Instances, {})) {
      if (!project.Missing.LeftBehind.contains(attached.Id)) {
        page.Instances.push_back(captureMissing(project, std::move(attached), depth + 1, tooDeep));
        continue;
      }
      const auto instance = project.TryGetItemInstance(attached.Id);
      if (!instance || !isLeftBehind(project, *instance)) continue;  // It was closed, or has a place of its own.
      ItemInstanceData& now = page.Instances.emplace_back(capture(project, *instance, depth + 1, tooDeep));
      now.Data.Set("board", attached.Data["board"]);
    }
  }
  return record;
}

std::vector<ItemInstanceData> captureInstances(const Project& project) {
  Sdk::ItemInstances favorites;
  QSet<const IItemInstance*> isFavorite;
  for (const auto& favorite : project.Favorites()) {
    if (!isFavorite.contains(favorite.get())) favorites.push_back(favorite);
    isFavorite.insert(favorite.get());
  }

  std::vector<ItemInstanceData> records;
  records.reserve(project.RootInstances().size());
  const auto addTooDeep = [&](Sdk::ItemInstances tooDeep, bool isKept) {
    while (!tooDeep.empty()) {
      const auto next = std::move(tooDeep.back());
      tooDeep.pop_back();
      records.emplace_back(capture(project, *next, 0, tooDeep)).IsRootWorkspaceInstance = isKept;
    }
  };
  const auto add = [&](const IItemInstance& root) {
    if (ItemImportSourceBase::LacksFile(*root.Item())) return;  // A package must not name a file that is not there.
    if (isLeftBehind(project, root)) return;
    Sdk::ItemInstances tooDeep;
    ItemInstanceData& record = records.emplace_back(capture(project, root, 0, tooDeep));
    record.IsRootWorkspaceInstance = project.IsRootWorkspaceInstance(root);
    record.IsFavorite = isFavorite.contains(&root);
    addTooDeep(std::move(tooDeep), record.IsRootWorkspaceInstance || record.IsFavorite);
  };
  for (const auto& root : project.RootInstances())
    if (!isFavorite.contains(root.get())) add(*root);
  for (const auto& favorite : favorites) add(*favorite);
  for (const JsonObject& missing : project.Root().Missing) {
    Sdk::ItemInstances tooDeep;
    records.push_back(captureMissing(project, FromJson<ItemInstanceData>(missing), 0, tooDeep));
    addTooDeep(std::move(tooDeep), /*isKept=*/true);
  }
  return records;
}

/// "Élan 4" for the path "chairs/2 - élan 4.productsheet", which is stored in small letters.
QString shownNameOf(const ItemReferenceData& item) {
  if (!item.Name.isEmpty()) return item.Name;
  const bool isImported = item.RelativeOrigin == ItemRelativeOriginType::Imported ||
                          item.RelativeOrigin == ItemRelativeOriginType::Captured;
  const QString stored = item.RelativePath.section(u'/', -1), file = isImported ? PlainName(stored) : stored;
  const QString name = Tools::GetFriendlyName(file, FilePath(file));
  return name.left(1).toUpper() + name.mid(1);
}

/// As `HoldsWork` for an item that is missing: rather once too often.
bool mayHoldWork(const ItemInstanceData& record) {
  const MetadataContainer data(record.Data);
  return !record.Pages.empty() || data.HasValue(ItemDataKeys::Answers) || data.HasValue(ItemDataKeys::HoldsWork) ||
         data.HasValue(ItemDataKeys::Text);
}

JsonObject recordOf(const auto& data) { return *ToJson(data, JsonHelper::SerializerSettings).AsObject(); }

QString currentPageOf(const ItemInstanceData& record, const Item& item) {
  const auto former = item.Extension<Sdk::IFormerPageIds>();
  if (!former) return record.CurrentPageId;
  QStringList pages;
  for (const ItemInstancePageData& page : record.Pages) pages << page.Id;
  return former->RestoredPageId(record.CurrentPageId, pages);
}

/// The items of a universe that is away are not gone, so all stays on them.
bool isUniverseAway(const Project& project) {
  const auto root = project.UniverseRootItem();
  const bool isEmpty = !root || root->VisibleContent().empty();  // As the place of a drive that is not mounted.
  return !project.MissingUniverse().isEmpty() || (isEmpty && !project.UniverseInfo()->IsEmpty());
}

/// By the least sure of its names.
Framework::Likeness likenessOf(const QString& storedPath, const QString& id) {
  const QStringList stored = SplitPath(storedPath), today = SplitPath(id);
  auto least = Framework::Likeness::Same;
  for (qsizetype i = 0; i < std::min(stored.size(), today.size()); ++i)
    least = std::max(least, Framework::LikenessOf(stored[i], today[i]));
  return least;
}

/// One run of bringing instances back. The records must outlive its tasks.
class Restorer {
 public:
  Restorer(Project& project, std::stop_token token) : _project(project), _token(std::move(token)) {}

  /// Comes first, and for all of them.
  Task<> FindItemsAsync(const std::vector<ItemInstanceData>& records) {
    for (const ItemInstanceData& record : records) {
      co_await _slice.GiveWayAsync();
      throwIfStopped();
      const ItemReferenceData& to = record.Item;
      if (to.RelativeOrigin == ItemRelativeOriginType::Imported)  // Settings that hide them leave them unread till now.
        co_await _project.Imported().EnsureInitializedAsync({.CancellationToken = _token});
      if (auto item = _project.TryFindItem(
              {to.RelativeOrigin, to.TypeId, to.RelativePath, to.ParentRelativePath, to.Metadata})) {
        // A capture's file has only the beginning of a long name, and not the number of the page that it shows.
        if (to.RelativeOrigin == ItemRelativeOriginType::Captured && !to.Name.isEmpty())
          item->Metadata().Merge(MetadataContainer(JsonObject{{"name", to.Name}}), /*override=*/false);
        _paths[item.get()].insert(to.RelativePath);
        _items.insert(&record, std::move(item));
      }
      for (const ItemInstancePageData& page : record.Pages) co_await FindItemsAsync(page.Instances);
    }
  }

  /// Null where its item is gone: then the record is kept with the container, and what lay in sight on it stays.
  Task<std::shared_ptr<ItemInstance>> RestoreAsync(const ItemInstanceData& record,
                                                   std::shared_ptr<ItemInstancePage> container = {}) {
    co_await _slice.GiveWayAsync();
    throwIfStopped();
    const auto item = itemOf(record);
    if (!item) {
      const ItemReferenceData& to = record.Item;
      logger.Warn(Format("Instance {0} is kept aside: no item [{1}]'{2}'", record.Id, to.TypeId, to.RelativePath));
      _project.Missing.Items.insert(NameOf(to.RelativeOrigin) + u'/' + to.TypeId + u'/' + to.RelativePath);
      const bool isShown = (container || record.IsRootWorkspaceInstance) && !isUniverseAway(_project);
      const ItemInstanceData kept =
          isShown ? co_await leaveBehindAsync(record, placeOf(MetadataContainer(record.Data)), container) : record;
      (container ? *container : _project.Root()).Missing.push_back(recordOf(kept));
      co_return nullptr;
    }

    const auto instance =
        _project.CreateInstance(item, {record.Data, currentPageOf(record, *item), record.Id}, container);
    for (const ItemInstancePageData& stored : record.Pages) {
      const auto ink = std::make_shared<InkAnnotation>(stored.Annotations, stored.ConvertedInk, stored.HasNewInk);
      const auto page = instance->GetOrCreatePage(stored.Id, ink, stored.Data);
      for (const ItemInstanceData& attached : stored.Instances) co_await RestoreAsync(attached, page);
    }
    co_return instance;
  }

 private:
  /// Shows what lay in sight on a missing item at that place. Gives the item's record, which names what is shown.
  Task<ItemInstanceData> leaveBehindAsync(const ItemInstanceData& record, std::optional<BoardTransform> host,
                                          std::shared_ptr<ItemInstancePage> container) {
    const auto ground = container ? placeOf(container->Parent()->Data()) : std::nullopt;
    const QSizeF size = ground                          ? QSizeF(ground->Width, ground->Height)
                        : host && !host->Home.isEmpty() ? host->Home
                                                        : QSizeF(16, 9);
    ItemInstanceData kept = record;
    // What lies on other pages waits there, as their ink does. Without an id, it is the first that its kind has.
    const QStringList open =
        record.CurrentPageId.isEmpty() ? QStringList{"0", "0_0", "default"} : QStringList{record.CurrentPageId};
    for (size_t page = 0; page < kept.Pages.size(); ++page) {
      if (!open.contains(record.Pages[page].Id)) continue;
      for (size_t i = 0; i < kept.Pages[page].Instances.size(); ++i) {
        const ItemInstanceData& attached = record.Pages[page].Instances[i];
        ItemInstanceData& stored = kept.Pages[page].Instances[i];
        const MetadataContainer data(attached.Data);
        std::optional<BoardTransform> place = placeOf(data);
        if (place && host) place = place->Below(*host, size.width() / size.height());
        if (!itemOf(attached)) {
          stored = co_await leaveBehindAsync(attached, place, container);
          continue;
        }
        const auto instance = co_await RestoreAsync(attached, container);
        stored.Id = instance->Id();
        stored.Data = instance->Data().GetInternalStore();
        _project.Missing.LeftBehind.insert(stored.Id, place);
        if (place) instance->Data().AddInitialValue(BoardTransform::PositionKey, place->Serialize());
        const int below = MetadataContainer(record.Data).GetValue(BoardTransform::ZIndexKey, 0);
        instance->Data().AddInitialValue(BoardTransform::ZIndexKey,
                                         below + data.GetValue(BoardTransform::ZIndexKey, 0));
        if (!container) _project.CreateWorkspaceInstance(instance, {{.Source = InitialStateSource::Session}});
      }
    }
    co_return kept;
  }

  void throwIfStopped() const {
    ThrowIfStopped(_token);
    if (_project.IsClosed()) throw OperationCanceledException();
  }

  /// What is found by its number alone may be the namesake of an item that is gone. So it goes to the surest of the
  /// paths that lead to it, and of several equals to none.
  std::shared_ptr<Item> itemOf(const ItemInstanceData& record) const {
    auto item = _items.value(&record);
    const QSet<QString> paths = _paths.value(item.get());
    const auto likeness = [&](const QString& path) { return likenessOf(path, item->Id()); };
    if (paths.size() < 2 || likeness(record.Item.RelativePath) == Framework::Likeness::Same) return item;
    const auto surest = Framework::FindSurest(paths, likeness);
    if (surest != paths.end() && *surest == record.Item.RelativePath) return item;
    if (const auto namesake = item->Extension<Sdk::IFormerIds>()) namesake->ExcludeFormerId(record.Item.RelativePath);
    return nullptr;
  }

  Project& _project;
  std::stop_token _token;
  TimeSlice _slice;
  QHash<const ItemInstanceData*, std::shared_ptr<Item>> _items;
  QHash<const Item*, QSet<QString>> _paths;  // Under which the records name each item.
};

}  // namespace

MissingItems MissingItemsOf(const Project& project, bool alsoKnown) {
  MissingItems missing;
  for (const ItemInstanceContainer* container : containersOf(project)) {
    for (const JsonObject& stored : container->Missing) {
      const auto record = FromJson<ItemInstanceData>(stored);
      if (record.IsKnownMissing && !alsoKnown) continue;
      missing.Names << shownNameOf(record.Item);
      missing.HaveInk |= !std::ranges::all_of(record.Pages, &QString::isEmpty, &ItemInstancePageData::Annotations);
    }
  }
  missing.Names.removeDuplicates();
  std::ranges::sort(missing.Names, [](const auto& a, const auto& b) { return Framework::CompareForUser(a, b) < 0; });
  return missing;
}

void AcceptMissing(Project& project) {
  for (ItemInstanceContainer* container : containersOf(project))
    for (JsonObject& stored : container->Missing) stored.Set("IsKnownMissing", true);
}

ProjectStateData ProjectStateData::Of(const Project& project) {
  ProjectStateData state{.Data = project.Data().GetInternalStore(), .Favorites = QStringList()};
  if (!project.RootInstances().empty() || !project.Root().Missing.empty()) state.Instances = captureInstances(project);
  for (const auto& favorite : project.Favorites()) state.Favorites->append(favorite->Id());
  for (const JsonObject& missing : project.Root().Missing)
    if (TryFromJson<bool>(missing["IsFavorite"]).value_or(false)) state.Favorites->append(missing["Id"].ToText());
  for (const auto& item : project.ImportedItems())
    state.References.push_back(
        {.RelativePath = item->Id(), .TypeId = item->TypeId(), .Metadata = item->Metadata().GetInternalStore()});
  for (const JsonObject& missing : project.Missing.References)
    state.References.push_back(FromJson<ItemReferenceData>(missing));
  return state;
}

ProjectStateData ProjectStateData::WithoutHistory() && {
  const auto isHistory = [](const ItemInstanceData& each) { return !each.IsRootWorkspaceInstance && !each.IsFavorite; };
  if (Instances) std::erase_if(*Instances, isHistory);
  return std::move(*this);
}

ProjectStateData ProjectStateData::Parse(QByteArrayView text) {
  return JsonHelper::Deserialize<ProjectStateData>(text);
}

QByteArray ProjectStateData::Print() const { return JsonHelper::Serialize(*this); }

Task<> ToProjectAsync(ProjectStateData state, std::shared_ptr<Project> project, ItemProgressInfo progress) {
  if (!state.Data.IsEmpty()) project->SetData(state.Data);
  if (!state.Instances) state.Instances.emplace();

  Restorer restorer(*project, progress.CancellationToken);
  co_await restorer.FindItemsAsync(*state.Instances);
  std::vector<std::pair<QString, std::shared_ptr<ItemInstance>>> favorites;  // By their stored ids.
  for (const ItemInstanceData& record : *state.Instances) {
    const auto instance = co_await restorer.RestoreAsync(record);
    const bool isClosed = project->IsCrashed() && !record.IsRootWorkspaceInstance && !record.IsFavorite;
    if (!instance && isClosed && mayHoldWork(record)) project->Missing.HoldClosedWork = true;
    if (!instance) continue;
    if (record.IsRootWorkspaceInstance)
      project->CreateWorkspaceInstance(instance, ItemInstanceShowSource{.Source = InitialStateSource::Session});
    else if (project->IsCrashed())
      project->AddToHistory(instance);
    if (record.IsFavorite) favorites.emplace_back(record.Id, instance);
  }

  for (const QString& id : state.Favorites.value_or(QStringList())) {
    const auto named = std::ranges::find_if(favorites, [&](const auto& each) { return each.first == id; });
    if (named == favorites.end()) continue;
    project->AddToFavorites(named->second);
    favorites.erase(named);
  }
  for (const auto& [id, unnamed] : favorites) project->AddToFavorites(unnamed);

  for (const ItemReferenceData& imported : state.References)
    if (!project->Imported().AddItemMetadata(imported.TypeId, imported.RelativePath, imported.Metadata))
      project->Missing.References.push_back(recordOf(imported));
}

}  // namespace Ivra::Core::UI
