#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::Slides {

/// The item that a link in `from` names, or null. The link may be escaped, and have a query and an anchor.
std::shared_ptr<Core::Item> FindLinkedItem(const Core::Item& from, const QString& link);

/// Follows a hotspot's link on the board: shows the item that the link names, at the page of its anchor, or else
/// imports the link's web address. Anything else is only logged; no program is ever started.
void OpenLink(const IWorkspaceItemInstance& instance, const PoiBase& poi, ItemInstanceShowSource from);

}  // namespace Ivra::Slides
