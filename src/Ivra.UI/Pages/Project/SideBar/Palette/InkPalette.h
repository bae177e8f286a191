#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::UI {

/// The project's default ink, as both side bars show and change it. Each choice is also kept for the next project.
class InkPalette final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The project page makes it.")
  /// Each with its `name`, and its `color` or the `diameter` of its dot.
  Q_PROPERTY(QVariantList colors READ Colors CONSTANT)
  Q_PROPERTY(QVariantList sizes READ Sizes CONSTANT)
  /// Indexes into those; -1 for a colour that is not offered.
  IVRA_READONLY_PROPERTY(int, SelectedColor, selectedColor, -1)
  /// It outlasts the eraser.
  IVRA_READONLY_PROPERTY(int, SelectedSize, selectedSize, 0)
  IVRA_READONLY_PROPERTY(QColor, Color, color)
  IVRA_READONLY_PROPERTY(bool, IsPen, isPen, true)
  IVRA_READONLY_PROPERTY(bool, IsFingerInking, isFingerInking, false)

 public:
  explicit InkPalette(std::shared_ptr<IProject> project) : _project(std::move(project)) {}

  static QVariantList Colors();
  static QVariantList Sizes();

  Q_INVOKABLE void ChangeColor(int index);
  Q_INVOKABLE void ChangeSize(int index);
  Q_INVOKABLE void ChangeTool(bool isPen);
  Q_INVOKABLE void ChangeFingerInking(bool isOn);

  /// For as long as a panel is seen. With the last, fingers stop inking, and pens stop erasing: nobody would see why a
  /// finger moves nothing, and a pen rubs out.
  Subscription Attend();

 private:
  void selectInk();
  void update(const std::function<void(Ink::Ink&)>& change);

  const std::shared_ptr<IProject> _project;
  int _attending = 0;
};

}  // namespace Ivra::UI
