#pragma once

/// Names on users' disks.
namespace Ivra::Core::UI::StorageNames {

constexpr auto PackageExtension = ".kova";
constexpr auto UniverseExtension = ".kvuniverse";

/// In the root of a source; it holds the universes.
constexpr auto ProductFolder = "Kovalis";
constexpr auto EmptyUniverseFolder = "_emptyUniverse";
/// In a universe; it holds a folder for each project.
constexpr auto ProjectsFolder = "_projects";

// In a package, in a session, and (the folders) beside a package.
constexpr auto MetadataFile = "meta.json";
constexpr auto StateFile = "state.json";
constexpr auto ImportedFolder = "imported";
constexpr auto CapturesFolder = "captures";

}  // namespace Ivra::Core::UI::StorageNames

namespace Ivra {
namespace StorageNames = Core::UI::StorageNames;
}
