/*
 * Makes the sign-in object that a text such as "name:user:password" describes, and supplies the
 * headers for its requests. FromString picks the class by the first part. ApplyAsync then lets
 * that class add its own headers through ApplyCoreAsync and puts the user agent on top.
 */
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointAuthenticationBase.h"

#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointCredentialsAuthentication.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Platform/ApplicationPackage.h"

namespace Ivra::Cloud::Core::MS {
namespace {

/// The form that the service asks of independent programs.
QByteArray userAgent() {
  const Platform::PackageVersion version = Platform::ApplicationPackage::Current().Version;
  return Format("ISV|Zephan|kovalis/{0}{1}", version.Major, version.Minor).toUtf8();
}

class SharePointImplicitAuthentication final : public SharePointAuthenticationBase {
 public:
  SharePointAuthenticationProtocol Protocol() const override { return SharePointAuthenticationProtocol::Implicit; }

 private:
  // No headers of its own, so ApplyAsync returns just the user agent.
  Task<Sdk::HttpHeaders> ApplyCoreAsync(QUrl, bool) override { return TaskFromResult(Sdk::HttpHeaders()); }
};

SharePointAuthenticationProtocol protocolOf(const QString& name) {
  // A number is tried before a name; a name that is not known throws.
  bool isNumber = false;
  const int number = name.toInt(&isNumber);
  if (isNumber) return static_cast<SharePointAuthenticationProtocol>(number);
  if (const auto named = Framework::ParseEnum<SharePointAuthenticationProtocol>(name)) return *named;
  throw ArgumentException("There is no way to sign in called \"" + name + "\".");
}

}  // namespace

std::shared_ptr<SharePointAuthenticationBase> SharePointAuthenticationBase::FromString(const QString& text) {
  using enum SharePointAuthenticationProtocol;
  // Empty parts are dropped, so an empty text gives no parts and means the implicit sign-in.
  const QStringList parts = text.split(':', Qt::SkipEmptyParts);
  // Called only in the cases that need a password, so the other protocols may come without one.
  const auto credentials = [&]() -> UserCredentials {
    if (parts.size() < 3) throw ArgumentException("A sign-in by password needs a user name and a password.");
    return {parts[1], parts[2]};
  };
  switch (parts.isEmpty() ? Implicit : protocolOf(parts[0])) {
    case OAuth:
    case OAuthMsAccount:
      return std::make_shared<SharePointMsAccountAuthentication>();
    case OAuthCredentials:
      // Three parts bring a user name and password. With fewer, the second part is handed over, or
      // an empty string where there is none.
      if (parts.size() > 2) return std::make_shared<SharePointOAuthCredentialsAuthentication>(credentials());
      return std::make_shared<SharePointMsAccountAuthentication>(parts.value(1));
    case Credentials:
      return std::make_shared<SharePointCredentialsAuthentication>(credentials());
    case BasicDigestCredentials:
      return std::make_shared<SharePointBasicDigestCredentialsAuthentication>(credentials());
    case OAuthMsGraphAccount:
      return std::make_shared<SharePointMsGraphAuthentication>();
    // Custom has no class of its own here and shares the implicit one.
    case Custom:
    case Implicit:
      break;
  }
  return std::make_shared<SharePointImplicitAuthentication>();
}

Task<Sdk::HttpHeaders> SharePointAuthenticationBase::ApplyAsync(QUrl uri, bool forceRefresh) {
  // Keeps the object alive across the wait; it must therefore be owned by a shared pointer.
  const auto self = shared_from_this();
  Sdk::HttpHeaders headers = co_await ApplyCoreAsync(uri, forceRefresh);
  // Set last, so it replaces a user agent that ApplyCoreAsync may have returned.
  headers["User-Agent"] = userAgent();
  co_return headers;
}

}  // namespace Ivra::Cloud::Core::MS
