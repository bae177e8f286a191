#include <QtWebEngineCore/qtwebenginecoreglobal.h>
#include <QPointer>
#include <QWebEngineCookieStore>
#include <QWebEngineUrlRequestInterceptor>
#include <QtWebEngineQuick/QQuickWebEngineProfile>

#include "Ivra.Common/Web/WebRequest.h"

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

class Profile final : public IWebEngineProfile {
 public:
  explicit Profile(WebProfileSetup setup) : _interceptor(std::move(setup.OnRequest)) {
    _profile.setStorageName("kova");
    _profile.setPersistentStoragePath(setup.Folder);
    _profile.setCachePath(setup.CacheFolder);
    _profile.setOffTheRecord(setup.IsForVisitors);  // It begins so, whatever its name.
    _profile.setHttpAcceptLanguage(setup.Language);
    _profile.setUrlRequestInterceptor(&_interceptor);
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
