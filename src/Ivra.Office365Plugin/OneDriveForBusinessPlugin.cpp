/*
 * Keeps Microsoft 365 drives and Teams channel folders registered as universe sources and opens
 * the root folder behind a source. Sources arrive from local settings, from the list kept in the
 * user's drive, from a link or from the plug-in's views; the first two are registered by their
 * loaders, the others by registerSourceAndSaveToSettings, which also writes them to the stores.
 * MSCloudSourceId ties these paths together: its text form is the key in local settings, and
 * parsing it gives back the drive and folder. Initialize has to run first, as it creates the
 * client, provider and settings objects that the other methods dereference.
 */
#include "Ivra.Office365Plugin/OneDriveForBusinessPlugin.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Office365Plugin/Drives/O365Client.h"
#include "Ivra.Office365Plugin/Settings/OneDriveSettingsPanelViewModel.h"
#include "Ivra.Office365Plugin/Settings/SettingsDrivesViewModel.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Cloud::Core::MS;

/// In which every source keeps its universes.
constexpr auto UniversesFolder = "Kovalis";

/// From the cloud; from the local copy where that does not answer.
Task<std::vector<std::shared_ptr<IvraCloudItem>>> listAnewAsync(std::shared_ptr<IvraCloudFolder> folder) {
  // Both calls must precede the listing, which otherwise could be answered from children already
  // held. The strategy is not put back afterwards.
  folder->SetCacheStrategy(CloudFolderCacheStrategy::PreferCloud);
  folder->InvalidateChildren();
  co_return co_await folder->GetCloudItemsAsync();
}

// Item IDs that differ in case alone count as one, so "01AB" matches "01ab".
bool isSameId(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

}  // namespace

void OneDriveForBusinessPlugin::Initialize(Info& info) {
  CloudStoragePluginBase::Initialize(info);
  info.Name = "Microsoft Office 365";
  info.SettingsPanel = {QUrl(OneDriveSettingsPanelViewModel::View), OneDriveSettingsPanelViewModel::Create};
  // This requires that a shared_ptr already owns the plug-in; shared_from_this throws
  // std::bad_weak_ptr otherwise, which is why this cannot move to the constructor.
  const auto self = shared_from_this();
  Ioc::Instance().RegisterInstance<IOneDriveForBusinessService>(self);
  Ioc::Instance().RegisterInstance<Sdk::IOneDriveTutorialService>(self);

  // The order matters: the provider is built on the client, and the cloud settings on the accounts
  // and the provider.
  _accounts = Resolve<IMicrosoftAccountsService>();
  _client = std::make_shared<O365Client>();
  _provider = std::make_shared<OneDriveForBusinessProvider>(_client);
  _cloudSettings = std::make_shared<OneDriveCloudSettingsProvider>(_accounts, _provider);

  _subscriptions += SettingsSection()->ValueChanged.Subscribe([this](const QString&) { updateOneDriveSettings(); });
  // Seeding the flag with the stored value makes the call below see no change, whether that value
  // is true or false. It then merely applies the conversion setting; the first load is left to
  // LoadSourcesAsync.
  _isMyDriveDisabled = SettingsSection()->GetValue(u"myDrive.disabled", false);  // It has no source yet.
  updateOneDriveSettings();
  _subscriptions +=
      _accounts->AccountRemoved.Subscribe([this](const MSAccount& account) { onAccountRemoved(account); });
  _subscriptions += authentication().NeedsSignInChanged.Subscribe([this] { NeedsSignInChanged.Raise(); });
  _subscriptions += _accounts->AccountAdded.Subscribe([this](const MSAccount& account) { onAccountAdded(account); });
}

