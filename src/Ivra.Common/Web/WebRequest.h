#pragma once
#include <QByteArray>
#include <QList>
#include <QNetworkCookie>
#include <QUrl>
#include <functional>
#include <memory>

// What the program and the module that links the web engine say to each other: values of Qt alone.
namespace Ivra::Common {

/// A request of a page, or for one, just before it is sent.
struct WebRequest {
  QUrl Address;
  /// The origin of whatever asks. Empty for what the view itself has begun, but also for frames without an origin.
  QUrl Initiator;
  /// It is for the page itself, and not for something in it.
  bool IsPage = false;
  /// To be added.
  QList<std::pair<QByteArray, QByteArray>> Headers;
};

struct WebProfileSetup {
  /// Where sign-ins and storage are kept, and what can be fetched again.
  QString Folder;
  QString CacheFolder;
  /// Nothing outlives the program.
  bool IsForVisitors = false;
  QString Language;
  std::function<void(WebRequest&)> OnRequest;
  std::function<void(const QNetworkCookie&)> OnCookieSet;
  std::function<void(const QNetworkCookie&)> OnCookieRemoved;
};

/// What the engine keeps of sites, for all views that share it.
class IWebEngineProfile {
 public:
  virtual ~IWebEngineProfile() = default;

  /// For a view's `profile`.
  virtual QObject* Object() = 0;
  virtual void SetCookie(const QNetworkCookie& cookie) = 0;
  /// What can be fetched again. Its folder can't simply be deleted, as the engine works in it.
  virtual void ClearCache() = 0;
};

/// What that module exports.
struct WebEngineModule {
  QString (*Version)();
  std::unique_ptr<IWebEngineProfile> (*CreateProfile)(WebProfileSetup setup);
};

}  // namespace Ivra::Common
