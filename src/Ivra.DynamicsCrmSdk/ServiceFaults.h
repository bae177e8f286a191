#pragma once
#include <QDateTime>
#include <chrono>
#include <memory>
#include <optional>

#include "Ivra.Framework/Core/Exceptions.h"

// How a call to the CRM fails. Their texts may tell of people: show them, but log only `LogText`.
namespace Ivra::DynamicsCrmSdk {

class XmlElement;

/// No usable answer came.
class ServiceCallException : public Exception {
 public:
  ServiceCallException(int status, const QString& message) : Exception(message), Status(status) {}

  /// 0 where there was no answer, or only half of one.
  int Status;
};

/// The service's own word on why it refuses.
class OrganizationServiceFault final : public ServiceCallException {
 public:
  struct Details {
    qint32 ErrorCode = 0;
    QString Message;
    QDateTime Timestamp;
    QString TraceText;
    std::shared_ptr<const Details> InnerFault;
  };

  OrganizationServiceFault(int status, Details fault)
      : ServiceCallException(status, fault.Message), Fault(std::move(fault)) {}

  /// Null for an element without content. Fails for one that is incomplete.
  static std::shared_ptr<const Details> LoadFromXml(const XmlElement& element);

  Details Fault;
};

/// The status and the code alone.
QString LogText(const std::exception_ptr& failure);

}  // namespace Ivra::DynamicsCrmSdk
