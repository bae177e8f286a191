#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Media/Items/IPlayableMedia.h"

namespace Ivra::Media {

/// The friendly name of its file.
QString NameOf(const IPlayableMedia& media);

/// Opens any file for reading; a cloud's without fetching all of it first.
Task<std::shared_ptr<ByteStream>> OpenForStreamingAsync(const std::shared_ptr<IIvraFile>& file);

}  // namespace Ivra::Media
