#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core {

/// The values of some side files or data files of one folder, as its item would have them, but without building that.
/// The last file wins. Null stands for one that is not there, and what cannot be read is logged.
Task<std::shared_ptr<MetadataContainer>> ReadSideFilesAsync(std::vector<std::shared_ptr<IIvraFile>> files);

}  // namespace Ivra::Core
