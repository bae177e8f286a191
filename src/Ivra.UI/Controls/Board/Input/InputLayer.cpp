#include "Ivra.UI/Controls/Board/Input/InputLayer.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QScopedValueRollback>
#include <ranges>

#include "Ivra.Common/UI/TabFence.h"
#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/PointerExtensions.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Input/PenDisplay.h"
#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

namespace Ivra::UI {
namespace {

using DeviceType = QInputDevice::DeviceType;

PointerId idOf(const QPointerEvent& event, const QEventPoint& point) {
  const auto contact = static_cast<quint16>(event.isSinglePointEvent() ? 0 : point.id());
  return reinterpret_cast<quintptr>(event.pointingDevice()) << 16 | contact;
}

/// Whether it leaves a finger on the screen.
bool hasFingers(const QEvent& event) {
  if (event.type() != QEvent::TouchBegin && event.type() != QEvent::TouchUpdate) return false;
  return !std::ranges::all_of(static_cast<const QTouchEvent&>(event).points(),
                              [](const QEventPoint& point) { return point.state() == QEventPoint::Released; });
}

bool isOf(const QPointingDevice& device, PointerId id) { return id >> 16 == reinterpret_cast<quintptr>(&device); }

/// A pen is down with its tip, whatever its barrel button does; the mouse with any button.
bool isLifted(const QPointerEvent& event, const QEventPoint& point) {
  if (!event.isSinglePointEvent()) return point.state() == QEventPoint::Released;
  const Qt::MouseButtons buttons = static_cast<const QSinglePointEvent&>(event).buttons();
  return IsPen(event) ? !buttons.testFlag(Qt::LeftButton) : !buttons;
}

/// Until Qt Quick delivers a touch, its own word for this is the place on the desktop.
QPointF scenePositionOf(const QEventPoint& point, const QQuickWindow& window) {
  return window.mapFromGlobal(point.globalPosition());
}

/// `pointer` as it is at this event.
Pointer movedTo(Pointer pointer, const QPointerEvent& event, const QEventPoint& point, const BoardItem& item) {
  pointer.ScenePosition = scenePositionOf(point, *item.window());
  pointer.Position = item.HostBoard().mapFromScene(pointer.ScenePosition);
  pointer.Time = Milliseconds(event.timestamp());
  if (event.isSinglePointEvent()) pointer.IsEraser = IsEraser(event);
  if (IsPen(event)) {
    const auto display = TryResolve<SamsungFlipWatcher>();
    pointer.Pressure = display && display->IsSamsungFlip2() ? Pointer().Pressure : point.pressure();
  }
  return pointer;
}

RErorPointerPoint penDisplayPointOf(const QPointerEvent& event, const QEventPoint& point) {
  const auto display = event.isSinglePointEvent() ? nullptr : TryResolve<SamsungFlipWatcher>();
  return display ? display->GetRErorPointerPoint(point) : RErorPointerPoint();
}

PointerKind kindOf(const QPointerEvent& event) {
  if (IsPen(event)) return PointerKind::Pen;
  if (IsVirtualPen(event)) return PointerKind::VirtualPen;
  return event.isSinglePointEvent() ? PointerKind::Mouse : PointerKind::Touch;
}

/// A pointer handler stands for the item that it is declared in.
QQuickItem* itemOf(QObject* grabber) {
  while (grabber && !grabber->isQuickItemType()) grabber = grabber->parent();
  return static_cast<QQuickItem*>(grabber);
}

bool takesPen(const QQuickItem& item) {
  if (dynamic_cast<const IInkSurface*>(&item)) return FindParent<BoardItem>(&item) != nullptr;
  const QVariant accepts = item.acceptedMouseButtons() ? item.property("acceptsPen") : false;
  return !accepts.isValid() || accepts.toBool();
}

/// Whether the content between the pressed element and its item, a slider or a map, wants all drags for itself.
/// A list does while it can scroll, unless it says otherwise.
bool keepsDrags(const QQuickItem* pressed, const BoardItem& item, DeviceType device) {
  for (; pressed != &item; pressed = pressed->parentItem()) {
    const auto* element = qobject_cast<const BoardInteractiveElement*>(pressed);
    const QVariant keeps = element ? element->OnManipulationStarted(device, 1) : pressed->property("keepsTouch");
    if (keeps.isValid() ? keeps.toBool() : CanScroll(*pressed)) return true;
  }
  return false;
}

bool liesAboveInk(const QQuickItem& control, BoardItem& item, QPointF scenePoint) {
  const auto* ink = dynamic_cast<const QQuickItem*>(item.InkSurface());
  return !ink ||
         TopmostAt(item, scenePoint, [&](const QQuickItem& part) { return &part == ink || &part == &control; }) != ink;
}

/// Whether others lie over a part of it.
bool isCovered(const BoardItem& item) {
  if (item.Host()) return isCovered(*item.Host());
  const std::vector<BoardItem*>& all = item.HostBoard().Canvas().Items();  // From the bottom up.
  return std::any_of(std::ranges::find(all, &item), all.end(), [&](const BoardItem* other) {
    return other != &item && other->isVisible() && other->Geometry().Around().intersects(item.Geometry().Around());
  });
}

/// In the window's pixels. Some televisions say that they are as small as a telephone.
double handWidthOn(const QScreen& screen) {
  constexpr double smallestDisplay = 200;  // In millimetres.
  return 4 * (screen.physicalSize().width() < smallestDisplay ? 96 : screen.physicalDotsPerInch());
}

/// The hand that taps a note may be the one that types on another item, and would go on there. Who moves a note or
/// writes on it is somebody else. What its controls do with the keyboard is up to them.
void endTypingBeside(const BoardItem& note) {
  for (const BoardItem* item : note.HostBoard().AllItems())
    if (item != &note) item->Interaction().StopTextInput();
}

/// A mouse and real keys beside it are one person's, who has left what they typed in: Backspace would go on there.
void endTypingBeside(QPointF click, const QQuickWindow& window) {
  QQuickItem* const field = window.activeFocusItem();
  const auto* const typedOn = FindParent<BoardItem>(field);
  if (!typedOn || QGuiApplication::inputMethod()->isVisible()) return;
  const auto isItem = [](const QQuickItem& part) { return qobject_cast<const BoardItem*>(&part) != nullptr; };
  if (TopmostAt(*window.contentItem(), click, isItem) != typedOn) field->setFocus(false);
}

/// Who clicks in a form goes on there, with Return, too: that would press the button of a web page once more. What is
/// being typed elsewhere stays.
void endPressingBeside(const BoardItem& form) {
  QQuickItem* const focused = form.window()->activeFocusItem();
  const auto* const other = FindParent<BoardItem>(focused);
  if (other && other != &form && !focused->inputMethodQuery(Qt::ImEnabled).toBool()) focused->setFocus(false);
}

/// The one policy on who moves. A finger joins the gesture of a host that somebody holds: moved alone, the item would
/// slip from it. A pinned or taped item hands the drag to its host.
BoardItem& moverOf(BoardItem& touched) {
  if (touched.Interaction().IsInCustomInteraction()) return touched;
  for (BoardItem* item = &touched; item; item = item->Host())
    if (item->Interaction().IsTouched()) return *item;
  BoardItem* mover = &touched;
  while (mover->IsHeld() && mover->Host()) mover = mover->Host();
  return *mover;
}

}  // namespace

void InputLayer::Install(QQuickWindow& window) {
  auto* layer = window.findChild<InputLayer*>({}, Qt::FindDirectChildrenOnly);
  if (!layer) layer = new InputLayer(window);
  window.installEventFilter(layer);  // Before all others, also those that came since: Qt's popups would keep fingers.
}

InputLayer::InputLayer(QQuickWindow& window) : QObject(&window), _window(window) {
  QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);  // Ink wants every point.
}

