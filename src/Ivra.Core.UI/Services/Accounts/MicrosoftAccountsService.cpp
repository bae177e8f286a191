#include "Ivra.Core.UI/Services/Accounts/MicrosoftAccountsService.h"

#include "Ivra.Core.UI/Services/Accounts/Internal/WebAccountManager.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Sdk/Accounts/CloudSignIn.h"
#include "Ivra.Sdk/Settings/MissingSetting.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"MicrosoftAccountsService"};

constexpr auto SettingsContainer = "MSAccounts", SettingsValue = "accounts";
constexpr auto ProfileScope = "User.Read";
constexpr auto PhotoPath = "/v1.0/me/photo/$value";

struct MicrosoftAccountData {
  QString AccountId;
  QString ProviderId;
  QString ProviderAuthority;

  static void Fields(auto& field, auto& self) {
    field("AccountId", self.AccountId);
    field("ProviderId", self.ProviderId);
    field("ProviderAuthority", self.ProviderAuthority);
  }
};

}  // namespace

MicrosoftAccountsService::MicrosoftAccountsService(std::function<MicrosoftAccountsConfiguration()> configuration,
                                                   std::shared_ptr<Framework::HttpClientService> http,
                                                   std::shared_ptr<Platform::ISecretStore> secrets,
                                                   std::shared_ptr<IDialogService> dialogs)
    : _configuration(std::move(configuration)),
      _http(std::move(http)),
      _dialogs(std::move(dialogs)),
      _manager(std::make_unique<WebAccountManager>(_http, _configuration().IsShared ? nullptr : std::move(secrets))) {}

MicrosoftAccountsService::~MicrosoftAccountsService() = default;

Task<std::optional<MSAccountToken>> MicrosoftAccountsService::RequestAccessTokenAsync(MSTokenRequest request) {
  const auto hold = co_await _tokenLock.LockAsync();
  try {
    co_await _initializer.EnsureInitializedAsync();
    const MSAccountToken token = co_await acquireTokenAsync(std::move(request));
    if (std::ranges::count(_accounts, token.Account.Id, &MSAccount::Id) == 0) {
      onNewWebAccount(token.Account);
      saveAccounts();
    }
    co_return token;
  } catch (const OperationCanceledException&) {
    logger.Warn("Error UserCancel");
    co_return std::nullopt;
  } catch (const SignInNeededException& failure) {
    logger.Warn(failure.what());
    throw SignInNeededException(Res::Get("Accounts.NoAccess") + "\n\n" + failure.what());
  } catch (const std::exception& failure) {
    logger.Warn(failure.what());
    throw Exception(Res::Get("Accounts.NoAccess") + "\n\n" + failure.what());
  }
}

Task<MSAccountToken> MicrosoftAccountsService::acquireTokenAsync(MSTokenRequest wish) {
  while (wish.Tenant.startsWith('/')) wish.Tenant.remove(0, 1);
  WebTokenRequest request{
      .Authority = wish.Tenant.isEmpty() ? defaultAuthority() : _configuration().AuthorityBase + wish.Tenant,
      .ClientId = GetMsServiceClientAppId(wish.Service),
      .Scope = wish.Scope,
      .Resource = wish.Resource,
      .LoginHint = wish.LoginHint};
  if (request.ClientId.isEmpty()) throw Exception(Res::Get("Accounts.NoClientId"));

  const auto match = std::ranges::find_if(_accounts, [&](const MSAccount& account) {
    return account.Authority == request.Authority && (wish.LoginHint.isEmpty() || account.UserName == wish.LoginHint);
  });
  const std::optional<MSAccount> account = match != _accounts.end() ? *match : CurrentOrganizationAccount();
  request.ForceAuthentication = !wish.LoginHint.isEmpty() && match == _accounts.end();

  QString status;
  if (!request.ForceAuthentication) {
    try {
      const auto token =
          co_await _manager->GetTokenSilentlyAsync(request, account ? account->Id : "", wish.ForceRefresh);
      if (token) co_return *token;
      logger.Info("User interaction required to get token");
      status = "UserInteractionRequired";
    } catch (const NoAnswerException&) {
      throw;  // In the browser, too, nobody would answer.
    } catch (const Exception& failure) {
      logger.Warn(Format("Failed to get token silently: Status = ProviderError, Error = {0}", failure.what()));
      status = QString("ProviderError\n") + failure.what();
    }
  }
  if (wish.Mode == MSAccountUIMode::NoUI || _isUnattended) throw SignInNeededException("Error " + status);
  co_return co_await signInAsync(request, wish);
}

