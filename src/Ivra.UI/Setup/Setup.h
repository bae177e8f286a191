#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI/Activation/AppActivation.h"
#include "Ivra.UI/Setup/SetupHandler.h"

/// The life of the application, from an empty container to an empty container.
namespace Ivra::UI::Setup {

/// Opens the log and registers all services. It builds next to none of them, and starts no stage.
void StartMeUp(SetupHandler handler, Framework::ApplicationTheme systemTheme = Framework::ApplicationTheme::Light);

/// Opens the window, if need be, and hands the activation to its page.
void ActivateShell(std::shared_ptr<IAppActivation> activation);

// The stages of a start. Each runs once, at its first request and after those above it; one that failed stays failed.

/// What work without a window needs.
Task<> EnsureMinimalServicesInitializedAsync();
/// What the first page needs.
Task<> EnsureShellInitializedAsync();
/// All the rest, once the window has drawn.
Task<> EnsureShellFullyInitializedAsync();

/// The last net, for a failure that nobody caught: it is logged and reported, and the program goes on. Any thread.
void OnUnHandledException(std::exception_ptr failure) noexcept;

/// Closes the window, ends all services, and the log last.
void ShutDown();

}  // namespace Ivra::UI::Setup
