#pragma once
#include <QPointF>
#include <deque>
#include <map>
#include <optional>

namespace Ivra::CatalogPlugin {

/// Makes pans, zooms, glides and taps of the fingers on a map. It knows no window and no clock: lengths are in the
/// map's pixels, and times in milliseconds.
class MapFingers {
 public:
  struct Motion {
    QPointF Pan;
    QPointF Middle;     ///< Of all fingers.
    double Levels = 0;  ///< To zoom in by, around their middle.
  };
  /// What the last finger leaves: one of them, or nothing.
  struct Parting {
    std::optional<QPointF> Tap;    ///< Where.
    std::optional<QPointF> Glide;  ///< How fast, in pixels a second.
  };

  void Press(int finger, QPointF position, ulong time);
  /// Nothing while it may still be a tap.
  std::optional<Motion> Move(const std::map<int, QPointF>& moved, ulong time);
  Parting Release(int finger, ulong time);
  /// Somebody else has them.
  void LetGo();

 private:
  struct Sample {
    ulong Time;
    QPointF Middle;
  };

  std::pair<QPointF, double> middleAndSpread() const;

  std::map<int, QPointF> _fingers;
  std::deque<Sample> _samples;  // Of a drag's last moments.
  QPointF _pressed;
  bool _isTap = false;
};

}  // namespace Ivra::CatalogPlugin
