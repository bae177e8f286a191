/*
 * Finds out where the current project's CRM is, gets tokens for it, and sends it searches, reads
 * and the export of a meeting. The addresses are shared state: `AddressesFor` and `SetAddresses`
 * first let `follow` drop what belonged to another project, and a request works on its own copy of
 * them. In `AskAsync` each attempt passes `requireTrust` before a token is requested, and a 401
 * leads to one more attempt with a renewed token. Discovery has its own address and check; the
 * instances it finds later serve both `follow` and `requireTrust`.
 */
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.DynamicsCrmPlugin/Config/CrmSettings.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormExtension.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchExtension.h"
#include "Ivra.DynamicsCrmPlugin/Service/ContactUpdate.h"
#include "Ivra.DynamicsCrmPlugin/Service/CrmKeys.h"
#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace DynamicsCrmSdk;
using enum DynamicsCrmServiceResultsType;

constexpr Logger logger{"DynamicsCrmHelper"};
constexpr auto DiscoveryPath = "/api/discovery/v1.0/Instances";
constexpr auto DiscoveryPatience = 60s;
constexpr int MostResults = 20;

// An empty `by` keeps the old address, so a source that names only the server does not wipe out
// the API's address.
void overwrite(QString& address, const QString& by) {
  if (const QString tidy = TidyAddress(by); !tidy.isEmpty()) address = tidy;
}

void complete(QString& address, const QString& by) {
  if (address.isEmpty()) address = TidyAddress(by);
}

// Text that is no GUID gives a null one, and so does the GUID of zeros; both count as no ID.
std::optional<QUuid> readId(const QString& text) {
  const QUuid id = QUuid::fromString(text.trimmed());
  return id.isNull() ? std::nullopt : std::optional(id);
}

}  // namespace

// Where the CRM is.

const CrmAddresses& DynamicsCrmHelper::AddressesFor(const std::shared_ptr<IProject>& project) {
  follow(project);
  // The flag is set even where the universe names no address, so its items are walked through at
  // most once until `follow` sees another project.
  if (project && !_addresses.AreKnown() && !std::exchange(_hasReadUniverse, true)) readUniverse(*project);
  return _addresses;
}

void DynamicsCrmHelper::SetAddresses(const std::shared_ptr<IProject>& project, const CrmAddresses& addresses) {
  follow(project);
  const CrmAddresses before = _addresses;
  overwrite(_addresses.Server, addresses.Server);
  overwrite(_addresses.Organization, addresses.Organization);
  // The ID stands for one pair of addresses. Once either changes it must go, or `RememberInstance`
  // would store an instance that is not the one in use.
  if (_addresses != before) _instanceId.clear();
}

void DynamicsCrmHelper::SelectInstance(const std::shared_ptr<IProject>& project, const DynamicsInstance& instance) {
  // The ID is set after the addresses, because `SetAddresses` clears it when they change. The
  // event comes last, so that its listeners find the new choice complete.
  SetAddresses(project, {instance.Url, instance.ApiUrl});
  _instanceId = instance.Id.toString(QUuid::WithoutBraces);
  InstanceSelected.Raise();
}

void DynamicsCrmHelper::RememberInstance(const IProject& project) const {
  // Without a chosen instance the items keep the ID that they have. This does not call `follow`,
  // so a caller must have passed the project to `AddressesFor` before; otherwise the ID of an
  // earlier project could replace the stored one.
  if (_instanceId.isEmpty()) return;
  for (const auto& each : project.AllInstances())
    if (each->Item()->Extension<CrmSearchExtension>() || each->Item()->Extension<CrmContactFormExtension>())
      each->Data().ChangeValue(CrmKeys::InstanceId, _instanceId);
}

