#pragma once
#include <map>

#include "Ivra.Framework/Storage/Streams/ByteStream.h"
#include "Ivra.Sdk/Documents/SlideshowData.h"

namespace Ivra::DocumentConversionPlugin {

struct PowerPointDeck {
  /// In points. Linked shapes are hotspots; a shape whose text is "@" and one word is a text box.
  SlideshowData Data;
  /// The parts of the file that hold such texts, by name and without them: they must not be in the slides' pictures.
  std::map<QString, QByteArray> EmptiedParts;
};

/// For the pool. Fails, in the user's words, for a file that is damaged or needs a password.
PowerPointDeck ReadPowerPoint(const Framework::BlockingReader& file);

}  // namespace Ivra::DocumentConversionPlugin
