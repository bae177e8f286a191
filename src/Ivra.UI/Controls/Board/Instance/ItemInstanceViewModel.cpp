#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/Controls/Board/Instance/IBoardServices.h"
#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"

namespace Ivra::UI {

std::shared_ptr<ItemInstanceViewModel> ItemInstanceViewModel::Create(
    const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  const auto viewModel = MakeShared<ItemInstanceViewModel>(WorkspaceItemInstance::From(instance));
  viewModel->follow();
  viewModel->onStateChanged();
  return viewModel;
}

ItemInstanceViewModel::ItemInstanceViewModel(std::shared_ptr<WorkspaceItemInstance> instance)
    : _instance(std::move(instance)), _menu(MakeShared<ItemMenuViewModel>(_instance)) {}

void ItemInstanceViewModel::Cleanup() {
  _following.Clear();
  _menu->Cleanup();
}

QString ItemInstanceViewModel::Name() const { return LabelOf(*_instance->Instance()); }
Framework::Theme ItemInstanceViewModel::Theme() const { return _instance->Theme(); }
bool ItemInstanceViewModel::HasButtonChrome() const { return _instance->HasButtonChrome(); }
bool ItemInstanceViewModel::LightButtonChrome() const { return _instance->LightButtonChrome(); }
bool ItemInstanceViewModel::AllowFullscreen() const { return !_instance->Item()->CanStick(); }
bool ItemInstanceViewModel::HasActions() const { return !_instance->Item()->IsSticker(); }
bool ItemInstanceViewModel::HasRegularShadow() const { return !_instance->Item()->NoChromeShadow && !Parent(); }
bool ItemInstanceViewModel::HasAttachedShadow() const { return !_instance->Item()->NoChromeShadow && Parent(); }
double ItemInstanceViewModel::CornerRadius() const { return _instance->Item()->NoRoundedCorner ? 0 : 8; }
bool ItemInstanceViewModel::IsNotPinned() const { return !Parent() || _instance->CanStick(); }
bool ItemInstanceViewModel::IsRemotelyControlled() const { return _instance->IsRemotelyControlled(); }
Framework::Theme ItemInstanceViewModel::RemoteControlTheme() const { return _instance->RemoteControlTheme(); }

bool ItemInstanceViewModel::ShowChromeButtons() const {
  return _instance->State() != ItemInstanceState::Setup && !_instance->Item()->NoChromeButtons;
}

Qt::Corner ItemInstanceViewModel::MenuCorner() const {
  return _instance->MenuPosition() == Core::ItemMenuPosition::Left ? Qt::BottomLeftCorner : Qt::BottomRightCorner;
}

QString ItemInstanceViewModel::InteractionState() const {
  const std::string_view name = _instance->InteractionState().Name;
  return QString::fromLatin1(name.data(), std::ssize(name));
}

std::shared_ptr<InteractionManager> ItemInstanceViewModel::Interaction() const {
  return std::dynamic_pointer_cast<InteractionManager>(_instance->Interaction());
}

std::optional<ItemInstanceShowSource> ItemInstanceViewModel::ShowSource() const {
  return Parent() ? ItemInstanceShowSource{InitialStateSource::Session} : _instance->ShowSource();
}

// Following the instance

void ItemInstanceViewModel::follow() {
  using Self = ItemInstanceViewModel;
  // A web page tells its title only once it has loaded, and people name an audience's board themselves.
  const auto onNamed = [this](const QString&) { RaisePropertyChanged(&Self::nameChanged); };
  _following += _instance->Item()->Metadata().ValueChanged.Subscribe(onNamed);
  _following += _instance->Data().ValueChanged.Subscribe(onNamed);
  _following +=
      _instance->InteractionStateChanged.Subscribe([this] { RaisePropertyChanged(&Self::interactionStateChanged); });
  _following += _instance->MenuPositionChanged.Subscribe([this] { RaisePropertyChanged(&Self::menuCornerChanged); });
  _following += _instance->CloseRequested.Subscribe([this] { RequestClose(); });
  _following += _instance->StateChanged.Subscribe([this](ItemInstanceState) { onStateChanged(); });
  _following += _instance->ChildrenChanged.Subscribe([this] { syncChildren(); });
  _following += _instance->CurrentPageChanged.Subscribe([this] {
    if (_instance->State() == ItemInstanceState::Prepared) initializeCurrentPage();
  });
  _following += _instance->RemotelyControlled.Subscribe(
      [this](bool) { RaisePropertiesChanged(&Self::isRemotelyControlledChanged, &Self::remoteControlThemeChanged); });
  _following += RegisterPropertyChanged(&Self::showDebugChanged, [this] {
    if (!_page) return;
    for (const auto& child : _page->Children()) child->SetShowDebug(ShowDebug());
  });
}

void ItemInstanceViewModel::onStateChanged() {
  if (_instance->State() >= ItemInstanceState::Prepared) {
    if (HasActions()) _menu->Initialize();
    initializeCurrentPage();
  }
  AnnounceLook();
}

void ItemInstanceViewModel::AnnounceLook() {
  using Self = ItemInstanceViewModel;
  RaisePropertiesChanged(&Self::themeChanged, &Self::hasButtonChromeChanged, &Self::lightButtonChromeChanged,
                         &Self::showChromeButtonsChanged, &Self::allowFullscreenChanged, &Self::hasActionsChanged,
                         &Self::hasRegularShadowChanged, &Self::hasAttachedShadowChanged, &Self::cornerRadiusChanged,
                         &Self::isNotPinnedChanged, &Self::menuCornerChanged);
}

void ItemInstanceViewModel::initializeCurrentPage() {
  if (_page) _page->OnClosing();
  const auto previous = std::exchange(_page, std::make_shared<ItemInstancePageViewModel>(_instance->CurrentPageId()));
  syncChildren();
  CurrentPageChanged.Raise();
}

/// Also those that are attached, taken off or closed by somebody other than the board.
void ItemInstanceViewModel::syncChildren() {
  if (!_page || _page->Id() != _instance->CurrentPageId()) return;
  WorkspaceItemInstances missing = _instance->Children();
  for (const auto& child : _page->Children().Snapshot())
    if (std::erase(missing, child->Instance()) == 0) _page->OnChildRemoved(child);

  for (const auto& instance : missing) {
    const auto child = Create(instance);
    child->setParent(SharedFrom(this));
    child->SetShowDebug(ShowDebug());
    instance->SetCurrentInk(_instance->CurrentInk());
    _page->OnChildAdded(child);
  }
}

// Attaching. The pages hear of it before the model, so that they find nothing to do when that tells them.

void ItemInstanceViewModel::AttachTo(const std::shared_ptr<ItemInstanceViewModel>& parent) {
  setParent(parent);
  if (parent->_page) parent->_page->OnChildAdded(SharedFrom(this));
  _instance->AttachTo(parent->_instance);
}

void ItemInstanceViewModel::Detach() {
  if (!Parent()) return;
  _menu->CloseMenu();
  setParent(nullptr);
  _instance->Detach();
}

void ItemInstanceViewModel::setParent(const std::shared_ptr<ItemInstanceViewModel>& parent) {
  const auto previous = std::exchange(_parent, parent).lock();
  if (previous && previous->_page) previous->_page->OnChildRemoved(SharedFrom(this));
  using Self = ItemInstanceViewModel;
  RaisePropertiesChanged(&Self::isNotPinnedChanged, &Self::hasRegularShadowChanged, &Self::hasAttachedShadowChanged);
}

// Closing

void ItemInstanceViewModel::RequestClose() {
  Safe::Check([self = SharedFrom(this)] { return self->CloseAsync(); }, "RequestClose")
      .OnException([](const SafeCheckExceptionArgs& failure) {
        return IsCancellation(failure.Exception) ? CompletedTask() : failure.ShowMessageAsync();
      })
      .RunAndForget();
}

Task<> ItemInstanceViewModel::CloseAsync() {
  if (IsClosing()) co_return;
  const auto self = SharedFrom(this);
  const auto parent = Parent();
  ClassLogger().UIAction("Close", DetailsOf(*_instance));

  // First of all: detaching puts it into the workspace, where the board would show it if it were not closing.
  if (const auto manager = Interaction()) manager->Close();
  SetIsClosing(true);
  try {
    _menu->CloseMenu();
    const auto closed = ItemInstance::From(_instance->Instance());
    closed->ClosedOn = closed->ParentPage();
    Detach();
    if (_page) _page->OnClosing();
    _instance->Data().Remove(Sdk::BoardTransform::PositionKey);
    _instance->Data().Remove(Sdk::BoardTransform::ZIndexKey);
    co_await Resolve<IBoardServices>()->CloseItemInstanceAsync(_instance);
  } catch (...) {
    if (Interaction()) reopen(parent);
    throw;
  }
}

void ItemInstanceViewModel::reopen(const std::shared_ptr<ItemInstanceViewModel>& parent) {
  if (parent) AttachTo(parent);
  if (_page) _page->OnClosingFailed();
  SetIsClosing(false);
  Interaction()->Rest();
}

}  // namespace Ivra::UI
