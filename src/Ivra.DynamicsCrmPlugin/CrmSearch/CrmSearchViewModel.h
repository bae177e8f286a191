#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmResultViewModel.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchExtension.h"
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::DynamicsCrmPlugin {

/// Signs the counsellor in, finds the customer's record, attaches it to the project, and sends the meeting off.
class CrmSearchViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")

  // The counsellor.
  Q_PROPERTY(bool canSignIn READ CanSignIn CONSTANT)
  IVRA_READONLY_PROPERTY(bool, IsConnected, isConnected, false)
  IVRA_READONLY_PROPERTY(bool, LoadingAccount, loadingAccount, false)
  IVRA_READONLY_PROPERTY(QString, MSAccountName, msAccountName)
  /// Mail address and phone number, where the settings have them.
  IVRA_READONLY_PROPERTY(QString, MSAccountField1, msAccountField1)
  IVRA_READONLY_PROPERTY(QString, MSAccountField2, msAccountField2)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, MSAccountPicture, msAccountPicture)

  // The CRM.
  /// There is none for this account, or none could be found. `InstanceProblem` says why.
  IVRA_READONLY_PROPERTY(bool, NoInstancesAvailable, noInstancesAvailable, false)
  IVRA_READONLY_PROPERTY(QString, InstanceProblem, instanceProblem)
  IVRA_READONLY_PROPERTY(bool, MustSelectInstance, mustSelectInstance, false)
  IVRA_READONLY_PROPERTY(bool, HasInstance, hasInstance, false)
  /// The names of those to choose from.
  IVRA_READONLY_PROPERTY(QStringList, DynamicsInstances, dynamicsInstances)
  IVRA_PROPERTY(int, SelectedDynamicsInstance, selectedDynamicsInstance, -1)
  IVRA_READONLY_PROPERTY(QString, DynamicsAddress, dynamicsAddress)

  // The customer.
  IVRA_READONLY_PROPERTY(bool, LeadSectionEnabled, leadSectionEnabled, false)
  /// Null while none is attached.
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::CrmResultViewModel*, Lead, lead, nullptr)
  IVRA_READONLY_PROPERTY(bool, ShowSearchBox, showSearchBox, false)
  IVRA_READONLY_PROPERTY(bool, LoadingLead, loadingLead, false)
  IVRA_READONLY_PROPERTY(QString, InformationText, informationText)
  IVRA_READONLY_PROPERTY(QString, SearchLabel, searchLabel)
  IVRA_LIST(results)

  // The meeting.
  /// "3 documents"
  IVRA_COMPUTED_PROPERTY(QString, NbDocuments, nbDocuments)
  IVRA_COMPUTED_PROPERTY(bool, CanShare, canShare)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Background, background)

  IVRA_COMMAND(ConnectCommand, connectCommand)
  IVRA_COMMAND(RetryCommand, retryCommand)
  IVRA_COMMAND(ValidateInstanceCommand, validateInstanceCommand)
  IVRA_COMMAND(SearchCommand, searchCommand)
  IVRA_COMMAND(ShowDocumentsCommand, showDocumentsCommand)
  IVRA_COMMAND(ShareCommand, shareCommand)
  IVRA_COMMAND(DashboardCommand, dashboardCommand)
  IVRA_COMMAND(CreateOpportunityCommand, createOpportunityCommand)

 public:
  static constexpr Milliseconds SearchDelay = 200ms;

  bool CanSignIn() const { return _helper->CanSignIn(); }
  /// Called for every change of the text, and when it is submitted. Only the last search counts.
  Q_INVOKABLE void Search(const QString& text);
  /// Attaches a record of `results` to the project.
  Q_INVOKABLE void ChooseLead(int index);

 private:
  void OnInitialize() override;
  void OnCleanup() override;

  Task<> updateAccountAsync();
  Task<> showPictureAsync();
  Task<> initInstancesAsync(std::stop_token run);
  void selectInstance(DynamicsInstance instance);
  Task<> initLeadAsync(std::stop_token run);
  Task<> searchAsync(QString text);
  void detachLead();
  void showLead(std::shared_ptr<CrmResultViewModel> lead);
  void showStoredLead();
  void updateInstance();

  const std::shared_ptr<DynamicsCrmHelper> _helper = Resolve<DynamicsCrmHelper>();
  const std::shared_ptr<IMicrosoftAccountsService> _accounts = Resolve<IMicrosoftAccountsService>();
  std::shared_ptr<CrmSearchExtension> _extension;
  std::vector<DynamicsInstance> _instances;
  std::shared_ptr<CrmResultViewModel> _attached;
  ViewModelList<CrmResultViewModel> _results;
  LatestRun _account;
  LatestRun _picture;
  LatestRun _search;
};

}  // namespace Ivra::DynamicsCrmPlugin
