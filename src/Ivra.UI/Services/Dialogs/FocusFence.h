#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::UI {

/// A focus scope that the Tab key does not leave.
class FocusFence : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit FocusFence(QQuickItem* parent = nullptr);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace Ivra::UI
