#pragma once
#include "Ivra.Framework/Storage/Streams/ByteStream.h"
#include "Ivra.Media/Playback/Internal/MpvLibrary.h"

namespace Ivra::Media {

/// Lets mpv read those bytes, on a thread of its own, until it closes the stream.
void ServeStream(Framework::BlockingReader reader, mpv_stream_cb_info& stream);

}  // namespace Ivra::Media
