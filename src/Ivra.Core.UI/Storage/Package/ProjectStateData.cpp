#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Items/IFormerIds.h"
#include "Ivra.Sdk/Items/IFormerPageIds.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"ProjectStateData"};

ItemReferenceData referenceTo(const Item& item) {
  ItemReferenceData reference{.RelativePath = item.Id(),
                              .TypeId = item.TypeId(),
                              .RelativeOrigin = item.RelativeOrigin().Type,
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

/// Adds to `tooDeep` what has to be stored apart.
ItemInstanceData capture(const IItemInstance& instance, int depth, Sdk::ItemInstances& tooDeep) {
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
      if (ItemImportSourceBase::LacksFile(*attached->Item())) continue;
      if (depth < ItemInstanceData::MaxDepth)
        stored.Instances.push_back(capture(*attached, depth + 1, tooDeep));
      else
        tooDeep.push_back(attached);
    }
    for (const JsonObject& missing : missingOn(*page)) stored.Instances.push_back(FromJson<ItemInstanceData>(missing));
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
  const auto add = [&](const IItemInstance& root) {
    if (ItemImportSourceBase::LacksFile(*root.Item())) return;  // A package must not name a file that is not there.
    Sdk::ItemInstances tooDeep;
    ItemInstanceData& record = records.emplace_back(capture(root, 0, tooDeep));
    record.IsRootWorkspaceInstance = project.IsRootWorkspaceInstance(root);
    record.IsFavorite = isFavorite.contains(&root);

    const bool isKept = record.IsRootWorkspaceInstance || record.IsFavorite;
    while (!tooDeep.empty()) {
      const auto next = std::move(tooDeep.back());
      tooDeep.pop_back();
      records.emplace_back(capture(*next, 0, tooDeep)).IsRootWorkspaceInstance = isKept;
    }
  };
  for (const auto& root : project.RootInstances())
    if (!isFavorite.contains(root.get())) add(*root);
  for (const auto& favorite : favorites) add(*favorite);
  for (const JsonObject& missing : project.Root().Missing) records.push_back(FromJson<ItemInstanceData>(missing));
  return records;
}

JsonObject recordOf(const auto& data) { return *ToJson(data, JsonHelper::SerializerSettings).AsObject(); }

QString currentPageOf(const ItemInstanceData& record, const Item& item) {
  const auto former = item.Extension<Sdk::IFormerPageIds>();
  if (!former) return record.CurrentPageId;
  QStringList pages;
  for (const ItemInstancePageData& page : record.Pages) pages << page.Id;
  return former->RestoredPageId(record.CurrentPageId, pages);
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
        _paths[item.get()].insert(to.RelativePath);
        _items.insert(&record, std::move(item));
      }
      for (const ItemInstancePageData& page : record.Pages) co_await FindItemsAsync(page.Instances);
    }
  }

  /// Null where its item is gone: then the record is kept with the container.
  Task<std::shared_ptr<ItemInstance>> RestoreAsync(const ItemInstanceData& record,
                                                   std::shared_ptr<ItemInstancePage> container = {}) {
    co_await _slice.GiveWayAsync();
    throwIfStopped();
    const auto item = itemOf(record);
    if (!item) {
      const ItemReferenceData& to = record.Item;
      logger.Warn(Format("Instance {0} is kept aside: no item [{1}]'{2}'", record.Id, to.TypeId, to.RelativePath));
      _project.Missing.Items.insert(NameOf(to.RelativeOrigin) + u'/' + to.TypeId + u'/' + to.RelativePath);
      (container ? *container : _project.Root()).Missing.push_back(recordOf(record));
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

QStringList MissingNames(const Project& project, bool alsoKnown) {
  QStringList names;
  for (const ItemInstanceContainer* container : containersOf(project))
    for (const JsonObject& stored : container->Missing)
      if (const auto record = FromJson<ItemInstanceData>(stored); alsoKnown || !record.IsKnownMissing)
        names << record.Item.RelativePath.section(u'/', -1);
  names.removeDuplicates();
  names.sort();
  return names;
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
