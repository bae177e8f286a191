#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.DynamicsCrmPlugin/Config/CrmSettings.h"
#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportDialog.h"
#include "Ivra.DynamicsCrmPlugin/Service/CrmKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

constexpr int ShortestSearch = 2;

}  // namespace

void CrmSearchViewModel::OnInitialize() {
  const auto item = Instance().Item();
  const auto project = Instance().Project();
  _extension = item->Extension<CrmSearchExtension>();
  SetBackground(PictureSource(_extension->Background()));
  const QString label = _extension->SearchConfig().SearchLeadLabel;
  SetSearchLabel(label.isEmpty() ? Res::Get("CrmSearch.SearchLead") : label);
  if (Instance().RenderOnly() || !project) return showStoredLead();

  const auto& metadata = Instance().Metadata();
  _helper->SetAddresses(
      project, {metadata.GetValue(CrmKeys::ServerAddress, ""), metadata.GetValue(CrmKeys::OrganizationUri, "")});
  Listening += project->Favorites().CollectionChanged.Subscribe([this](const auto&...) {
    RaisePropertiesChanged(&CrmSearchViewModel::canShareChanged, &CrmSearchViewModel::nbDocumentsChanged);
  });
  const auto update = [this](const MSAccount&) { Safe::Forget("onCurrentMSAccountUpdated", updateAccountAsync()); };
  Listening += _accounts->AccountAdded.Subscribe(update);
  Listening += _accounts->AccountRemoved.Subscribe(update);
  Listening += _helper->InstanceSelected.Subscribe([this] {  // Perhaps in another item.
    if (IsConnected()) Safe::Forget("initLeadAsync", initLeadAsync(_account.Restart()));
  });
  if (CanSignIn()) Safe::Forget("onCurrentMSAccountUpdated", updateAccountAsync());
}

void CrmSearchViewModel::OnCleanup() {
  _account.Stop();
  _picture.Stop();
  _search.Stop();
}

// The counsellor and their CRM.

Task<> CrmSearchViewModel::updateAccountAsync() {
  const auto self = SharedFrom(this);
  const std::stop_token run = _account.Restart();
  _instances.clear();
  SetNoInstancesAvailable(false);
  SetLoadingAccount(true);
  co_await _accounts->CheckOrganizationAccountAsync();
  if (run.stop_requested()) co_return;
  SetLoadingAccount(false);
  const auto account = _accounts->CurrentOrganizationAccount();
  SetIsConnected(account.has_value());
  SetMSAccountPicture({});
  SetMSAccountName(!account ? QString() : account->DisplayName.isEmpty() ? account->UserName : account->DisplayName);
  updateInstance();
  if (!account) co_return;

  const auto settings = Resolve<ISettings>();
  SetMSAccountField1(settings->Get(CrmSettings::CounsellorMail));
  SetMSAccountField2(settings->Get(CrmSettings::CounsellorPhone));
  if (const auto project = Instance().Project()) {
    project->Data().ChangeValue(CrmKeys::CounsellorName, MSAccountName());
    project->Data().ChangeValue(CrmKeys::CounsellorEmail, MSAccountField1());
    project->Data().ChangeValue(CrmKeys::CounsellorPhone, MSAccountField2());
  }
  Safe::Forget("GetCurrentAccountPictureAsync", showPictureAsync());
  if (_helper->MustSelectInstance(Instance().Project()))
    co_await initInstancesAsync(run);
  else
    co_await initLeadAsync(run);
}

Task<> CrmSearchViewModel::showPictureAsync() {
  const auto self = SharedFrom(this);
  const std::stop_token run = _picture.Restart();
  const QByteArray picture = co_await _accounts->GetCurrentAccountPictureAsync();
  if (!run.stop_requested()) SetMSAccountPicture(PictureSource(picture));
}

