#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Media/Items/IPlayableMedia.h"

namespace Ivra::Media {

/// What people call the film or song. Its file may have a longer or a shorter name.
QString NameOf(const IPlayableMedia& media);

/// Opens a file for reading. One that lies in a cloud need not be fetched whole before.
Task<std::shared_ptr<ByteStream>> OpenForStreamingAsync(const std::shared_ptr<IIvraFile>& file);

/// Size and length of a film. Where the file's cloud does not know them, the film itself is asked.
Task<IvraVideoProperties> GetVideoPropertiesAsync(std::shared_ptr<IIvraFile> file);

}  // namespace Ivra::Media
