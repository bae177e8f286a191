#pragma once
#include "Ivra.Core.UI/Services/Notifications/NotificationModel.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationsStore.h"

namespace Ivra::UI {

/// Shows the notifications that are due, one at a time: only on the start page, online, and on a personal computer.
/// One that was answered never returns; one that failed, after its delay. It goes and comes back with the start page.
class NotificationsService {
 public:
  /// Once the settings are read. Without any notification it does nothing more.
  void Initialize();

 private:
  using Notification = Core::UI::NotificationModel;

  void onNavigated();
  void showNext();
  /// Null where none is due.
  const Notification* findDue() const;
  void setResult(NotificationResultStatus status, const Notification& notification);
  void saveResult(NotificationResultStatus status, const Notification& notification) const;

  std::vector<Notification> _notifications;
  NotificationsStore _store;
  /// Lasts while `_shown` is.
  Subscription _awaitingResult;
  const Notification* _shown = nullptr;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
