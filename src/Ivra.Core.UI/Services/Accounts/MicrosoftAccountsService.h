#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Platform/Accounts/SecretStore.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::Core::UI {

class WebAccountManager;
struct WebTokenRequest;

/// What an installation sets. The client ids are its own registrations with the authority.
struct MicrosoftAccountsConfiguration {
  QString AuthorityBase;  ///< Ends in "/".
  QString GraphResource;
  QMap<MSService, QString> ClientIds;  ///< SharePoint goes by Graph's.
  /// Others use the computer next: an account lasts until the program ends, and asks for its password.
  bool IsShared = false;
};

class MicrosoftAccountsService final : public IMicrosoftAccountsService {
 public:
  MicrosoftAccountsService(std::function<MicrosoftAccountsConfiguration()> configuration,
                           std::shared_ptr<Framework::HttpClientService> http,
                           std::shared_ptr<Platform::ISecretStore> secrets, std::shared_ptr<IDialogService> dialogs);
  ~MicrosoftAccountsService() override;

  std::optional<MSAccount> CurrentOrganizationAccount() const override { return _isSignedIn ? _known : std::nullopt; }
  Task<std::optional<MSAccountToken>> RequestAccessTokenAsync(MSTokenRequest request) override;
  Task<MSAccountToken> RequestTokenByPasswordAsync(MSPasswordRequest request) override;
  void SetUnattended() override { _isUnattended = true; }
  Task<bool> CheckOrganizationAccountAsync() override;
  Task<> ManageAccountsAsync() override;
  Task<> ForgetAccountsAsync() override;
  QString GetMsServiceClientAppId(MSService service) const override;
  Task<QByteArray> GetCurrentAccountPictureAsync() override;
  QString GetCurrentAccountProperty(const QString& key, const QString& fallback = {}) const override;

  QString Key() const override { return Sdk::DataProviderKeys::MicrosoftAccount; }
  QVariant FindValue(const QString& name, QMetaType wanted) const override;
  std::optional<UserInfo> CurrentUser() const override;

 private:
  Task<MSAccountToken> acquireTokenAsync(MSTokenRequest wish);
  Task<MSAccountToken> signInAsync(WebTokenRequest request, MSTokenRequest wish);
  Task<> addAccountAsync();
  Task<> manageAccountsAsync();
  Task<> loadAccountsAsync();
  void saveAccounts() const;
  void onNewWebAccount(const MSAccount& account);
  void removeAccount(const MSAccount& account);
  QString defaultAuthority() const { return _configuration().AuthorityBase + "common"; }

  std::function<MicrosoftAccountsConfiguration()> _configuration;
  std::shared_ptr<Framework::HttpClientService> _http;
  std::shared_ptr<IDialogService> _dialogs;
  std::unique_ptr<WebAccountManager> _manager;
  AsyncInitializer _initializer{[this] { return loadAccountsAsync(); }};
  AsyncLock _tokenLock;

  std::vector<MSAccount> _accounts;
  std::optional<MSAccount> _known;  // The last current account: it stays the known user after signing out.
  bool _isSignedIn = false;
  bool _isUnattended = false;
  QByteArray _picture;
};

}  // namespace Ivra::Core::UI
