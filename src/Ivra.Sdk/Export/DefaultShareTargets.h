#pragma once

/// The ids of the export targets that are always there.
namespace Ivra::Sdk::DefaultShareTargets {

/// Lets the user choose between mailing, copying, saving and opening.
constexpr auto WindowsShareUITarget = "WindowsShareUITarget";
constexpr auto WindowsFilePickerTarget = "WindowsFilePickerTarget";
/// Opens what is exported with the system. No menu offers it: it serves only callers that name it.
constexpr auto WindowsOpenFileTarget = "WindowsOpenFileTarget";

}  // namespace Ivra::Sdk::DefaultShareTargets

namespace Ivra {
namespace DefaultShareTargets = Sdk::DefaultShareTargets;
}
