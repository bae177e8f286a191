#include "Ivra.UI/Controls/Board/Chrome/ItemChrome.h"

#include <QRandomGenerator>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemSituation.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

namespace Ivra::UI {
namespace {

using enum VisualBehavior;

constexpr Logger logger{"BoardItem"};

constexpr Sdk::VisualBehaviors buttons = HideOnManipulationOrAnimation | HideOnPinned | FadeOnInactive | HideOnDraw;
constexpr Sdk::VisualBehaviors pin = ShowWhenSmall | AlwaysShowOnPinned | HideOnManipulationOrAnimation;
constexpr Sdk::VisualBehaviors stuckTape = ShowWhenSmall;
constexpr Sdk::VisualBehaviors offeredTape = ShowWhenSmall | HideWhenInactive | buttons;

ItemSituation situationOf(const BoardItem& item) {
  const QRectF usable = item.HostBoard().GetBounds();
  return {.Size = item.Geometry().Size,
          .UsableBoard = usable.size(),
          .IsOverEdge = !usable.adjusted(-1, -1, 1, 1).contains(item.ToBoard().mapRect(item.Geometry().Bounds())),
          .IsHeld = item.IsHeld(),
          .IsRemotelyControlled = item.Instance().IsRemotelyControlled(),
          .IsMoving = item.IsManipulatedOrAnimated(),
          .IsDrawing = item.Interaction().Current().IsDrawing,
          .IsActive = item.Interaction().Current().IsActive};
}

/// On air, they come only with a touch.
Sdk::VisualBehaviors buttonsOf(const BoardItem& item) {
  return item.Instance().Metadata().GetValue("table.hideCommands", false) ? buttons | HideWhenInactive : buttons;
}

void apply(QObject* registered, Sdk::VisualBehaviors behavior, const ItemSituation& situation) {
  auto* element = qobject_cast<QQuickItem*>(registered);
  if (!element) return;
  element->setOpacity(situation.OpacityOf(behavior));
  SetCulled(*element, element->opacity() == 0);
  if (behavior & ScaleWithItem) element->setScale(situation.ElementScale());
}

int randomTapeAngle() {
  QRandomGenerator& random = *QRandomGenerator::global();
  return random.bounded(2, 6) * (random.bounded(2) == 0 ? -1 : 1);
}

}  // namespace

ItemChrome::ItemChrome(BoardItem& item) : _item(item), _tapeAngle(randomTapeAngle()) {
  Framework::KeepCppOwnership(this);
}

double ItemChrome::tapeHeight() { return Attachment::TapeHeight; }

void ItemChrome::Show() {
  Update();
  _following = _item.Instance().VisualBehaviorRenderRequested.Subscribe(
      [this](QObject* element, Sdk::VisualBehaviors behavior) { apply(element, behavior, situationOf(_item)); });
  const QVariantMap properties{{"content", QVariant::fromValue<Framework::UI::ViewHost*>(&_item.Content())}};
  _frame = createView("qrc:/Ivra/UI/Controls/Board/Chrome/ItemFrame.qml", properties);
}

void ItemChrome::ShowButtons() {
  if (_buttons) return;
  const QVariantMap properties{{"chrome", QVariant::fromValue(this)}};
  _buttons = createView("qrc:/Ivra/UI/Controls/Board/Chrome/ItemButtons.qml", properties);
  _fittings = createView("qrc:/Ivra/UI/Controls/Board/Chrome/ItemFittings.qml", properties);
}

void ItemChrome::DropButtons() {
  _buttons.reset();
  _fittings.reset();
}

std::unique_ptr<QQuickItem> ItemChrome::createView(const QString& address, QVariantMap properties) {
  properties.insert("viewModel", QVariant::fromValue(&_item.ViewModel()));
  properties.insert("parent", QVariant::fromValue<QQuickItem*>(&_item));
  QQmlComponent& component = _item.HostBoard().Component(address);
  std::unique_ptr<QQuickItem> view(qobject_cast<QQuickItem*>(component.createWithInitialProperties(properties)));
  if (!view) logger.Error("Cannot show " + address + ": " + component.errorString());
  return view;
}

void ItemChrome::Update() {
  const ItemSituation situation = situationOf(_item);
  const Attachment& fastening = _item.Fastening();
  const double tape = situation.OpacityOf(fastening.IsTaped() ? stuckTape : offeredTape);

  SetButtonScale(situation.ElementScale());
  SetInset(situation.IsSmall() ? 16 : 27);
  SetIsHeld(situation.IsHeld);
  SetAreButtonsOnTop(_item.Instance().CanHostPinnedItems());
  SetPinSize(fastening.PinSize());
  SetPinOpacity(fastening.ShowsPin() ? situation.OpacityOf(pin) : 0);
  SetTapeOpacity(fastening.ShowsTape() ? tape : 0);
  SetButtonsOpacity(situation.OpacityOf(buttonsOf(_item)));
  if (ButtonsOpacity() > 0) {  // While they fade out, they stay as they were.
    SetCanClose(_item.CanClose());
    SetCanZoom(_item.ViewModel().AllowFullscreen() && situation.OpacityOf(buttons | HideWhenFullscreen) > 0);
  }
  for (const auto& [element, behavior] : _item.Instance().VisualBehaviors()) apply(element, behavior, situation);
}

bool ItemChrome::HasKeyboard() const { return _buttons && _buttons->isAncestorOf(_item.window()->activeFocusItem()); }

void ItemChrome::Close() {
  run("RequestClose", [this] { _item.ViewModel().RequestClose(); });
}

void ItemChrome::ZoomToFit() {
  run("ZoomToFit", [this] { _item.ZoomToFit(); });
}

void ItemChrome::TogglePin() {
  run("pinAction", [this] { _item.Fastening().TogglePin(); });
}

void ItemChrome::ToggleTape() {
  run("tapeAction", [this] { _item.Fastening().ToggleTape(); });
}

/// Somebody else may have closed the item in the same instant.
void ItemChrome::run(const QString& context, const std::function<void()>& action) {
  if (_following) Safe::Run(context, action);
}

}  // namespace Ivra::UI
