#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationViewModelBase.h"

namespace Ivra::UI {

/// A banner with a message and two buttons. Left alone, it fails.
class InAppNotificationViewModel final : public Ivra::UI::NotificationViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The presenter makes it.")
  IVRA_READONLY_PROPERTY(QString, Message, message)
  IVRA_READONLY_PROPERTY(QString, OkText, okText)
  IVRA_READONLY_PROPERTY(QString, CancelText, cancelText)
  IVRA_COMMAND(OkCommand, okCommand)
  IVRA_COMMAND(CancelCommand, cancelCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Start/Notifications/InAppNotification.qml";

  explicit InAppNotificationViewModel(const Core::UI::InAppNotificationStep& step);

 private:
  Timer _timeout;
};

}  // namespace Ivra::UI
