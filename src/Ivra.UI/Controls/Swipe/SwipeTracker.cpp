/*
 * Picks one behaviour by the direction of the drag, then passes it each further movement and moves
 * the face along that direction by what it answers. Release and Cancel both drop the choice, so
 * the next drag chooses anew.
 */
#include "Ivra.UI/Controls/Swipe/SwipeTracker.h"

namespace Ivra::UI {

void SwipeTracker::Follow(QPointF travel, QSizeF face) {
  if (!Active()) choose(travel);
  if (!Active()) return;
  const double distance = QPointF::dotProduct(travel, _direction);
  // For a travel of (-30, 4) to the left the distance is 30, and on a face 200 wide the progress
  // is 0.15.
  SetOffset(_direction * Active()->Swipe(distance, distance / (_direction.x() != 0 ? face.width() : face.height())));
}

void SwipeTracker::choose(QPointF travel) {
  const std::pair<RevealSwipeBehavior*, QPointF> ways[] = {
      {SwipeRight(), {1, 0}}, {SwipeLeft(), {-1, 0}}, {SwipeDown(), {0, 1}}, {SwipeUp(), {0, -1}}};
  const auto advance = [&](const auto& way) { return way.first ? QPointF::dotProduct(travel, way.second) : 0; };
  const auto best = std::ranges::max(ways, {}, advance);
  if (!best.first || advance(best) <= StartThreshold()) return;
  _direction = best.second;
  best.first->Start();
  SetActive(best.first);
}

void SwipeTracker::Release() {
  RevealSwipeBehavior* const released = Active();
  Cancel();
  if (released) released->Stop();  // Last: its command may remove the button.
}

void SwipeTracker::Cancel() {
  SetActive(nullptr);
  SetOffset({});
}

}  // namespace Ivra::UI
