#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::Common {

/// A focus scope that the Tab key does not leave, unless it has also led there: who goes through a board by it alone
/// comes through all items. Escape opens it, and leaves the keyboard where it is.
class TabFence : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit TabFence(QQuickItem* parent = nullptr);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;
};

}  // namespace Ivra::Common
