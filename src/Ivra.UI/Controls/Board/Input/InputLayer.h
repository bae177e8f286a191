#pragma once
#include <QPointer>
#include <QQuickWindow>
#include <map>

#include "Ivra.UI/Controls/Board/Input/Pointer.h"

namespace Ivra::UI {

class BoardItem;

/// Gives the fingers, pens and the mouse of one window to the board items under them, all at the same time.
///
/// Qt Quick delivers a press first, so that dialogs, covers and an item's own controls are respected. Then the layer
/// reads who took it, and lets the item around that follow the pointer too. Once the item moves or draws, its content
/// loses the pointer. Qt Quick hands pens to no item, so for them the layer looks itself.
class InputLayer final : public QObject {
  Q_OBJECT

 public:
  /// One for each window, whose child it becomes. Each board asks, and so has it see events first.
  static void Install(QQuickWindow& window);

 private:
  /// A pointer that an item follows.
  struct Track {
    QPointer<BoardItem> Item;
    Pointer Last;
    bool IsTouch = false;  // Also the pen of a pen display.
    bool IsTaken = false;  // From the content.
  };

  explicit InputLayer(QQuickWindow& window);

  bool eventFilter(QObject* watched, QEvent* event) override;
  // These tell whether the event is used up.
  bool filter(QEvent& event);
  bool onTouchOrMouse(QPointerEvent& event);
  bool onPen(QTabletEvent& event);
  bool follow(QPointerEvent& event);

  void deliver(QPointerEvent& event);
  /// `target` took the press in Qt. A pen finds its own.
  void press(const QPointerEvent& event, const QEventPoint& point, QQuickItem* target);
  void release(PointerId pointer);
  void takeClaimed(QPointerEvent& event);
  /// Whether it is the hand that writes, which rests on the glass below its pen. Who taps or drags beside it is
  /// another.
  bool isWritingHand(const QPointerEvent& event, const QEventPoint& point) const;
  void cancelTouches();

  QQuickWindow& _window;
  std::map<PointerId, Track> _tracks;
  std::map<PointerId, Pointer> _drawn;  // Each pen as it drew last.
  const QEvent* _delivering = nullptr;  // No flag: a press handler may run an event loop, in which others move on.
};

}  // namespace Ivra::UI
