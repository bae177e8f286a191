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
  QString Authority;  ///< The authority's address, with the tenant through which the account signed in.
};

struct MSTokenRequest {
  MSService Service = MSService::Graph;
  QString Scope;  ///< The rights that are asked for, separated by blanks.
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
  QString Scope;  ///< The rights that the user consents to, separated by blanks.
  QString Resource;
  QString Tenant;
};

/// An access token, and whose it is. Never store or log one.
struct MSAccountToken {
  QString Token;
  QDateTime ExpiresOn;
  MSAccount Account;
};

/// Signs users in with work or school accounts, and gives the tokens for their services.
/// As a provider, "msaccount", it tells of the current account under "current.…".
class IMicrosoftAccountsService : public IDataProvider {
 public:
  /// Who is signed in; empty where nobody is. An account remembered from an earlier run appears with the first call of
  /// one of the three operations below.
  virtual std::optional<MSAccount> CurrentOrganizationAccount() const = 0;

  /// A token for that service. The user is asked to sign in only if nothing else helps, and several requests wait for
  /// one another. Empty when the user cancels.
  virtual Task<std::optional<MSAccountToken>> RequestAccessTokenAsync(MSTokenRequest request) = 0;
  /// Signs in with a password. The account does not become one of the user's, and its token stays in memory.
  virtual Task<MSAccountToken> RequestTokenByPasswordAsync(MSPasswordRequest request) = 0;
  /// Says that from now on nobody is there who could sign in: requests that need a user fail.
  virtual void SetUnattended() = 0;
  virtual Task<bool> CheckOrganizationAccountAsync() = 0;
  /// Asks whether to sign in, or, where accounts are known, whether to sign one out.
  virtual Task<> ManageAccountsAsync() = 0;
  /// Signs everybody out, and forgets who it was. For the next user of a shared computer.
  virtual Task<> ForgetAccountsAsync() = 0;

  /// This installation's client ID for the service. Where it has none, the text is empty, and nobody can sign in there.
  virtual QString GetMsServiceClientAppId(MSService service) const = 0;
  /// The signed-in user's picture, as the bytes of an image file. Empty where there is none.
  virtual Task<QByteArray> GetCurrentAccountPictureAsync() = 0;
  /// A detail of the current account: `key` is "email", "fullname"…, with or without "current." before it.
  virtual QString GetCurrentAccountProperty(const QString& key, const QString& fallback = {}) const = 0;

  Event<MSAccount> AccountAdded;
  Event<MSAccount> AccountRemoved;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IMicrosoftAccountsService, Sdk::MSAccount, Sdk::MSAccountToken, Sdk::MSAccountUIMode, Sdk::MSPasswordRequest,
    Sdk::MSService, Sdk::MSTokenRequest;
}