// Runs on a change of whichever value in the section, so it compares the setting with the flag
// last applied and acts on a transition alone.
void OneDriveForBusinessPlugin::updateOneDriveSettings() {
  const bool isDisabled = SettingsSection()->GetValue(u"myDrive.disabled", false);
  if (isDisabled && !_isMyDriveDisabled) {
    // With the ID cleared, enabling the drive again makes loadRoamingSettingsAsync read the list
    // afresh instead of taking it as loaded.
    _roamingAccountId.clear();
    const auto registrar = Resolve<Sdk::IUniverseCloudSourceRegistar>();
    for (const auto& source : registrar->GetCloudSources(*this)) {
      if (MSCloudSourceId::Parse(source->RelativeId()).Type != MSCloudSourceType::Me) continue;
      // Not awaited: the coroutine has its own shared_ptr to the source, which therefore outlives
      // the unregistering below.
      Safe::Forget("updateOneDriveSettings", clearCacheAsync(source));
      source->Invalidate();
      registrar->UnregisterCloudSource(source);
    }
  }
  // The exchange stores the new value and yields the old one. Old true and new false starts a
  // load; false to false, or a change to true, does not.
  if (std::exchange(_isMyDriveDisabled, isDisabled) && !isDisabled)
    Safe::Forget("updateOneDriveSettings", _roamingLoader.RunAsync());
  _provider->EnablePptToPdfConversion = SettingsSection()->GetValue(u"enablePptToPdfConversion", false);
}

// The known sources

Task<> OneDriveForBusinessPlugin::LoadSourcesAsync() {
  // A coroutine member holds just a bare this, so the local copy keeps the plug-in alive while it
  // is suspended. The other coroutines here do so for the same reason.
  const auto self = shared_from_this();
  Resolve<ISettings>()->IsSharedMode() ? forgetLocalSources() : registerLocalSettingsSources();
  co_await CloudStoragePluginBase::LoadSourcesAsync();
  // Not awaited, so this method can finish before the sources from the user's drive are
  // registered; the local ones do not wait for sign-in or network.
  Safe::Forget("LoadSourcesAsync", _roamingLoader.RunAsync());
}

// Serves both a start in shared mode and the removal of the current account. Outside shared mode
// it drops the entries but leaves the cached files.
void OneDriveForBusinessPlugin::forgetLocalSources() {
  for (const QString& key : _localSources.Values().Names()) {
    _localSources.SetValue(key, {});
    // The key is the source's ID in text form, so the drive can be found without reading the
    // stored JSON.
    const MSCloudSourceId id = MSCloudSourceId::Parse(key);
    if (id.IsValid() && Resolve<ISettings>()->IsSharedMode())  // The next one to come is somebody else.
      Safe::Forget("forgetLocalSources", _provider->ClearCacheAsync(id.DriveId));
  }
}

// Registers what this computer remembers and brings the keys in line with the IDs. If key "A"
// holds a valid source whose ID reads "B", "A" is emptied, "B" is written, and the source is
// registered as "B".
void OneDriveForBusinessPlugin::registerLocalSettingsSources() {
  for (const auto& [key, value] : _localSources.Values()) {
    auto source = TryFromJson<SourceData>(value);
    // An entry that cannot be read is skipped but stays in the settings, and the remaining entries
    // are still loaded.
    if (!source) {
      Log().Warn("Failed to deserialize " + key);
      continue;
    }
    source->RelativeId = source->Id().ToString();
    // An invalid source loses its entry even if the key matches; a valid one under a matching key
    // causes no write.
    if (key != source->RelativeId || !source->IsValid()) _localSources.SetValue(key, {});
    if (!source->IsValid()) continue;
    if (key != source->RelativeId) _localSources.SetValue(source->RelativeId, ToJson(*source));
    // A source of type Me stays stored while the user's drive is disabled, so a later start with
    // the drive enabled can register it.
    if (source->Id().Type != MSCloudSourceType::Me || !_isMyDriveDisabled) RegisterAppInstanceSource(*source);
  }
}

