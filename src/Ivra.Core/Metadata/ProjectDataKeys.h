#pragma once

/// The keys of a project's data that forms, connectors, exports and dialogs share.
namespace Ivra::Core::ProjectDataKeys {

inline constexpr char Budget[] = "finance.budget";
inline constexpr char Email[] = "email";
inline constexpr char FirstName[] = "firstname";
inline constexpr char LastName[] = "lastname";
inline constexpr char Organization[] = "organization";
inline constexpr char PhoneNumber[] = "phoneNumber";
inline constexpr char Address[] = "address";
inline constexpr char DynamicsCrmOpportunity[] = "dynamicsCrm.opportunity";
inline constexpr char ProjectName[] = "project.name";
inline constexpr char ActivitiesSessionId[] = "activities.sessionId";

}  // namespace Ivra::Core::ProjectDataKeys
