#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Common {

/// What users read. Until it gets a name of its own, a note goes by its first words. All else that is no file is named
/// after its kind, in no language: "CorkBoard".
QString LabelOf(const Sdk::IItemInstance& instance);

}  // namespace Ivra::Common
