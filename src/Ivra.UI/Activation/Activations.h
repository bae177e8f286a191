#pragma once
#include "Ivra.Platform/Processes/SingleInstance.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"

namespace Ivra::UI {

/// What a command line asks for: a verb, a "kova:" address, or files by their paths or "file:" addresses.
/// Never null: arguments that make no sense give an activation that says so.
std::shared_ptr<IAppActivation> ActivationFromArgs(const Platform::Invocation& invocation);

}  // namespace Ivra::UI
