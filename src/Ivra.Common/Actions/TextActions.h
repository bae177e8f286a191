#pragma once
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

// Entries for the menu of an item that keeps a text in its data, under "text".
namespace Ivra::Common {

/// Turns the site's handwriting into that text, or, where it has done so, brings the ink back and drops the text.
/// Without a site, or once that is gone, it only closes the menu. A new view calls again, with its own site.
void EnsureInkManipulationAction(IWorkspaceItemInstance& instance, QPointer<AnnotationSite> site);

/// Gives the keyboard to the text.
void EnsureAddTextAction(IWorkspaceItemInstance& instance, std::weak_ptr<Sdk::ITextInput> target);

}  // namespace Ivra::Common
