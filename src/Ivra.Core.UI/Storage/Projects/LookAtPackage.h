#pragma once

#include "Ivra.Core.UI/Storage/Internal/PackagePlace.h"

namespace Ivra::Core::UI {

/// What has become of the package at that place, which this program knows as `known`: one answer for disks and clouds.
/// What follows from it stands in docs/architecture.md. Fails where a cloud does not answer.
Task<PackageNews> LookAtPackageAsync(PackagePlace place, std::shared_ptr<IProjectFileInfo> known);

}  // namespace Ivra::Core::UI
