#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

#include "Ivra.Framework/Core/ObservableObject.h"

namespace Ivra::UI {

class BoardItem;

/// What is seen of a board item besides its content, and what its buttons do. An opacity of 0 says that the part is
/// not there. It also fades, hides and shrinks the elements that the content has registered with its instance.
class ItemChrome final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A board item has one.")
  IVRA_READONLY_PROPERTY(double, ButtonsOpacity, buttonsOpacity, 0)
  IVRA_READONLY_PROPERTY(double, PinOpacity, pinOpacity, 0)
  IVRA_READONLY_PROPERTY(double, TapeOpacity, tapeOpacity, 0)
  IVRA_READONLY_PROPERTY(double, ButtonScale, buttonScale, 1)
  /// From the item's edges to the middle of a corner's button.
  IVRA_READONLY_PROPERTY(double, Inset, inset, 27)
  IVRA_READONLY_PROPERTY(bool, CanClose, canClose, false)
  IVRA_READONLY_PROPERTY(bool, CanZoom, canZoom, false)
  IVRA_READONLY_PROPERTY(bool, IsHeld, isHeld, false)
  /// What is attached to it covers its buttons, but for those of a cork board, which would soon be out of reach.
  IVRA_READONLY_PROPERTY(bool, AreButtonsOnTop, areButtonsOnTop, false)
  IVRA_READONLY_PROPERTY(double, PinSize, pinSize, 60)
  Q_PROPERTY(double tapeHeight READ tapeHeight CONSTANT)
  /// No strip of tape lies quite straight.
  Q_PROPERTY(int tapeAngle MEMBER _tapeAngle CONSTANT)

 public:
  explicit ItemChrome(BoardItem& item);

  /// Creates what lies below the item's content.
  void Show();
  void Update();
  void Cleanup() { _following.Reset(); }

  // Both are null while nobody could see them.

  /// In its corners.
  QQuickItem* Buttons() const { return _buttons.get(); }
  /// Its pin, its tape and its open menu, above all that is attached to it.
  QQuickItem* Fittings() const { return _fittings.get(); }
  void ShowButtons();
  void DropButtons();

  /// One of its buttons has it. Whoever types in the item, or in one that lies on it, may be somebody else.
  Q_INVOKABLE bool HasKeyboard() const;
  Q_INVOKABLE void Close();
  Q_INVOKABLE void ZoomToFit();
  Q_INVOKABLE void TogglePin();
  Q_INVOKABLE void ToggleTape();

 private:
  static double tapeHeight();
  std::unique_ptr<QQuickItem> createView(const QString& address, QVariantMap properties);
  void run(const QString& context, const std::function<void()>& action);

  BoardItem& _item;
  int _tapeAngle;
  std::unique_ptr<QQuickItem> _frame;
  std::unique_ptr<QQuickItem> _buttons;
  std::unique_ptr<QQuickItem> _fittings;
  Subscription _following;
};

}  // namespace Ivra::UI
