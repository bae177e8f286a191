// What is on a project's board, in its history and among its favourites.
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Items/IDeletionListener.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"Project"};

void collect(const std::shared_ptr<IWorkspaceItemInstance>& shown, WorkspaceItemInstances& all) {
  all.push_back(shown);
  for (const auto& child : shown->Children()) collect(child, all);
}

std::shared_ptr<WorkspaceItemInstance> firstThatShows(const WorkspaceItemInstances& shown,
                                                      const IItemInstance& instance) {
  const auto found = std::ranges::find_if(shown, [&](const auto& each) { return each->Instance().get() == &instance; });
  return found == shown.end() ? nullptr : WorkspaceItemInstance::From(*found);
}

template <class T>
void removeEvery(ObservableCollection<T>& list, const std::type_identity_t<T>& entry) {
  while (list.Remove(entry)) continue;
}

}  // namespace

WorkspaceItemInstances Project::AllWorkspaceInstances() const {
  WorkspaceItemInstances all;
  for (const auto& shown : _workspace) collect(shown, all);
  return all;
}

ItemInstances Project::AllInstances() const {
  const auto all = _roots->AllAttached();
  return {all.begin(), all.end()};
}

std::shared_ptr<ItemInstance> Project::TryGetItemInstance(const QString& id) const {
  return _byId.value(id.toLower()).lock();
}

std::shared_ptr<WorkspaceItemInstance> Project::FindWorkspaceInstance(const IItemInstance& instance) const {
  if (WorkspaceItemInstance* const shown = _onBoard.value(&instance)) return shown->shared_from_this();
  const auto parent = instance.Parent();
  const auto shownParent = parent ? FindWorkspaceInstance(*parent) : nullptr;
  return shownParent ? firstThatShows(shownParent->Children(), instance) : nullptr;
}

// Creating and showing.

std::shared_ptr<ItemInstance> Project::CreateInstance(const std::shared_ptr<Item>& item, ItemInstanceSetup setup,
                                                      const std::shared_ptr<ItemInstancePage>& page) {
  if (_isClosed) throw OperationCanceledException();
  const auto isTaken = [this](const QString& id) { return _byId.contains(id.toLower()); };
  if (setup.Id.isEmpty() || isTaken(setup.Id)) setup.Id = ItemInstance::NewId(isTaken);

  const auto instance = MakeShared<ItemInstance>(item, std::move(setup), weak_from_this());
  _byId.insert(instance->Id().toLower(), instance);
  ++_instanceCounts[item.get()];
  instance->SetParentContainer(page ? page : _roots);
  MarkModified();
  return instance;
}

std::shared_ptr<IItemInstance> Project::CreateItemInstance(const std::shared_ptr<Item>& item,
                                                           const std::shared_ptr<IItemInstancePage>& page,
                                                           JsonObject data) {
  return CreateInstance(item, {.Data = std::move(data)}, std::static_pointer_cast<ItemInstancePage>(page));
}

std::shared_ptr<WorkspaceItemInstance> Project::CreateWorkspaceInstance(const std::shared_ptr<IItemInstance>& instance,
                                                                        ShownFrom source) {
  if (!instance || instance->Project().get() != this) throw ArgumentException("instance");
  if (const auto attached = instance->Parent() ? FindWorkspaceInstance(*instance) : nullptr) attached->Close();

  const auto shown = WorkspaceItemInstance::Create(ItemInstance::From(instance), source);
  // `PrepareAsync` does this for an item that is not prepared yet.
  const auto extension = shown->Item()->Extension();
  if (extension && shown->State() == ItemInstanceState::Prepared) extension->Hurry();
  OnEnteredBoard(shown);
  logger.Debug(Format("add {0} to workspace", shown->ToString()));
  _history.Remove(shown->Instance());
  return shown;
}

std::shared_ptr<WorkspaceItemInstance> Project::CreateWorkspaceInstance(const std::shared_ptr<Item>& item,
                                                                        ShownFrom source, ItemInstanceSetup setup) {
  return CreateWorkspaceInstance(CreateInstance(item, std::move(setup)), source);
}

