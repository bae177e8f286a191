#pragma once
#include "Ivra.Framework/Core/Json/EnumNames.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"

namespace Ivra::Cloud::Core::MS {

/// How a source signs in. Its connection text begins with one of these names, or its number.
enum class SharePointAuthenticationProtocol {
  OAuth,
  OAuthMsAccount,
  OAuthCredentials,
  Credentials,
  BasicDigestCredentials,
  Custom,
  Implicit,
  OAuthMsGraphAccount
};

constexpr auto NamesOf(SharePointAuthenticationProtocol) {
  using enum SharePointAuthenticationProtocol;
  return Framework::EnumNames<SharePointAuthenticationProtocol>({{OAuth, "OAuth"},
                                                                 {OAuthMsAccount, "OAuthMsAccount"},
                                                                 {OAuthCredentials, "OAuthCredentials"},
                                                                 {Credentials, "Credentials"},
                                                                 {BasicDigestCredentials, "BasicDigestCredentials"},
                                                                 {Custom, "Custom"},
                                                                 {Implicit, "Implicit"},
                                                                 {OAuthMsGraphAccount, "OAuthMsGraphAccount"}});
}

/// Identifies the program, and signs its requests. One for each source.
class SharePointAuthenticationBase : public Sdk::IHttpHeaderRequestAuthenticator,
                                     public std::enable_shared_from_this<SharePointAuthenticationBase> {
 public:
  /// Of "OAuthCredentials:ada@example.org:secret": the protocol, a user's name and a password, which can hold no ":".
  /// An empty text signs nothing. Fails for a text of another form.
  static std::shared_ptr<SharePointAuthenticationBase> FromString(const QString& text);

  virtual SharePointAuthenticationProtocol Protocol() const = 0;

  Task<Sdk::HttpHeaders> ApplyAsync(QUrl uri, bool forceRefresh) final;
  /// The service has refused the credentials: the next request gets new ones, where there can be others.
  virtual void Invalidate() {}

 protected:
  virtual Task<Sdk::HttpHeaders> ApplyCoreAsync(QUrl uri, bool forceRefresh) = 0;
};

}  // namespace Ivra::Cloud::Core::MS

namespace Ivra {
using Cloud::Core::MS::SharePointAuthenticationBase, Cloud::Core::MS::SharePointAuthenticationProtocol;
}
