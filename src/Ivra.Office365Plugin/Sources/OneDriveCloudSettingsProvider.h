#pragma once
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Office365Plugin/Sources/OneDriveSettingSourceData.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::Office365Plugin {

/// The user's list of sources, which follows the work or school account to every computer. It is one file in the
/// user's own drive, read once and written whole: of two computers that change it, the later wins.
class OneDriveCloudSettingsProvider : public std::enable_shared_from_this<OneDriveCloudSettingsProvider> {
 public:
  OneDriveCloudSettingsProvider(std::shared_ptr<IMicrosoftAccountsService> accounts,
                                std::shared_ptr<ICloudAppDataProvider> storage)
      : _accounts(std::move(accounts)), _storage(std::move(storage)) {}

  /// None without an account, and where the list cannot be read now.
  Task<std::vector<OneDriveSettingSourceData>> GetSourcesAsync();
  // Neither fails. A list that cannot be read is never written over.
  Task<> AddSourceAsync(OneDriveSettingSourceData source);
  Task<> RemoveSourceAsync(QString relativeId);
  /// Somebody else has signed in: the next request reads the list again.
  void Forget() { _settings.reset(); }

 private:
  Task<bool> hasMSCloudAccessAsync();
  Task<> loadRoamingSettingsAsync();
  Task<> updateSettingsAsync(std::function<void(JsonArray&)> update);
  Task<> tryToSaveRoamingSettingsAsync();

  std::shared_ptr<IMicrosoftAccountsService> _accounts;
  std::shared_ptr<ICloudAppDataProvider> _storage;
  /// As it is stored: entries and members that this version does not know stay.
  std::optional<Json> _settings;
  AsyncLock _lock;
};

}  // namespace Ivra::Office365Plugin
