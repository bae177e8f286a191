#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::Framework::UI {

/// Lets the keyboard reach all rows of a list or grid. These exist only in view, and Qt's Tab key takes them in the
/// order in which they were made.
class RowFocus : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Whether the Tab key has brought the keyboard where it is, and no tap, dialog or return from another window.
  static bool IsByTab(QQuickWindow& window);
  /// If so, scrolls to the row around `focused`, if there is one, and so far that the next one begins to show.
  Q_INVOKABLE static void Follow(QQuickItem* list, QQuickItem* focused, bool isHorizontal);
};

}  // namespace Ivra::Framework::UI