Task<> CrmSearchViewModel::initInstancesAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  SetLoadingAccount(true);
  QString problem = Res::Get("CrmSearch.NoInstance");
  try {
    auto instances = co_await _helper->DiscoverDynamicsInstancesAsync(run);
    if (run.stop_requested()) co_return;
    _instances = std::move(instances);
  } catch (const Exception& failure) {
    problem = failure.what();
  }
  if (run.stop_requested()) co_return;
  SetLoadingAccount(false);

  const QString stored = Instance().Data().GetValue(CrmKeys::InstanceId, "");
  const auto known = std::ranges::find_if(_instances, [&](const DynamicsInstance& each) {
    return _instances.size() == 1 || each.Id == QUuid::fromString(stored);
  });
  if (known != _instances.end()) co_return selectInstance(*known);

  SetInstanceProblem(problem);
  SetNoInstancesAvailable(_instances.empty());
  QStringList names;
  for (const DynamicsInstance& each : _instances) names << each.FriendlyName;
  SetSelectedDynamicsInstance(-1);
  SetDynamicsInstances(names);
  updateInstance();
}

/// All searches then go on to their leads.
void CrmSearchViewModel::selectInstance(DynamicsInstance instance) {
  Instance().Data().ChangeValue(CrmKeys::InstanceId, instance.Id.toString(QUuid::WithoutBraces));
  _helper->SelectInstance(Instance().Project(), instance);
}

void CrmSearchViewModel::updateInstance() {
  const CrmAddresses& crm = _helper->AddressesFor(Instance().Project());
  SetDynamicsAddress(IsWebAddress(QUrl(crm.Server)) ? crm.Server : QString());
  SetMustSelectInstance(!NoInstancesAvailable() && !crm.AreKnown() && !_instances.empty());
  SetHasInstance(IsConnected() && crm.AreKnown());
}

// The customer.

Task<> CrmSearchViewModel::initLeadAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  updateInstance();
  SetLoadingAccount(false);
  SetLeadSectionEnabled(true);
  const QString id = Instance().Data().GetValue(CrmKeys::LeadId, "");
  if (id.isEmpty() || Lead()) co_return;
  SetLoadingLead(true);
  SetInformationText({});
  const auto project = Instance().Project();
  DynamicsCrmSdk::Entity record;
  QString problem;
  try {
    record = co_await _helper->RetrieveEntityAsync(project, _extension->SearchConfig().EntityType, id, run);
  } catch (const Exception& failure) {
    record = _extension->Restore(project->Data());
    problem = failure.what();
  }
  // Somebody may have begun to look for another one.
  if (run.stop_requested() || Instance().Data().GetValue(CrmKeys::LeadId, "") != id) co_return;
  showLead(MakeShared<CrmResultViewModel>(record, _extension->SearchConfig().ResultsDisplay));
  SetInformationText(problem);
}

void CrmSearchViewModel::Search(const QString& text) { Safe::Forget("Search", searchAsync(text)); }

Task<> CrmSearchViewModel::searchAsync(QString text) {
  const auto self = SharedFrom(this);
  const std::stop_token run = _search.Restart();
  SetInformationText({});
  SetLoadingLead(text.size() >= ShortestSearch);
  if (LoadingLead()) co_await Delay(SearchDelay, run);  // A tap on a result completes the word first, and still counts.
  _results.Clear();
  if (!LoadingLead()) co_return;

  const CrmSearchConfig& config = _extension->SearchConfig();
  try {
    const auto records = co_await _helper->SearchEntitiesAsync(Instance().Project(), config.EntityType, text,
                                                               config.SearchAttributes, run);
    if (run.stop_requested()) co_return;
    std::vector<std::shared_ptr<CrmResultViewModel>> found;
    for (const DynamicsCrmSdk::Entity& record : records)
      found.push_back(MakeShared<CrmResultViewModel>(record, config.ResultsDisplay));
    _results.Reset(found);
    if (found.empty()) SetInformationText(Res::Get("CrmSearch.NoResults"));
  } catch (const Exception& failure) {
    if (run.stop_requested()) co_return;
    SetInformationText(Res::Get("CrmSearch.Error") + ' ' + failure.what());
  }
  SetLoadingLead(false);
}

void CrmSearchViewModel::ChooseLead(int index) {
  const auto chosen = _results[index];
  if (!chosen) return;
  showLead(chosen);
  Instance().Data().ChangeValue(CrmKeys::LeadId, chosen->Model.Id.toString(QUuid::WithoutBraces));
  if (const auto project = Instance().Project()) {
    _helper->RememberInstance(*project);
    _extension->ImportData(chosen->Model, project->Data());
  }
}

