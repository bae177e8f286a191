#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

// For the kinds whose item is one file.
namespace Ivra::BasePlugin {

/// Null for a folder, and for an item that has nothing behind it.
std::shared_ptr<IIvraFile> SourceFileOf(const Core::Item& item);

/// The same, but fails, in words for the user who asked for the export.
std::shared_ptr<IIvraFile> SourceFileToExport(const Core::Item& item);

/// Exports the file's very bytes. Fails where it is missing, or ends before its time.
Task<> ExportSourceCopyAsync(ExportData data, std::shared_ptr<IItemInstance> instance);

}  // namespace Ivra::BasePlugin
