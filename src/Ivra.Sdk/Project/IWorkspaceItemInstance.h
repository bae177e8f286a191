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
enum class ItemMenuPosition : quint8;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

/// How far an instance is prepared. The state goes down this list, or from anywhere to `Error`, and never back.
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
  /// The metadata of the item: what its universe says about it.
  virtual const Core::MetadataContainer& Metadata() const = 0;
  /// Null on the standby screen.
  std::shared_ptr<IProject> Project() const { return Instance()->Project(); }
  virtual Framework::Theme Theme() const = 0;
  /// The view-model behind the item's view; null until the board has made it.
  virtual std::shared_ptr<QObject> ExtensionView() const = 0;
  /// Whether this exists only to be drawn into a picture: then start no device and no player.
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
  /// Prepares the item for being shown. A failure leads to the state `Error`. The task is cancelled when the token in
  /// `progress` stops, or when the instance is closed. Without streaming, a film is fetched from its cloud first.
  virtual Task<> PrepareAsync(ItemProgressInfo progress = {}, bool allowStreaming = true) = 0;
  /// Brings the ink's stored form up to date, here and in all that is attached: needed before the data is saved or
  /// copied.
  virtual Task<> EnsureDataIsUpToDateAsync() = 0;
  /// Where the last request to show it came from.
  virtual const std::optional<ItemInstanceShowSource>& ShowSource() const = 0;
  virtual void Show(std::optional<ItemInstanceShowSource> source) = 0;
  virtual bool CanClose() const = 0;
  /// Asks the board to close this instance. The board decides.
  void RequestClose() const { CloseRequested.Raise(); }
  Event<ItemInstanceState> StateChanged;
  Event<> ShowRequested;
  Event<> CloseRequested;
  /// Raised once, when the instance is closed, while its view and its children are still there.
  Event<> Closed;

  // Its pages. `CurrentPage` and `Annotation` create the page; to look only, ask `Instance()->FindPage`.
  const QString& CurrentPageId() const { return Instance()->CurrentPageId(); }
  std::shared_ptr<IItemInstancePage> CurrentPage() { return Instance()->CurrentPage(); }
  std::shared_ptr<Ink::InkAnnotation> Annotation() { return CurrentPage()->Annotation(); }
  /// Turns to the page of that id, which is created if need be. The children are closed, and those of the new page are
  /// made.
  virtual std::shared_ptr<IItemInstancePage> ChangeCurrentPage(const QString& id) = 0;
  Event<> CurrentPageChanged;

  // Its family. Children exist for the current page, once it is prepared.
  virtual std::shared_ptr<IWorkspaceItemInstance> Parent() const = 0;
  bool HasParent() const { return Parent() != nullptr; }
  /// The topmost ancestor, or itself.
  virtual std::shared_ptr<IWorkspaceItemInstance> Root() = 0;
  virtual WorkspaceItemInstances Children() const = 0;
  /// The children, followed by what is attached to each of them, at any depth.
  virtual WorkspaceItemInstances AllChildren() const = 0;
  /// Moves this instance onto the parent's current page. Fails where it would become its own ancestor.
  virtual void AttachTo(const std::shared_ptr<IWorkspaceItemInstance>& parent) = 0;
  /// Moves this instance from its parent back onto the board.
  virtual void Detach() = 0;
  virtual bool CanStick() const = 0;
  /// Whether notes can be stuck to it. This and the two below are false before the item is prepared.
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
  /// Asks the board to stretch and turn the item. The aspect ratio follows, without an event of its own.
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
  /// Raised when `MenuPosition` or `ShortcutWidth` has changed.
  Event<> MenuPositionChanged;

  virtual const ObservableCollection<std::shared_ptr<Core::MenuAction>>& MenuActions() const = 0;
  /// The menu's action of that key. A missing one is made, and `fill` completes it before the menu hears of it.
  virtual std::shared_ptr<Core::MenuAction> EnsureAction(const QString& key,
                                                         const std::function<void(Core::MenuAction&)>& fill) = 0;
  /// Adds an action to the menu. One whose key the menu has already is refused, with a warning in the log.
  virtual void AddAction(std::shared_ptr<Core::MenuAction> action) = 0;
  virtual void ClearActions() = 0;

  /// Says how the board treats `element`, an item of the view, while people move the instance, draw on it or leave it
  /// alone. The element is forgotten when it dies.
  virtual void SetVisualBehavior(QObject* element, Sdk::VisualBehaviors behavior) = 0;
  /// The view's elements that `SetVisualBehavior` has given all of these flags.
  virtual std::vector<QObject*> GetElementsWithInteractiveBehavior(Sdk::VisualBehaviors behavior) const = 0;

  // What people do with it.
  /// The way to the board item that shows this instance; null while none does.
  virtual std::shared_ptr<IInteractionManager> Interaction() const = 0;
  virtual const Sdk::InteractionState& InteractionState() const = 0;
  /// Whether this is the top-level instance that was touched last. Touching a child counts.
  virtual bool IsLastManipulated() const = 0;
  /// Whether this very instance was touched last, on whatever it may stick.
  virtual bool IsLastTouched() const = 0;
  /// The ink for drawing here: the instance's own, else its parent's, else the project's.
  virtual Ink::Ink CurrentInk() const = 0;
  virtual void SetCurrentInk(const Ink::Ink& ink) = 0;
  Event<> InteractionStateChanged;
  Event<> CurrentInkChanged;

  // Somebody in the audience may steer the item, which then wears their colours.
  virtual bool IsRemotelyControlled() const = 0;
  /// The colours of whoever steers the item, or steered it last. The default theme if nobody has yet.
  virtual Framework::Theme RemoteControlTheme() const = 0;
  virtual void StartRemoteControl(const Framework::Theme& theme) = 0;
  virtual void StopRemoteControl() = 0;
  Event<bool> RemotelyControlled;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ItemInstanceState, Sdk::IWorkspaceItemInstance, Sdk::SizeChange;
}
