#pragma once
#include <functional>
#include <list>
#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Framework {

/// How C++ tells C++ that something happened, on the home thread. Event and subscription may end in any order,
/// also from within a handler.
template <class... Args>
class Event {
 public:
  using Handler = std::function<void(const Args&...)>;

  Event() = default;
  Event(const Event&) = delete;
  Event& operator=(const Event&) = delete;

  Subscription Subscribe(Handler handler) const {
    if (!_handlers) _handlers = std::make_shared<Handlers>();
    const auto place = _handlers->insert(_handlers->end(), std::make_shared<Handler>(std::move(handler)));
    return Subscription([weak = std::weak_ptr(_handlers), place] {
      if (const auto handlers = weak.lock()) {
        const auto dying = std::move(*place);  // What it captured may subscribe or unsubscribe as it dies.
        handlers->erase(place);
      }
    });
  }

  /// Calls those who subscribed before this call and still are subscribed, in their order.
  /// A handler that throws ends the delivery, and the caller gets its failure.
  void Raise(const Args&... args) const {
    if (!HasSubscribers()) return;
    const std::vector<std::weak_ptr<Handler>> snapshot(_handlers->begin(), _handlers->end());
    for (const auto& weak : snapshot)
      if (const auto handler = weak.lock()) (*handler)(args...);
  }

  bool HasSubscribers() const { return _handlers && !_handlers->empty(); }

  /// Drops all subscribers.
  void Cleanup() { _handlers.reset(); }

 private:
  using Handlers = std::list<std::shared_ptr<Handler>>;
  mutable std::shared_ptr<Handlers> _handlers;  // Made for the first subscriber: most events never get one.
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Event;
}
