#include <gmock/gmock.h>
#include <QNetworkReply>

#include "Ivra.Core.UI/Services/Accounts/AccountService.h"
#include "Ivra.Core.UI/Services/Accounts/MicrosoftAccountsService.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/Authority.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Core::UI {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::ThrowsMessage;

struct Accounts : testing::Test {
  void Restart() {
    Service = std::make_shared<MicrosoftAccountsService>([this] { return Configuration; }, Http, Keyring, User);
  }

  QString Token(MSTokenRequest request = {}) {
    request.Scope = "files.read";
    request.Resource = "https://files.example";
    return WaitFor(Service->RequestAccessTokenAsync(request)).value_or(MSAccountToken()).Token;
  }

  void SetUp() override { Restart(); }

  ManualClock Time;
  LogRecorder Log;
  Authority Login;
  MicrosoftAccountsConfiguration Configuration{Login.Base(), Login.Base() + "graph", {{MSService::Graph, "our-id"}}};
  std::shared_ptr<Framework::HttpClientService> Http = std::make_shared<Framework::HttpClientService>();
  std::shared_ptr<MemorySecretStore> Keyring = std::make_shared<MemorySecretStore>();
  std::shared_ptr<FakeUI> User = std::make_shared<FakeUI>();
  std::shared_ptr<MicrosoftAccountsService> Service;
};

TEST_F(Accounts, SignsInOnceAndGivesTokensSilentlyAfterwards) {
  const auto first = Service->RequestAccessTokenAsync({.Scope = "files.read", .Resource = "https://files.example"});
  EXPECT_EQ(Token(), "access-1") << "waits for the first request's sign-in";
  EXPECT_EQ(Login.Visits.at(0).queryItemValue("scope", QUrl::FullyDecoded),
            "openid profile offline_access https://files.example/files.read");
  EXPECT_EQ(Token({.ForceRefresh = true}), "access-2");
  Time.Advance(1h);
  EXPECT_EQ(Token(), "access-3");

  Restart();
  EXPECT_EQ(Token({.Mode = MSAccountUIMode::NoUI}), "access-4");
  EXPECT_EQ(Login.Visits.size(), 1);
  EXPECT_EQ(Service->GetCurrentAccountProperty("fullName"), "Ada Byron");
  EXPECT_EQ(Service->TryGetValue<QString>("current.id"), "ada@example.org");
}

TEST_F(Accounts, NoTokenReachesAFileOrTheLog) {
  Token();
  QString written = Log.Lines().join('\n');
  for (const auto& entry : Disk::ListDeep(ApplicationData::Root()))
    if (!entry.IsFolder) written += QString::fromUtf8(Disk::ReadAll(entry.Path));
  EXPECT_TRUE(written.contains("ProviderAuthority"));
  EXPECT_FALSE(written.contains("access-1") || written.contains("refresh-secret"));
}

TEST_F(Accounts, WithoutAKeyringASignInLastsUntilTheProgramEnds) {
  Token();
  Keyring->Secrets.clear();
  EXPECT_EQ(Token({.Mode = MSAccountUIMode::NoUI, .ForceRefresh = true}), "access-2");
  Keyring->Secrets.clear();
  Restart();
  EXPECT_FALSE(WaitFor(Service->CheckOrganizationAccountAsync()));
}

TEST_F(Accounts, AsksAgainOnlyWhereItMay) {
  Token();
  Login.HonoursRefreshTokens = false;
  EXPECT_THAT([&] { Token({.Mode = MSAccountUIMode::NoUI, .ForceRefresh = true}); },
              ThrowsMessage<Exception>("Failed to get access to Office 365\n\nError UserInteractionRequired"));
  EXPECT_NE(Token({.ForceRefresh = true}), "");

  Login.UserName = "bob@example.org";
  Token({.LoginHint = "bob@example.org"});
  EXPECT_EQ(Login.Visits.at(2).queryItemValue("prompt"), "login");
  EXPECT_EQ(Service->CurrentUser()->Id, "bob@example.org");
}

TEST_F(Accounts, OpensNoBrowserWhereNobodyAnswers) {
  Token();
  const QString base = std::exchange(Configuration.AuthorityBase, "http://127.0.0.1:1/");
  EXPECT_ANY_THROW(Token({.ForceRefresh = true}));
  Configuration.AuthorityBase = base;
  Login.HonoursRefreshTokens = false;
  Service->SetUnattended();
  EXPECT_ANY_THROW(Token({.ForceRefresh = true}));
  EXPECT_EQ(Login.Visits.size(), 1);
}

