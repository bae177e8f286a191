#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Sdk {
class IProject;
}

namespace Ivra::BasePlugin {

/// What all pages together may keep in a project, in bytes of its stored state: half of what can be opened again.
constexpr qint64 MostKeptByPages = 128 << 20;

/// How long the value is as JSON, at most. Looks at each letter, and writes nothing.
qint64 PrintedSize(const Json& value);
/// The project's data, and that of all instances that show pages.
qint64 KeptByPages(const Sdk::IProject& project);

}  // namespace Ivra::BasePlugin
