#pragma once
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"
#include "Ivra.UI/Setup/SetupHandler.h"

/// The life of the application, from an empty container to an empty container.
namespace Ivra::UI::Setup {

/// Opens the log and registers all services. It builds next to none of them, and starts no stage (`IStartStages`).
void StartMeUp(SetupHandler handler, Framework::ApplicationTheme systemTheme = Framework::ApplicationTheme::Light);

/// Opens the window, if need be, and hands the activation to its page.
void ActivateShell(std::shared_ptr<IAppActivation> activation);

/// The last net, for a failure that nobody caught: it is logged and reported, and the program goes on. Any thread.
void OnUnHandledException(std::exception_ptr failure) noexcept;

/// Closes the window, stops what runs for the open project, ends all services, and the log last.
void ShutDown();

}  // namespace Ivra::UI::Setup
