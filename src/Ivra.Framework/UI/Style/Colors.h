#pragma once
#include <QtQml/qqmlregistration.h>
#include <QVariant>

#include "Ivra.Framework/Core/Colors/Theme.h"

namespace Ivra::Framework::UI {

/// The colour rules, for views. A `value` is a colour, or a text as content writes it: "#80FF0000", "255, 128, 0".
class Colors : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QVariant defaultTheme READ defaultTheme CONSTANT)

 public:
  /// The colour, with its own alpha times the opacity. Black for what is no colour.
  Q_INVOKABLE static QColor Parse(const QVariant& value, double opacity = 1);
  /// The colour with this alpha in place of its own.
  Q_INVOKABLE static QColor WithAlpha(const QVariant& value, double alpha);
  /// An opaque colour of the same hue and saturation, but of this luminance. White for what is no colour.
  Q_INVOKABLE static QColor WithLuminance(const QVariant& value, double luminance = 1);
  Q_INVOKABLE static QString ToHexa(const QColor& color, bool withAlpha);
  /// The `Theme` that has the colour's hue and saturation. The default theme for what is no colour.
  Q_INVOKABLE static QVariant ThemeOf(const QVariant& value);

  /// How well two colours can be told apart: from 1 (not at all) to 21 (black on white). Text needs 4.5.
  Q_INVOKABLE static double Contrast(const QColor& a, const QColor& b);
  /// The colour itself if it has that contrast against `against`, else its nearest shade that has.
  Q_INVOKABLE static QColor Legible(const QColor& color, const QColor& against, double contrast);

 private:
  static QVariant defaultTheme() { return QVariant::fromValue(Theme::Default()); }
};

}  // namespace Ivra::Framework::UI
