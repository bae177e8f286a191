/*
 * Sends a screenshot request over D-Bus and waits for two things: the call's own reply, which
 * matters only if it is an error, and the later signal with the outcome. A picture is then loaded
 * on a pool thread and handed back to this object's thread as a single item.
 */
#include "Ivra.Platform/ScreenCapture/Internal/PortalScreenshot.h"

#include <QCoreApplication>
#include <QDBusPendingCallWatcher>
#include <QFileInfo>
#include <QThreadPool>
#include <QUrl>

#include "Ivra.Platform/Internal/Portal.h"

namespace Ivra::Platform::Internal {
namespace {

constexpr uint Succeeded = 0;

}  // namespace

PortalScreenshot::PortalScreenshot(IScreenCapture::Answer answer, std::function<void()> unavailable)
    : QObject(QCoreApplication::instance()), _answer(std::move(answer)) {
  QDBusConnection bus = QDBusConnection::sessionBus();
  const PortalRequest request;
  // Subscribed before the call goes out, or a quick response could be missed.
  bus.connect(PortalService, request.Path, "org.freedesktop.portal.Request", "Response", this,
              SLOT(onResponse(uint, QVariantMap)));

  QDBusMessage message = PortalRequest::Call("Screenshot", "Screenshot");
  message << QString() << QVariantMap{{"handle_token", request.Token}, {"interactive", true}};
  auto* call = new QDBusPendingCallWatcher(bus.asyncCall(message), this);
  connect(call, &QDBusPendingCallWatcher::finished, this, [this, call, unavailable = std::move(unavailable)] {
    if (!call->isError()) return;
    deleteLater();
    unavailable();
  });
}

void PortalScreenshot::onResponse(uint response, const QVariantMap& results) {
  const QString path = QUrl(results["uri"].toString()).toLocalFile();
  // A refusal and a success without a local file are answered alike, with nothing.
  if (response != Succeeded || path.isEmpty()) {
    deleteLater();
    return _answer(std::nullopt);
  }
  QThreadPool::globalInstance()->start([this, path] {
    QMetaObject::invokeMethod(this, [this, name = QFileInfo(path).completeBaseName(), picture = QImage(path)] {
      deleteLater();
      // The picture exists already, so the item gives it at once; it is null if the file could not
      // be read.
      const auto give = [picture](const std::function<void(QImage)>& answer) { answer(picture); };
      _answer(std::vector{GraphicsCaptureItem{name, give}});
    });
  });
}

}  // namespace Ivra::Platform::Internal
