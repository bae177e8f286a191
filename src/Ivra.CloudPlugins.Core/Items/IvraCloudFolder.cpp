#include "Ivra.CloudPlugins.Core/Items/IvraCloudFolder.h"

#include "Ivra.CloudPlugins.Core/Items/IvraCloudFile.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/FolderGoneException.h"
#include "Ivra.Framework/Storage/Items/ItemTree.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"IvraCloudFolder"};

ConflictBehavior conflictOf(CreationCollisionOption option) {
  switch (option) {
    case CreationCollisionOption::GenerateUniqueName:
      return ConflictBehavior::Rename;
    case CreationCollisionOption::ReplaceExisting:
    case CreationCollisionOption::OpenIfExists:
      return ConflictBehavior::Replace;
    case CreationCollisionOption::FailIfExists:
      break;
  }
  return ConflictBehavior::Fail;
}

std::shared_ptr<IIvraStoreItem> handleOf(IvraCloudItem& item) {
  return dynamic_cast<IIvraStoreItem&>(item).shared_from_this();
}

}  // namespace

std::shared_ptr<IvraCloudFolder> IvraCloudFolder::Create(CloudItem record,
                                                         std::shared_ptr<IIvraCloudItemProvider> provider) {
  const auto tree = std::make_shared<Framework::ItemTree>();
  auto& top = tree->Add<IvraCloudFolder>(nullptr, CloudItem(), std::move(provider));
  top.SetRecord(std::move(record));
  return SharedFrom(&top);
}

std::shared_ptr<IvraCloudItem> IvraCloudFolder::Adopt(CloudItem record) {
  IvraCloudItem*& child = _known[record.Id];
  if (!child || child->Record().Type != record.Type) {
    const auto tree = Framework::ItemTree::Of(*this);
    CloudItem identity;
    identity.Id = record.Id;
    identity.Type = record.Type;
    if (record.IsFolder())
      child = &tree->Add<IvraCloudFolder>(this, std::move(identity), Provider());
    else
      child = &tree->Add<IvraCloudFile>(this, std::move(identity), Provider());
  }
  const bool isListed = record.Children.has_value();
  child->SetRecord(std::move(record));
  if (auto* folder = dynamic_cast<IvraCloudFolder*>(child); folder && !isListed) folder->InvalidateChildren();
  return {handleOf(*child), child};
}

void IvraCloudFolder::SetRecord(CloudItem record) {
  std::optional<std::vector<CloudItem>> children = std::exchange(record.Children, std::nullopt);
  CloudStoreItem::SetRecord(std::move(record));
  if (children) list(*std::move(children));
}

void IvraCloudFolder::InvalidateChildren() {
  _children.reset();
  _versions.clear();
  ++_invalidations;
}

void IvraCloudFolder::list(std::vector<CloudItem> children) {
  std::vector<IvraCloudItem*> listed;
  listed.reserve(children.size());
  for (CloudItem& child : children) {
    const bool isGone = !_changedMeanwhile.value(child.Id, true);
    if (!isGone) listed.push_back(Adopt(std::move(child)).get());
  }
  _children = std::move(listed);
  for (const auto& [id, isThere] : std::exchange(_changedMeanwhile, {}).asKeyValueRange())
    if (isThere) OnChildAdded(*_known[id]);
}

CloudFolderCacheStrategy IvraCloudFolder::CacheStrategy() const {
  if (_strategy) return *_strategy;
  const CloudFolderCacheStrategy usual = Provider()->DefaultFolderCacheStrategy();
  const auto parent = ParentFolder();
  if (!parent) return usual;
  if (parent->_fetchStrategy == CloudChildrenFetchStrategy::AllChildren)  // Which has brought our children too.
    return usual == CloudFolderCacheStrategy::CacheOnly ? usual : CloudFolderCacheStrategy::PreferCache;
  return parent->CacheStrategy();
}

Task<> IvraCloudFolder::loadAsync() {
  const auto self = SharedFrom(this);
  const int invalidations = _invalidations;
  _changedMeanwhile.clear();
  CloudResult<CloudItem> result = co_await Provider()->GetFolderItemAsync(self);
  if (invalidations != _invalidations) co_return;  // The answer may be as old as what was to be forgotten.
  if (!result.IsSuccess() && Provider()->IsNotFoundError(result)) co_return list({});
  CloudItem record = result.GetResultOrCacheOrThrow();
  if (!record.Children) record.Children.emplace();
  SetRecord(std::move(record));
}