Task<> OneDriveForBusinessPlugin::loadRoamingSettingsAsync() {
  const auto self = shared_from_this();
  const bool isSignedIn = co_await _accounts->CheckOrganizationAccountAsync();
  const auto account = isSignedIn ? _accounts->CurrentOrganizationAccount() : std::nullopt;
  const QString id = account ? account->Id : QString();
  // Set before the check for a disabled drive, because onAccountRemoved needs it to recognise the
  // account in that case too.
  _currentAccountId = id;
  if (_isMyDriveDisabled) co_return Log().Info("User drive disabled, do not load cloud roaming settings.");
  // Skips a list already loaded for this account. Going from "" to "a" loads, from "a" to "a"
  // returns. Without an account the ID is empty, which equals the initial value, so a signed-out
  // start ends here.
  if (std::exchange(_roamingAccountId, id) == id) co_return;

  // One settings object serves successive accounts, so it has to forget before the new account's
  // list is requested.
  _cloudSettings->Forget();
  Log().Info("Load sources from user drive cloud roaming settings, current account ID = " + id);
  for (SourceData source : co_await _cloudSettings->GetSourcesAsync()) {
    // The list is awaited once, before the first pass. If account "a" is removed during that wait,
    // the current ID becomes empty, differs from "a", and nothing is registered.
    if (_currentAccountId != id) co_return;  // Signed out meanwhile.
    source.RelativeId = source.Id().ToString();
    RegisterAppInstanceSource(source);
    // The local copy lets registerLocalSettingsSources register the source at the next start
    // without the cloud.
    _localSources.SetValue(source.RelativeId, ToJson(source));
  }
}

// The common end of the ways to add a source. RelativeId is used as given, not derived again as in
// the loaders, so callers must pass a source that has it set. Adding the same ID twice overwrites
// one local entry.
std::shared_ptr<ICloudUniverseSource> OneDriveForBusinessPlugin::registerSourceAndSaveToSettings(
    const SourceData& source) {
  const auto registered = RegisterAppInstanceSource(source);
  _localSources.SetValue(source.RelativeId, ToJson(source));
  if (_isMyDriveDisabled)
    Log().Info("My drive disabled, ignoring adding source to cloudSettingsProvider");
  else
    Safe::Forget("registerSourceAndSaveToSettings", _cloudSettings->AddSourceAsync(source));
  return registered;
}

void OneDriveForBusinessPlugin::OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>& source) {
  // Parsing and printing the ID again gives the form used as key when the source was stored; the
  // raw text might miss the entry.
  const QString id = MSCloudSourceId::Parse(source->RelativeId()).ToString();
  _localSources.SetValue(id, {});
  if (_isMyDriveDisabled)
    Log().Info("My drive disabled, ignoring removing source from cloudSettingsProvider");
  else
    Safe::Forget("OnSourceRemoved", _cloudSettings->RemoveSourceAsync(id));
  Safe::Forget("OnSourceRemoved", clearCacheAsync(source));
}

// Confined to the source's folder ID as well as its drive, unlike forgetLocalSources. A failure is
// logged, not thrown, since callers do not wait for the outcome.
Task<> OneDriveForBusinessPlugin::clearCacheAsync(std::shared_ptr<ICloudUniverseSource> source) {
  const auto self = shared_from_this();
  const MSCloudSourceId id = MSCloudSourceId::Parse(source->RelativeId());
  if (!id.IsValid()) co_return;
  if (const auto failure = co_await FailureOf(_provider->ClearCacheAsync(id.DriveId, id.FolderRelativeId)))
    Log().Error("Failed to delete cache folder for source " + source->RelativeId(), failure);
}

// A valid ID is returned in its normal form. Otherwise the part before the first bar becomes an
// asterisk: "abc|def" gives "*|def", while "*|def" and "abc" stay as they are.
QString OneDriveForBusinessPlugin::GetRegisteredRelativeId(const QString& relativeId) const {
  if (const MSCloudSourceId id = MSCloudSourceId::Parse(relativeId); id.IsValid()) return id.ToString();
  const qsizetype bar = relativeId.indexOf('|');
  return relativeId.startsWith('*') || bar < 0 ? relativeId : '*' + relativeId.mid(bar);
}

void OneDriveForBusinessPlugin::onAccountAdded(const MSAccount& account) {
  Log().Info("New account detected (" + (account.UserName.isEmpty() ? "UnknownUserName" : account.UserName) + ')');
  Safe::Forget("onAccountAdded", _roamingLoader.RunAsync());
}

void OneDriveForBusinessPlugin::onAccountRemoved(const MSAccount& account) {
  // Done whichever account was removed, before the comparison that may end the method.
  _client->Authenticator()->Invalidate();
  if (account.Id != _currentAccountId) return;
  // Emptying both IDs first stops a load still waiting for its list and lets the same account load
  // again if it returns.
  _currentAccountId.clear();
  _roamingAccountId.clear();
  Log().Info("Unregister & forget all sources");
  Resolve<Sdk::IUniverseCloudSourceRegistar>()->UnregisterCloudSources(*this);
  forgetLocalSources();
  _cloudSettings->Forget();
}