// For SharePoint the user signs in to Graph; the token for the site then comes silently.
Task<MSAccountToken> MicrosoftAccountsService::signInAsync(WebTokenRequest request, MSTokenRequest wish) {
  if (_configuration().IsShared) request.ForceAuthentication = true;  // The browser may know the user before.
  const std::stop_source cancel;
  const Subscription waiting =
      _dialogs->OnLoading(Res::Get("Accounts.WaitingForBrowser"), [stop = cancel]() mutable { stop.request_stop(); });
  if (wish.Service != MSService::SharePoint)
    co_return co_await _manager->RequestTokenAsync(request, cancel.get_token());

  WebTokenRequest forGraph = request;
  forGraph.Scope = ProfileScope;
  forGraph.Resource = _configuration().GraphResource;
  const MSAccountToken first = co_await _manager->RequestTokenAsync(forGraph, cancel.get_token());
  if (const auto token = co_await _manager->GetTokenSilentlyAsync(request, first.Account.Id, wish.ForceRefresh))
    co_return *token;
  logger.Warn("SharePoint 2nd call: failed to get token silently : Status = UserInteractionRequired, Error = Unknown");
  throw Exception("Error UserInteractionRequired");
}

Task<MSAccountToken> MicrosoftAccountsService::RequestTokenByPasswordAsync(MSPasswordRequest wish) {
  const QString tenant = wish.Tenant.isEmpty() ? "organizations" : wish.Tenant;
  const WebTokenRequest request{.Authority = _configuration().AuthorityBase + tenant,
                                .ClientId = GetMsServiceClientAppId(MSService::SharePoint),
                                .Scope = wish.Scope,
                                .LoginHint = wish.UserName};
  if (request.ClientId.isEmpty()) throw Exception(Res::Get("Accounts.NoClientId"));
  return _manager->GetTokenByPasswordAsync(request, wish.Password, wish.Resource);
}

Task<bool> MicrosoftAccountsService::CheckOrganizationAccountAsync() {
  co_await _initializer.EnsureInitializedAsync();
  co_return _isSignedIn;
}

Task<> MicrosoftAccountsService::ManageAccountsAsync() {
  co_await _initializer.EnsureInitializedAsync();
  co_await (_accounts.empty() ? addAccountAsync() : manageAccountsAsync());
}

Task<> MicrosoftAccountsService::addAccountAsync() {
  if (GetMsServiceClientAppId(MSService::Graph).isEmpty())
    co_return co_await _dialogs->ShowMessageAsync(Res::Get("Accounts.NoClientId"), Res::Get("Accounts.Title"));
  const DialogResult answer = co_await _dialogs->AskAsync({.Title = Res::Get("Accounts.Title"),
                                                           .Text = Res::Get("Accounts.SignInText"),
                                                           .Primary = Res::Get("Accounts.SignIn")});
  if (answer == DialogResult::Primary)
    co_await RequestAccessTokenAsync({.Scope = ProfileScope, .Resource = _configuration().GraphResource});
}

Task<> MicrosoftAccountsService::manageAccountsAsync() {
  const std::vector<MSAccount> accounts = _accounts;
  for (size_t shown = 0;; shown = (shown + 1) % accounts.size()) {
    const DialogResult answer =
        co_await _dialogs->AskAsync({.Title = Res::Get("Accounts.Title"),
                                     .Text = accounts[shown].DisplayName,
                                     .Hint = accounts[shown].UserName,
                                     .Primary = Res::Get("Accounts.SignOut"),
                                     .Secondary = accounts.size() > 1 ? Res::Get("Accounts.Next") : QString()});
    if (answer == DialogResult::Secondary) continue;
    if (answer == DialogResult::None) co_return;
    const auto hold = co_await _tokenLock.LockAsync();  // Or a request under way would bring the account back.
    co_return removeAccount(accounts[shown]);
  }
}

Task<> MicrosoftAccountsService::ForgetAccountsAsync() {
  co_await _initializer.EnsureInitializedAsync();
  const auto hold = co_await _tokenLock.LockAsync();
  while (!_accounts.empty()) removeAccount(MSAccount(_accounts.front()));
  _known.reset();
}

// The organization's account takes all others with it.
void MicrosoftAccountsService::removeAccount(const MSAccount& account) {
  const bool signsOut = _isSignedIn && account.Authority == defaultAuthority();
  std::erase_if(_accounts, [&](const MSAccount& other) {
    const bool goes = signsOut || other.Id == account.Id;
    if (goes) _manager->SignOut(other.Id);
    return goes;
  });
  saveAccounts();
  if (!signsOut) return;
  logger.Info("Signing out " + _known->UserName);
  _isSignedIn = false;
  AccountRemoved.Raise(*_known);
}

