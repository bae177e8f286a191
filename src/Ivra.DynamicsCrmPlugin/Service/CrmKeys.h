#pragma once

/// Keys in users' content and projects that only the CRM's items know.
namespace Ivra::DynamicsCrmPlugin::CrmKeys {

// Metadata of a universe, a search item or a contact form.
inline constexpr char ServerAddress[] = "dynamicsCrm.serverAddress";
inline constexpr char OrganizationUri[] = "dynamicsCrm.organizationUri";

// A search item's data.
inline constexpr char LeadId[] = "CrmSearch.LeadId";
inline constexpr char InstanceId[] = "CrmSearch.DynamicsCrmInstanceId";

// The project's data.
inline constexpr char MeetingSubject[] = "crm.meetingsubject";
/// Whose record was copied into the project last, and what that wrote.
inline constexpr char Import[] = "dynamicsCrm.import";
inline constexpr char CounsellorName[] = "commercial.name";
inline constexpr char CounsellorEmail[] = "commercial.email";
inline constexpr char CounsellorPhone[] = "commercial.phonenumber";

}  // namespace Ivra::DynamicsCrmPlugin::CrmKeys
