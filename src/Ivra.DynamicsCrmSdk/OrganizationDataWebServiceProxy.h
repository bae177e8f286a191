#pragma once
#include "Ivra.DynamicsCrmSdk/Query/QueryExpression.h"
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::DynamicsCrmSdk {

/// A way to one CRM with one token. Make a new one for the next token: it holds nothing else.
///
/// Requests are written and answers read on the pool. Each request is sent once, follows no redirect, and fails with a
/// `ServiceCallException` where it brings no result. A call whose token stops is cancelled; the service may have
/// received it all the same.
struct OrganizationDataWebServiceProxy {
  /// The address of the CRM's API: "https://contoso.api.crm4.dynamics.com".
  QString OrganizationUri;
  QString AccessToken;
  /// The service acts for this user of the CRM. Null for the token's own.
  QUuid CallerId = {};
  /// In seconds: how long the service may be silent. By default 100.
  qint32 Timeout = 0;

  /// Gives the new record's id; null where the answer has none.
  Task<QUuid> CreateAsync(Entity record, std::stop_token token = {}) const;
  /// An empty record where the answer has none.
  Task<Entity> RetrieveAsync(QString entityName, QUuid id, ColumnSet columns, std::stop_token token = {}) const;
  /// Nothing where the answer has no list, not even an empty one.
  Task<std::optional<EntityCollection>> RetrieveMultipleAsync(QueryExpression query, std::stop_token token = {}) const;
  /// Changes only the attributes that the record has here.
  Task<> UpdateAsync(Entity record, std::stop_token token = {}) const;
};

}  // namespace Ivra::DynamicsCrmSdk