std::shared_ptr<WorkspaceItemInstance> Project::GetOrCreateWorkspaceInstance(
    const std::shared_ptr<IItemInstance>& instance, ShownFrom source) {
  for (WorkspaceItemInstance* const candidate : _onBoard.values(instance.get())) {
    if (candidate->InteractionState().IsInvisible) continue;
    const auto shown = candidate->shared_from_this();
    shown->Show(source);
    return shown;
  }

  const auto page = ItemInstance::From(instance)->ParentPage();
  if (!page) return CreateWorkspaceInstance(instance, source);
  const auto parent = GetOrCreateWorkspaceInstance(page->Parent(), source);
  if (!parent) return nullptr;
  if (parent->CurrentPageId() != page->Id()) parent->ChangeCurrentPage(page->Id());
  return firstThatShows(parent->Children(), *instance);
}

std::shared_ptr<WorkspaceItemInstance> Project::GetOrCreateWorkspaceInstance(const std::shared_ptr<Item>& item,
                                                                             ShownFrom source, JsonObject data) {
  if (_instanceCounts.contains(item.get()))
    for (const auto& instance : _roots->AllAttached())
      if (instance->Item() == item) return GetOrCreateWorkspaceInstance(instance, source);
  return CreateWorkspaceInstance(item, source, {.Data = std::move(data)});
}

Task<std::shared_ptr<WorkspaceItemInstance>> Project::DuplicateWorkspaceInstanceAsync(
    std::shared_ptr<IWorkspaceItemInstance> original, ShownFrom source) {
  const auto self = shared_from_this();
  co_await original->EnsureDataIsUpToDateAsync();
  if (!original->Project()) throw OperationCanceledException();
  StoreGatheredData(*original);
  co_return CreateWorkspaceInstance(duplicateInstance(*original->Instance(), nullptr), source);
}

std::shared_ptr<ItemInstance> Project::duplicateInstance(const IItemInstance& original,
                                                         const std::shared_ptr<ItemInstancePage>& page) {
  const auto copy = CreateInstance(
      original.Item(), {.Data = original.Data().GetInternalStore(), .CurrentPageId = original.CurrentPageId()}, page);
  for (const auto& each : original.Pages()) {
    const InkAnnotation& written = *each->Annotation();
    const auto ink = MakeShared<InkAnnotation>(written.CachedData(), written.SetAside(), written.HasNewInk());
    const auto pageCopy = copy->GetOrCreatePage(each->Id(), ink, each->Data().GetInternalStore());
    for (const auto& child : each->Instances()) duplicateInstance(*child, pageCopy);
  }
  return copy;
}

// Closing and keeping.

void Project::RemoveFromWorkspace(std::shared_ptr<IWorkspaceItemInstance> removed) {
  const auto shown = WorkspaceItemInstance::From(removed);
  const auto instance = ItemInstance::From(shown->Instance());
  if (shown->IsClosed()) return;

  // It was shown again, and maybe attached since, while this one was fading out.
  const bool isRoot = _onBoard.contains(instance.get(), shown.get());
  if (_onBoard.count(instance.get()) > (isRoot ? 1 : 0) || (isRoot && instance->Parent())) {
    logger.Info(Format("Close workspace item instance ghost {0}", shown->ToString()));
    return shown->Close();
  }

  logger.Debug(Format("Remove {0} from workspace", shown->ToString()));
  tellServices([&](Sdk::IProjectService& service) { service.OnItemInstanceRemovedFromWorkspace(instance->Id()); });
  const bool goesToHistory = shown->HistoryOnClose();
  logger.Info(Format("Close workspace item instance {0}", shown->ToString()));
  shown->Close();  // First, so that its view cleans up in an instance that still has its pages.
  if (goesToHistory) {
    logger.Info(Format("Send {0} to history", shown->ToString()));
    instance->SetParentContainer(_roots);
    _history.Insert(0, instance);
  } else {
    closeIfUnused(instance);
  }
  MarkModified();
}

void Project::AddToFavorites(const std::shared_ptr<IItemInstance>& instance) {
  if (instance->Project().get() != this || instance->Parent())
    throw ArgumentException("Only root iteminstance can be added to favorites");
  _favorites.Add(instance);
}

void Project::RemoveFromFavorites(std::shared_ptr<IItemInstance> instance) {
  if (!_favorites.Remove(instance)) return;
  // The history of the day on which it was closed is gone, and what people wrote on it lies nowhere else.
  if (!isUsed(instance) && !Settings.DisableHistory && !instance->Item()->NoHistory && HoldsWork(*instance))
    _history.Insert(0, instance);
  closeIfUnused(instance);
}

