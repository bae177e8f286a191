#pragma once
#include <QMatrix4x4>
#include <QQuickItem>
#include <QTransform>

namespace Ivra::Framework::UI {

/// Takes an item to its place in its parent. Unlike the item's own position, scale and rotation, it wakes no binding
/// and can stretch.
class FlatTransform final : public QQuickTransform {
 public:
  explicit FlatTransform(QQuickItem& item) : QQuickTransform(&item) { appendToItem(&item); }

  const QTransform& ToParent() const { return _toParent; }
  /// False if it was so before.
  bool Set(const QTransform& toParent) {
    if (_toParent == toParent) return false;
    _toParent = toParent;
    update();
    return true;
  }

  void applyTo(QMatrix4x4* matrix) const override {
    *matrix *= QMatrix4x4(_toParent);
    matrix->optimize();  // Notes that it is flat. Otherwise Qt draws each part of the item on its own.
  }

 private:
  QTransform _toParent;
};

}  // namespace Ivra::Framework::UI
