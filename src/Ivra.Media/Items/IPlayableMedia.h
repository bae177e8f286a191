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

// What the extension of an item that plays may be. All answers hold once the item is prepared.
namespace Ivra::Media {

class IPlayableMedia {
 public:
  virtual ~IPlayableMedia() = default;

  /// In pixels, upright. Empty where the file does not tell.
  virtual QSize MediaSize() const = 0;
  virtual Milliseconds Duration() const = 0;
  /// Null where the item is no file.
  virtual std::shared_ptr<Framework::IIvraFile> File() const = 0;

  /// Width over height; 4:3 without a size.
  double AspectRatio() const {
    return MediaSize().isEmpty() ? 4.0 / 3 : 1.0 * MediaSize().width() / MediaSize().height();
  }
};

class IPlayableVideo {
 public:
  virtual ~IPlayableVideo() = default;

  /// Without a position: the frame at ten seconds, or in the middle of a shorter film. Null once the token has stopped.
  virtual Task<std::shared_ptr<Core::ImageInfo>> GetFrameAtPosition(std::optional<Milliseconds> position,
                                                                    std::stop_token token) = 0;

  /// Its frames are a whole sphere, unrolled. Set by the panorama that shows it.
  bool Is360 = false;
};

class IPlayableMusic {
 public:
  virtual ~IPlayableMusic() = default;

  /// May be null.
  virtual std::shared_ptr<Core::ImageInfo> Cover() const = 0;
};

/// What one item plays: a single file, or a list that counts as one time line.
struct MediaSources {
  std::vector<std::shared_ptr<IPlayableMedia>> Entries;
  bool IsPlaylist = false;
};

}  // namespace Ivra::Media
