#pragma once
#include <QString>

namespace Ivra::DynamicsCrmPlugin {

/// Where a CRM is.
struct CrmAddresses {
  /// Where people use it: "https://contoso.crm4.dynamics.com". Tokens are asked for that, and links begin with it.
  QString Server;
  /// Its API: "https://contoso.api.crm4.dynamics.com".
  QString Organization;

  bool AreKnown() const { return !Server.isEmpty() && !Organization.isEmpty(); }
  bool operator==(const CrmAddresses&) const = default;
};

/// Without blanks around it and the last slash.
QString TidyAddress(QString address);

/// By https, or within this computer by http.
bool IsSafeForTokens(const QString& address);

/// Whether the names alone tell that a token for the one may go to the other. A stranger's universe may name a real
/// CRM, and its own server as the API.
bool BelongTogether(const CrmAddresses& addresses);

}  // namespace Ivra::DynamicsCrmPlugin
