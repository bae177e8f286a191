#pragma once
#include <QSizeF>
#include <optional>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Ink/Ink.h"
#include "Ivra.Sdk/Board/IInteractionManager.h"
#include "Ivra.Sdk/Board/VisualBehavior.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.Sdk/Project/ItemInstanceShowSource.h"

namespace Ivra::Core {
class MenuAction;
enum class ItemMenuPosition;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

/// Goes down this list, or from anywhere to `Error`, and never back.
enum class ItemInstanceState { None, Setup, Preparing, Prepared, Error };

struct SizeChange {
  QPointF RelativeCenter;  ///< The point that stays in place, in fractions of the item.
  double ScaleX = 1;
  double ScaleY = 1;
  int Rotation = 0;  ///< In degrees.
};

/// An item instance as it lives on the board: where its view and the board meet. Nothing here is saved but what it
/// passes on to the instance. Its view-model may keep a strong handle: closing lets go of the view-model.
class IWorkspaceItemInstance {
 public:
  virtual ~IWorkspaceItemInstance() = default;

  // What it shows.
  /// Never null.
  virtual std::shared_ptr<IItemInstance> Instance() const = 0;
  const QString& Id() const { return Instance()->Id(); }
  const std::shared_ptr<Core::Item>& Item() const { return Instance()->Item(); }
  Core::MetadataContainer& Data() const { return Instance()->Data(); }
  /// The settings of its item.
  virtual const Core::MetadataContainer& Metadata() const = 0;
  /// Null on the standby screen.
  std::shared_ptr<IProject> Project() const { return Instance()->Project(); }
  virtual Framework::Theme Theme() const = 0;
  /// The view-model of the kind's view; null until the board has asked for that.
  virtual std::shared_ptr<QObject> ExtensionView() const = 0;
  /// It exists only to be drawn into a picture.
  virtual bool RenderOnly() const = 0;

  /// The project's item of that kind and id, beside this instance's item. Null without a project.
  template <class Extension>
  std::shared_ptr<Core::Item> GetOrCreatePluginItem(const QString& id, const Core::MetadataContainer* metadata = {}) {
    const auto project = Project();
    return project ? project->GetOrCreatePluginItem<Extension>(id, Item(), metadata) : nullptr;
  }

  // Its life.
  virtual ItemInstanceState State() const = 0;
  virtual const QString& ErrorDescription() const = 0;
  /// A failure ends in the state `Error`. Cancelled when the token stops or the instance is closed.
  virtual Task<> PrepareAsync(ItemProgressInfo progress = {}, bool allowStreaming = false) = 0;
  /// Brings stored ink up to date, also that of the children.
  virtual Task<> EnsureDataIsUpToDateAsync() = 0;
  /// Where the last request to show it came from.
  virtual const std::optional<ItemInstanceShowSource>& ShowSource() const = 0;
  virtual void Show(std::optional<ItemInstanceShowSource> source) = 0;
  virtual bool CanClose() const = 0;
  /// The board decides.
  void RequestClose() const { CloseRequested.Raise(); }
  Event<ItemInstanceState> StateChanged;
  Event<> ShowRequested;
  Event<> CloseRequested;
  /// Raised once, while its view and its children are still there.
  Event<> Closed;

  // Its pages. `CurrentPage` and `Annotation` create the page; to look only, ask `Instance()->FindPage`.
  const QString& CurrentPageId() const { return Instance()->CurrentPageId(); }
  std::shared_ptr<IItemInstancePage> CurrentPage() { return Instance()->CurrentPage(); }
  std::shared_ptr<Ink::InkAnnotation> Annotation() { return CurrentPage()->Annotation(); }
  /// Closes the children and makes those of the new page.
  virtual std::shared_ptr<IItemInstancePage> ChangeCurrentPage(const QString& id) = 0;
  Event<> CurrentPageChanged;

