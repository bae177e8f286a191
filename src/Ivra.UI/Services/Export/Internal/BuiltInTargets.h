#pragma once
#include "Ivra.Sdk/Export/IExportService.h"

namespace Ivra::UI::Export {

/// Those of DefaultShareTargets.h, in its order.
IExportService::Targets BuiltInTargets();

}  // namespace Ivra::UI::Export
