#include "Ivra.Framework/UI/Controls/Pictures/Internal/FrameRounds.h"

#include <QPointer>

namespace Ivra::Framework::UI {

Subscription FrameRounds::Join(QQuickWindow& window, std::function<void()> look) {
  QPointer rounds = window.findChild<FrameRounds*>({}, Qt::FindDirectChildrenOnly);
  if (!rounds) rounds = new FrameRounds(window);
  const auto place = rounds->_queue.insert(rounds->_queue.end(), std::move(look));
  return Subscription([rounds, place] {
    if (rounds) rounds->_queue.erase(place);
  });
}

FrameRounds::FrameRounds(QQuickWindow& window) : QObject(&window) {
  connect(&window, &QQuickWindow::afterAnimating, this, &FrameRounds::onFrame);
}

void FrameRounds::onFrame() {
  constexpr size_t eachFrame = 32;
  letLook(std::min(_queue.size(), eachFrame));
  if (_queue.size() > eachFrame) _afterLastFrame.Start(100ms, [this] { letLook(_queue.size()); });
}

void FrameRounds::letLook(size_t count) {
  for (; count > 0; --count) {
    _queue.splice(_queue.end(), _queue, _queue.begin());
    _queue.back()();
  }
}

}  // namespace Ivra::Framework::UI
