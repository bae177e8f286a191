#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::HelixPlugin3D {

/// In an instance's data: 1 while one finger steers its camera, else 0 or missing. Writing it starts and stops that.
inline const QString NavigationKey = "helix.navigation";
/// Marks no project as changed, as it is never restored.
void WriteNavigation(MetadataContainer& data, bool isOn);

/// Icons in the path mini-language.
extern const char Stop3dObjectNavigationIcon[], PanoramaIcon[], StopPanoramaNavigationIcon[];

/// Adds a shortcut that ends the navigation. It shows only meanwhile, and knows nothing but the instance's data.
void EnsureStopNavigationAction(IWorkspaceItemInstance& instance, const QString& icon);

/// Adds a shortcut that starts and ends looking around in a film, and shows which of both it is.
void EnsureVideo360Action(IWorkspaceItemInstance& instance);

}  // namespace Ivra::HelixPlugin3D