// New sources

std::vector<Sdk::AddSourceCommand> OneDriveForBusinessPlugin::AddSourceCommands() {
  // The flag is read when the list is built and may be outdated when the command runs, so
  // addMyDriveSourceAsync checks it again.
  return {{Res::Get("OneDrive.MyOneDrive"), [this] { return TutorialUIAsync(); }, !_isMyDriveDisabled},
          {Res::Get("OneDrive.SharepointLibrary"), [this] { return addSourceUIAsync(); }}};
}

Task<bool> OneDriveForBusinessPlugin::signInAsync() {
  const auto self = shared_from_this();
  const auto token = co_await _accounts->RequestAccessTokenAsync(
      {.Service = MSService::Graph,
       .Scope = SharePointMsGraphAuthentication::Scopes,
       .Resource = Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::Graph)});
  // The token goes to the authenticator of the shared client, from which userName also reads the
  // account.
  if (token) authentication().SetToken(*token);
  co_return token.has_value();
}

SharePointMsGraphAuthentication& OneDriveForBusinessPlugin::authentication() const {
  // Throws std::bad_cast if the client has an authenticator of another type.
  return dynamic_cast<SharePointMsGraphAuthentication&>(*_client->Authenticator());
}

QString OneDriveForBusinessPlugin::userName() const {
  const auto& token = authentication().CurrentToken();
  return token ? token->Account.UserName : QString();
}

Task<> OneDriveForBusinessPlugin::TutorialUIAsync() {
  const auto self = shared_from_this();
  co_await Resolve<ITaskService>()->CheckAsync([this] { return addMyDriveSourceAsync(); });
}

Task<> OneDriveForBusinessPlugin::addMyDriveSourceAsync() {
  const auto self = shared_from_this();
  if (_isMyDriveDisabled) co_return Log().Info("My drive disabled, skipping adding my drive.");
  if (!co_await signInAsync()) co_return;
  // A cached organization will do, but the drive must come from a successful answer; failing that,
  // this throws before a source is registered.
  const auto organization = (co_await GetFirstOrganizationAsync(_client)).GetResultOrCacheOrThrow();
  const CloudContainer drive = (co_await _provider->GetMyDriveAsync()).GetResultOrThrow();
  registerSourceAndSaveToSettings(SourceData::CreateMyDrive(organization, drive.Id, userName()));
}

Task<> OneDriveForBusinessPlugin::addSourceUIAsync() {
  const auto self = shared_from_this();
  co_await Resolve<ITaskService>()->CheckAsync([this]() -> Task<> {
    if (co_await signInAsync()) co_await SettingsDrivesViewModel::ShowAsync();
  });
}

std::shared_ptr<ICloudUniverseSource> OneDriveForBusinessPlugin::AddDriveSource(const Site& site, const Drive& drive) {
  return registerSourceAndSaveToSettings(SourceData::CreateDrive(site, drive, userName()));
}

std::shared_ptr<ICloudUniverseSource> OneDriveForBusinessPlugin::AddTeamsChannelSource(
    const Site& site, const IvraCloudFolder& channelFolder) {
  return registerSourceAndSaveToSettings(SourceData::CreateTeamsChannel(site, channelFolder, userName()));
}

Task<> OneDriveForBusinessPlugin::AddSourceAsync(QString relativeId,
                                                 Sdk::UniverseSourceActivationAttributes attributes) {
  const auto self = shared_from_this();
  co_await FailureOf(signInAsync());  // Without one, the source is added all the same.
  // A group ID marks a Teams channel link; relativeId is then ignored and the channel is looked up
  // instead.
  if (!attributes.GroupId.isEmpty()) {
    registerSourceAndSaveToSettings(co_await channelOfLinkAsync(attributes));
    co_return;
  }
  const SourceData source = SourceData::CreateFromRelativePath(relativeId, attributes.Category, attributes.Name);
  if (!source.IsValid()) {
    Log().Error("Could not parse source " + relativeId);
    throw Exception(Res::Get("OneDrive.AddSource.ParseFailed"));
  }
  registerSourceAndSaveToSettings(source);
}

