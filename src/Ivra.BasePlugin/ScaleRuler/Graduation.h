#pragma once
#include <QString>
#include <vector>

namespace Ivra::BasePlugin {

/// The marks of a ruler that is `width` x `height` pixels large, and stands for `length` centimetres.
struct Graduation {
  struct Tick {
    double X;
    double Length;
  };
  struct Label {
    QString Text;
    double X;  // Of its tick.
  };

  Graduation() = default;
  /// A length below a centimetre, or a ruler too small to read, has no marks.
  Graduation(double length, double width, double height);

  std::vector<Tick> Ticks;
  std::vector<Label> Labels;
};

}  // namespace Ivra::BasePlugin
