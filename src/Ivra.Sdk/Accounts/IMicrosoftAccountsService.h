#pragma once
#include <QDateTime>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Sdk {

enum class MSService { Graph, Dynamics, PowerBI, SharePoint, Outlook };

enum class MSAccountUIMode {
  NoUI = 0,  ///< Fails where the user would have to sign in.
  Auto = 2,
};

struct MSAccount {
  QString Id;
  QString UserName;
  QString DisplayName;
  QString FirstName;
  QString LastName;
  QString Authority;  ///< Under which it signed in.
};

struct MSTokenRequest {
  MSService Service = MSService::Graph;
  QString Scope;  ///< Words, separated by blanks.
  QString Resource;
  MSAccountUIMode Mode = MSAccountUIMode::Auto;
  QString LoginHint;
  QString Tenant;
  bool ForceRefresh = false;
};

/// A sign-in without the user. The authority must allow it.
struct MSPasswordRequest {
  QString UserName;
  QString Password;
  QString Scope;  ///< Words, separated by blanks: what the user consents to.
  QString Resource;
  QString Tenant;
};

/// Never to be stored or logged.
struct MSAccountToken {
  QString Token;
  QDateTime ExpiresOn;
  MSAccount Account;
};

/// Signs users in with work or school accounts, and gives the tokens for their services.
/// As a provider, "msaccount", it tells of the current account under "current.…".
class IMicrosoftAccountsService : public IDataProvider {
 public:
  /// Empty until the remembered accounts have been loaded, which the three operations below see to.
  virtual std::optional<MSAccount> CurrentOrganizationAccount() const = 0;

  /// One request at a time; the user is asked only if nothing else helps. Empty when the user cancels.
  virtual Task<std::optional<MSAccountToken>> RequestAccessTokenAsync(MSTokenRequest request) = 0;
  /// The account does not become one of the user's, and its token stays in memory.
  virtual Task<MSAccountToken> RequestTokenByPasswordAsync(MSPasswordRequest request) = 0;
  /// From now on nobody is there who could sign in: such requests fail.
  virtual void SetUnattended() = 0;
  virtual Task<bool> CheckOrganizationAccountAsync() = 0;
  /// Offers to sign in, or to sign out.
  virtual Task<> ManageAccountsAsync() = 0;

  /// Empty where this installation has none, and nobody can sign in to that service.
  virtual QString GetMsServiceClientAppId(MSService service) const = 0;
  /// The bytes of a picture file; empty where there is none.
  virtual Task<QByteArray> GetCurrentAccountPictureAsync() = 0;
  /// "email", "fullname"…, with or without "current.".
  virtual QString GetCurrentAccountProperty(const QString& key, const QString& fallback = {}) const = 0;

  Event<MSAccount> AccountAdded;
  Event<MSAccount> AccountRemoved;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IMicrosoftAccountsService, Sdk::MSAccount, Sdk::MSAccountToken, Sdk::MSAccountUIMode, Sdk::MSPasswordRequest,
    Sdk::MSService, Sdk::MSTokenRequest;
}
