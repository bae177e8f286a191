#include <QtWebEngineCore/private/qtwebenginecoreglobal_p.h>
#include <QtWebEngineCore/private/qwebenginedownloadrequest_p.h>
#include <QVariant>
#include <QWebEngineCookieStore>
#include <QWebEngineUrlRequestInterceptor>
#include <QtWebEngineQuick/QQuickWebEngineProfile>

#include "Ivra.Common/Web/WebRequest.h"

// Its class is in a private header of Qt 6.4, and in a public one of Qt 6.8.
Q_DECLARE_OPAQUE_POINTER(QQuickWebEngineDownloadRequest*)

namespace Ivra::Common {
namespace {

class Interceptor final : public QWebEngineUrlRequestInterceptor {
 public:
  explicit Interceptor(std::function<void(WebRequest&)> onRequest) : _onRequest(std::move(onRequest)) {}

  void interceptRequest(QWebEngineUrlRequestInfo& info) override {
    WebRequest request{.Address = info.requestUrl(),
                       .Initiator = info.initiator(),
                       .IsPage = info.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeMainFrame};
    _onRequest(request);
    for (const auto& [name, value] : request.Headers) info.setHttpHeader(name, value);
  }

 private:
  std::function<void(WebRequest&)> _onRequest;
};

struct Download : QWebEngineDownloadRequest {
  /// Null where the page has gone since it began the download. Qt's own `view` crashes there.
  static QObject* PageOf(const QWebEngineDownloadRequest& download) {
    return (download.*&Download::d_ptr)->adapterClient ? download.property("view").value<QObject*>() : nullptr;
  }
};

class Profile final : public IWebEngineProfile {
 public:
  explicit Profile(WebProfileSetup setup) : _interceptor(std::move(setup.OnRequest)) {
    _profile.setStorageName("kova");
    _profile.setPersistentStoragePath(setup.Folder);
    _profile.setCachePath(setup.CacheFolder);
    _profile.setOffTheRecord(setup.IsForVisitors);  // It begins so, whatever its name.
    _profile.setHttpAcceptLanguage(setup.Language);
    // Else a page could ask only once, since Qt 6.8.
    _profile.setProperty("persistentPermissionsPolicy", "AskEveryTime");
    _profile.setUrlRequestInterceptor(&_interceptor);
    QObject::connect(&_profile, &QQuickWebEngineProfile::downloadRequested, [](auto* request) {
      auto* const download = reinterpret_cast<QWebEngineDownloadRequest*>(request);
      if (QObject* const page = Download::PageOf(*download))
        QMetaObject::invokeMethod(page, "downloadRequested", Q_ARG(QVariant, QVariant::fromValue<QObject*>(download)));
    });
    QWebEngineCookieStore* const cookies = _profile.cookieStore();
    QObject::connect(cookies, &QWebEngineCookieStore::cookieAdded, &_profile, std::move(setup.OnCookieSet));
    QObject::connect(cookies, &QWebEngineCookieStore::cookieRemoved, &_profile, std::move(setup.OnCookieRemoved));
  }

  QObject* Object() override { return &_profile; }
  void SetCookie(const QNetworkCookie& cookie) override { _profile.cookieStore()->setCookie(cookie); }
  void ClearCache() override { _profile.clearHttpCache(); }

 private:
  Interceptor _interceptor;
  QQuickWebEngineProfile _profile;
};

const WebEngineModule module{
    [] { return QString(qWebEngineVersion()) + " (Chromium " + qWebEngineChromiumVersion() + ")"; },
    [](WebProfileSetup setup) -> std::unique_ptr<IWebEngineProfile> {
      return std::make_unique<Profile>(std::move(setup));
    }};

}  // namespace

extern "C" const WebEngineModule* const IvraEngine = &module;

}  // namespace Ivra::Common
