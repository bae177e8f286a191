#include "Ivra.Common/Web/WebProfile.h"

#include <QCryptographicHash>
#include <map>

#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Common/Web/WebEngine.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Common {
namespace {

QString nameOf(const WebProfile::Key& key) {
  QString name = key.ToleratesCertificates ? "tolerant" : "sites";
  if (key.Script.isEmpty() && key.Style.isEmpty()) return name;
  QCryptographicHash hash(QCryptographicHash::Sha256);
  for (const QString& text : {key.Script, key.Style}) {  // Each by itself, so that none can borrow from the other.
    hash.addData(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256));
  }
  return name + '-' + QString::fromLatin1(hash.result().toHex());
}

FilePath caches() { return ApplicationData::LocalCacheFolder() / "Web"; }

/// By their folders, and whether they are for visitors.
auto& profiles() {
  // Never deleted: the engine takes its own down before the application object goes, and views may live until then.
  static auto& all = *new std::map<std::pair<FilePath, bool>, std::shared_ptr<WebProfile>>;
  return all;
}

void remove(QList<QNetworkCookie>& cookies, const QNetworkCookie& removed) {
  cookies.removeIf([&](const QNetworkCookie& cookie) { return cookie.hasSameIdentifier(removed); });
}

}  // namespace

bool WebProfile::IsForVisitors() {
  const auto settings = Resolve<ISettings>();
  return settings->Get(Settings::Kiosk) || settings->IsSharedMode();
}

std::shared_ptr<WebProfile> WebProfile::Get(const Key& key) {
  const bool isForVisitors = IsForVisitors();
  const QString background = isForVisitors && key.IsBackground ? "-background" : "";
  const QString site = key.Site.isEmpty() ? QString() : '-' + key.Site;
  const FilePath folder = ApplicationData::LocalFolder() / "Web" / (nameOf(key) + background + site);
  const auto isLeft = [](const auto& each) { return each.first.second && each.second.use_count() == 1; };
  if (Resolve<ISettings>()->Get(Settings::Kiosk)) std::erase_if(profiles(), isLeft);  // By its last page.
  std::shared_ptr<WebProfile>& profile = profiles()[{folder, isForVisitors}];
  const auto visit = isForVisitors ? Resolve<Sdk::ISessionService>()->Project() : nullptr;
  if (!profile || profile->_visit.lock() != visit) {
    profile.reset(new WebProfile(folder, isForVisitors));
    profile->_visit = visit;
  }
  return profile;
}

Task<> WebProfile::ClearCacheAsync() {
  QStringList inUse;
  for (const auto& [place, profile] : profiles()) {
    profile->_engine->ClearCache();
    inUse.append(place.first.Name());
  }
  return RunInBackground([inUse] {
    if (!Disk::Exists(caches())) return;
    for (const Disk::Entry& each : Disk::List(caches()))
      if (!inUse.contains(each.Path.Name())) Disk::Delete(each.Path);
  });
}

QString WebProfile::EngineVersion() { return GetWebEngine().Version(); }

WebProfile::WebProfile(FilePath folder, bool isForVisitors)
    : _folder(std::move(folder)),
      _engine(GetWebEngine().CreateProfile(
          {.Folder = _folder.ToString(),
           .CacheFolder = (caches() / _folder.Name()).ToString(),
           .IsForVisitors = isForVisitors,
           .Language = Res::GetCurrentCulture().bcp47Name(),
           .OnRequest = [this](WebRequest& request) { onRequest(request); },
           .OnCookieSet =
               [this](const QNetworkCookie& cookie) {
                 remove(_cookies, cookie);
                 _cookies.append(cookie);
               },
           .OnCookieRemoved = [this](const QNetworkCookie& cookie) { remove(_cookies, cookie); }})) {}

QList<QNetworkCookie> WebProfile::CookiesOf(const QString& host) const {
  QList<QNetworkCookie> found;
  std::ranges::copy_if(_cookies, std::back_inserter(found),
                       [&](const auto& cookie) { return cookie.domain() == host; });
  return found;
}

void WebProfile::SetReferrer(const QUrl& address, const QUrl& referrer) {
  // The engine cancels a load that says more than a site's name, or tells a plain site of a secure one.
  const bool tellsSecret = referrer.scheme() == u"https" && address.scheme() != u"https";
  if (referrer.host().isEmpty() || tellsSecret || LocalSites::IsLocal(referrer)) return;
  QUrl site;
  site.setScheme(referrer.scheme());
  site.setHost(referrer.host());
  site.setPort(referrer.port());
  site.setPath("/");
  _referrers[address] = site.toEncoded();
}

void WebProfile::onRequest(WebRequest& request) {
  LocalSites::Instance().Admit(request);
  if (!request.IsPage || _referrers.isEmpty()) return;
  if (const QByteArray site = _referrers.take(request.Address); !site.isEmpty())
    request.Headers.emplace_back("Referer", site);
}

}  // namespace Ivra::Common
