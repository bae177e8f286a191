#pragma once
#include <deque>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "Ivra.UI/Controls/Board/Input/Pointer.h"

namespace Ivra::UI {

enum class GesturePhase { Started, Delta, InertiaStarting, Completed };

/// One step of a gesture, in board pixels.
struct Gesture {
  GesturePhase Phase = GesturePhase::Delta;
  QPointF From;  // The fingers' centre before the step…
  QPointF To;    // …and after it.
  double Scale = 1;
  double Rotation = 0;  // In degrees, clockwise.
  double Radius = 0;    // From the fingers' centre to each of them, on average.
  QPointF Travel;       // Of the centre, since the first press.
  QPointF Velocity;     // In pixels a millisecond, while it glides.
  Milliseconds Age{};   // Since the first press.
  bool IsInertial = false;

  bool ScalesOrTurns() const { return Scale != 1 || Rotation != 0; }
};

/// Makes drags, pinches, turns and flings of the fingers on one item. It knows no window and no clock.
/// A tap gives no gesture; a finger that joins or leaves moves nothing.
class GestureRecognizer {
 public:
  using Gestures = std::vector<Gesture>;

  /// Completes a glide. The finger starts no gesture before it has strayed as far as `slop`.
  Gestures Press(const Pointer& pointer, double slop = 0);
  /// All that moved in one event of the device, so that two fingers that travel together do not pinch.
  Gestures Move(std::span<const Pointer> pointers);
  /// After the last finger, a gesture completes or begins to glide.
  Gestures Release(const Pointer& pointer);
  /// `time` is counted from the release. The path does not depend on how often this is called.
  Gestures Glide(Milliseconds time);
  /// Forgets all fingers, and completes what had started.
  Gestures Cancel();

  bool IsTouched() const { return !_contacts.empty(); }
  /// How far the farthest finger has been from where it went down.
  double Reach() const { return _reach; }
  /// How far that finger is now from where it went down.
  double WayOf(PointerId pointer) const;
  bool IsGliding() const { return _glide.has_value(); }

 private:
  struct Contact {
    QPointF Origin;
    QPointF Before;
    QPointF Now;
    double Slop;  // How far it may stray before a gesture starts.
  };
  struct Sample {
    Milliseconds Time;
    QPointF Travel;
  };
  struct Flight {
    QPointF Velocity;
    QPointF Flown;
  };

  Gesture solve() const;
  QPointF velocityAt(Milliseconds release) const;

  std::map<PointerId, Contact> _contacts;
  std::deque<Sample> _recent;
  std::optional<Flight> _glide;
  Milliseconds _firstPress{};
  double _reach = 0;
  bool _started = false;
};

}  // namespace Ivra::UI