Task<> IvraCloudFolder::UpdateChildrenAsync() {
  const auto self = SharedFrom(this);
  const auto result = co_await Provider()->GetFolderItemAsync(self, CloudFolderCacheStrategy::CloudOnly);
  const bool isGone = !result.IsSuccess() && Provider()->IsNotFoundError(result);
  CloudItem record = isGone ? Record() : result.GetResultOrThrow();
  if (!record.Children) record.Children.emplace();
  ++_invalidations;  // What is being listed meanwhile may be older.
  SetRecord(std::move(record));
  _versions.clear();
  for (const IvraCloudItem* child : *_children) _versions[child->Record().Name] = child->Record().ContentTag;
}

Task<std::vector<std::shared_ptr<IvraCloudItem>>> IvraCloudFolder::GetCloudItemsAsync() {
  const auto self = SharedFrom(this);
  while (!_children) co_await _load.RunAsync();
  std::vector<std::shared_ptr<IvraCloudItem>> items;
  items.reserve(_children->size());
  for (IvraCloudItem* child : *_children) items.emplace_back(self, child);
  co_return items;
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> IvraCloudFolder::GetItemsAsync() {
  const auto self = SharedFrom(this);
  while (!_children) co_await _load.RunAsync();
  std::vector<std::shared_ptr<IIvraStoreItem>> items;
  items.reserve(_children->size());
  for (IvraCloudItem* child : *_children) items.push_back(handleOf(*child));
  co_return items;
}

Task<std::shared_ptr<IIvraStoreItem>> IvraCloudFolder::findOrFailAsync(QString name, StorageItemTypes type) {
  return IIvraFolder::FindAsync(std::move(name), type);
}

Task<std::shared_ptr<IIvraStoreItem>> IvraCloudFolder::FindAsync(QString name, StorageItemTypes type) {
  const auto self = SharedFrom(this);
  try {
    co_return co_await findOrFailAsync(name, type);
  } catch (const Exception&) {
    logger.Debug("Nothing is found in a folder that cannot be listed", std::current_exception());
    co_return nullptr;
  }
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFolder::GetFileAsync(QString name) {
  const auto self = SharedFrom(this);
  if (const auto item = co_await findOrFailAsync(name, StorageItemTypes::File)) co_return item->AsFile();
  throw FileNotFoundException(name);
}

Task<std::shared_ptr<IIvraFolder>> IvraCloudFolder::GetFolderAsync(QString name) {
  const auto self = SharedFrom(this);
  if (const auto item = co_await findOrFailAsync(name, StorageItemTypes::Folder)) co_return item->AsFolder();
  throw FileNotFoundException(name);
}

void IvraCloudFolder::failIfGone(const CloudResponse& written) const {
  if (Provider()->IsNotFoundError(written)) throw FolderGoneException(MessageOf(written.Exception));
}

Task<std::shared_ptr<IIvraFolder>> IvraCloudFolder::CreateFolderAsync(QString name, CreationCollisionOption option) {
  const auto self = SharedFrom(this);
  if (option == CreationCollisionOption::OpenIfExists)
    if (const auto known = co_await findOrFailAsync(name, StorageItemTypes::Folder)) co_return known->AsFolder();
  const auto result = co_await GetWriteProvider().AddFolderAsync(self, name, conflictOf(option));
  failIfGone(result);
  const std::shared_ptr<IvraCloudFolder> folder = result.GetResultOrThrow();
  OnChildAdded(*folder);
  co_return folder;
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFolder::CreateFileCopyAsync(QString name, NameCollisionOption option,
                                                                      std::shared_ptr<IIvraFile> source) {
  const auto self = SharedFrom(this);
  const ConflictBehavior conflict = conflictOf(static_cast<CreationCollisionOption>(option));
  const auto result = co_await GetWriteProvider().UploadFileAsync(self, name, source, conflict);
  failIfGone(result);
  const std::shared_ptr<IvraCloudFile> file = result.GetResultOrThrow();
  OnChildAdded(*file);
  co_return file;
}

Task<std::shared_ptr<IIvraFolder>> IvraCloudFolder::CopyAsync(std::shared_ptr<IIvraFolder>, CreationCollisionOption,
                                                              std::shared_ptr<IIOProgressInfo>, std::stop_token) {
  return NotSupported<std::shared_ptr<IIvraFolder>>("copy");
}

void IvraCloudFolder::OnChildAdded(IvraCloudItem& child) {
  if (_load.IsRunning()) _changedMeanwhile[child.Record().Id] = true;
  if (!_children) return;
  std::erase_if(*_children, [&](const IvraCloudItem* other) {
    return other->Record().Id == child.Record().Id ||
           other->Record().Name.compare(child.Record().Name, Qt::CaseInsensitive) == 0;
  });
  _children->push_back(&child);
}

void IvraCloudFolder::OnChildRemoved(const IvraCloudItem& child) {
  if (_load.IsRunning()) _changedMeanwhile[child.Record().Id] = false;
  if (_children) std::erase(*_children, &child);
}

}  // namespace Ivra::Cloud::Core
