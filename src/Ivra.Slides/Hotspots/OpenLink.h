#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::Slides {

/// What a linking hotspot does on the board: shows the item that it names, at the anchor's page, or else imports
/// its web address. Anything else is only logged; no program is ever started.
void OpenLink(const IWorkspaceItemInstance& instance, const PoiBase& poi, ItemInstanceShowSource from);

}  // namespace Ivra::Slides
