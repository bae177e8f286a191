#include "Ivra.UI/Pages/Start/Notifications/NotificationsService.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Sdk/Services/IPlatformService.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationPresenterViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"NotificationsService"};

bool isOnStartPage() {
  return std::dynamic_pointer_cast<StartPageViewModel>(Resolve<IUIService>()->CurrentPage()) != nullptr;
}

bool mayInterrupt() {
  const auto settings = Resolve<ISettings>();
  return isOnStartPage() && !settings->Get(Settings::Kiosk) && !settings->IsSharedMode() &&
         Resolve<IPlatformService>()->IsInternetAvailable();
}

}  // namespace

void NotificationsService::Initialize() {
  const JsonObject definitions = Resolve<ISettings>()->Get(Settings::Notifications::Values);
  if (definitions.IsEmpty()) return;
  for (const auto& [key, definition] : definitions) {
    try {
      Notification notification = Notification::Read(definition);
      notification.Key = key;  // Under any other, its answer would not be found again.
      if (notification.IsValid() && !notification.Steps->empty()) _notifications.push_back(std::move(notification));
    } catch (const JsonException&) {
      logger.Warn("Cannot read the notification " + key, std::current_exception());
    }
  }
  for (const QString& key : _store.GetHistory().keys())
    if (!definitions.Contains(key)) _store.Remove(key);

  const auto tryNext = [this] { Safe::Run([this] { showNext(); }); };
  _subscriptions += Resolve<IUIService>()->Navigated.Subscribe([this] { Safe::Run([this] { onNavigated(); }); });
  _subscriptions += Resolve<IPlatformService>()->NetworkChanged().Subscribe(tryNext);
  tryNext();
}

void NotificationsService::onNavigated() {
  if (_awaitingResult && !isOnStartPage()) {
    _awaitingResult.Reset();
    Resolve<UIService>()->ClearNotification();
    const QDateTime now = Clock::Current().Now();
    _store.Save(_shown->Key, {now, NotificationResultStatus::Failed, /*NextDate=*/now});
  }
  showNext();
}

void NotificationsService::showNext() {
  const Notification* due = !_awaitingResult && mayInterrupt() ? findDue() : nullptr;
  if (!due) return;
  saveResult(NotificationResultStatus::Failed, *due);  // That stands if the program ends meanwhile.
  _shown = due;
  const auto presenter = MakeShared<NotificationPresenterViewModel>(*due->Steps);
  _awaitingResult = presenter->Ended.Subscribe(
      [this, due](NotificationResultStatus status) { Safe::Run("SetResult", [&] { setResult(status, *due); }); });
  Resolve<UIService>()->DisplayNotification({NotificationPresenterViewModel::View, presenter});
}

const NotificationsService::Notification* NotificationsService::findDue() const {
  const auto history = _store.GetHistory();
  const auto due = std::ranges::find_if(_notifications, [&](const Notification& each) {
    const auto result = history.find(each.Key);
    if (result == history.end()) return each.IsTriggerabled();
    return result->NextDate && *result->NextDate <= Clock::Current().Now();
  });
  return due == _notifications.end() ? nullptr : &*due;
}

void NotificationsService::setResult(NotificationResultStatus status, const Notification& notification) {
  _awaitingResult.Reset();
  Resolve<UIService>()->ClearNotification();
  saveResult(status, notification);
  showNext();
}

void NotificationsService::saveResult(NotificationResultStatus status, const Notification& notification) const {
  NotificationResult result{Clock::Current().Now(), status};
  if (const auto days = notification.RetryAfterDaysOnFailure.count();
      days > 0 && status == NotificationResultStatus::Failed)
    result.NextDate = result.AnswerDate.addDays(days);
  _store.Save(notification.Key, result);
}

}  // namespace Ivra::UI