  // Its family. Children exist for the current page, once it is prepared.
  virtual std::shared_ptr<IWorkspaceItemInstance> Parent() const = 0;
  bool HasParent() const { return Parent() != nullptr; }
  /// The topmost ancestor, or itself.
  virtual std::shared_ptr<IWorkspaceItemInstance> Root() = 0;
  virtual WorkspaceItemInstances Children() const = 0;
  /// The children first, then what lies below each.
  virtual WorkspaceItemInstances AllChildren() const = 0;
  /// Moves it onto the parent's current page. Fails where that would make it its own ancestor.
  virtual void AttachTo(const std::shared_ptr<IWorkspaceItemInstance>& parent) = 0;
  /// Moves it back onto the board.
  virtual void Detach() = 0;
  virtual bool CanStick() const = 0;
  /// None holds before the item is prepared.
  virtual bool CanHostStickedItems() const = 0;
  virtual bool CanHostPinnedItems() const = 0;
  virtual bool CanHostTapedItems() const = 0;
  Event<> ParentChanged;
  Event<> ChildrenChanged;

  // Its size.
  /// Width over height.
  virtual double AspectRatio() const = 0;
  virtual void SetAspectRatio(double ratio) = 0;
  virtual std::optional<QSizeF> DesiredSize() const = 0;
  virtual void SetDesiredSize(std::optional<QSizeF> size) = 0;
  /// The aspect ratio follows, without its own event.
  virtual void RequestSizeChange(const SizeChange& change) = 0;
  Event<> AspectRatioChanged;
  Event<> DesiredSizeChanged;
  Event<SizeChange> SizeChangeRequested;

  // Its chrome and its menu.
  virtual bool HasButtonChrome() const = 0;
  virtual void SetHasButtonChrome(bool has) = 0;
  virtual bool LightButtonChrome() const = 0;
  virtual void SetLightButtonChrome(bool isLight) = 0;
  virtual Core::ItemMenuPosition MenuPosition() const = 0;
  /// In pixels: what the column of shortcuts covers on the menu's side.
  virtual double ShortcutWidth() const = 0;
  /// Also raised when the width of the shortcuts has changed.
  Event<> MenuPositionChanged;

  virtual const ObservableCollection<std::shared_ptr<Core::MenuAction>>& MenuActions() const = 0;
  /// The action of that key. A missing one is made, and filled in before the menu hears of it.
  virtual std::shared_ptr<Core::MenuAction> EnsureAction(const QString& key,
                                                         const std::function<void(Core::MenuAction&)>& fill) = 0;
  /// A second action of one key is refused with a warning.
  virtual void AddAction(std::shared_ptr<Core::MenuAction> action) = 0;
  virtual void ClearActions() = 0;

  /// `element` is an item of the view. It is forgotten when it dies.
  virtual void SetVisualBehavior(QObject* element, Sdk::VisualBehaviors behavior) = 0;
  /// Those that have all of these flags.
  virtual std::vector<QObject*> GetElementsWithInteractiveBehavior(Sdk::VisualBehaviors behavior) const = 0;

  // What people do with it.
  /// Null while no board item shows it.
  virtual std::shared_ptr<IInteractionManager> Interaction() const = 0;
  virtual const Sdk::InteractionState& InteractionState() const = 0;
  /// Whether it is the top-level instance that was touched last, itself or in a child.
  virtual bool IsLastManipulated() const = 0;
  /// Its own, else its parent's, else the project's.
  virtual Ink::Ink CurrentInk() const = 0;
  virtual void SetCurrentInk(const Ink::Ink& ink) = 0;
  Event<> InteractionStateChanged;
  Event<> CurrentInkChanged;

  // Somebody in the audience may steer it; it then wears their colours.
  virtual bool IsRemotelyControlled() const = 0;
  /// Those of the last one who did; the default before that.
  virtual Framework::Theme RemoteControlTheme() const = 0;
  virtual void StartRemoteControl(const Framework::Theme& theme) = 0;
  virtual void StopRemoteControl() = 0;
  Event<bool> RemotelyControlled;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ItemInstanceState, Sdk::IWorkspaceItemInstance, Sdk::SizeChange;
}