TEST_F(Accounts, SignsInByPasswordAndKeepsNothing) {
  const MSPasswordRequest request{.UserName = "robot",
                                  .Password = "pass",
                                  .Scope = "files.read",
                                  .Resource = "https://site.example",
                                  .Tenant = "partner"};
  EXPECT_EQ(WaitFor(Service->RequestTokenByPasswordAsync(request)).Token, "access-2");
  EXPECT_EQ(Login.Redemptions.at(1).queryItemValue("scope", QUrl::FullyDecoded),
            "openid profile offline_access https://site.example/.default");
  EXPECT_THAT(Keyring->Secrets, IsEmpty());
  EXPECT_EQ(Service->CurrentOrganizationAccount(), std::nullopt);
  EXPECT_THAT(Login.Visits, IsEmpty());
  MSPasswordRequest wrong = request;
  wrong.Password = "guess";
  EXPECT_ANY_THROW(WaitFor(Service->RequestTokenByPasswordAsync(wrong)));
}

TEST_F(Accounts, AnAnswerWithoutTheStateIsIgnoredAndTheUserCanGiveUp) {
  Login.Behaviour = Authority::User::WalksAway;
  const auto request = Service->RequestAccessTokenAsync({});
  WaitUntil([&] { return !Login.Visits.empty(); });
  const QString wayBack = Login.Visits[0].queryItemValue("redirect_uri", QUrl::FullyDecoded);
  QNetworkReply* forged = Http->Client().get(QNetworkRequest(wayBack + "/?code=granted&state=guess"));
  WaitUntil([&] { return forged->isFinished(); });
  Settle();
  EXPECT_THAT(Login.Redemptions, IsEmpty());

  User->Loadings().back().OnCancel();
  EXPECT_FALSE(WaitFor(request));
  Login.Behaviour = Authority::User::Declines;
  EXPECT_EQ(Token(), "");
  EXPECT_THAT(User->Loadings(), IsEmpty());
}

TEST_F(Accounts, ASiteOfAnotherTenantSignsInThroughGraphAndIsNotTheCurrentAccount) {
  EXPECT_EQ(Token({.Service = MSService::SharePoint, .Tenant = "//partner"}), "access-2");
  EXPECT_TRUE(Login.Visits.at(0).queryItemValue("scope", QUrl::FullyDecoded).contains("/graph/"));
  EXPECT_FALSE(Service->CurrentOrganizationAccount());
}

TEST_F(Accounts, SigningOutForgetsEverySecretButNotWhoItWas) {
  QStringList told;
  const auto added = Service->AccountAdded.Subscribe([&](const MSAccount& who) { told << "+" + who.UserName; });
  const auto removed = Service->AccountRemoved.Subscribe([&](const MSAccount& who) { told << "-" + who.UserName; });
  Login.Server.Route("/graph/v1.0/me/photo/$value",
                     [](const HttpRequest& request) { return HttpResponse{.Body = request.Headers["authorization"]}; });
  User->Answers = {DialogResult::Primary, DialogResult::Primary};

  WaitFor(Service->ManageAccountsAsync());
  EXPECT_EQ(WaitFor(Service->GetCurrentAccountPictureAsync()), "bearer access-1");
  Token({.Tenant = "partner"});
  EXPECT_EQ(Keyring->Secrets.size(), 2);
  WaitFor(Service->ManageAccountsAsync());

  EXPECT_THAT(told, ElementsAre("+ada@example.org", "-ada@example.org"));
  EXPECT_TRUE(Keyring->Secrets.isEmpty());
  EXPECT_EQ(WaitFor(Service->GetCurrentAccountPictureAsync()), "");
  EXPECT_EQ(Service->CurrentUser()->Fullname, "Ada Byron");
}

TEST_F(Accounts, ASharedComputerKeepsNobody) {
  Configuration.IsShared = true;
  Restart();
  Token();
  EXPECT_EQ(Login.Visits.at(0).queryItemValue("prompt"), "login") << "the browser may know somebody else";
  EXPECT_THAT(Keyring->Secrets, IsEmpty());
  WaitFor(Service->ForgetAccountsAsync());
  EXPECT_FALSE(WaitFor(Service->CheckOrganizationAccountAsync()));
  EXPECT_FALSE(Service->CurrentUser());
  Token();
  Restart();
  EXPECT_FALSE(WaitFor(Service->CheckOrganizationAccountAsync()));
}

TEST_F(Accounts, WithoutAClientIdTheUserIsToldSo) {
  Configuration.ClientIds.clear();
  EXPECT_THAT([&] { Token(); }, ThrowsMessage<Exception>(HasSubstr("set up")));
  WaitFor(Service->ManageAccountsAsync());
  EXPECT_TRUE(User->Messages().join(' ').contains("set up"));
  EXPECT_THAT(Login.Visits, IsEmpty());
}

TEST(AccountService, OffersItsProfileUnderExactKeys) {
  AccountService account;
  EXPECT_FALSE(account.TryGetValue<QString>("user.email"));
  account.SetProfile(AccountProfile{.Email = "ada@example.org", .LastName = "de BYRON"});
  EXPECT_EQ(account.TryGetValue<QString>("user.fullname"), "De Byron");
  EXPECT_EQ(account.TryGetValue<UserInfo>("user"), (UserInfo{"ada@example.org", "De Byron"}));
  EXPECT_FALSE(account.TryGetValue<QString>("User.Email"));
}

}  // namespace
}  // namespace Ivra::Core::UI
