#pragma once
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Sdk {

/// What the view-model of an item that plays also is: `std::dynamic_pointer_cast<IMediaView>(ExtensionView())`.
class IMediaView {
 public:
  virtual ~IMediaView() = default;

  virtual bool IsPlaying() const = 0;
  virtual bool HasFailed() const = 0;
  /// For the standby screen, where nobody draws.
  virtual void DisableAnnotation() = 0;

  /// Also when it has failed, so that nobody waits for ever. Not while it loops, and never before the event loop's
  /// next turn after the view was made. A handler may close the instance.
  Event<> MediaEnded;
};

}  // namespace Ivra::Sdk
