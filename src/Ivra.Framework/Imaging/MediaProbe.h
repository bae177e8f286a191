#pragma once
#include <QIODevice>
#include <QImage>
#include <chrono>
#include <optional>

// For the pool: what a video or a sound holds, without playing it. The decoders are loaded at the first call.
// The answer is nothing for what is neither, and where the decoders are not installed.
namespace Ivra::Framework {

struct MediaFacts {
  std::chrono::milliseconds Duration{0};
  QSize VideoSize;  ///< As it is shown. Empty for a sound, also one with a cover.
  bool HasSound = false;
};

std::optional<MediaFacts> ReadMediaFacts(QIODevice& device);

/// A frame of a video or the cover of a sound: upright, and made smaller to fit.
/// Without a position, any early frame; beyond the end, the last.
std::optional<QImage> ReadMediaStill(QIODevice& device, int maxSize,
                                     std::optional<std::chrono::milliseconds> position = {});

}  // namespace Ivra::Framework
