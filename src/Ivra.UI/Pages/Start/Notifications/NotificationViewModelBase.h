#pragma once
#include "Ivra.Core.UI/Services/Notifications/NotificationModel.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationsStore.h"

namespace Ivra::UI {

/// A notification, or one of its steps.
class NotificationViewModelBase : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  /// Only the first counts. Never raised by a constructor.
  Event<NotificationResultStatus> Ended;

 protected:
  void End(NotificationResultStatus status) {
    const auto self = SharedFrom(this);
    Ended.Raise(status);
  }
  /// Of the user's texts: "fr".
  static QString CurrentLanguage() {
    const QLocale culture = Res::GetCurrentCulture();
    return culture.language() == QLocale::C ? "en" : QLocale::languageToCode(culture.language());
  }
};

}  // namespace Ivra::UI
