#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"

#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Ink/InkAnnotation.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"WorkspaceItemInstance"};

Sdk::ViewInfo& fallbackView() {
  static Sdk::ViewInfo view;
  return view;
}

}  // namespace

std::shared_ptr<WorkspaceItemInstance> WorkspaceItemInstance::Create(std::shared_ptr<ItemInstance> instance,
                                                                     ShownFrom source, bool renderOnly) {
  auto created = MakeShared<WorkspaceItemInstance>(std::move(instance), source, renderOnly);
  created->Data().ValueChanged.Raise({});
  created->followItemState();
  return created;
}

WorkspaceItemInstance::WorkspaceItemInstance(std::shared_ptr<ItemInstance> instance, ShownFrom source, bool renderOnly)
    : _instance(std::move(instance)), _showSource(source), _renderOnly(renderOnly) {
  if (!_instance) throw ArgumentException("instance");
}

const MetadataContainer& WorkspaceItemInstance::Metadata() const { return Item()->Metadata(); }
Theme WorkspaceItemInstance::Theme() const { return Item()->Theme(); }
QString WorkspaceItemInstance::ToString() const { return Format("({0}){1}", Id(), Item()->ToString()); }

// Its view.

void WorkspaceItemInstance::SetFallbackView(Sdk::ViewInfo view) { fallbackView() = std::move(view); }

const Sdk::ViewInfo& WorkspaceItemInstance::View() const {
  const Sdk::ViewInfo& own = Item()->ExtensionInfo().View;
  return own ? own : fallbackView();
}

std::shared_ptr<QObject> WorkspaceItemInstance::GetOrCreateExtensionView() {
  if (_view || _isClosed) return _view;
  const auto self = shared_from_this();

  std::shared_ptr<Sdk::IItemInstanceExtensionView> extension;
  try {
    const std::shared_ptr<QObject> view = View().CreateViewModel();
    extension = {view, &dynamic_cast<Sdk::IItemInstanceExtensionView&>(*view)};
    _view = view;
  } catch (...) {
    ReportError(Format("Failed to create item view for {0}", Item()->ToString()), std::current_exception());
    return nullptr;
  }

  try {
    extension->Initialize(self);
  } catch (...) {
    const std::exception_ptr failure = std::current_exception();
    cleanUpView();
    ClearActions();
    ReportError(Format("Failed to initialize item view for {0} : {1}", Item()->ToString(), MessageOf(failure)),
                failure);
  }
  return _view;
}

void WorkspaceItemInstance::cleanUpView() {
  if (const auto view = std::exchange(_view, {})) {
    try {
      dynamic_cast<Sdk::IItemInstanceExtensionView&>(*view).Cleanup();
    } catch (...) {
      logger.Error(Format("Error cleaning up {0} view", _instance->ToString()), std::current_exception());
    }
    ReleaseLater(view);
  }
  _behaviors.clear();
}

// Its life.

Task<> WorkspaceItemInstance::PrepareAsync(ItemProgressInfo progress, bool allowStreaming) {
  const auto self = shared_from_this();
  const auto isSettled = [&] { return _state == ItemInstanceState::Prepared || _state == ItemInstanceState::Error; };
  if (isSettled()) co_return;

  setState(ItemInstanceState::Preparing);
  if (const auto page = _instance->FindPage(CurrentPageId()); page && !page->Annotation()->IsEmpty())
    Safe::Forget(FailureOf(page->Annotation()->GetStrokeContainerAsync()));  // Its view says what is wrong with it.
  if (const auto extension = Item()->Extension()) extension->Hurry();
  co_await _preparing.RunAsync(std::move(progress), [&](ItemProgressInfo inner) {
    return Item()->EnsurePreparedAsync(std::move(inner), allowStreaming);
  });
  if (_isClosed) throw OperationCanceledException();
  if (!isSettled()) followItemState();
}

void WorkspaceItemInstance::followItemState() {
  switch (Item()->State()) {
    case ItemState::None:
      return;
    case ItemState::Setup:
      return setState(std::max(_state, ItemInstanceState::Setup));
    case ItemState::Error:
      return ReportError(Item()->ErrorDescription());
    case ItemState::Prepared:
      _aspectRatio = Item()->InitialAspectRatio;
      _desiredSize = Item()->GetIdealSize();
      DesiredSizeChanged.Raise();
      createChildren();
      return setState(ItemInstanceState::Prepared);
    default:
      return setState(ItemInstanceState::Preparing);
  }
}

void WorkspaceItemInstance::setState(ItemInstanceState state) {
  if (std::exchange(_state, state) != state) StateChanged.Raise(state);
}

void WorkspaceItemInstance::ReportError(const QString& description, const std::exception_ptr& failure) {
  _errorDescription = description;
  logger.Warn(Format("Error reported to user: \"{0}\"", description), failure);
  setState(ItemInstanceState::Error);
}

bool WorkspaceItemInstance::isItemPrepared() const { return Item()->State() == ItemState::Prepared; }

void WorkspaceItemInstance::Show(ShownFrom source) {
  _showSource = source;
  ShowRequested.Raise();
}

