#pragma once
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::UI {
class ExportHelper;
}

// From what is to be sent to the files that hold it.
namespace Ivra::UI::Export {

/// All of a package but its provider; nothing where there is nothing to export.
std::optional<DataPackage> Describe(const ExportArgs& args, const ExportHelper& helper);

/// Writes one file after the other into a new folder. What cannot be written is left out, and the user is told.
Task<std::vector<FilePath>> ProduceAsync(ExportArgs args, std::shared_ptr<ExportHelper> helper, FilePath folder,
                                         UIProgress progress, std::stop_token token);

}  // namespace Ivra::UI::Export
