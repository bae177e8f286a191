#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::WebVisualizerPlugin {

/// Hands the address to the application that the user has chosen for it. Fails where none takes it.
Task<> LaunchAsync(QUrl address);
/// Refuses what is no web address: it may come from the service.
Task<> OpenInBrowserAsync(QUrl address);

}  // namespace Ivra::WebVisualizerPlugin
