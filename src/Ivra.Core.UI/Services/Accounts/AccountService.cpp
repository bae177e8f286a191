#include "Ivra.Core.UI/Services/Accounts/AccountService.h"

#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::Core::UI {

void AccountService::SetProfile(std::optional<AccountProfile> profile) {
  _profile = std::move(profile);
  StateChanged.Raise();
}

QString AccountService::UserFirstName() const {
  return Framework::CapitalizeFirstLetterForEachWord(profile().FirstName);
}

QString AccountService::UserLastName() const { return Framework::CapitalizeFirstLetterForEachWord(profile().LastName); }

QString AccountService::UserFullName() const { return (UserFirstName() + ' ' + UserLastName()).trimmed(); }

QVariant AccountService::FindValue(const QString& name, QMetaType) const {
  if (!_profile) return {};
  if (name == "user") return QVariant::fromValue(*CurrentUser());
  if (name == "user.id" || name == "user.email") return UserEmail();
  if (name == "user.firstname") return UserFirstName();
  if (name == "user.lastname") return UserLastName();
  if (name == "user.fullname" || name == "user.displayname") return UserFullName();
  if (name == "organization.name") return Organization();
  return {};
}

std::optional<UserInfo> AccountService::CurrentUser() const {
  if (!_profile) return std::nullopt;
  return UserInfo{UserEmail(), UserFullName()};
}

}  // namespace Ivra::Core::UI
