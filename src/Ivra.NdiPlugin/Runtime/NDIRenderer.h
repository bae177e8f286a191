#pragma once
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.NdiPlugin/Runtime/NdiRuntime.h"

namespace Ivra::NdiPlugin {

/// Receives one source for as long as it lives, and plays its sound. A source that leaves the network is no failure:
/// frames only stop coming.
class NDIRenderer {
 public:
  /// Fails where the runtime cannot be set up.
  NDIRenderer(NdiRuntime& runtime, Platform::ILiveMedia& media, const QString& source, const QString& receiverName);

  /// With the shape in which it is to be shown, as width by height; that is above 0.
  Event<QImage, double> VideoFrameReceived;

  /// False for good once the speakers have failed.
  bool IsAudioEnabled() const { return _speakers != nullptr; }
  const QString& WebControlUrl() const { return *_webControlUrl; }

 private:
  void onFrame(const QImage& frame);

  Platform::LiveFeed _feed{[this](const QImage& frame) { onFrame(frame); }};
  Platform::ILiveMedia::Running _speakers;
  std::shared_ptr<QString> _webControlUrl = std::make_shared<QString>();
  QSize _size;
  double _ratio = 0;
  Subscription _receiving;
};

}  // namespace Ivra::NdiPlugin
