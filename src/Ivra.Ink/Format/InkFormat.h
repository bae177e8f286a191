#pragma once
#include <QByteArray>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Ink/Strokes/InkStroke.h"

// The Ink Serialized Format (ISF). One of our units is 1/96 inch there. All this is meant for the pool.
namespace Ivra::Ink {

class DamagedInkException : public Exception {
 public:
  explicit DamagedInkException(const QString& why, std::vector<InkStroke> readable = {})
      : Exception("The ink cannot be read: " + why), Why(why), Readable(std::move(readable)) {}

  QString Why;
  /// The strokes that were whole: good for showing, but storing them would lose the rest.
  std::vector<InkStroke> Readable;
};

/// Takes a raw stream, a GIF picture that carries one, or Base64 text of either. Throws `DamagedInkException`.
std::vector<InkStroke> ReadInk(const QByteArray& data);

/// A raw stream. Places and sizes are rounded to 0.01 mm, pressure to 1,024 steps.
QByteArray WriteInk(std::span<const InkStroke> strokes);

/// The same as Base64, as projects store it.
inline QString WriteInkText(std::span<const InkStroke> strokes) {
  return QString::fromLatin1(WriteInk(strokes).toBase64());
}

/// A GIF picture of the ink, for any browser, that carries the raw stream too. A pixel is one unit.
QByteArray WriteInkGif(std::span<const InkStroke> strokes);

}  // namespace Ivra::Ink
