#pragma once
#include <QQuickItem>
#include <functional>

// What the board needs of Qt Quick beyond its public interface, in one place.
namespace Ivra::UI {

/// The topmost visible and enabled item in or at `root` that contains a point of the window and matches, or null.
QQuickItem* TopmostAt(QQuickItem& root, QPointF scenePoint, const std::function<bool(const QQuickItem&)>& matches);

/// Whether a control of `root` has its place there, even if it takes no press at the moment.
bool HasControlAt(QQuickItem& root, QPointF scenePoint);

/// A culled item and its children are not drawn and take no press. Their `visible` and its bindings stay as they are.
void SetCulled(QQuickItem& item, bool isCulled);

/// For an item that moves into another. Qt Quick hangs where two have changed places by the next frame: it hangs each
/// below the other, unless what was drawn last is taken apart first.
void ForgetPlaceInFrame(QQuickItem& item);

/// Before each frame Qt Quick searches the whole scene for what lies under the mouse or the first finger. What a finger
/// has touched last would stay hovered.
void SetHoverFollowsFrames(QQuickWindow& window, bool follows);

/// Whether it is a list, or the like, that has something to scroll.
bool CanScroll(const QQuickItem& item);

/// For an item from which a finger was taken: lists and web pages do not notice that by themselves.
void TellOfLostTouch(QQuickItem& item, const QPointerEvent& event, const QEventPoint& point);

}  // namespace Ivra::UI
