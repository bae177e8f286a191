#pragma once
#include <QtQml/qqmlregistration.h>
#include "Ivra.Common/Data/ItemLabel.h"
#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"
#include "Ivra.Core/DebugCounter.h"
#include "Ivra.UI/Controls/Board/Instance/ItemInstancePageViewModel.h"
#include "Ivra.UI/Controls/Board/Instance/ItemMenuViewModel.h"

namespace Ivra::UI {

class InteractionManager;

using Common::LabelOf;

/// One item on the board: its look, its menu, what it is attached to and what is attached to it, and its closing.
class ItemInstanceViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes one for each instance.")
  Q_PROPERTY(Ivra::UI::ItemMenuViewModel* menu READ Menu CONSTANT)
  Q_PROPERTY(
      double currentShortcutWidth READ CurrentShortcutWidth WRITE SetCurrentShortcutWidth NOTIFY menuCornerChanged)
  IVRA_COMPUTED_PROPERTY(QString, Name, name)
  IVRA_COMPUTED_PROPERTY(Ivra::Framework::Theme, Theme, theme)
  IVRA_COMPUTED_PROPERTY(bool, HasButtonChrome, hasButtonChrome)
  IVRA_COMPUTED_PROPERTY(bool, LightButtonChrome, lightButtonChrome)
  IVRA_COMPUTED_PROPERTY(bool, ShowChromeButtons, showChromeButtons)
  IVRA_COMPUTED_PROPERTY(bool, AllowFullscreen, allowFullscreen)
  IVRA_COMPUTED_PROPERTY(bool, HasActions, hasActions)
  IVRA_COMPUTED_PROPERTY(bool, HasRegularShadow, hasRegularShadow)
  IVRA_COMPUTED_PROPERTY(bool, HasAttachedShadow, hasAttachedShadow)
  IVRA_COMPUTED_PROPERTY(double, CornerRadius, cornerRadius)
  /// Free, or merely stuck to its parent.
  IVRA_COMPUTED_PROPERTY(bool, IsNotPinned, isNotPinned)
  IVRA_COMPUTED_PROPERTY(Qt::Corner, MenuCorner, menuCorner)
  IVRA_COMPUTED_PROPERTY(bool, IsRemotelyControlled, isRemotelyControlled)
  IVRA_COMPUTED_PROPERTY(Ivra::Framework::Theme, RemoteControlTheme, remoteControlTheme)
  /// The state's name.
  IVRA_COMPUTED_PROPERTY(QString, InteractionState, interactionState)
  IVRA_READONLY_PROPERTY(bool, IsClosing, isClosing, false)
  IVRA_PROPERTY(bool, ShowDebug, showDebug, false)

 public:
  static std::shared_ptr<ItemInstanceViewModel> Create(const std::shared_ptr<IWorkspaceItemInstance>& instance);
  explicit ItemInstanceViewModel(std::shared_ptr<WorkspaceItemInstance> instance);
  void Cleanup() override;

  const std::shared_ptr<WorkspaceItemInstance>& Instance() const { return _instance; }
  /// Null while no board item shows it.
  std::shared_ptr<InteractionManager> Interaction() const;
  ItemMenuViewModel* Menu() const { return _menu.get(); }
  /// Null until the item is prepared or has failed.
  const std::shared_ptr<ItemInstancePageViewModel>& CurrentPage() const { return _page; }
  Event<> CurrentPageChanged;
  std::shared_ptr<ItemInstanceViewModel> Parent() const { return _parent.lock(); }
  /// An attached item always comes from the session.
  std::optional<ItemInstanceShowSource> ShowSource() const;

  /// Preparing settles the item's capabilities, and a new view may choose other buttons; neither says so itself.
  void AnnounceLook();

  double CurrentShortcutWidth() const { return _instance->ShortcutWidth(); }
  void SetCurrentShortcutWidth(double width) { _instance->SetShortcutWidth(width); }

  void AttachTo(const std::shared_ptr<ItemInstanceViewModel>& parent);
  void Detach();

  /// If the application fails to close it, it is back where it was.
  Task<> CloseAsync();
  /// The same, and the user is told of a failure.
  void RequestClose();

 private:
  void follow();
  void onStateChanged();
  void initializeCurrentPage();
  void syncChildren();
  void setParent(const std::shared_ptr<ItemInstanceViewModel>& parent);
  void reopen(const std::shared_ptr<ItemInstanceViewModel>& parent);

  Core::DebugCounter::Ref _counted{"ItemInstanceViewModel"};
  std::shared_ptr<WorkspaceItemInstance> _instance;
  std::shared_ptr<ItemMenuViewModel> _menu;
  std::shared_ptr<ItemInstancePageViewModel> _page;
  std::weak_ptr<ItemInstanceViewModel> _parent;
  Subscriptions _following;
};

}  // namespace Ivra::UI
