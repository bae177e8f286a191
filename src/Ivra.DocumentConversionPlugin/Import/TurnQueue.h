#pragma once
#include <list>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Subscription.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::DocumentConversionPlugin {

/// For what can only be done once at a time: of those who wait, the most urgent comes next.
/// Whoever waits or has a turn keeps the queue alive.
class TurnQueue {
 public:
  /// The turn lasts as long as the subscription.
  Task<Subscription> WaitAsync(Sdk::Urgency urgency);
  /// Whether somebody wants to see what comes next.
  bool IsAwaited() const;

 private:
  struct Waiter {
    Sdk::Urgency Urgency;
    TaskSource<> Turn;

    quint64 Rank() const { return Urgency ? *Urgency : 0; }
  };

  void passOn();

  std::list<Waiter> _waiting;
  bool _isTaken = false;
};

}  // namespace Ivra::DocumentConversionPlugin