void CrmSearchViewModel::detachLead() {
  showLead(nullptr);
  const QString id = Instance().Data().GetValue(CrmKeys::LeadId, "");
  if (id.isEmpty()) return;
  Instance().Data().Remove(CrmKeys::LeadId);
  if (const auto project = Instance().Project()) CrmSearchExtension::ClearImportedData(id, project->Data());
}

/// Null opens the search.
void CrmSearchViewModel::showLead(std::shared_ptr<CrmResultViewModel> lead) {
  _search.Stop();
  const auto previous = std::exchange(_attached, lead);  // Until no binding knows it.
  SetLead(lead.get());
  SetLoadingLead(false);
  SetInformationText({});
  _results.Clear();
  SetShowSearchBox(!lead);
}

/// For a picture of the item: what the project knows, without asking anybody.
void CrmSearchViewModel::showStoredLead() {
  const auto project = Instance().Project();
  if (!project) return;
  SetMSAccountName(project->Data().GetValue(CrmKeys::CounsellorName, ""));
  const bool hasLead = Instance().Data().HasValue(CrmKeys::LeadId);
  const bool wasUsed = hasLead || !MSAccountName().isEmpty();
  SetIsConnected(wasUsed);
  SetHasInstance(wasUsed);
  SetLeadSectionEnabled(wasUsed);
  if (!hasLead) return;
  _attached =
      MakeShared<CrmResultViewModel>(_extension->Restore(project->Data()), _extension->SearchConfig().ResultsDisplay);
  SetLead(_attached.get());
}

// The meeting.

QString CrmSearchViewModel::NbDocuments() const {
  const auto project = Instance().Project();
  return Res::FormatWithCount(project ? project->Favorites().Count() : 0, "CrmSearch.NbDocuments",
                              "CrmSearch.NbDocument", "CrmSearch.NoDocument");
}

bool CrmSearchViewModel::CanShare() const {
  const auto project = Instance().Project();
  return project && !project->Favorites().IsEmpty();
}

RelayCommand* CrmSearchViewModel::ConnectCommand() {
  return GetCheckCommand("Connect", [this] { return _accounts->ManageAccountsAsync(); });
}

RelayCommand* CrmSearchViewModel::RetryCommand() {
  return GetCheckCommand("Crm.Retry", [this] { return updateAccountAsync(); });
}

RelayCommand* CrmSearchViewModel::ValidateInstanceCommand() {
  return GetCheckCommand("ValidateInstance", [this] { selectInstance(_instances.at(SelectedDynamicsInstance())); },
                         {.CanExecute = [this] { return SelectedDynamicsInstance() >= 0; }});
}

RelayCommand* CrmSearchViewModel::SearchCommand() {
  return GetCheckCommand("changeLead", [this] { detachLead(); });
}

RelayCommand* CrmSearchViewModel::ShowDocumentsCommand() {
  return GetCheckCommand("ShowFavorites", [] { Session()->ShowBottomBar(BottomBarPanel::Favorites); },
                         {.CanExecute = [this] { return CanShare(); }});
}

RelayCommand* CrmSearchViewModel::ShareCommand() {
  return GetCheckCommand("ShareFavorites",
                         [] { return Session()->ShareFavoritesAsync(DefaultShareTargets::WindowsShareUITarget); },
                         {.CanExecute = [this] { return CanShare(); }});
}

RelayCommand* CrmSearchViewModel::DashboardCommand() {
  return GetCheckCommand("Dashboard.Show", [this] { return Session()->OpenNativeUrl(DynamicsAddress()); },
                         {.CanExecute = [this] { return !DynamicsAddress().isEmpty(); }});
}

RelayCommand* CrmSearchViewModel::CreateOpportunityCommand() {
  return GetCheckCommand("CreateOpportunity", [] { return DynamicsCrmExportDialog::ShowAsync(); },
                         {.CanExecute = [this] { return Lead() != nullptr; }});
}

}  // namespace Ivra::DynamicsCrmPlugin
