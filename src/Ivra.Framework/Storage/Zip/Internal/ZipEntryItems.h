#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/Zip/ZipEntryTree.h"

namespace Ivra::Framework {

/// The items of a zip's tree, made a few at a time. Gives the top one, which stands in for the zip.
Task<std::shared_ptr<IIvraStoreItem>> MakeEntryItemsAsync(std::shared_ptr<IIvraFile> zip, IvraZipArchiveEntryData root);

}  // namespace Ivra::Framework
