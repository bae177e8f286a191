#pragma once
#include <QQuickWindow>
#include <list>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Framework::UI {

/// Lets items look at their place in a window after anything in it has changed, at a bounded cost for each frame.
/// A few look before every frame. Many take turns, and all have looked soon after the last.
class FrameRounds final : public QObject {
  Q_OBJECT

 public:
  /// Calls `look` in its turn for as long as the subscription lives. `look` must not join, nor end a subscription.
  static Subscription Join(QQuickWindow& window, std::function<void()> look);

 private:
  explicit FrameRounds(QQuickWindow& window);
  void onFrame();
  void letLook(size_t count);

  std::list<std::function<void()>> _queue;
  Timer _afterLastFrame;
};

}  // namespace Ivra::Framework::UI