/// The meeting must not go to the CRM of the project before.
void DynamicsCrmHelper::follow(const std::shared_ptr<IProject>& project) {
  // For the same project nothing is reset, so a choice survives repeated calls. The weak pointer
  // lets a closed project go.
  if (!project || _project.lock() == project) return;
  _project = project;
  _hasReadUniverse = false;
  // The exchange stores the new universe and returns the one before, so this is true if the two
  // differ.
  const bool isElsewhere = std::exchange(_universe, project->UniverseInfo()->UId()) != _universe;
  QString stored;
  // The first item with an ID decides. Lower case is how `QUuid::toString` writes an ID, which
  // makes it comparable with `_instanceId`.
  for (const auto& each : project->AllInstances())
    if (stored.isEmpty()) stored = each->Data().GetValue(CrmKeys::InstanceId, "").toLower();
  // The next project of the same universe keeps the addresses if it names no instance or the same
  // one. So a choice made once serves several meetings.
  if (!isElsewhere && (stored.isEmpty() || stored == _instanceId)) return;
  _addresses = {};
  _instanceId.clear();
  const auto chosen = std::ranges::find(_discovered, QUuid::fromString(stored), &DynamicsInstance::Id);
  // An ID that is not among the discovered instances leaves the addresses empty. `AddressesFor`
  // then falls back to the universe.
  if (stored.isEmpty() || chosen == _discovered.end()) return;
  _addresses = {TidyAddress(chosen->Url), TidyAddress(chosen->ApiUrl)};
  _instanceId = stored;
}

/// The last contact form counts, and then what the universe says for all.
void DynamicsCrmHelper::readUniverse(const IProject& project) {
  const auto root = project.UniverseRootItem();
  if (!root) return;
  // Gathered apart from `_addresses`, because among forms a later one replaces an earlier one,
  // while together they may only fill what is still empty there. Each address is settled on its
  // own: if the first form names both and the second only a server, the second's server is paired
  // with the first's API.
  CrmAddresses ofForms;
  for (const auto& item : root->AllContentItems()) {
    const auto form = item->Extension<CrmContactFormExtension>();
    if (!form) continue;
    overwrite(ofForms.Server, form->Addresses().Server);
    overwrite(ofForms.Organization, form->Addresses().Organization);
  }
  complete(_addresses.Server, ofForms.Server);
  complete(_addresses.Organization, ofForms.Organization);
  complete(_addresses.Server, root->Metadata().GetValue(CrmKeys::ServerAddress, ""));
  complete(_addresses.Organization, root->Metadata().GetValue(CrmKeys::OrganizationUri, ""));
}

// Who may ask it.

void DynamicsCrmHelper::requireTrust(const CrmAddresses& crm) const {
  const auto settings = Resolve<ISettings>();
  const CrmAddresses configured{TidyAddress(settings->Get(CrmSettings::ServerAddress)),
                                TidyAddress(settings->Get(CrmSettings::OrganizationUri))};
  // The addresses in `crm` have been tidied when they were stored, so these are tidied too.
  // Otherwise a last slash alone would make the same instance look different.
  const bool isDiscovered = std::ranges::any_of(_discovered, [&](const DynamicsInstance& each) {
    return crm == CrmAddresses{TidyAddress(each.Url), TidyAddress(each.ApiUrl)};
  });
  // The token is requested for the server but sent to the API, so the two must be known as a pair:
  // by their names, by the settings, or by discovery. A known pair must still have an acceptable
  // scheme and host on both sides.
  const bool isPair = BelongTogether(crm) || crm == configured || isDiscovered;
  if (isPair && IsSafeForTokens(crm.Server) && IsSafeForTokens(crm.Organization)) return;
  // Names the server if that is at fault by itself, and in all other cases the API. The log gets
  // only the hosts.
  const QString refused = IsSafeForTokens(crm.Server) ? crm.Organization : crm.Server;
  logger.Warn("No token goes to " + QUrl(refused).host() + ", which is not the API of " + QUrl(crm.Server).host());
  throw CrmException(OperationFailed, Res::Format("Crm.AddressRefused", refused));
}

// This is no coroutine: without addresses or trust it throws when it is called, not when its task
// is awaited.
Task<QString> DynamicsCrmHelper::GetAccountAccessTokenAsync(CrmAddresses crm, bool forceRefresh) {
  if (!crm.AreKnown()) throw CrmException(MissingCrmData, Res::Get("Crm.NoAddress"));
  requireTrust(crm);
  return requestTokenAsync(crm.Server, forceRefresh);
}

