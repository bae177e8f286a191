#pragma once

#include <memory>
#include <ranges>

#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Core::UI::UserInfoHelper {

/// The same person, whatever name is shown.
inline bool Equals(const UserInfo& a, const UserInfo& b) { return a.Id.compare(b.Id, Qt::CaseInsensitive) == 0; }

/// Who is using the application, as each of these `IDataProvider`s knows them. Of two with one key the later counts.
UserInfos GetUserInfo(const std::ranges::range auto& providers) {
  UserInfos users;
  for (const auto& provider : providers)
    if (const std::optional<UserInfo> user = provider->CurrentUser()) users.insert(provider->Key(), *user);
  return users;
}

}  // namespace Ivra::Core::UI::UserInfoHelper

namespace Ivra {
namespace UserInfoHelper = Core::UI::UserInfoHelper;
}
