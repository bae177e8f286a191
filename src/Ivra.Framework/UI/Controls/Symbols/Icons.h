#pragma once
#include <QtQml/qqmlregistration.h>
#include <QObject>

#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::Framework::UI {

/// Tells what an icon text stands for. Items and plug-ins name icons by code points, at which our font has other
/// pictures: icons.tsv gives each its name in that font, or a path of our own.
class Icons : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// A picture of our own that views need too: the font has none.
  Q_PROPERTY(QString eraser MEMBER Eraser CONSTANT)

 public:
  const QString Eraser = Glyphs::PaletteEraser;

  /// The name in the icon font of the icon that `text` stands for. Empty for a path, and for a blank text.
  Q_INVOKABLE static QString GlyphOf(const QString& text, const QString& fallback);
  /// The path data of the icon that `text` stands for. Empty for a glyph of the font, and for a blank text.
  Q_INVOKABLE static QString PathOf(const QString& text);
};

}  // namespace Ivra::Framework::UI
