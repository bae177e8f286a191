#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Sdk {

/// The view-model of an item that plays a film or music is also this:
/// `std::dynamic_pointer_cast<IMediaView>(instance->ExtensionView())`.
class IMediaView {
 public:
  virtual ~IMediaView() = default;

  virtual bool IsPlaying() const = 0;
  virtual bool HasFailed() const = 0;
  /// How long it takes until it begins again; 0 if it ends by itself. Only while it plays.
  virtual Milliseconds LoopLength() const = 0;
  /// Also calls off a start that was to come by itself, as between two songs.
  virtual void Pause() = 0;
  /// Keeps ink off the item. The standby screen asks for it, because nobody draws there.
  virtual void DisableAnnotation() = 0;

  /// Raised when the film or music has ended, and also when it has failed, so that nobody waits for ever; but not while
  /// it loops, and never before the event loop's next turn after the view was made. A handler may close the instance.
  Event<> MediaEnded;
};

}  // namespace Ivra::Sdk
