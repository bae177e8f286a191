#pragma once
#include "Ivra.Common/Web/WebRequest.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Common {

/// The sign-ins and the storage of sites, kept across restarts unless visitors use them. Views that have the same
/// profile share them.
class WebProfile final {
 public:
  /// What tells profiles apart. A script or a style that somebody runs in any site must not meet the user's sign-ins
  /// there, nor a tolerated certificate those who tolerate none.
  struct Key {
    QString Script;
    QString Style;
    bool ToleratesCertificates = false;
    /// For a page that nobody can close. Visitors' sign-ins must not stay with it.
    bool IsBackground = false;
    /// Pages of different sites share nothing. Those without one are together.
    QString Site;
  };

  /// Whether others follow the user, in a kiosk or on a shared computer. What each leaves is gone with the project, and
  /// in a kiosk with the last open page of its site: whoever closes that takes it for signing out.
  static bool IsForVisitors();
  /// Loads the engine. Views need the profile for as long as they exist.
  static std::shared_ptr<WebProfile> Get(const Key& key);
  /// Sign-ins and storage stay.
  static Task<> ClearCacheAsync();
  /// The engine's, with its version.
  static QString EngineVersion();

  /// For a view's `profile`.
  QObject* Object() const { return _engine->Object(); }
  const FilePath& Folder() const { return _folder; }

  /// Those set since the start that go to that host and no other.
  QList<QNetworkCookie> CookiesOf(const QString& host) const;
  void SetCookie(const QNetworkCookie& cookie) { _engine->SetCookie(cookie); }

  /// Sends that site's name along as where the next load of the address comes from.
  void SetReferrer(const QUrl& address, const QUrl& referrer);

 private:
  WebProfile(FilePath folder, bool isForVisitors);
  void onRequest(WebRequest& request);

  FilePath _folder;
  QList<QNetworkCookie> _cookies;
  QHash<QUrl, QByteArray> _referrers;
  std::unique_ptr<IWebEngineProfile> _engine;
  std::weak_ptr<Sdk::IProject> _visit;  // Empty unless it is for visitors.
};

}  // namespace Ivra::Common
