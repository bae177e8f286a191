#pragma once
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Core::UI {

struct AccountProfile {
  QString Email;
  QString FirstName;
  QString LastName;
  QString Organization;
};

/// The user's application account: the provider "account". Without a profile it has no values, and its texts are empty.
class AccountService final : public IDataProvider {
 public:
  void SetProfile(std::optional<AccountProfile> profile);

  QString UserEmail() const { return profile().Email; }
  QString UserFirstName() const;
  QString UserLastName() const;
  QString UserFullName() const;
  QString Organization() const { return profile().Organization; }

  QString Key() const override { return Sdk::DataProviderKeys::Account; }
  QVariant FindValue(const QString& name, QMetaType wanted) const override;
  std::optional<UserInfo> CurrentUser() const override;

  Event<> StateChanged;

 private:
  AccountProfile profile() const { return _profile.value_or(AccountProfile()); }

  std::optional<AccountProfile> _profile;
};

}  // namespace Ivra::Core::UI
