#pragma once
#include <QSizeF>
#include <QString>

namespace Ivra::UI::Editor {

/// A screen on which the editor shows how a universe will look.
struct DesignerSize {
  int Id;
  QString Label;
  QSize Pixels;
  double Diagonal;  // In inches.
  double Scale;
  QSize AspectRatio;

  /// In the units in which pages are laid out.
  QSizeF Size() const { return QSizeF(Pixels) / Scale; }
  /// `Laptop 14" (16:9)`
  QString ToString() const;

  bool operator==(const DesignerSize& other) const { return Id == other.Id; }
};

}  // namespace Ivra::UI::Editor
