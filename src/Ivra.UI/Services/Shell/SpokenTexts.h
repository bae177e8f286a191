#pragma once
#include <QAccessible>
#include <QQuickWindow>

namespace Ivra::UI {

/// Lets a screen reader find all that is only written: what a dialog says, or what stands on an item. Controls speak
/// for themselves. There are thousands of texts and few screen readers, so it costs nothing until one is there.
class SpokenTexts final : public QObject, private QAccessible::ActivationObserver {
 public:
  explicit SpokenTexts(QQuickWindow& window);
  ~SpokenTexts() override;

 private:
  void accessibilityActiveChanged(bool isActive) override;

  QQuickWindow& _window;
  QMetaObject::Connection _following;
};

}  // namespace Ivra::UI
