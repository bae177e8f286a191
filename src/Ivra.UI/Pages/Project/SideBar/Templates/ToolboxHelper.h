#pragma once

/// The toolbox folders whose items join the built-in groups, in lower case.
namespace Ivra::UI::ToolboxHelper {

constexpr auto Notes = "notes";
constexpr auto Papers = "papers";

}  // namespace Ivra::UI::ToolboxHelper
