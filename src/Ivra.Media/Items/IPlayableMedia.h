#pragma once
#include <QSize>
#include <stop_token>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Framework {
class IIvraFile;
}
namespace Ivra::Core {
class ImageInfo;
}

// The extension of an item that plays is an `IPlayableMedia`, and a film's or a song's also one of the others. Ask them
// once the item is prepared.
namespace Ivra::Media {

class IPlayableMedia {
 public:
  virtual ~IPlayableMedia() = default;

  /// The size of the upright picture in pixels. Empty where the file does not tell.
  virtual QSize MediaSize() const = 0;
  virtual Milliseconds Duration() const = 0;
  /// The file that is played; null for an item that has none.
  virtual std::shared_ptr<Framework::IIvraFile> File() const = 0;

  /// Width over height of the picture; 4:3 if its size is not known.
  double AspectRatio() const {
    return MediaSize().isEmpty() ? 4.0 / 3 : 1.0 * MediaSize().width() / MediaSize().height();
  }
};

class IPlayableVideo {
 public:
  virtual ~IPlayableVideo() = default;

  /// A picture of the film at that time. Without a position, that is at ten seconds, or in the middle of a shorter
  /// film. Null once the token has stopped.
  virtual Task<std::shared_ptr<Core::ImageInfo>> GetFrameAtPosition(std::optional<Milliseconds> position,
                                                                    std::stop_token token) = 0;

  /// Whether the film's frames show a whole sphere, unrolled. Set by the panorama that shows the film.
  bool Is360 = false;
};

class IPlayableMusic {
 public:
  virtual ~IPlayableMusic() = default;

  /// The song's cover, or null.
  virtual std::shared_ptr<Core::ImageInfo> Cover() const = 0;
};

/// What one item plays: a single file, or a list that counts as one time line.
struct MediaSources {
  std::vector<std::shared_ptr<IPlayableMedia>> Entries;
  bool IsPlaylist = false;
};

}  // namespace Ivra::Media
