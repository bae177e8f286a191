#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::Framework::UI {

/// Lets the keyboard reach all rows of a list or grid, in their order. These exist only in view.
class RowFocus : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Whether the Tab key has brought the keyboard where it is, and no tap, dialog or return from another window.
  static bool IsByTab(QQuickWindow& window);
  /// If so, scrolls to the row around `focused`, if there is one, and so far that the next one begins to show.
  Q_INVOKABLE void Follow(QQuickItem* list, QQuickItem* focused, bool isHorizontal);
  /// Scrolls to where somebody types in an editor that may have grown beyond the edge of a list or page around it.
  Q_INVOKABLE void ShowCaret(QQuickItem* editor);

 Q_SIGNALS:
  /// The Tab key was pressed in a row, and is about to lead on: what was typed there may bring the next one.
  void leaving();

 private:
  /// Puts the rows in order before Qt looks for the next one.
  bool eventFilter(QObject* watched, QEvent* event) override;
};

}  // namespace Ivra::Framework::UI
