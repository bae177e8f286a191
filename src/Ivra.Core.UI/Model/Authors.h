#pragma once
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Core::UI {

/// The name under which a person is shown: an account's comes before the one on this computer.
inline QString AuthorOf(const UserInfos& users) {
  namespace Keys = Sdk::DataProviderKeys;
  for (const char* key : {Keys::MicrosoftAccount, Keys::Account, Keys::Device})
    if (users.contains(key)) return users[key].Fullname;
  return Res::Get("Common.ProjectDetailsViewModel.UnknownAuthor");
}

}  // namespace Ivra::Core::UI
