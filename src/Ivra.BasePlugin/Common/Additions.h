#pragma once
#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::BasePlugin {

enum class InkLeaves { No, Yes };

/// For kinds whose files have no room for what people have stuck on them, or drawn: the user hears that it stays here.
void TellWhatStays(const ExportData& data, const IItemInstance& instance, InkLeaves ink);

}  // namespace Ivra::BasePlugin