/// The channel is known by its subfolder for universes, which is made if need be.
Task<OneDriveForBusinessPlugin::SourceData> OneDriveForBusinessPlugin::channelOfLinkAsync(
    Sdk::UniverseSourceActivationAttributes attributes) {
  const auto self = shared_from_this();
  const QString group = attributes.GroupId;
  // Takes the last part of the path. With no parts the index is -1, for which value() returns an
  // empty string.
  const QString path =
      SplitPath(attributes.ChannelRelativeUrl).value(SplitPath(attributes.ChannelRelativeUrl).size() - 1);
  const auto channel = co_await _provider->GetGroupFolderFromItemPathAsync(group, path);
  // The site is requested only once the channel is found. Otherwise an empty result stands in, so
  // one check covers both failures and the log picks the exception of the step that failed.
  const auto site = channel.IsSuccess() ? co_await GetGroupRootSiteAsync(_client, group) : CloudResult<Site>();
  if (!site.IsSuccess()) {
    Log().Error("Could not find group " + group, channel.IsSuccess() ? site.Exception : channel.Exception);
    throw Exception(Res::Get("OneDrive.AddSource.NotFound"));
  }
  (*channel.Result)->SetCacheStrategy(CloudFolderCacheStrategy::PreferCloud);
  const auto universes =
      std::dynamic_pointer_cast<IvraCloudFolder>(co_await (*channel.Result)->GetOrCreateFolderAsync(UniversesFolder));
  // The source carries the subfolder's ID, not the channel's, which is why channelFolderAsync also
  // looks for a parent.
  SourceData source = SourceData::CreateTeamsChannel(*site.Result, *universes, userName());
  // The fallback is the channel folder's name, as the subfolder is called the same in every
  // channel.
  source.Name = attributes.Name.isEmpty() ? (*channel.Result)->Name() : attributes.Name;
  if (!attributes.Category.isEmpty()) source.Category = attributes.Category;
  co_return source;
}

// Their folders

Task<std::shared_ptr<IIvraFolder>> OneDriveForBusinessPlugin::GetRootFolderAsync(
    std::shared_ptr<ICloudUniverseSource> source, std::shared_ptr<IBackgroundUpdateProgress>) {
  const auto self = shared_from_this();
  const MSCloudSourceId id = MSCloudSourceId::Parse(source->RelativeId());
  // An unusable ID and a disabled user drive both yield null; failures in the cloud are thrown by
  // the helpers below.
  if (!id.IsValid()) co_return nullptr;
  if (id.Type == MSCloudSourceType::Me && _isMyDriveDisabled) {
    Log().Info("My drive disabled, skipping getting root drive");
    co_return nullptr;
  }
  if (id.Type == MSCloudSourceType::TeamsChannel)
    co_return co_await channelFolderAsync(id, source->Name(), source->Category());
  co_return co_await driveRootAsync(id.DriveId, source->Category());
}

Task<std::shared_ptr<IvraCloudFolder>> OneDriveForBusinessPlugin::driveRootAsync(QString driveId, QString category) {
  const auto self = shared_from_this();
  const auto root = co_await _provider->GetSiteDriveRootFolderAsync(driveId);
  // Missing and forbidden drives are checked before the cache is considered, so a cached root does
  // not hide them. Being offline is an error only without a cached root; other failures also fall
  // back to it.
  if (MatchGraphError(root, GraphExceptionErrorCodes::ItemNotFound))
    throw CloudException(Res::Format("OneDrive.Site.NotFound", category));
  if (MatchGraphError(root, GraphExceptionErrorCodes::AccessDenied))
    throw CloudException(Res::Format("OneDrive.Site.AccessDenied", category));
  if (!root.ResultOrCache() && Framework::Is<OfflineException>(root.Exception))
    throw OfflineException(Res::Get("OneDrive.Site.Offline"));
  co_return root.GetResultOrCacheOrThrow();
}

