/*
 * Reads the fault that the service sends, with the chain of faults inside it, and shortens any
 * failure to a line for the log.
 */
#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"

#include "Ivra.DynamicsCrmSdk/Utilities/XmlElement.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"

namespace Ivra::DynamicsCrmSdk {

std::shared_ptr<const OrganizationServiceFault::Details> OrganizationServiceFault::LoadFromXml(
    const XmlElement& element) {
  // Ends the recursion: the innermost fault still has to hold an InnerFault element, but an empty
  // one. Where that element is absent, Require throws.
  if (element.Children.empty()) return nullptr;
  Details fault;
  fault.TraceText = element.TextOf(QLatin1String("TraceText"));
  fault.InnerFault = LoadFromXml(element.Require(QLatin1String("InnerFault")));
  fault.ErrorCode = DynamicsCrmSdk::LoadFromXml<qint32>(element.Child(QLatin1String("ErrorCode")));
  fault.Message = element.TextOf(QLatin1String("Message"));
  fault.Timestamp = DynamicsCrmSdk::LoadFromXml<QDateTime>(element.Child(QLatin1String("Timestamp")));
  return std::make_shared<Details>(std::move(fault));
}

QString LogText(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const OrganizationServiceFault& fault) {
    // The handlers run from the derived type to the base. With ServiceCallException first, a fault
    // would lose its code.
    return QString("[%1] fault %2").arg(Framework::HttpStatusName(fault.Status)).arg(fault.Fault.ErrorCode);
  } catch (const ServiceCallException& call) {
    return call.Status > 0 ? QString("[%1]").arg(Framework::HttpStatusName(call.Status)) : QString("no answer");
  } catch (const std::exception& other) {
    return Framework::Describe(failure);
  }
}

}  // namespace Ivra::DynamicsCrmSdk
