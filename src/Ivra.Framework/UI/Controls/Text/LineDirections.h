#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickTextDocument>
#include <QTextBlock>

namespace Ivra::Framework::UI {

/// Qt's editors write all lines in the direction of the first, and on its side.
class LineDirections : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Gives each line that of its own script, until the text changes.
  Q_INVOKABLE static void Separate(QQuickTextDocument* editor) {
    QTextDocument& text = *editor->textDocument();
    QTextBlock line = text.begin();
    while (line.isValid() && !line.text().isRightToLeft()) line = line.next();
    if (!line.isValid()) return;
    QTextOption option = text.defaultTextOption();
    option.setTextDirection(Qt::LayoutDirectionAuto);
    text.setDefaultTextOption(option);
  }
};

}  // namespace Ivra::Framework::UI
