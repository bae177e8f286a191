#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationViewModelBase.h"

namespace Ivra::UI {

/// A framed web page, whose script reaches the application through the object "KOVA".
class WebPopupNotificationViewModel final : public Ivra::UI::NotificationViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The presenter makes it.")
  /// The page's address; for a step that has only a text, the one under which that is shown.
  IVRA_READONLY_PROPERTY(QUrl, Source, source)
  /// Empty where the page comes from its address.
  IVRA_READONLY_PROPERTY(QString, Content, content)
  /// Defines "KOVA" in every page.
  IVRA_COMPUTED_PROPERTY(QString, Script, script)
  IVRA_READONLY_PROPERTY(QColor, Color, color)
  IVRA_READONLY_PROPERTY(QSizeF, WebViewSize, webViewSize)
  IVRA_READONLY_PROPERTY(bool, DisableClose, disableClose)
  IVRA_READONLY_PROPERTY(bool, IsLoading, isLoading, true)
  IVRA_READONLY_PROPERTY(bool, IsClosing, isClosing, false)
  IVRA_COMMAND(CloseCommand, closeCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Start/Notifications/WebPopupNotification.qml";

  explicit WebPopupNotificationViewModel(Core::UI::WebPopupNotificationStep step);

  Q_INVOKABLE void OnNavigationCompleted();
  Q_INVOKABLE void OnNavigationFailed(const QString& reason);
  /// A call of "KOVA" by a page of that origin.
  Q_INVOKABLE void OnMessage(const QUrl& origin, const QString& name, const QString& data);
  /// The closing animation is over.
  Q_INVOKABLE void OnClosed();

 private:
  bool isOwnSite(const QUrl& origin) const;
  Task<bool> postDataAsync(QString data);
  Task<> endAsync();

  const Core::UI::WebPopupNotificationStep _step;
  /// Of the first answer, which is the only one: whether it has arrived.
  std::optional<Task<bool>> _posting;
  bool _hasNavigationFailed = false;
  Timer _patience;
};

}  // namespace Ivra::UI
