#include "Ivra.Core/DebugCounter.h"

#include "Ivra.Framework/Core/Async/HomeThread.h"

namespace Ivra::Core {

DebugCounter& DebugCounter::Instance() {
  static auto* const instance = new DebugCounter;  // Never ends: a counted object may outlive all statics.
  return *instance;
}

void DebugCounter::add(const QString& name, int change) {
  _counts[name] += change;
  if (!Changed.HasSubscribers() || std::exchange(_isAnnouncing, true)) return;
  PostHome([this] {
    _isAnnouncing = false;
    Changed.Raise();
  });
}

}  // namespace Ivra::Core
