#include "Ivra.Office365Plugin/Settings/SettingsDrivesViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Office365Plugin {
namespace {

constexpr auto View = "qrc:/Ivra/Office365Plugin/Settings/SettingsDrivesDialog.qml";
constexpr auto SearchDelay = 200ms;

/// Whether `address` is `place` or lies below it, by whole names: "Docs2" does not lie in "Docs".
bool isWithin(const QUrl& address, const QUrl& place) {
  if (place.isEmpty() || address.host() != place.host()) return false;
  const QStringList names = SplitPath(address.path(QUrl::FullyDecoded)),
                    start = SplitPath(place.path(QUrl::FullyDecoded));
  return start.size() <= names.size() &&
         std::ranges::equal(start, names.first(start.size()),
                            [](const auto& a, const auto& b) { return a.compare(b, Qt::CaseInsensitive) == 0; });
}

}  // namespace

QString SiteViewModel::Address() const { return QUrl(Model.WebUrl).toDisplayString(QUrl::RemoveScheme).remove(0, 2); }

QString SitePlaceViewModel::Name() const {
  if (const auto* drive = std::get_if<Drive>(&Model)) return drive->Name;
  return std::get<Channel>(Model)->Name();
}

QUrl SitePlaceViewModel::Address() const {
  if (const auto* drive = std::get_if<Drive>(&Model)) return QUrl(drive->WebUrl);
  return std::get<Channel>(Model)->WebUri();
}

Task<> SettingsDrivesViewModel::ShowAsync() {
  co_await Resolve<IDialogService>()->ShowAsync(View, MakeShared<SettingsDrivesViewModel>());
}

SettingsDrivesViewModel::SettingsDrivesViewModel() : _service(Resolve<IOneDriveForBusinessService>()) {}

void SettingsDrivesViewModel::Search(QString query, bool again) {
  query = query.trimmed();
  if (query == Query() && !again) return;
  const bool isLonger = !Query().isEmpty() && query.startsWith(Query(), Qt::CaseInsensitive);
  if (!isLonger) _sites.Clear();  // Else what was found may still be what is meant.
  SetQuery(query);
  const std::stop_token run = begin(nullptr, !query.isEmpty());
  if (query.isEmpty()) return;
  const QUrl address(query);
  Safe::Forget("Search", loadAsync(run, [=, this](std::stop_token token) {
                 return IsWebAddress(address) ? loadSiteByUriAsync(address, token) : loadSitesAsync(query, token);
               }));
}

void SettingsDrivesViewModel::ChooseSite(SiteViewModel* site) {
  const auto chosen = site ? SharedFrom(site) : nullptr;
  const std::stop_token run = begin(chosen, chosen != nullptr);
  if (!chosen) return;
  SetQuery(chosen->Name());
  _sites.Clear();
  Safe::Forget("ChooseSite",
               loadAsync(run, [=, this](std::stop_token token) { return loadPlacesAsync(chosen, {}, token); }));
}

std::stop_token SettingsDrivesViewModel::begin(const std::shared_ptr<SiteViewModel>& site, bool isLoading) {
  present(site);
  SetHasFoundNothing(false);
  SetFailure({});
  SetLoading(isLoading);
  return _run.Restart();
}

void SettingsDrivesViewModel::present(const std::shared_ptr<SiteViewModel>& site) {
  SetPlace(nullptr);
  _places.Clear();
  ReleaseLater(std::exchange(_site, site));
}

Task<> SettingsDrivesViewModel::loadAsync(std::stop_token run, std::function<Task<>(std::stop_token)> load) {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(InvokeAsync(load, run));
  if (run.stop_requested()) co_return;
  SetLoading(false);
  if (!failure) co_return;
  ClassLogger().Warn("A site cannot be read", failure);
  SetFailure(Res::Get("OneDrive.SettingsDriveDialog.Failed"));
}

Task<> SettingsDrivesViewModel::loadSitesAsync(QString query, std::stop_token run) {
  co_await Delay(SearchDelay, run);
  const auto sites = co_await _service->GetSitesAsync(query);
  ThrowIfStopped(run);
  std::vector<std::shared_ptr<SiteViewModel>> found;
  for (const auto& site : sites) found.push_back(MakeShared<SiteViewModel>(site));
  SetHasFoundNothing(found.empty());
  _sites.Reset(found);
}

Task<> SettingsDrivesViewModel::loadSiteByUriAsync(QUrl address, std::stop_token run) {
  co_await Delay(SearchDelay, run);
  const auto site = MakeShared<SiteViewModel>(co_await _service->GetSiteByUriAsync(address));
  ThrowIfStopped(run);
  _sites.Clear();
  present(site);
  SetQuery(site->Name());
  co_await loadPlacesAsync(site, address, run);
}

/// The channels, where the library holds some, and else the libraries. Those at the address are chosen.
Task<> SettingsDrivesViewModel::loadPlacesAsync(std::shared_ptr<SiteViewModel> site, QUrl address,
                                                std::stop_token run) {
  using Drive = SitePlaceViewModel::Drive;
  const std::vector<Drive> drives = co_await _service->GetSiteDrivesAsync(site->Model);
  ThrowIfStopped(run);
  // That of a team is its first.
  auto library = std::ranges::min_element(drives, {}, &Drive::CreatedDateTime);
  if (!address.isEmpty())
    library = std::ranges::find_if(drives, [&](const Drive& drive) { return isWithin(address, QUrl(drive.WebUrl)); });

  std::vector<std::shared_ptr<SitePlaceViewModel>> places;
  try {
    if (library != drives.end())
      for (const auto& channel : co_await _service->GetTeamsChannelFoldersAsync(*library))
        places.push_back(MakeShared<SitePlaceViewModel>(channel));
  } catch (const CloudException&) {
    ClassLogger().Warn("The site is shown without its channels", std::current_exception());
  }
  ThrowIfStopped(run);
  Framework::SafeSort(places,
                      [](const auto& a, const auto& b) { return Framework::CompareForUser(a->Name(), b->Name()); });
  SetShowTeamsChannelFolders(!places.empty());
  if (places.empty())
    for (const Drive& drive : drives) places.push_back(MakeShared<SitePlaceViewModel>(drive));
  _places.Reset(places);
  SetHasFoundNothing(places.empty());
  const auto meant = std::ranges::find_if(
      places, [&](const auto& place) { return address.isEmpty() || isWithin(address, place->Address()); });
  if (meant != places.end()) SetPlace(meant->get());
}

RelayCommand* SettingsDrivesViewModel::AddCommand() {
  const auto add = [this] {
    if (const auto* drive = std::get_if<SitePlaceViewModel::Drive>(&Place()->Model))
      _service->AddDriveSource(_site->Model, *drive);
    else
      _service->AddTeamsChannelSource(_site->Model, *std::get<SitePlaceViewModel::Channel>(Place()->Model));
    ChoosePrimary();
  };
  return GetCheckCommand("AddDrive", add, {.CanExecute = [this] { return Place() != nullptr; }});
}

}  // namespace Ivra::Office365Plugin
