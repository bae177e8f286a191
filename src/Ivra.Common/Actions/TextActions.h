#pragma once
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

// Entries for the menu of an item that keeps a text in its data, under "text".
namespace Ivra::Common {

/// Adds an action that adds the handwriting on `site` to the item's text; pressed again, it brings back the ink, and
/// the text as it was before. Without a site, or once that is gone, the action only closes the menu: each new view has
/// to call this with its own site.
void EnsureInkManipulationAction(IWorkspaceItemInstance& instance, QPointer<AnnotationSite> site);

/// Adds an action that gives the keyboard to the item's text.
void EnsureAddTextAction(IWorkspaceItemInstance& instance, std::weak_ptr<Sdk::ITextInput> target);

}  // namespace Ivra::Common
