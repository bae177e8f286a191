#pragma once
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"

namespace Ivra::Cloud::Core::MS {

/// For a server of an organization's own: name and password with each request, and the digest that it asks of writers.
class SharePointBasicDigestCredentialsAuthentication final : public SharePointAuthenticationBase {
 public:
  explicit SharePointBasicDigestCredentialsAuthentication(const UserCredentials& user);
  SharePointAuthenticationProtocol Protocol() const override {
    return SharePointAuthenticationProtocol::BasicDigestCredentials;
  }

 private:
  Task<Sdk::HttpHeaders> ApplyCoreAsync(QUrl uri, bool forceRefresh) override;
  Task<> requestDigestAsync(QUrl uri);

  QByteArray _authorization;
  QByteArray _digest;
  QDateTime _digestExpiry;
};

/// By an access token on SharePoint Online, by name and password elsewhere.
class SharePointCredentialsAuthentication final : public SharePointAuthenticationBase {
 public:
  explicit SharePointCredentialsAuthentication(const UserCredentials& user);
  SharePointAuthenticationProtocol Protocol() const override { return SharePointAuthenticationProtocol::Credentials; }

 private:
  Task<Sdk::HttpHeaders> ApplyCoreAsync(QUrl uri, bool forceRefresh) override;

  std::shared_ptr<SharePointAuthenticationBase> _online;
  std::shared_ptr<SharePointAuthenticationBase> _onPremises;
};

}  // namespace Ivra::Cloud::Core::MS
