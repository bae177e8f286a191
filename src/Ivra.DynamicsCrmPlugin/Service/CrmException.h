#pragma once
#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::DynamicsCrmPlugin {

/// How something that was asked of the CRM has ended.
enum class DynamicsCrmServiceResultsType {
  None,
  AccessTokenMissing,
  MissingCrmData,
  OperationCancelled,
  OperationFailed,
  OperationSucceeded,
};

/// The CRM could not be asked, or refused. The message says in the user's words why, and what to do. It may tell of
/// people, so no log gets it.
class CrmException final : public Exception {
 public:
  CrmException(DynamicsCrmServiceResultsType result, const QString& message) : Exception(message), Result(result) {}

  DynamicsCrmServiceResultsType Result;
};

/// What a failed call means for the user. What is a `CrmException` already stays as it is.
CrmException Explain(const std::exception_ptr& failure);

}  // namespace Ivra::DynamicsCrmPlugin
