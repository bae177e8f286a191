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

 private:
  struct Waiter {
    Sdk::Urgency Urgency;
    TaskSource<> Turn;
  };

  void passOn();

  std::list<Waiter> _waiting;
  bool _isTaken = false;
};

}  // namespace Ivra::DocumentConversionPlugin
