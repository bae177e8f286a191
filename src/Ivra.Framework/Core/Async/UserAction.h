#pragma once
#include <memory>
#include <stop_token>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Framework {

/// What somebody has begun by hand and stands waiting for, such as a save. What services are asked meanwhile is asked
/// for them: it may lead to a sign-in, ends when they cancel, and gives up sooner than work in the background.
struct UserAction {
  /// It lasts as long as the result.
  [[nodiscard]] static Subscription Begin(std::stop_token canceled = {});
  /// The latest; null while nobody waits.
  static std::shared_ptr<UserAction> Current();

  /// Whether that fits into `patience`, which was left as the request began: requests side by side wait only once.
  bool MayWait(Milliseconds time, Milliseconds patience);
  void HasWaited(Milliseconds time, Milliseconds patience) { Patience = std::min(Patience, patience - time); }

  std::stop_token Canceled;
  bool MaySignIn = true;       ///< Until they have declined.
  Milliseconds Patience{60s};  ///< How long they may still be kept waiting for a busy or silent service.
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::UserAction;
}
