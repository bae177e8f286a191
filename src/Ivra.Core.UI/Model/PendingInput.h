#pragma once
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Core::UI {

/// Stores what people are still typing on the board's items. For what a user asks for, such as saving, exporting and
/// leaving, and for the last backup; never for the regular ones, which must not end anybody's typing.
void StorePendingInput(const IProject& project);

/// Lets the board's items write what they have gathered. It disturbs nobody.
void StoreGatheredData(const IProject& project);
/// The same for one item, and all that is attached to it.
void StoreGatheredData(const Sdk::IWorkspaceItemInstance& shown);

/// Lets what runs on the board write where it is. Only for a project that closes to be opened anew.
void StoreRuns(const IProject& project);

}  // namespace Ivra::Core::UI