Task<QString> DynamicsCrmHelper::requestTokenAsync(QString resource, bool forceRefresh) {
  const auto self = shared_from_this();
  // Asked first, since without a client ID no request for a token can be made.
  if (!CanSignIn()) throw CrmException(AccessTokenMissing, Res::Get("Crm.NoClientId"));
  try {
    const auto token = co_await _accounts->RequestAccessTokenAsync({.Service = MSService::Dynamics,
                                                                    .Scope = "user_impersonation",
                                                                    .Resource = resource,
                                                                    .ForceRefresh = forceRefresh});
    // No token and no exception means that nobody is signed in, which the last line reports.
    // Neither failure is a 401, so `tryTwiceAsync` does not repeat it.
    if (token) co_return token->Token;
  } catch (const Exception& failure) {
    throw CrmException(AccessTokenMissing, failure.what());
  }
  throw CrmException(AccessTokenMissing, Res::Get("Crm.NotSignedIn"));
}

bool DynamicsCrmHelper::isUnauthorized(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const ServiceCallException& call) {
    // Only a 401 is worth a new token. A 403 goes to the caller at once.
    return call.Status == 401;
  } catch (...) {
    return false;
  }
}

// What is asked.

Task<std::vector<DynamicsInstance>> DynamicsCrmHelper::DiscoverDynamicsInstancesAsync(std::stop_token token) {
  // Keeps the helper alive while the coroutine is suspended, even if its owner lets go of it.
  const auto self = shared_from_this();
  const QString address = TidyAddress(Resolve<ISettings>()->Get(CrmSettings::Discovery));
  QByteArray answer;
  try {
    answer = co_await tryTwiceAsync([=, this](bool isRenewed) { return discoverAsync(address, isRenewed, token); });
  } catch (const Exception&) {
    throw Explain(std::current_exception());
  }
  // A stop that came while the answer arrived must not replace the list of instances.
  ThrowIfStopped(token);
  const auto body = TryParseJson(answer);
  auto instances = body ? TryFromJson<std::vector<DynamicsInstance>>((*body)["value"]) : std::nullopt;
  if (!instances) throw CrmException(OperationFailed, Res::Get("Crm.NotTheCrm"));
  // Replaced only by a list that could be read, so after a failed discovery the earlier instances
  // still count in `follow` and `requireTrust`.
  _discovered = *instances;
  co_return *std::move(instances);
}

Task<QByteArray> DynamicsCrmHelper::discoverAsync(QString address, bool forceRefresh, std::stop_token token) {
  if (!IsSafeForTokens(address)) throw CrmException(OperationFailed, Res::Format("Crm.AddressRefused", address));
  // Here the discovery service itself is the token's resource, not a CRM's server.
  const QString accessToken = co_await requestTokenAsync(address, forceRefresh);
  QNetworkRequest request(QUrl(address + DiscoveryPath));
  request.setRawHeader("Authorization", "Bearer " + accessToken.toUtf8());
  // The request carries the token in a header, so a redirect may not lead it to another scheme,
  // host or port.
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
  HttpAnswer answer;
  try {
    answer = co_await CompleteAsync(Resolve<Framework::HttpClientService>()->Client().get(request),
                                    {.Limit = DiscoveryPatience}, token);
  } catch (const TimeoutException&) {
    // Status 0 stands for no answer, for which `Explain` has its own words.
    throw ServiceCallException(0, "The discovery service does not answer.");
  }
  if (answer.Status == 200 && answer.IsWhole()) co_return answer.Body;
  logger.Error("failed to discover dynamics instances: " + answer.Outcome());
  // An answer that broke off counts as none, even with status 200. A whole one keeps its status,
  // so that a 401 makes `tryTwiceAsync` renew the token.
  throw ServiceCallException(answer.IsWhole() ? answer.Status : 0, answer.Outcome());
}

