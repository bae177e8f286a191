#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

/// The page of an instance that shows all slides as thumbnails: "slideSelector:3" while it came from slide 3.
namespace Ivra::SlideshowPlugin::SlideSelector {

/// While this key of the instance is true, a thumbnail is captured rather than turned to.
inline const QString CaptureModeKey = "slide.captureMode";

bool IsShown(const IWorkspaceItemInstance& instance);
/// The id of the current page, or of the one behind the selector; may be empty.
QString SlidePageId(const IWorkspaceItemInstance& instance);

/// The menu's entry that opens and closes it.
void EnsureSelectorAction(IWorkspaceItemInstance& instance);
/// The shortcut that toggles capturing, there only while the selector is.
void EnsureCaptureAction(IWorkspaceItemInstance& instance);

}  // namespace Ivra::SlideshowPlugin::SlideSelector
