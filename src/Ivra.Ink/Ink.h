#pragma once
#include <QColor>
#include <QString>

namespace Ivra::Ink {

/// What somebody draws with. Pens are equal when their names are.
struct Pen {
  QString Name;
  float Thickness = 0;  ///< In pixels of the item that is drawn on.
  bool Highlight = false;

  static Pen Fine() { return {QStringLiteral("Fine"), 2}; }
  static Pen Thick() { return {QStringLiteral("Thick"), 6}; }
  static Pen Marker() { return {QStringLiteral("Marker"), 12}; }
  static Pen Eraser() { return {QStringLiteral("Eraser"), 0}; }

  bool operator==(const Pen& other) const { return Name == other.Name; }
};

enum class InkColor { Red, Orange, Yellow, Green, Turquoise, Blue, Pink, Violet, Black, White };

/// What draws: the pen alone, or fingers and the mouse too.
enum class InkInput { Pen, Touch };

/// How an item is drawn on. As it is made, it is the default ink.
struct Ink {
  Ivra::Ink::Pen Pen = Pen::Fine();
  Ivra::Ink::InkColor InkColor = InkColor::Black;
  InkInput Input = InkInput::Pen;

  /// The palette. As a swatch, white is a little grey, so that it shows on a light menu.
  static QColor GetColor(Ivra::Ink::InkColor color, bool highlight, bool swatch = false);

  bool operator==(const Ink&) const = default;
};

}  // namespace Ivra::Ink
