#pragma once
#include <functional>
#include <utility>
#include <vector>

namespace Ivra::Framework {

/// Ends something (a handler's place in an event, a timer) when it is reset, replaced or destroyed.
class [[nodiscard]] Subscription {
 public:
  Subscription() = default;
  explicit Subscription(std::function<void()> end) : _end(std::move(end)) {}
  Subscription(Subscription&& other) noexcept : _end(std::exchange(other._end, {})) {}
  Subscription& operator=(Subscription&& other) noexcept {
    const Subscription previous(std::exchange(_end, std::exchange(other._end, {})));
    return *this;
  }
  ~Subscription() { Reset(); }

  void Reset() {
    if (const auto end = std::exchange(_end, {})) end();
  }
  explicit operator bool() const { return static_cast<bool>(_end); }

 private:
  std::function<void()> _end;
};

/// All that one owner listens to. Declare it as the last member, so that it ends first.
class Subscriptions {
 public:
  void operator+=(Subscription subscription) { _all.push_back(std::move(subscription)); }
  void Clear() { std::exchange(_all, {}); }

 private:
  std::vector<Subscription> _all;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Subscription, Framework::Subscriptions;
}
