#include <gmock/gmock.h>

#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"
#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Support/HttpServer.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Cloud::Core::MS {
namespace {

using namespace Testing;
using enum SharePointAuthenticationProtocol;
using testing::ElementsAre, testing::HasSubstr;

/// Every key has its default.
struct NoSettings final : ISettings {
  bool IsSharedMode() const override { return false; }
  std::shared_ptr<const Ivra::Core::MetadataContainer> RequestPluginSettingsSection(const QString&) override {
    return {};
  }
  Json value(QStringView) const override { return {}; }
  void setValue(const QString&, const Json&) override {}
};

struct FakeAccounts final : IMicrosoftAccountsService {
  std::optional<MSAccount> CurrentOrganizationAccount() const override { return {}; }
  Task<std::optional<MSAccountToken>> RequestAccessTokenAsync(MSTokenRequest request) override {
    Requests << request.Resource + ' ' + request.Scope + ' ' + request.LoginHint + ' ' + request.Tenant;
    return TaskFromResult(std::optional(next()));
  }
  Task<MSAccountToken> RequestTokenByPasswordAsync(MSPasswordRequest request) override {
    Requests << request.UserName + ' ' + request.Password + ' ' + request.Resource + ' ' + request.Tenant;
    return TaskFromResult(next());
  }
  void SetUnattended() override {}
  Task<bool> CheckOrganizationAccountAsync() override { return TaskFromResult(true); }
  Task<> ManageAccountsAsync() override { return CompletedTask(); }
  Task<> ForgetAccountsAsync() override { return CompletedTask(); }
  QString GetMsServiceClientAppId(MSService) const override { return "id"; }
  Task<QByteArray> GetCurrentAccountPictureAsync() override { return TaskFromResult(QByteArray()); }
  QString GetCurrentAccountProperty(const QString&, const QString& fallback) const override { return fallback; }
  QString Key() const override { return "msaccount"; }
  QVariant FindValue(const QString&, QMetaType) const override { return {}; }

  MSAccountToken next() const {
    return {.Token = "token-" + QString::number(Requests.size()), .ExpiresOn = Clock::Current().Now().addSecs(3600)};
  }
  QStringList Requests;
};

struct SharePointAuthentication : testing::Test {
  SharePointAuthentication() {
    Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<NoSettings>());
    Ioc::Instance().RegisterInstance<IMicrosoftAccountsService>(Accounts);
    Ioc::Instance().Register<Framework::HttpClientService>();
  }
  static QByteArray Sign(const std::shared_ptr<SharePointAuthenticationBase>& by, const QUrl& url, bool force = false) {
    return WaitFor(by->ApplyAsync(url, force))["Authorization"];
  }

  ManualClock Time;
  LogRecorder Log;
  std::shared_ptr<FakeAccounts> Accounts = std::make_shared<FakeAccounts>();
  const QUrl Online{"https://contoso.sharepoint.com/sites/fair/_api/v2.0"};
};

TEST_F(SharePointAuthentication, ReadsTheConnectionText) {
  const struct {
    const char* Text;
    SharePointAuthenticationProtocol Protocol;
  } cases[] = {{"", Implicit},
               {"::", Implicit},
               {"oauth", OAuthMsAccount},
               {"7", OAuthMsGraphAccount},
               {"9", Implicit},
               {"OAuthCredentials:ada", OAuthMsAccount},
               {"OAuthCredentials:ada:secret", OAuthCredentials},
               {"Credentials:ada:secret:more", Credentials},
               {"BasicDigestCredentials:ada:secret", BasicDigestCredentials}};
  for (const auto& [text, protocol] : cases)
    EXPECT_EQ(SharePointAuthenticationBase::FromString(text)->Protocol(), protocol) << text;
  for (const char* text : {"Magic", "Credentials:ada"})
    EXPECT_THROW(SharePointAuthenticationBase::FromString(text), ArgumentException) << text;
  EXPECT_THAT(
      WaitFor(SharePointAuthenticationBase::FromString("")->ApplyAsync(Online, false))["User-Agent"].toStdString(),
      testing::StartsWith("ISV|Zephan|kovalis/"));
}