bool InputLayer::eventFilter(QObject*, QEvent* event) {
  if (!event->isPointerEvent() || event == _delivering) return false;
  bool isUsed = false;
  Safe::Run([&] { isUsed = filter(*event); });
  SetHoverFollowsFrames(_window, _tracks.empty() && !hasFingers(*event));
  Framework::SetHandsOn(!_tracks.empty());
  if (isUsed) event->accept();
  return isUsed;
}

bool InputLayer::filter(QEvent& event) {
  switch (event.type()) {
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd: {
      auto& touch = static_cast<QTouchEvent&>(event);
      return touch.deviceType() == DeviceType::TouchScreen && onTouchOrMouse(touch);
    }
    case QEvent::TouchCancel:
      cancelTouches();
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: {
      auto& mouse = static_cast<QMouseEvent&>(event);
      const bool isRealMouse = !IsPen(mouse) && mouse.deviceType() != DeviceType::TouchScreen;
      return isRealMouse && mouse.source() == Qt::MouseEventNotSynthesized && onTouchOrMouse(mouse);
    }
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
      return onPen(static_cast<QTabletEvent&>(event));
    default:
      return false;
  }
}

bool InputLayer::onTouchOrMouse(QPointerEvent& event) {
  const bool isOnlyOurs = follow(event);
  takeClaimed(event);
  if (!event.isBeginEvent()) return isOnlyOurs;

  deliver(event);
  for (const QEventPoint& point : event.points()) {
    if (point.state() != QEventPoint::Pressed) continue;
    const auto* mouse = event.isSinglePointEvent() ? static_cast<QSinglePointEvent*>(&event) : nullptr;
    const bool isFurtherButton = mouse && mouse->buttons() != mouse->button();
    if (!isFurtherButton) press(event, point, itemOf(event.exclusiveGrabber(point)));
  }
  takeClaimed(event);
  return true;
}

