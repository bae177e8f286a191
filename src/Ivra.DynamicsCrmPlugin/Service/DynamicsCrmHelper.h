#pragma once
#include "Ivra.DynamicsCrmPlugin/Service/CrmAddresses.h"
#include "Ivra.DynamicsCrmPlugin/Service/CrmException.h"
#include "Ivra.DynamicsCrmSdk/OrganizationDataWebServiceProxy.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::DynamicsCrmPlugin {

/// One of the CRMs that the user may work in.
struct DynamicsInstance {
  QUuid Id;
  QString FriendlyName;
  QString Url;
  QString ApiUrl;

  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("FriendlyName", self.FriendlyName);
    field("Url", self.Url);
    field("ApiUrl", self.ApiUrl);
  }
};

/// How the update of a contact has ended.
struct ContactUpdateResult {
  DynamicsCrmServiceResultsType Result = DynamicsCrmServiceResultsType::None;
  /// Why it did not succeed, and what did not arrive. Empty where there is nothing to add.
  QString Details = {};
  /// The opportunity's page. Empty unless all succeeded.
  QUrl OpportunityUri = {};
};

/// The one way of the items and the export to the CRM. It knows where that is for one project at a time: the last item
/// or choice decides. Calls fail with a `CrmException`.
class DynamicsCrmHelper final : public std::enable_shared_from_this<DynamicsCrmHelper> {
 public:
  using Dependencies = Needs<IMicrosoftAccountsService, Platform::INetworkStatus>;
  DynamicsCrmHelper(std::shared_ptr<IMicrosoftAccountsService> accounts,
                    std::shared_ptr<Platform::INetworkStatus> network)
      : _accounts(std::move(accounts)), _network(std::move(network)) {}

  /// Whether this installation has a client ID for the CRM.
  bool CanSignIn() const { return !_accounts->GetMsServiceClientAppId(MSService::Dynamics).isEmpty(); }

  /// What the project's items or its universe say, unless somebody has chosen an instance.
  const CrmAddresses& AddressesFor(const std::shared_ptr<IProject>& project);
  bool MustSelectInstance(const std::shared_ptr<IProject>& project) { return !AddressesFor(project).AreKnown(); }
  /// An empty address changes nothing.
  void SetAddresses(const std::shared_ptr<IProject>& project, const CrmAddresses& addresses);
  void SelectInstance(const std::shared_ptr<IProject>& project, const DynamicsInstance& instance);
  Event<> InstanceSelected;
  /// Stores the choice with the project's CRM items, also where it was made for an earlier project: what was begun in
  /// one CRM must go on there.
  void RememberInstance(const IProject& project) const;

  Task<std::vector<DynamicsInstance>> DiscoverDynamicsInstancesAsync(std::stop_token token = {});
  /// The first 20 records in which each of the attributes begins with one of the words.
  Task<std::vector<DynamicsCrmSdk::Entity>> SearchEntitiesAsync(std::shared_ptr<IProject> project, QString entityName,
                                                                QString text, QStringList attributes,
                                                                std::stop_token token = {});
  Task<DynamicsCrmSdk::Entity> RetrieveEntityAsync(std::shared_ptr<IProject> project, QString entityName, QString id,
                                                   std::stop_token token = {});
  /// Writes the meeting: its contact, an opportunity, and the files as notes. Never fails.
  Task<ContactUpdateResult> UpdateContactAsync(std::shared_ptr<IProject> project, std::vector<FilePath> files,
                                               UIProgress progress, std::stop_token token);

  /// For one request. Fails where such a token must not go to the CRM's API. Never store or log it.
  Task<QString> GetAccountAccessTokenAsync(CrmAddresses crm, bool forceRefresh);
  /// Runs `call` with a way to that CRM and, if its token is refused, once more with a new one.
  template <class Call>
  auto AskAsync(CrmAddresses crm, Call call)
      -> std::invoke_result_t<Call&, const DynamicsCrmSdk::OrganizationDataWebServiceProxy&> {
    using Answer = std::invoke_result_t<Call&, const DynamicsCrmSdk::OrganizationDataWebServiceProxy&>;
    return tryTwiceAsync([=, this](bool isRenewed) mutable -> Answer {
      const QString token = co_await GetAccountAccessTokenAsync(crm, isRenewed);
      co_return co_await call(
          DynamicsCrmSdk::OrganizationDataWebServiceProxy{.OrganizationUri = crm.Organization, .AccessToken = token});
    });
  }

 private:
  /// The second time only if the token of the first was refused.
  template <class Attempt>
  auto tryTwiceAsync(Attempt attempt) -> std::invoke_result_t<Attempt&, bool> {
    const auto self = shared_from_this();
    for (bool isRenewed = false;; isRenewed = true) {
      try {
        co_return co_await attempt(isRenewed);
      } catch (const Exception&) {
        if (isRenewed || !isUnauthorized(std::current_exception())) throw;
      }
    }
  }
  Task<QString> requestTokenAsync(QString resource, bool forceRefresh);
  Task<QByteArray> discoverAsync(QString address, bool forceRefresh, std::stop_token token);
  void requireTrust(const CrmAddresses& crm) const;
  static bool isUnauthorized(const std::exception_ptr& failure);
  void follow(const std::shared_ptr<IProject>& project);
  void readUniverse(const IProject& project);

  const std::shared_ptr<IMicrosoftAccountsService> _accounts;
  const std::shared_ptr<Platform::INetworkStatus> _network;

  CrmAddresses _addresses;
  QString _instanceId;  // Of the chosen instance.
  std::weak_ptr<IProject> _project;
  QString _universe;
  bool _hasReadUniverse = false;
  std::vector<DynamicsInstance> _discovered;
};

}  // namespace Ivra::DynamicsCrmPlugin