Task<> MicrosoftAccountsService::loadAccountsAsync() {
  try {
    const QString text = ApplicationDataContainer(SettingsContainer).Value(SettingsValue).ToText();
    if (text.isEmpty()) co_return;
    for (const auto& data : FromJson<std::vector<MicrosoftAccountData>>(ParseJson(text))) {
      std::optional<MSAccount> account = co_await _manager->FindAccountAsync(data.AccountId);
      if (!account) {
        logger.Warn(Format("Can't find account with Id {0}, will be ignored.", data.AccountId));
        continue;
      }
      account->Authority = data.ProviderAuthority;
      onNewWebAccount(*account);
    }
  } catch (const Exception&) {
    logger.Warn("Failed to read MS account data from settings", std::current_exception());
  }
}

void MicrosoftAccountsService::saveAccounts() const {
  const QString provider = _configuration().AuthorityBase;
  std::vector<MicrosoftAccountData> records;
  for (const MSAccount& account : _accounts) {
    const bool isAnyOrganization = account.Authority == provider + "organizations";
    records.push_back({account.Id, provider, isAnyOrganization ? defaultAuthority() : account.Authority});
  }
  ApplicationDataContainer(SettingsContainer).SetValue(SettingsValue, PrintJsonText(ToJson(records)));
}

void MicrosoftAccountsService::onNewWebAccount(const MSAccount& account) {
  _accounts.push_back(account);
  if (account.Authority != defaultAuthority()) return;
  logger.Info("Signing in " + account.UserName);
  _known = account;
  _isSignedIn = true;
  _picture.clear();
  logger.Info(Format("Current organization account changed: {0} [{1}]", account.UserName, account.Authority));
  AccountAdded.Raise(account);
}

QString MicrosoftAccountsService::GetMsServiceClientAppId(MSService service) const {
  const QString id = _configuration().ClientIds.value(service == MSService::SharePoint ? MSService::Graph : service);
  if (id.isEmpty()) Sdk::LogMissingSetting(u"kova.accounts.microsoft.clientIds");
  return id;
}

Task<QByteArray> MicrosoftAccountsService::GetCurrentAccountPictureAsync() {
  if (!_isSignedIn) co_return {};
  if (!_picture.isEmpty()) co_return _picture;
  try {
    const QString graph = _configuration().GraphResource, owner = _known->Id;
    const auto token = co_await RequestAccessTokenAsync(
        {.Scope = ProfileScope, .Resource = graph, .Mode = MSAccountUIMode::NoUI, .LoginHint = _known->UserName});
    if (!token) co_return {};
    QNetworkRequest request(QUrl(graph + PhotoPath));
    request.setRawHeader("Authorization", "bearer " + token->Token.toUtf8());
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
    const HttpAnswer answer = co_await AnswerOfAsync(_http->Client().get(request));
    if (answer.Status == 200 && _isSignedIn && _known->Id == owner) co_return _picture = answer.Body;
  } catch (const Exception&) {
    logger.Info("The account's picture cannot be fetched", std::current_exception());
  }
  co_return {};
}

QString MicrosoftAccountsService::GetCurrentAccountProperty(const QString& key, const QString& fallback) const {
  const QString prefix = "current.";
  return TryGetValue<QString>(key.startsWith(prefix, Qt::CaseInsensitive) ? key : prefix + key).value_or(fallback);
}

QVariant MicrosoftAccountsService::FindValue(const QString& name, QMetaType) const {
  if (!_known) return {};
  if (name.toLower() == "current") return QVariant::fromValue(*CurrentUser());
  const QHash<QString, QString> values{
      {"current.username", _known->UserName},    {"current.email", _known->UserName},
      {"current.id", _known->UserName},          {"current.firstname", _known->FirstName},
      {"current.lastname", _known->LastName},    {"current.displayname", _known->DisplayName},
      {"current.fullname", _known->DisplayName},
  };
  const QString value = values.value(name.toLower());
  return value.isEmpty() ? QVariant() : value;
}

std::optional<UserInfo> MicrosoftAccountsService::CurrentUser() const {
  if (!_known) return std::nullopt;
  return UserInfo{_known->UserName, _known->DisplayName};
}

}  // namespace Ivra::Core::UI