bool WorkspaceItemInstance::CanClose() const { return !Metadata().GetValue("table.noClose", false); }

bool WorkspaceItemInstance::IsFavorite() const {
  const auto project = Project();
  return project && project->Favorites().Contains(_instance);
}

bool WorkspaceItemInstance::HistoryOnClose() const {
  const auto project = _instance->OwningProject();
  if (!project || project->Settings.DisableHistory) return false;
  // What is still loading or cannot load shows nothing, but may hold people's notes, ink and answers.
  if (_state != ItemInstanceState::Prepared && !_instance->HasPageContent() && !HoldsWork(*_instance)) return false;
  if (Item()->TypeId() == Sdk::CoreItemExtensionInfos::Folder || Item()->NoHistory) return false;
  return IsFavorite() || !_instance->IsPaperOrToolbox() || _instance->HasAnyData();
}

void WorkspaceItemInstance::Close() {
  if (std::exchange(_isClosed, true)) return;
  const auto self = shared_from_this();
  _preparing.Stop();
  Closed.Raise();
  leaveParent();
  closeChildren();
  ParentChanged.Cleanup();
  ChildrenChanged.Cleanup();
  cleanUpView();
  ClearActions();
}

// Its pages and its family.

std::shared_ptr<IItemInstancePage> WorkspaceItemInstance::ChangeCurrentPage(const QString& id) {
  const auto self = shared_from_this();
  CurrentPageChanging.Raise();
  closeChildren();
  _instance->SetCurrentPageId(id);
  if (_state == ItemInstanceState::Prepared) createChildren();
  Data().ValueChanged.Raise({});
  CurrentPageChanged.Raise();
  return CurrentPage();
}

void WorkspaceItemInstance::createChildren() {
  const auto page = _instance->FindPage(CurrentPageId());
  if (!page || _isClosed) return;
  for (const auto& attached : page->Instances()) {
    const auto showsIt = [&](const auto& child) { return child->_instance == attached; };
    if (std::ranges::none_of(_children, showsIt)) adopt(Create(ItemInstance::From(attached), {}, _renderOnly));
  }
}

void WorkspaceItemInstance::closeChildren() {
  for (const auto& child : std::vector(_children)) child->Close();
}

void WorkspaceItemInstance::adopt(const std::shared_ptr<WorkspaceItemInstance>& child) {
  child->_parent = weak_from_this();
  _children.push_back(child);
  ChildrenChanged.Raise();
}

void WorkspaceItemInstance::leaveParent() {
  if (const auto parent = std::exchange(_parent, {}).lock()) {
    std::erase(parent->_children, shared_from_this());
    parent->ChildrenChanged.Raise();
  } else if (const auto project = _instance->OwningProject()) {
    project->OnLeftBoard(shared_from_this());
  }
}

void WorkspaceItemInstance::AttachTo(const std::shared_ptr<IWorkspaceItemInstance>& parent) {
  if (!parent) throw ArgumentException("container");
  if (From(parent)->_isClosed || parent->Project() != Project())
    throw InvalidOperationException(Format("{0} is not on the board.", From(parent)->ToString()));
  for (auto above = parent->Instance(); above; above = above->Parent())
    if (above == _instance) throw InvalidOperationException(Format("{0} cannot be attached to itself.", ToString()));
  moveTo(From(parent));
}

void WorkspaceItemInstance::moveTo(const std::shared_ptr<WorkspaceItemInstance>& parent) {
  const auto project = _instance->OwningProject();
  if (!project || _isClosed || parent == _parent.lock()) return;

  const auto self = shared_from_this();
  leaveParent();
  if (parent) {
    _instance->SetParentContainer(parent->_instance->GetOrCreatePage(parent->CurrentPageId(), {}, {}));
    project->OnInstanceAttached(_instance);
    parent->adopt(self);
  } else {
    project->OnEnteredBoard(self);
  }
  ParentChanged.Raise();
}

std::shared_ptr<IWorkspaceItemInstance> WorkspaceItemInstance::Root() {
  const auto parent = _parent.lock();
  return parent ? parent->Root() : shared_from_this();
}

WorkspaceItemInstances WorkspaceItemInstance::AllChildren() const {
  WorkspaceItemInstances all = Children();
  for (const auto& child : _children) std::ranges::move(child->AllChildren(), std::back_inserter(all));
  return all;
}

bool WorkspaceItemInstance::CanStick() const { return Item()->CanStick(); }
bool WorkspaceItemInstance::CanHostStickedItems() const { return isItemPrepared() && Item()->CanHostStickedItems; }
bool WorkspaceItemInstance::CanHostPinnedItems() const { return isItemPrepared() && Item()->CanHostPinnedItems; }
bool WorkspaceItemInstance::CanHostTapedItems() const { return isItemPrepared() && Item()->CanHostTapedItems; }

// Its size.

void WorkspaceItemInstance::SetAspectRatio(double ratio) {
  if (ratio == _aspectRatio) return;
  _aspectRatio = std::isnan(ratio) ? 1 : ratio;
  AspectRatioChanged.Raise();
}

