#pragma once
#include <QImage>
#include <optional>

namespace Ivra::Framework {

/// By how much a JPEG's reader is to shrink it: 1, 2, 4 or 8. That spares most of the decoding, and leaves exactly the
/// length that is wanted or at least half as much again, from which letters stay sharp. A photo that would take more
/// memory than one picture may is shrunk until it fits.
int ShrinkingOf(QSize size, std::optional<int> maxSize);

/// Reads a JPEG in the colours of printing inks, which Qt takes for those of light. It has at least `maxSize` pixels
/// on its longer side, unless the photo has fewer. Nothing for all other JPEGs. Leaves the device where it is.
std::optional<QImage> ReadInkedJpeg(QIODevice& device, std::optional<int> maxSize);

}  // namespace Ivra::Framework
