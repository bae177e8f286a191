#pragma once
#include "Ivra.Sdk/Export/IExportHelper.h"

/// A picture leaves as its own file where it can, and is encoded anew only for what was done to it.
namespace Ivra::BasePlugin::ImageExport {

/// Whether only the view knows how it looks.
bool NeedsView(const IItemInstance& instance);

/// In lower case, with its dot. It always names the format that `RunAsync` writes.
QString ExtensionOf(const IItemInstance& instance);

Task<> RunAsync(ExportData data, std::shared_ptr<IItemInstance> instance, std::shared_ptr<IExportHelper> helper);

}  // namespace Ivra::BasePlugin::ImageExport
