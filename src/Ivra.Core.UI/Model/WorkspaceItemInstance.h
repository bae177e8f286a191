#pragma once
#include <QPointer>

#include "Ivra.Core.UI/Model/ItemInstance.h"
#include "Ivra.Core/Items/RunningWork.h"
#include "Ivra.Sdk/Plugins/ViewInfo.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core::UI {

/// It owns its view-model, its actions and its children. The project owns it, and decides the fate of its instance.
class WorkspaceItemInstance final : public IWorkspaceItemInstance,
                                    public std::enable_shared_from_this<WorkspaceItemInstance> {
 public:
  using ShownFrom = std::optional<ItemInstanceShowSource>;
  using BehaviorList = std::vector<std::pair<QPointer<QObject>, Sdk::VisualBehaviors>>;

  /// One that stands on no board: for the background, the standby screen, or a picture. Whoever makes it closes it.
  /// For the board, ask the project.
  static std::shared_ptr<WorkspaceItemInstance> Create(std::shared_ptr<ItemInstance> instance, ShownFrom source = {},
                                                       bool renderOnly = false);
  /// The class behind the contract: there is no other.
  static std::shared_ptr<WorkspaceItemInstance> From(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
    return std::static_pointer_cast<WorkspaceItemInstance>(instance);
  }

  /// For `Create`.
  WorkspaceItemInstance(std::shared_ptr<ItemInstance> instance, ShownFrom source, bool renderOnly);

  std::shared_ptr<IItemInstance> Instance() const override { return _instance; }
  const MetadataContainer& Metadata() const override;
  Framework::Theme Theme() const override;
  bool RenderOnly() const override { return _renderOnly; }
  /// "(4f2a17)Image 'Sunset'"
  QString ToString() const;

  // Its view.
  /// What shows the items whose kind declares no view.
  static void SetFallbackView(Sdk::ViewInfo view);
  /// The kind's, or else the fallback.
  const Sdk::ViewInfo& View() const;
  /// Makes and initialises the view-model once. Where that fails it gives null, and the state is `Error`.
  std::shared_ptr<QObject> GetOrCreateExtensionView();
  std::shared_ptr<QObject> ExtensionView() const override { return _view; }

  // Its life.
  ItemInstanceState State() const override { return _state; }
  const QString& ErrorDescription() const override { return _errorDescription; }
  void ReportError(const QString& description, const std::exception_ptr& failure = {});
  Task<> PrepareAsync(ItemProgressInfo progress = {}, bool allowStreaming = true) override;
  Task<> EnsureDataIsUpToDateAsync() override { return _instance->EnsureDataIsUpToDateAsync(); }
  const ShownFrom& ShowSource() const override { return _showSource; }
  void Show(ShownFrom source) override;
  bool CanClose() const override;
  bool IsFavorite() const;
  /// Whether its instance is worth keeping when it leaves the board.
  bool HistoryOnClose() const;
  /// Ends it with its view, its actions and its children; the instance stays. A second call does nothing.
  void Close();
  bool IsClosed() const { return _isClosed; }

  // Its pages and its family.
  std::shared_ptr<IItemInstancePage> ChangeCurrentPage(const QString& id) override;
  /// Raised before its page is turned, while all that lies on that is still there.
  Event<> CurrentPageChanging;
  std::shared_ptr<IWorkspaceItemInstance> Parent() const override { return _parent.lock(); }
  std::shared_ptr<IWorkspaceItemInstance> Root() override;
  WorkspaceItemInstances Children() const override { return {_children.begin(), _children.end()}; }
  WorkspaceItemInstances AllChildren() const override;
  void AttachTo(const std::shared_ptr<IWorkspaceItemInstance>& parent) override;
  void Detach() override { moveTo(nullptr); }
  bool CanStick() const override;
  bool CanHostStickedItems() const override;
  bool CanHostPinnedItems() const override;
  bool CanHostTapedItems() const override;

  // Its size.
  double AspectRatio() const override { return _aspectRatio; }
  void SetAspectRatio(double ratio) override;
  std::optional<QSizeF> DesiredSize() const override { return _desiredSize; }
  void SetDesiredSize(std::optional<QSizeF> size) override;
  void RequestSizeChange(const SizeChange& change) override;

  // Its chrome and its menu.
  bool HasButtonChrome() const override;
  void SetHasButtonChrome(bool has) override { _hasButtonChrome = has; }
  bool LightButtonChrome() const override;
  void SetLightButtonChrome(bool isLight) override { _lightButtonChrome = isLight; }
  ItemMenuPosition MenuPosition() const override;
  /// Overrides the item's choice; nothing takes that back.
  void UpdateMenuPosition(std::optional<ItemMenuPosition> position);
  double ShortcutWidth() const override { return _shortcutWidth; }
  void SetShortcutWidth(double width);

  const ObservableCollection<std::shared_ptr<MenuAction>>& MenuActions() const override { return _actions; }
  std::shared_ptr<MenuAction> EnsureAction(const QString& key, const std::function<void(MenuAction&)>& fill) override;
  void AddAction(std::shared_ptr<MenuAction> action) override;
  void ClearActions() override;

  void SetVisualBehavior(QObject* element, Sdk::VisualBehaviors behavior) override;
  std::vector<QObject*> GetElementsWithInteractiveBehavior(Sdk::VisualBehaviors behavior) const override;
  /// Of the elements that are still there.
  BehaviorList VisualBehaviors() const;
  /// An element was given a behaviour, which the board applies at once.
  Event<QObject*, Sdk::VisualBehaviors> VisualBehaviorRenderRequested;

  // What people do with it. The board writes these.
  std::shared_ptr<Sdk::IInteractionManager> Interaction() const override { return _interaction.lock(); }
  void SetInteraction(std::weak_ptr<Sdk::IInteractionManager> interaction) { _interaction = std::move(interaction); }
  const Sdk::InteractionState& InteractionState() const override { return _interactionState; }
  /// Raises `InteractionStateChanged`.
  void SetInteractionState(const Sdk::InteractionState& state);
  bool IsLastManipulated() const override;
  bool IsLastTouched() const override;
  void SetLastManipulated();

  Ink::Ink CurrentInk() const override;
  void SetCurrentInk(const Ink::Ink& ink) override;
  /// Gives up its own ink.
  void OnDefaultInkChanged();

  bool IsRemotelyControlled() const override { return _isRemotelyControlled; }
  Framework::Theme RemoteControlTheme() const override { return _remoteControlTheme; }
  void StartRemoteControl(const Framework::Theme& theme) override;
  void StopRemoteControl() override;

 private:
  /// Null stands for the board.
  void moveTo(const std::shared_ptr<WorkspaceItemInstance>& parent);
  void leaveParent();
  void adopt(const std::shared_ptr<WorkspaceItemInstance>& child);
  void createChildren();
  void closeChildren();

  void followItemState();
  void setState(ItemInstanceState state);
  bool isItemPrepared() const;
  std::shared_ptr<MenuAction> findAction(const QString& key) const;
  void cleanUpView();

  DebugCounter::Ref _counted{"WorkspaceItemInstance"};
  std::shared_ptr<ItemInstance> _instance;
  std::weak_ptr<WorkspaceItemInstance> _parent;
  std::vector<std::shared_ptr<WorkspaceItemInstance>> _children;
  ShownFrom _showSource;
  bool _renderOnly;
  bool _isClosed = false;
  ItemInstanceState _state = ItemInstanceState::None;
  QString _errorDescription;
  RunningWork _preparing;

  std::shared_ptr<QObject> _view;
  ObservableCollection<std::shared_ptr<MenuAction>> _actions;
  BehaviorList _behaviors;
  double _aspectRatio = 1;
  std::optional<QSizeF> _desiredSize;
  std::optional<bool> _hasButtonChrome;
  std::optional<bool> _lightButtonChrome;
  std::optional<ItemMenuPosition> _menuPosition;
  double _shortcutWidth = 0;

  std::weak_ptr<Sdk::IInteractionManager> _interaction;
  Sdk::InteractionState _interactionState;
  std::optional<Ink::Ink> _ink;
  bool _isRemotelyControlled = false;
  Framework::Theme _remoteControlTheme;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::WorkspaceItemInstance;
}
