#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointCredentialsAuthentication.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphHttp.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Cloud::Core::MS {
namespace {

constexpr Logger logger{"SharePointAuthentication"};

QUrl contextAddressOf(const QUrl& uri) {
  QString site = uri.toString(QUrl::FullyEncoded);
  if (const qsizetype api = site.indexOf("_api"); api >= 0) {
    site.truncate(api);
  } else {
    while (site.endsWith('/')) site.chop(1);
    site += '/';
  }
  return QUrl(site + "_api/contextinfo");
}

}  // namespace

SharePointBasicDigestCredentialsAuthentication::SharePointBasicDigestCredentialsAuthentication(
    const UserCredentials& user)
    : _authorization("Basic " + (user.UserName + ':' + user.Password).toUtf8().toBase64()) {}

Task<Sdk::HttpHeaders> SharePointBasicDigestCredentialsAuthentication::ApplyCoreAsync(QUrl uri, bool) {
  constexpr auto LeastSecondsLeft = 60;
  if (_digest.isEmpty() || Clock::Current().Now().secsTo(_digestExpiry) < LeastSecondsLeft)
    co_await requestDigestAsync(uri);
  Sdk::HttpHeaders headers{{"Authorization", _authorization}};
  if (!_digest.isEmpty()) headers["X-RequestDigest"] = _digest;
  co_return headers;
}

Task<> SharePointBasicDigestCredentialsAuthentication::requestDigestAsync(QUrl uri) {
  const auto self = SharedFrom(this);
  const QUrl address = contextAddressOf(uri);
  try {
    const HttpAnswer answer = co_await SendAsync(
        {.Method = "POST",
         .Url = address,
         .Headers = {{"Accept", "application/json;odata=verbose"}, {"Authorization", _authorization}}});
    if (answer.Status >= 300) {
      logger.Warn(Format("POST Digest {0} result: {1} - {2}", address.toString(), answer.Status,
                         QString::fromUtf8(answer.Body.left(1000))));
      co_return;
    }
    const Json information = ParseJson(answer.Body)["d"]["GetContextWebInformation"];
    const auto seconds = FromJson<qint64>(information["FormDigestTimeoutSeconds"]);
    _digest = FromJson<QString>(information["FormDigestValue"]).toUtf8();
    _digestExpiry = Clock::Current().Now().addSecs(seconds);
    logger.Debug(
        Format("POST Digest {0} result: {1} - TimeoutInSeconds:{2}", address.toString(), answer.Status, seconds));
  } catch (const Exception&) {  // The request goes out with the old one.
    logger.Error(Format("POST Digest {0} result", address.toString()), std::current_exception());
  }
}

SharePointCredentialsAuthentication::SharePointCredentialsAuthentication(const UserCredentials& user)
    : _online(std::make_shared<SharePointOAuthCredentialsAuthentication>(user)),
      _onPremises(std::make_shared<SharePointBasicDigestCredentialsAuthentication>(user)) {}

Task<Sdk::HttpHeaders> SharePointCredentialsAuthentication::ApplyCoreAsync(QUrl uri, bool forceRefresh) {
  const QString online = Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::SharePointDomain);
  return (IsHostOf(uri.host(), online) ? _online : _onPremises)->ApplyAsync(uri, forceRefresh);
}

}  // namespace Ivra::Cloud::Core::MS
