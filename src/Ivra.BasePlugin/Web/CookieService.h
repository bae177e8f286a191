#pragma once
#include <QNetworkCookie>
#include <map>

#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::BasePlugin {

/// Keeps the session cookies of sites, which the engine forgets with the program. Each profile has its own, in the file
/// "cookies.json" in its folder. Neither function fails.
class CookieService {
 public:
  /// Those stored for exactly that host.
  Task<QList<QNetworkCookie>> GetCookiesAsync(FilePath profile, QString host);
  /// Adds those without an expiry date. A cookie of the same domain and name is replaced.
  Task<> UpdateCookiesAsync(FilePath profile, QList<QNetworkCookie> cookies);

 private:
  struct Cookie {
    QString Value;
    bool Secure = false;
    bool HttpOnly = false;
    std::optional<QDateTime> Expires;
    QString Path;

    static void Fields(auto& field, auto& self) {
      field("Value", self.Value);
      field("Secure", self.Secure);
      field("HttpOnly", self.HttpOnly);
      field("Expires", self.Expires);
      field("Path", self.Path);
    }
  };
  /// By domain, then by name.
  using Store = std::map<QString, std::map<QString, Cookie>>;
  struct Jar {
    std::optional<Store> Cookies;
    AsyncLock Lock;
  };

  std::shared_ptr<Jar> jarOf(const FilePath& profile);
  static Task<> loadAsync(std::shared_ptr<Jar> jar, FilePath file);

  std::map<FilePath, std::shared_ptr<Jar>> _jars;
};

}  // namespace Ivra::BasePlugin
