/*
 * Joins several roles in one object: source provider for the universe service, service for the
 * plug-in's views, tutorial and sign-in state. They share one client, and with it one token, as
 * well as the flag for the user's drive. The object must be owned by a shared_ptr and initialized
 * before use. Account and settings events arrive through the subscriptions and lead to the private
 * loaders, while the public methods for adding sources meet in registerSourceAndSaveToSettings.
 */
#pragma once
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"
#include "Ivra.Framework/Core/Async/SingleTaskRunner.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Office365Plugin/Drives/OneDriveForBusinessProvider.h"
#include "Ivra.Office365Plugin/IOneDriveForBusinessService.h"
#include "Ivra.Office365Plugin/Sources/OneDriveCloudSettingsProvider.h"
#include "Ivra.Sdk/Accounts/CloudSignIn.h"
#include "Ivra.Sdk/Universes/IOneDriveTutorialService.h"

namespace Ivra::Office365Plugin {

/// Drives of Microsoft 365 as sources. Each is known in three places: to the universe service while the program runs,
/// to this computer, and to the user's own drive, through which their other computers find it.
class OneDriveForBusinessPlugin final : public CloudStoragePluginBase<OneDriveSettingSourceData>,
                                        public IOneDriveForBusinessService,
                                        public Sdk::IOneDriveTutorialService,
                                        public ICloudSignIn,
                                        public std::enable_shared_from_this<OneDriveForBusinessPlugin> {
 public:
  static constexpr auto Id = "Ivra.Office365Plugin.OneDriveForBusinessPlugin";

  OneDriveForBusinessPlugin() : CloudStoragePluginBase(Logger("OneDriveForBusinessPlugin")) {}
  void Initialize(Info& info) override;

  // For the universe service.

  Task<> LoadSourcesAsync() override;
  Task<> AddSourceAsync(QString relativeId, Sdk::UniverseSourceActivationAttributes attributes) override;
  std::vector<Sdk::AddSourceCommand> AddSourceCommands() override;
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>& source) override;
  QString GetRegisteredRelativeId(const QString& relativeId) const override;
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource> source,
                                                        std::shared_ptr<IBackgroundUpdateProgress> progress) override;

  // Needs Initialize to have run, as authentication() dereferences the client created there.
  bool NeedsSignIn() const override { return authentication().NeedsSignIn(); }

  // For the plug-in's views and the first run.

  Task<bool> HasAccountConnectedAsync() override;
  Task<> ManageAsync() override;
  Task<std::vector<Site>> GetSitesAsync(QString query) override;
  Task<Site> GetSiteByUriAsync(QUrl uri) override;
  Task<std::vector<Drive>> GetSiteDrivesAsync(Site site) override;
  Task<Folders> GetTeamsChannelFoldersAsync(Drive drive) override;
  std::shared_ptr<ICloudUniverseSource> AddDriveSource(const Site& site, const Drive& drive) override;
  std::shared_ptr<ICloudUniverseSource> AddTeamsChannelSource(const Site& site,
                                                              const IvraCloudFolder& channelFolder) override;
  Task<> TutorialUIAsync() override;

 private:
  using SourceData = OneDriveSettingSourceData;

  QString SettingsKey() const override { return "o365"; }
  // Passes no drive, unlike the clearing done for a single source, and does not report to the
  // progress argument.
  Task<> ClearFileCacheAsync(Sdk::ItemProgressInfo) override { return _provider->ClearCacheAsync(); }

  void updateOneDriveSettings();
  void registerLocalSettingsSources();
  void forgetLocalSources();
  Task<> loadRoamingSettingsAsync();
  void onAccountAdded(const MSAccount& account);
  void onAccountRemoved(const MSAccount& account);

  /// False where the user does not want to.
  Task<bool> signInAsync();
  Task<> addMyDriveSourceAsync();
  Task<> addSourceUIAsync();
  Task<SourceData> channelOfLinkAsync(Sdk::UniverseSourceActivationAttributes attributes);
  std::shared_ptr<ICloudUniverseSource> registerSourceAndSaveToSettings(const SourceData& source);
  SharePointMsGraphAuthentication& authentication() const;
  QString userName() const;

  // Replaces the errors for a missing, forbidden or offline drive with messages for the user; the
  // category is there for their text.
  Task<std::shared_ptr<IvraCloudFolder>> driveRootAsync(QString driveId, QString category);
  Task<std::shared_ptr<IvraCloudFolder>> channelFolderAsync(MSCloudSourceId id, QString name, QString category);
  Task<> clearCacheAsync(std::shared_ptr<ICloudUniverseSource> source);

  std::shared_ptr<IMicrosoftAccountsService> _accounts;
  // Handed to the provider too, so a token set by signInAsync serves its requests as well.
  OneDriveForBusinessProvider::Client _client;
  std::shared_ptr<OneDriveForBusinessProvider> _provider;
  std::shared_ptr<OneDriveCloudSettingsProvider> _cloudSettings;
  // Maps the text form of a source's ID to its JSON. Writing an empty value drops the entry.
  ApplicationDataContainer _localSources{"OneDrive.Sources"};
  // The start, a new account and the re-enabled drive all load through this runner;
  // loadRoamingSettingsAsync should not be called directly.
  SingleTaskRunner<> _roamingLoader{[this] { return loadRoamingSettingsAsync(); }};
  // The account last seen by the loader, empty if none. Unlike the ID below, it is set even while
  // the user's drive is disabled.
  QString _currentAccountId;
  QString _roamingAccountId;  // Whose list of sources has been loaded.
  // The setting as last applied, not as stored; the difference between the two reveals a change.
  bool _isMyDriveDisabled = false;
  // Declared last and thus destroyed first, while the members that its handlers reach through a
  // bare this still exist.
  Subscriptions _subscriptions;
};

}  // namespace Ivra::Office365Plugin
