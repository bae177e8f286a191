#pragma once
#include "Ivra.Sdk/Settings/ISettings.h"

/// What an administrator sets. It stands among the accounts, whose settings no universe's source can change.
namespace Ivra::DynamicsCrmPlugin::CrmSettings {

/// The service that lists a user's CRMs, which is also what its tokens are for.
constexpr Sdk::Setting<QString> Discovery{u"kova.accounts.microsoft.dynamicsDiscovery",
                                          "https://globaldisco.crm.dynamics.com"};
/// The CRM of contact forms that name none, and its API.
constexpr Sdk::Setting<QString> ServerAddress{u"kova.accounts.microsoft.dynamicsServer"};
constexpr Sdk::Setting<QString> OrganizationUri{u"kova.accounts.microsoft.dynamicsOrganization"};
/// How customers reach whoever presents.
constexpr Sdk::Setting<QString> CounsellorMail{u"kova.accounts.microsoft.counsellorMail"};
constexpr Sdk::Setting<QString> CounsellorPhone{u"kova.accounts.microsoft.counsellorPhone"};

}  // namespace Ivra::DynamicsCrmPlugin::CrmSettings
