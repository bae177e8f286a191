#pragma once
#include "Ivra.Framework/Storage/Streams/ByteStream.h"
#include "Ivra.Media/Playback/Internal/MpvLibrary.h"

namespace Ivra::Media {

/// Fills in `stream` so that mpv can read these bytes, on a thread of mpv's own, until it closes the stream.
void ServeStream(Framework::BlockingReader reader, mpv_stream_cb_info& stream);

}  // namespace Ivra::Media
