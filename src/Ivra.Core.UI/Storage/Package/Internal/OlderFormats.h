#pragma once

#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"

// Packages that earlier versions wrote. A list that is missing counts as empty; a key that is there twice is damage.
namespace Ivra::Core::UI {

/// A "data.json" for the project, and one in a folder for each instance.
namespace V2Importer {
ProjectStateData Import(const ZipUnpacker& package);
}

/// One "state.json", in which all instances stand side by side.
namespace V3Importer {
ProjectStateData Import(const ZipUnpacker& package);
}

}  // namespace Ivra::Core::UI
