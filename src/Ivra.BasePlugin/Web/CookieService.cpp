#include "Ivra.BasePlugin/Web/CookieService.h"

#include <QFile>
#include <QSaveFile>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"CookieService"};
constexpr auto FileName = "cookies.json";

QByteArray read(const FilePath& path) {
  QFile file(path.ToString());
  if (!file.exists()) return "{}";
  if (!file.open(QIODevice::ReadOnly)) throw Exception(file.errorString());
  return file.readAll();
}

/// The cookies are sign-ins: nobody else may read them.
void write(const FilePath& path, const QByteArray& contents) {
  Disk::CreateFolder(path.Parent());
  QSaveFile file(path.ToString());
  const bool isDone = file.open(QIODevice::WriteOnly) && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner) &&
                      file.write(contents) == contents.size() && file.commit();
  if (!isDone) throw Exception(file.errorString());
}

}  // namespace

std::shared_ptr<CookieService::Jar> CookieService::jarOf(const FilePath& profile) {
  std::shared_ptr<Jar>& jar = _jars[profile];
  if (!jar) jar = std::make_shared<Jar>();
  return jar;
}

Task<> CookieService::loadAsync(std::shared_ptr<Jar> jar, FilePath file) {
  if (jar->Cookies) co_return;
  logger.Info("initializing webview cookies");
  Store stored;
  try {
    stored = FromJson<Store>(ParseJson(co_await RunInBackground([file] { return read(file); })));
    const QDateTime now = Clock::Current().Now();
    for (auto& [domain, cookies] : stored)
      std::erase_if(cookies, [&](const auto& entry) { return entry.second.Expires && *entry.second.Expires <= now; });
  } catch (const Exception&) {
    logger.Error("failed to retrieve stored cookies", std::current_exception());
    stored.clear();
  }
  jar->Cookies = std::move(stored);
}

Task<QList<QNetworkCookie>> CookieService::GetCookiesAsync(FilePath profile, QString host) {
  const auto jar = jarOf(profile);
  const Subscription hold = co_await jar->Lock.LockAsync();
  co_await loadAsync(jar, profile.Child(QString(FileName)));
  QList<QNetworkCookie> found;
  const auto domain = jar->Cookies->find(host);
  if (domain == jar->Cookies->end()) co_return found;
  for (const auto& [name, stored] : domain->second) {
    QNetworkCookie cookie(name.toUtf8(), stored.Value.toUtf8());
    cookie.setDomain(host);
    cookie.setPath(stored.Path);
    cookie.setSecure(stored.Secure);
    cookie.setHttpOnly(stored.HttpOnly);
    if (stored.Expires) cookie.setExpirationDate(*stored.Expires);
    found.append(cookie);
  }
  co_return found;
}

Task<> CookieService::UpdateCookiesAsync(FilePath profile, QList<QNetworkCookie> cookies) {
  const auto jar = jarOf(profile);
  const Subscription hold = co_await jar->Lock.LockAsync();
  logger.Debug("updating cookies");
  const FilePath file = profile.Child(QString(FileName));
  co_await loadAsync(jar, file);
  bool hasNews = false;
  for (const QNetworkCookie& cookie : cookies) {
    if (!cookie.isSessionCookie()) continue;
    (*jar->Cookies)[cookie.domain()][QString::fromUtf8(cookie.name())] = {.Value = QString::fromUtf8(cookie.value()),
                                                                          .Secure = cookie.isSecure(),
                                                                          .HttpOnly = cookie.isHttpOnly(),
                                                                          .Expires = {},
                                                                          .Path = cookie.path()};
    hasNews = true;
  }
  if (!hasNews) co_return;
  try {
    co_await RunInBackground([file, text = PrintJson(ToJson(*jar->Cookies))] { write(file, text); });
  } catch (const Exception&) {
    logger.Error("failed to write cookies", std::current_exception());
  }
}

}  // namespace Ivra::BasePlugin