/// Qt offers all fingers of a press to a list that one of them scrolls, if that is over a control just then; the list
/// takes them, and nobody else hears of the new ones. So it gets its own in an event apart.
void InputLayer::deliver(QPointerEvent& event) {
  const auto send = [this](QPointerEvent& each) {
    const QScopedValueRollback<const QEvent*> delivering(_delivering, &each);
    QCoreApplication::sendEvent(&_window, &each);
  };
  QList<QEventPoint> scrolling, others;
  for (const QEventPoint& point : event.points()) {
    const QObject* holder = point.state() == QEventPoint::Pressed ? nullptr : event.exclusiveGrabber(point);
    (holder && holder->inherits("QQuickFlickable") ? scrolling : others).append(point);
  }
  if (scrolling.isEmpty() || event.isSinglePointEvent()) return send(event);
  for (const QList<QEventPoint>& points : {scrolling, others}) {
    if (std::ranges::all_of(points, [](const auto& each) { return each.state() == QEventPoint::Stationary; })) continue;
    QTouchEvent part(QEvent::TouchUpdate, event.pointingDevice(), event.modifiers(), points);
    part.setTimestamp(event.timestamp());
    send(part);
  }
}

/// A pen that does not draw goes on to Qt, which makes a mouse of it: buttons work.
bool InputLayer::onPen(QTabletEvent& event) {
  const QEventPoint& point = event.points().first();
  const PointerId pen = idOf(event, point);
  if (_tracks.contains(pen)) {
    follow(event);
    return true;
  }
  if (event.type() == QEvent::TabletPress && !isLifted(event, point)) press(event, point, nullptr);
  return _tracks.contains(pen);
}

/// Each item gets all its moves at once. True where Qt has no part in the event: only taken pointers have moved.
bool InputLayer::follow(QPointerEvent& event) {
  std::vector<std::pair<QPointer<BoardItem>, std::vector<Pointer>>> moves;
  std::vector<PointerId> lifted;
  bool isOnlyOurs = true;
  for (const QEventPoint& point : event.points()) {
    if (point.state() == QEventPoint::Stationary) continue;
    const auto found = _tracks.find(idOf(event, point));
    const bool isTracked = found != _tracks.end() && point.state() != QEventPoint::Pressed;
    isOnlyOurs = isOnlyOurs && isTracked && found->second.IsTaken && !isLifted(event, point);
    if (!isTracked) continue;

    Track& track = found->second;
    if (isLifted(event, point)) lifted.push_back(found->first);
    if (!track.Item || !track.Item->window()) continue;  // Somebody has closed it under this finger.
    const QPointF before = track.Last.ScenePosition;
    track.Last = movedTo(track.Last, event, point, *track.Item);
    if (track.Last.Kind == PointerKind::Pen) _drawn[found->first] = track.Last;
    if (isLifted(event, point) && before == track.Last.ScenePosition) continue;
    auto group = std::ranges::find(moves, track.Item, [](const auto& each) { return each.first; });
    if (group == moves.end()) group = moves.emplace(moves.end(), track.Item, std::vector<Pointer>());
    group->second.push_back(track.Last);
  }
  // An event names all fingers of its device. Something may have kept a release from us.
  for (const PointerId pointer : _tracks | std::views::keys) {
    const auto isIt = [&](const QEventPoint& point) { return idOf(event, point) == pointer; };
    if (isOf(*event.pointingDevice(), pointer) && std::ranges::none_of(event.points(), isIt)) lifted.push_back(pointer);
  }

  for (const auto& [item, pointers] : moves)
    if (item) item->Interaction().OnPointersMoved(pointers);
  for (const PointerId pointer : lifted) release(pointer);
  return isOnlyOurs;
}

