#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::Common {

/// A focus scope that the Tab key does not leave.
class TabFence : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit TabFence(QQuickItem* parent = nullptr);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace Ivra::Common
