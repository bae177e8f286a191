#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

// For exports of many parts, of which one may fail.
namespace Ivra::DocumentConversionPlugin {

/// One part that fails does not fail the whole, but the user hears of it. Gives the failure, if any.
Task<std::exception_ptr> OrSkipAsync(Task<> adding, ExportData data, QString what, QString logText);

/// The same for one part: what that reports becomes progress of the whole.
ExportData PartOf(ExportData whole, int index, int count);

/// Adds so many parts. If none of them can be made, the last one's failure is that of the whole.
Task<> AddEachAsync(int count, ExportData data, std::function<Task<std::exception_ptr>(int index)> add);

}  // namespace Ivra::DocumentConversionPlugin
