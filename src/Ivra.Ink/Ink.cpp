/*
 * Gives each ink colour a fixed value for plain drawing and another for highlighting, where black
 * and any value outside the list share the last line.
 */
#include "Ivra.Ink/Ink.h"

namespace Ivra::Ink {

QColor Ink::GetColor(Ivra::Ink::InkColor color, bool highlight, bool swatch) {
  // A `QColor` made from a `QRgb` ignores its alpha and is opaque, so six digits are enough.
  const auto either = [highlight](QRgb plain, QRgb highlighting) { return QColor(highlight ? highlighting : plain); };
  switch (color) {
    case InkColor::Red:
      return either(0xFF0000, 0xFF4242);
    case InkColor::Orange:
      return either(0xF45B00, 0xFF9933);
    case InkColor::Yellow:
      return either(0xF4D000, 0xF4EE00);
    case InkColor::Green:
      return either(0x008000, 0x00FF00);
    case InkColor::Turquoise:
      return either(0x00C5D5, 0x00FFC6);
    case InkColor::Blue:
      return either(0x0055D5, 0x00C6FF);
    case InkColor::Pink:
      return either(0xE43B5C, 0x9433FF);
    case InkColor::Violet:
      return either(0x6205AD, 0x9433FF);
    case InkColor::White:
      // White for highlighting lets a little through, at 245 of 255, but its swatch is opaque.
      return swatch ? QColor(0xEAEAEA) : QColor(0xFC, 0xFC, 0xFC, highlight ? 245 : 255);
    case InkColor::Black:
      break;
  }
  return either(0x000000, 0xFF00FF);
}

}  // namespace Ivra::Ink
