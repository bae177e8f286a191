#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::BasePlugin {

/// The page as a file that works outside the application: each "<kova />" in it becomes a script that knows the data of
/// the instance and its project, and the ink on the instance's pages.
Task<QByteArray> ToStandalonePageAsync(QString page, std::shared_ptr<IItemInstance> instance);

}  // namespace Ivra::BasePlugin
