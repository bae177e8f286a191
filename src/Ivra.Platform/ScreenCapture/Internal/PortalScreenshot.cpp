#include "Ivra.Platform/ScreenCapture/Internal/PortalScreenshot.h"

#include <QCoreApplication>
#include <QDBusPendingCallWatcher>
#include <QFileInfo>
#include <QThreadPool>
#include <QUrl>
#include <QUuid>

namespace Ivra::Platform::Internal {
namespace {

constexpr auto Service = "org.freedesktop.portal.Desktop";
constexpr auto RootPath = "/org/freedesktop/portal/desktop";
constexpr uint Succeeded = 0;

}  // namespace

PortalScreenshot::PortalScreenshot(IScreenCapture::Answer answer, std::function<void()> unavailable)
    : QObject(QCoreApplication::instance()), _answer(std::move(answer)) {
  QDBusConnection bus = QDBusConnection::sessionBus();

  // The request's path follows from our name and the token, so that we listen before the portal can answer.
  const QString token = "ivra" + QUuid::createUuid().toString(QUuid::Id128);
  const QString request = QString("%1/request/%2/%3").arg(RootPath, bus.baseService().mid(1).replace('.', '_'), token);
  bus.connect(Service, request, "org.freedesktop.portal.Request", "Response", this,
              SLOT(onResponse(uint, QVariantMap)));

  auto message = QDBusMessage::createMethodCall(Service, RootPath, "org.freedesktop.portal.Screenshot", "Screenshot");
  message << QString() << QVariantMap{{"handle_token", token}, {"interactive", true}};
  auto* call = new QDBusPendingCallWatcher(bus.asyncCall(message), this);
  connect(call, &QDBusPendingCallWatcher::finished, this, [this, call, unavailable = std::move(unavailable)] {
    if (!call->isError()) return;
    deleteLater();
    unavailable();
  });
}

void PortalScreenshot::onResponse(uint response, const QVariantMap& results) {
  const QString path = QUrl(results["uri"].toString()).toLocalFile();
  if (response != Succeeded || path.isEmpty()) {
    deleteLater();
    return _answer({});
  }
  QThreadPool::globalInstance()->start([this, path] {
    QMetaObject::invokeMethod(this, [this, name = QFileInfo(path).completeBaseName(), picture = QImage(path)] {
      deleteLater();
      _answer({{name, [picture](const std::function<void(QImage)>& answer) { answer(picture); }}});
    });
  });
}

}  // namespace Ivra::Platform::Internal