Task<std::shared_ptr<IvraCloudFolder>> OneDriveForBusinessPlugin::channelFolderAsync(MSCloudSourceId id, QString name,
                                                                                     QString category) {
  const auto self = shared_from_this();
  const auto root = co_await driveRootAsync(id.DriveId, category);
  auto items = co_await root->GetCloudItemsAsync();
  // Captures the list by reference, so the calls after the refresh search the new items.
  const auto find = [&](const QString& itemId, bool ofTeams) -> std::shared_ptr<IvraCloudFolder> {
    for (const auto& item : items)
      if (isSameId(item->Record().Id, itemId) && (!ofTeams || item->Record().IsCreatedByMsTeams))
        if (const auto folder = std::dynamic_pointer_cast<IvraCloudFolder>(item)) return folder;
    return nullptr;
  };
  if (const auto channel = find(id.FolderRelativeId, /*ofTeams=*/true)) co_return channel;
  // A link names the channel's subfolder.
  const QString parent = co_await _provider->FindParentIdAsync(id.DriveId, id.FolderRelativeId);
  // Example: the ID is S, a subfolder of channel C, and the root lists C and D. The search for S
  // fails, its parent is C, and C is returned. The Teams mark is not required here.
  if (const auto channel = find(parent, /*ofTeams=*/false)) co_return channel;
  items = co_await listAnewAsync(root);  // It may be younger than the local copy.
  if (const auto channel = find(id.FolderRelativeId, /*ofTeams=*/true)) co_return channel;
  if (const auto channel = find(parent, /*ofTeams=*/false)) co_return channel;
  throw CloudException(Res::Format("OneDrive.Channel.NotFound", name, category));
}

// For the plug-in's views

Task<bool> OneDriveForBusinessPlugin::HasAccountConnectedAsync() {
  // The task is kept so that its result can be read after FailureOf has awaited it. A failed check
  // counts as no account, and Result() is not reached then.
  const Task<bool> check = _accounts->CheckOrganizationAccountAsync();
  co_return !co_await FailureOf(check) && check.Result();
}

Task<> OneDriveForBusinessPlugin::ManageAsync() { return _accounts->ManageAccountsAsync(); }

Task<std::vector<Site>> OneDriveForBusinessPlugin::GetSitesAsync(QString query) {
  co_return (co_await SearchSitesAsync(_client, query)).GetResultOrCacheOrThrow();
}

// Climbs the path until a site answers. "/sites/team/Docs" is followed by "/sites/team" if not
// found; after "/sites" nothing is left and the error is thrown. Errors other than not found end
// the climb at once.
Task<Site> OneDriveForBusinessPlugin::GetSiteByUriAsync(QUrl uri) {
  const auto self = shared_from_this();
  for (;;) {
    // Qualified because the bare name would mean this member function.
    const auto site = co_await Cloud::Core::MS::GetSiteByUriAsync(_client, uri);
    const QString path = uri.path(QUrl::FullyEncoded), above = path.section('/', 0, -2);
    // The address may be that of a folder in the site.
    if (!MatchGraphError(site, GraphExceptionErrorCodes::ItemNotFound) || above.isEmpty())
      co_return site.GetResultOrCacheOrThrow();
    // The path was taken fully encoded, and strict mode keeps it so; the default mode would turn
    // "%20" into "%2520".
    uri.setPath(above, QUrl::StrictMode);
  }
}

Task<std::vector<Drive>> OneDriveForBusinessPlugin::GetSiteDrivesAsync(Site site) {
  co_return (co_await Cloud::Core::MS::GetSiteDrivesAsync(_client, site.Id)).GetResultOrCacheOrThrow();
}

// Looks at the direct children of the root alone, listed anew so that a channel missing from the
// local copy can appear.
Task<OneDriveForBusinessPlugin::Folders> OneDriveForBusinessPlugin::GetTeamsChannelFoldersAsync(Drive drive) {
  const auto self = shared_from_this();
  const auto root = (co_await _provider->GetSiteDriveRootFolderAsync(drive.Id)).GetResultOrCacheOrThrow();
  Folders channels;
  for (const auto& item : co_await listAnewAsync(root))
    if (const auto folder = std::dynamic_pointer_cast<IvraCloudFolder>(item);
        folder && folder->Record().IsCreatedByMsTeams)
      channels.push_back(folder);
  co_return channels;
}

}  // namespace Ivra::Office365Plugin
