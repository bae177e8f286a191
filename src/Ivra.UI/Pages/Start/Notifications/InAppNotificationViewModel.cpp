#include "Ivra.UI/Pages/Start/Notifications/InAppNotificationViewModel.h"

namespace Ivra::UI {

using enum NotificationResultStatus;

InAppNotificationViewModel::InAppNotificationViewModel(const Core::UI::InAppNotificationStep& step) {
  auto translations = step.Translations;
  translations.removeIf([](decltype(translations)::iterator each) { return each->Message.isEmpty(); });
  const auto texts = translations.value(CurrentLanguage(), translations.value("en", translations.first()));
  SetMessage(texts.Message);
  SetOkText(texts.OkText.isEmpty() ? "Ok" : texts.OkText);
  SetCancelText(texts.CancelText.isEmpty() ? Res::Get("Cancel") : texts.CancelText);

  constexpr double longest = std::numeric_limits<int>::max();
  _timeout.Start(step.Duration > 0 ? Milliseconds(qRound64(std::min(step.Duration, longest))) : 30s,
                 [this] { End(Failed); });
}

RelayCommand* InAppNotificationViewModel::OkCommand() {
  return GetCheckCommand("Notification.InApp.Ok", [this] { End(Completed); });
}

RelayCommand* InAppNotificationViewModel::CancelCommand() {
  return GetCheckCommand("Notification.InApp.Cancel", [this] { End(CanceledByUser); });
}

}  // namespace Ivra::UI