void Project::AddToHistory(const std::shared_ptr<IItemInstance>& instance) {
  if (_history.Contains(instance)) return;
  logger.Debug(Format("Adding {0} to history", ItemInstance::From(instance)->ToString()));
  _history.Add(instance);
}

void Project::RemoveFromHistory(std::shared_ptr<IItemInstance> instance) {
  logger.Debug(Format("remove {0} from history", ItemInstance::From(instance)->ToString()));
  if (!_history.Remove(instance)) return;
  if (const auto listener = instance->Item()->Extension<Sdk::IDeletionListener>()) listener->OnDeleted(*instance);
  closeIfUnused(instance);
  MarkModified();
}

bool Project::isUsed(const std::shared_ptr<IItemInstance>& instance) const {
  return IsRootWorkspaceInstance(*instance) || _favorites.Contains(instance) || _history.Contains(instance);
}

void Project::closeIfUnused(const std::shared_ptr<IItemInstance>& instance) {
  if (!isUsed(instance)) ItemInstance::From(instance)->Close();
}

void Project::OnItemRemoved(const std::shared_ptr<Item>& item) {
  for (const auto& instance : _roots->AllAttached())
    if (instance->Item() == item) instance->Close();
}

// Keeping the books.

void Project::OnEnteredBoard(const std::shared_ptr<WorkspaceItemInstance>& shown) {
  const auto instance = ItemInstance::From(shown->Instance());
  instance->SetParentContainer(_roots);
  _onBoard.insert(instance.get(), shown.get());
  _enteredAt.insert(shown.get(), MarkModified());
  _workspace.Add(shown);
}

void Project::OnLeftBoard(const std::shared_ptr<WorkspaceItemInstance>& shown) {
  if (_onBoard.remove(shown->Instance().get(), shown.get()) == 0) return;
  MarkModified();
  const auto enteredAt = [this](const auto& each) { return _enteredAt.value(each.get()); };
  const auto place = std::ranges::lower_bound(_workspace, enteredAt(shown), {}, enteredAt);
  _enteredAt.remove(shown.get());
  _workspace.RemoveAt(place - _workspace.begin());
}

void Project::OnInstanceAttached(const std::shared_ptr<ItemInstance>& instance) {
  MarkModified();
  removeEvery(_favorites, instance);
}

void Project::OnInstanceClosing(const ItemInstance& instance) {
  for (WorkspaceItemInstance* const shown : _onBoard.values(&instance)) shown->Close();
  if (const auto attached = FindWorkspaceInstance(instance)) attached->Close();
}

void Project::OnInstanceClosed(const std::shared_ptr<ItemInstance>& instance) {
  if (_isClosed) return;  // It lives on in the saved project.
  _byId.remove(instance->Id().toLower());
  if (--_instanceCounts[instance->Item().get()] == 0) _instanceCounts.remove(instance->Item().get());
  MarkModified();
  removeEvery(_favorites, instance);
  _history.Remove(instance);
  tellServices([&](Sdk::IProjectService& service) { service.OnItemInstanceDestroyed(instance->Id()); });
}

void Project::tellServices(const std::function<void(Sdk::IProjectService&)>& tell) const {
  for (const auto& service : std::vector(_services)) Safe::Run([&] { tell(*service); });
}

// What people do.

std::shared_ptr<IWorkspaceItemInstance> Project::LastManipulated() const {
  const auto shown = _lastManipulated.lock();
  return shown && !shown->IsClosed() ? shown : nullptr;
}

std::shared_ptr<IWorkspaceItemInstance> Project::LastTouched() const {
  const auto shown = _lastTouched.lock();
  return shown && !shown->IsClosed() ? shown : LastManipulated();
}

void Project::SetLastManipulated(const std::shared_ptr<IWorkspaceItemInstance>& shown) {
  _lastTouched = WorkspaceItemInstance::From(shown);
  _lastManipulated = shown ? WorkspaceItemInstance::From(shown->Root()) : nullptr;
}

void Project::SetDefaultInk(const Ink::Ink& ink) {
  _defaultInk = ink;
  for (const auto& shown : AllWorkspaceInstances()) WorkspaceItemInstance::From(shown)->OnDefaultInkChanged();
}

}  // namespace Ivra::Core::UI