Task<std::vector<Entity>> DynamicsCrmHelper::SearchEntitiesAsync(std::shared_ptr<IProject> project, QString entityName,
                                                                 QString text, QStringList attributes,
                                                                 std::stop_token token) {
  const auto self = shared_from_this();
  // One condition for each pair of word and attribute, of which a single one suffices. "Doe, Jane"
  // in two attributes makes four conditions, so records with only "Jane" are found too.
  FilterExpression anyWord{.FilterOperator = LogicalOperator::Or};
  for (const QString& word : text.replace(',', ' ').split(' ', Qt::SkipEmptyParts))
    for (const QString& attribute : attributes)
      if (!attribute.isEmpty())
        anyWord.Conditions.push_back({attribute.toLower(), ConditionOperator::BeginsWith, AttributeValue(word)});
  QueryExpression query(entityName.toLower(), {.AllColumns = true});
  query.Criteria.Filters.push_back(std::move(anyWord));
  query.Distinct = true;
  query.TopCount = MostResults;
  try {
    // `AskAsync` takes the addresses by value. If another project is followed while the request
    // runs, this one stays with its CRM.
    auto found = co_await AskAsync(AddressesFor(project),
                                   [=](const auto& way) { return way.RetrieveMultipleAsync(query, token); });
    if (found) co_return std::move(found->Entities);
  } catch (const Exception&) {
    throw Explain(std::current_exception());
  }
  throw CrmException(OperationFailed, Res::Get("Crm.NotTheCrm"));
}

Task<Entity> DynamicsCrmHelper::RetrieveEntityAsync(std::shared_ptr<IProject> project, QString entityName, QString id,
                                                    std::stop_token token) {
  const auto self = shared_from_this();
  // An ID that cannot be read ends here, without a request, as a missing record.
  const auto record = readId(id);
  if (!record) throw CrmException(MissingCrmData, Res::Get("Crm.NoRecord"));
  try {
    Entity found = co_await AskAsync(AddressesFor(project), [=](const auto& way) {
      return way.RetrieveAsync(entityName.toLower(), *record, {.AllColumns = true}, token);
    });
    // A record without an ID counts as not found and ends like the fault that `Explain`
    // recognizes.
    if (!found.Id.isNull()) co_return found;
  } catch (const Exception&) {
    throw Explain(std::current_exception());
  }
  throw CrmException(MissingCrmData, Res::Get("Crm.NoRecord"));
}

Task<ContactUpdateResult> DynamicsCrmHelper::UpdateContactAsync(std::shared_ptr<IProject> project,
                                                                std::vector<FilePath> files, UIProgress progress,
                                                                std::stop_token token) {
  const auto self = shared_from_this();
  if (!_network->IsInternet()) co_return {OperationFailed, Res::Get("Crm.NoNetwork")};
  // Joins the two reasons to stop, the user's wish and the loss of the network, in one token for
  // `ContactUpdate`. Copies of a stop source share their state, so the callbacks may hold their
  // own.
  std::stop_source end;
  const std::stop_callback byUser(token, [end]() mutable { end.request_stop(); });
  bool isOffline = false;
  const QMetaObject::Connection losing =
      QObject::connect(_network.get(), &Platform::INetworkStatus::NetworkStatusChanged, [&, end]() mutable {
        // Other changes of the network do not matter as long as the internet is still reached.
        if (_network->IsInternet()) return;
        isOffline = true;
        end.request_stop();
      });
  // Disconnects on every way out. It is declared after `isOffline`, so it is destroyed before it,
  // and the slot cannot write to a variable that is gone.
  const Subscription forgetting([losing] { QObject::disconnect(losing); });

  // Must come before `RememberInstance`, because it makes the helper follow this project.
  const CrmAddresses crm = AddressesFor(project);
  RememberInstance(*project);
  try {
    // The temporary `ContactUpdate` lives until the whole expression has been evaluated, and so
    // until `RunAsync` has ended.
    co_return co_await ContactUpdate(self, crm, project, progress, end.get_token()).RunAsync(std::move(files));
  } catch (const OperationCanceledException&) {
    // Both reasons arrive as the same exception; only the flag tells a lost network, which is a
    // failure, from a cancellation.
    if (isOffline) {
      logger.Error("Impossible to access Dynamics 365 server " + crm.Server);
      co_return {OperationFailed, Res::Get("Crm.NoNetwork")};
    }
    logger.Info("Cancellation requested by user.");
    co_return {OperationCancelled};
  } catch (const Exception&) {
    const CrmException reason = Explain(std::current_exception());
    co_return {reason.Result, reason.what()};
  }
}

}  // namespace Ivra::DynamicsCrmPlugin
