/*
 * Turns whatever a call to the CRM has thrown into one `CrmException`, with a result for the
 * program and a text for the user. The status of a failed call chooses its text in `WordsFor`.
 */
#include "Ivra.DynamicsCrmPlugin/Service/CrmException.h"

#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

constexpr qint32 ObjectDoesNotExist = -2147220969;

QString WordsFor(int status) {
  switch (status) {
    case 0:
      return Res::Get("Crm.NoAnswer");
    case 401:
    case 403:
      return Res::Get("Crm.NoAccess");
    case 413:
      return Res::Get("Crm.TooLarge");
    case 429:
    case 503:
      return Res::Get("Crm.Busy");
    default:
      break;
  }
  // A status below 400 in a failed call means that something answered, but not as the CRM does.
  // From 400 on it is a refusal, named by its status.
  return status < 400 ? Res::Get("Crm.NotTheCrm") : Res::Format("Crm.Refused", Framework::HttpStatusName(status));
}

}  // namespace

CrmException Explain(const std::exception_ptr& failure) {
  using enum DynamicsCrmServiceResultsType;
  try {
    std::rethrow_exception(failure);
  } catch (const CrmException& explained) {
    // Must be caught before `std::exception`, which would turn a result such as `MissingCrmData`
    // into `OperationFailed`.
    return explained;
  } catch (const DynamicsCrmSdk::OrganizationServiceFault& fault) {
    if (fault.Fault.ErrorCode == ObjectDoesNotExist) return {MissingCrmData, Res::Get("Crm.NoRecord")};
    return {OperationFailed, Res::Format("Crm.Refused", fault.Fault.Message)};
  } catch (const DynamicsCrmSdk::ServiceCallException& call) {
    return {OperationFailed, WordsFor(call.Status)};
  } catch (const std::exception&) {
    return {OperationFailed, MessageOf(failure)};
  }
}

}  // namespace Ivra::DynamicsCrmPlugin