void InputLayer::press(const QPointerEvent& event, const QEventPoint& point, QQuickItem* target) {
  const PointerId id = idOf(event, point);
  release(id);  // The desktop may have kept its last release from us.
  const RErorPointerPoint contact = penDisplayPointOf(event, point);
  const PointerKind kind = contact.IsPen() ? PointerKind::Pen : kindOf(event);
  if (kind == PointerKind::Pen) target = TopmostAt(*_window.contentItem(), scenePositionOf(point, _window), takesPen);
  BoardItem* touched = qobject_cast<BoardItem*>(target);
  if (!touched) touched = FindParent<BoardItem>(target);
  if (!touched) return;

  Pointer pointer = movedTo({.Id = id, .Kind = kind, .IsEraser = contact.IsEraser()}, event, point, *touched);
  pointer.IsOnControl = qobject_cast<BoardInteractiveElement*>(target) != nullptr;
  pointer.IsOverInk = !pointer.IsOnControl || !liesAboveInk(*target, *touched, pointer.ScenePosition);
  BoardItem& mover = moverOf(*touched);
  const bool staysWithContent = keepsDrags(target, *touched, event.deviceType()) ||
                                (&mover != touched && mover.Interaction().IsTouched() &&
                                 HasControlAt(*touched, pointer.ScenePosition));  // It is no hand that helps to carry.
  BoardItem* follower = staysWithContent ? touched : &mover;
  pointer.IsKept = staysWithContent || follower != touched;
  const bool isOnText = pointer.IsOnControl || FindParent<BoardInteractiveElement>(target);
  const bool scrolls = kind == PointerKind::Touch && staysWithContent && !isOnText;
  if (scrolls && touched->Interaction().Current().IsTextInput) pointer.IsOverInk = false;  // Such as a web page.

  const bool isInForm = pointer.IsOnControl && FindParent<Common::TabFence>(target);
  if (isInForm && kind == PointerKind::Mouse) endPressingBeside(*touched);

  const bool wasCovered = isCovered(*touched);
  touched->BringToFront();
  pointer.HasUncovered = wasCovered && !isCovered(*touched);
  PressUse use = touched->Interaction().OnPointerPressed(pointer);
  if (use == PressUse::Draws || use == PressUse::DrawsUnlessTap) {
    follower = touched;
  } else if (follower != touched) {
    pointer.IsKept = pointer.IsOverInk = false;
    use = follower->Interaction().OnPointerPressed(pointer);
  }
  if (use != PressUse::Ignored) _tracks[id] = {follower, pointer, !event.isSinglePointEvent()};
}

void InputLayer::release(PointerId pointer) {
  const auto ended = _tracks.extract(pointer);
  if (!ended || !ended.mapped().Item) return;
  const BoardItem& item = *ended.mapped().Item;
  const Pointer& last = ended.mapped().Last;
  const bool isTap = item.Interaction().IsTouched() && !item.Interaction().Claims(pointer) && !last.IsOnControl;
  if (isTap && last.Kind == PointerKind::Mouse) endTypingBeside(last.ScenePosition, _window);
  if (isTap && item.IsNote()) endTypingBeside(item);
  item.Interaction().OnPointerReleased(last);
}

void InputLayer::takeClaimed(QPointerEvent& event) {
  for (const QEventPoint& point : event.points()) {
    const auto found = _tracks.find(idOf(event, point));
    Track nobodys;  // On one of the page's own controls.
    Track& track = found == _tracks.end() ? nobodys : found->second;
    const bool isClaimed = track.Item && track.Item->Interaction().Claims(found->first);
    if (track.IsTaken || !(isClaimed || isWritingHand(event, point))) continue;

    track.IsTaken = true;
    const QPointer<QQuickItem> loser = itemOf(event.exclusiveGrabber(point));
    event.setExclusiveGrabber(point, track.Item ? track.Item : _window.contentItem());  // Of nobody, it tells no loser.
    event.clearPassiveGrabbers(point);                                                  // Or a TapHandler still taps.
    if (event.isSinglePointEvent()) continue;
    for (QQuickItem* part = loser; part && !qobject_cast<BoardItem*>(part); part = part->parentItem())
      TellOfLostTouch(*part, event, point);
  }
}

bool InputLayer::isWritingHand(const QPointerEvent& event, const QEventPoint& point) const {
  if (event.isSinglePointEvent()) return false;
  const double handWidth = handWidthOn(*_window.screen());
  if (Length(point.globalPosition() - point.globalPressPosition()) > handWidth / 8) return false;
  const QPointF place = scenePositionOf(point, _window);
  const Milliseconds tapIsOver = Milliseconds(point.pressTimestamp()) + 300ms, now(event.timestamp());
  return std::ranges::any_of(_drawn | std::views::values, [&](const Pointer& pen) {
    const bool drewMeanwhile = tapIsOver <= pen.Time && pen.Time <= now;  // X counts from 0 again after 50 days.
    return drewMeanwhile && Length(place - pen.ScenePosition) < handWidth;
  });
}

/// Of all touch screens: Qt mutes the others too, until their next first finger.
void InputLayer::cancelTouches() {
  for (const auto& [id, track] : std::map(_tracks)) {
    if (!track.IsTouch) continue;
    _tracks.erase(id);
    if (track.Item) track.Item->Interaction().OnPointerCanceled(track.Last);
  }
}

}  // namespace Ivra::UI