void WorkspaceItemInstance::SetDesiredSize(std::optional<QSizeF> size) {
  if (std::exchange(_desiredSize, size) != size) DesiredSizeChanged.Raise();
}

void WorkspaceItemInstance::RequestSizeChange(const SizeChange& change) {
  _aspectRatio *= change.ScaleX / change.ScaleY;
  SizeChangeRequested.Raise(change);
}

// Its chrome and its menu.

bool WorkspaceItemInstance::HasButtonChrome() const {
  return _hasButtonChrome.value_or(Item()->State() > ItemState::Loaded && !Item()->NoButtonChrome);
}

bool WorkspaceItemInstance::LightButtonChrome() const { return _lightButtonChrome.value_or(Item()->LightButtonChrome); }

ItemMenuPosition WorkspaceItemInstance::MenuPosition() const {
  return _menuPosition.value_or(Item()->MenuPosition.value_or(ItemMenuPosition::Right));
}

void WorkspaceItemInstance::UpdateMenuPosition(std::optional<ItemMenuPosition> position) {
  const ItemMenuPosition before = MenuPosition();
  _menuPosition = position;
  if (MenuPosition() != before) MenuPositionChanged.Raise();
}

void WorkspaceItemInstance::SetShortcutWidth(double width) {
  if (std::exchange(_shortcutWidth, width) != width) MenuPositionChanged.Raise();
}

std::shared_ptr<MenuAction> WorkspaceItemInstance::findAction(const QString& key) const {
  const auto found = std::ranges::find(_actions, key, &MenuAction::Key);
  return key.isEmpty() || found == _actions.end() ? nullptr : *found;
}

std::shared_ptr<MenuAction> WorkspaceItemInstance::EnsureAction(const QString& key,
                                                                const std::function<void(MenuAction&)>& fill) {
  if (auto action = findAction(key)) return action;
  auto action = MakeShared<MenuAction>(key);
  fill(*action);
  AddAction(action);
  return action;
}

void WorkspaceItemInstance::AddAction(std::shared_ptr<MenuAction> action) {
  if (_isClosed) return action->Cleanup();  // Or what it captured would keep this instance for ever.
  if (findAction(action->Key()))
    return logger.Warn(Format("tried adding duplicate menu action {0} on instance {1}", action->Key(), Id()));
  _actions.Add(std::move(action));
}

void WorkspaceItemInstance::ClearActions() {
  for (const auto& action : _actions.Snapshot()) {
    try {
      action->Cleanup();
    } catch (...) {
      logger.Error(Format("Error cleaning up action {0} of {1}", action->Key(), _instance->ToString()),
                   std::current_exception());
    }
    ReleaseLater(action);
  }
  _actions.Clear();
}

void WorkspaceItemInstance::SetVisualBehavior(QObject* element, Sdk::VisualBehaviors behavior) {
  std::erase_if(_behaviors, [&](const auto& entry) { return !entry.first || entry.first == element; });
  _behaviors.emplace_back(element, behavior);
  VisualBehaviorRenderRequested.Raise(element, behavior);
}

WorkspaceItemInstance::BehaviorList WorkspaceItemInstance::VisualBehaviors() const {
  BehaviorList living = _behaviors;
  std::erase_if(living, [](const auto& entry) { return !entry.first; });
  return living;
}

std::vector<QObject*> WorkspaceItemInstance::GetElementsWithInteractiveBehavior(Sdk::VisualBehaviors behavior) const {
  std::vector<QObject*> elements;
  for (const auto& [element, own] : _behaviors)
    if (element && (own & behavior) == behavior) elements.push_back(element);
  return elements;
}

// What people do with it.

void WorkspaceItemInstance::SetInteractionState(const Sdk::InteractionState& state) {
  _interactionState = state;
  InteractionStateChanged.Raise();
}

bool WorkspaceItemInstance::IsLastManipulated() const {
  const auto project = _instance->OwningProject();
  return project && project->LastManipulated().get() == this;
}

bool WorkspaceItemInstance::IsLastTouched() const {
  const auto project = _instance->OwningProject();
  return project && project->LastTouched().get() == this;
}

void WorkspaceItemInstance::SetLastManipulated() {
  if (const auto project = _instance->OwningProject()) project->SetLastManipulated(shared_from_this());
}

Ink::Ink WorkspaceItemInstance::CurrentInk() const {
  if (_ink) return *_ink;
  if (const auto parent = Parent()) return parent->CurrentInk();
  const auto project = Project();
  return project ? project->DefaultInk() : Ink::Ink();
}

void WorkspaceItemInstance::SetCurrentInk(const Ink::Ink& ink) {
  _ink = ink;
  CurrentInkChanged.Raise();
}

void WorkspaceItemInstance::OnDefaultInkChanged() {
  _ink.reset();
  CurrentInkChanged.Raise();
}

void WorkspaceItemInstance::StartRemoteControl(const Framework::Theme& theme) {
  _remoteControlTheme = theme;
  _isRemotelyControlled = true;
  RemotelyControlled.Raise(true);
}

void WorkspaceItemInstance::StopRemoteControl() {
  _isRemotelyControlled = false;
  RemotelyControlled.Raise(false);
}

}  // namespace Ivra::Core::UI