TEST_F(SharePointAuthentication, KeepsATokenUntilShortlyBeforeItEnds) {
  const auto user = SharePointAuthenticationBase::FromString("OAuthCredentials:ada");
  const auto first = user->ApplyAsync(Online, false), second = user->ApplyAsync(Online, false);
  EXPECT_EQ(WaitFor(first)["Authorization"], "Bearer token-1");
  EXPECT_EQ(WaitFor(second)["Authorization"], "Bearer token-1");
  EXPECT_THAT(Accounts->Requests,
              ElementsAre("https://contoso.sharepoint.com https://contoso.sharepoint.com/.default ada"
                          " contoso.onmicrosoft.com"));
  Time.Advance(54min);
  EXPECT_EQ(Sign(user, Online), "Bearer token-1");
  Time.Advance(2min);
  EXPECT_EQ(Sign(user, Online), "Bearer token-2");
  EXPECT_EQ(Sign(user, Online, /*force=*/true), "Bearer token-3");
  user->Invalidate();
  EXPECT_EQ(Sign(user, QUrl("https://contoso-my.sharepoint.com")), "Bearer token-4");
  EXPECT_THAT(Accounts->Requests.back().toStdString(), testing::EndsWith(" contoso.onmicrosoft.com"));
  Accounts->AccountRemoved.Raise({});
  EXPECT_EQ(Sign(user, Online), "Bearer token-5") << "Somebody else may have signed in.";

  const auto graph = SharePointAuthenticationBase::FromString("OAuthMsGraphAccount");
  EXPECT_EQ(Sign(graph, Online), "Bearer token-6");
  Accounts->AccountRemoved.Raise({});
  EXPECT_EQ(Sign(graph, Online), "Bearer token-7");
  EXPECT_FALSE(Log.Contains("token-"));
}

TEST_F(SharePointAuthentication, APasswordGoesToTheServersOfItsUserOnly) {
  HttpServer premises;
  int digests = 0;
  premises.Route("/sites/fair/_api/contextinfo", [&](const HttpRequest&) -> HttpResponse {
    if (++digests == 2) return {.Status = 500};
    return {.Body = R"({"d":{"GetContextWebInformation":{"FormDigestValue":"digest-)" + QByteArray::number(digests) +
                    R"(","FormDigestTimeoutSeconds":1800}}})"};
  });
  const auto user = SharePointAuthenticationBase::FromString("Credentials:ada:secret");
  const auto digest = [&](const char* path) {
    return WaitFor(user->ApplyAsync(premises.Address(path), false))["X-RequestDigest"];
  };
  EXPECT_EQ(digest("/sites/fair/_api/lists"), "digest-1");
  EXPECT_EQ(digest("/sites/fair/"), "digest-1");
  EXPECT_EQ(premises.Requests().at(0).Headers["authorization"], "Basic " + QByteArray("ada:secret").toBase64());
  Time.Advance(30min);
  EXPECT_EQ(digest("/sites/fair"), "digest-1") << "a failure leaves the old one";
  EXPECT_EQ(digest("/sites/fair"), "digest-3");

  EXPECT_EQ(Sign(user, Online), "Bearer token-1");
  EXPECT_THAT(Accounts->Requests, ElementsAre("ada secret https://contoso.sharepoint.com contoso.onmicrosoft.com"));
  EXPECT_FALSE(IsHostOf("evil-sharepoint.com", "sharepoint.com"));
  EXPECT_FALSE(IsHostOf("sharepoint.com.example", "sharepoint.com"));
  EXPECT_FALSE(Log.Contains("secret") || Log.Contains("digest-") || Log.Contains(QByteArray("ada:secret").toBase64()));
}

}  // namespace
}  // namespace Ivra::Cloud::Core::MS
