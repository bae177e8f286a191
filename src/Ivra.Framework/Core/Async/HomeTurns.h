#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

// How the home thread shares its time between posted work, input and painting.
namespace Ivra::Framework {

/// While somebody touches the screen, posted work takes short turns only, so that what they hold follows them.
void SetHandsOn(bool areOn);

/// Whatever is started within the scope goes before all other posted work, with all that it awaits. For the little
/// that must keep its time, such as a backup.
class UrgentScope {
 public:
  UrgentScope() : UrgentScope(true) {}
  explicit UrgentScope(bool isUrgent);
  UrgentScope(const UrgentScope&) = delete;
  ~UrgentScope();

 private:
  bool _wasUrgent;
};

/// `RunInBackground` on a thread of its own: long copies may hold all others for minutes.
Task<> RunUrgently(std::function<void()> work);

namespace Internal {
/// Keeps the urgency of the present moment for when the action is posted.
std::function<void()> InheritUrgency(std::function<void()> action);
}  // namespace Internal

}  // namespace Ivra::Framework
