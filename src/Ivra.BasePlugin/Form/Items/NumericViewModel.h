#pragma once
#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"

namespace Ivra::BasePlugin {

/// A whole number. It is stored when its field is left, if somebody has typed in it, and not before: half of it could
/// hide other questions.
class NumericViewModel : public Ivra::BasePlugin::InputViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  /// The number in its format; its plain digits while the field has the keyboard.
  IVRA_READONLY_PROPERTY(QString, InputText, inputText)
  /// Why another number counts than the one that was typed. It stays until somebody types again.
  IVRA_READONLY_PROPERTY(QString, Mistake, mistake)
  Q_PROPERTY(bool allowText READ AllowText CONSTANT)
  Q_PROPERTY(bool mayBeNegative READ MayBeNegative CONSTANT)

 public:
  using InputViewModelBase::InputViewModelBase;

  bool AllowText() const { return Model().Flag("allowText"); }
  bool MayBeNegative() const { return Model().Integer("minValue").value_or(0) < 0; }

  void Enter() override;
  Q_INVOKABLE void Type(const QString& text);
  /// Stores what was typed, and shows what that has become.
  Q_INVOKABLE void Accept();

 private:
  void ReadAnswer() override;
  void StoreTyped() override;
  std::optional<qint64> storedNumber() const;
  QString formatted() const;
  void showNumber();
  void nameLimit();

  std::optional<qint64> _typed;
  std::optional<qint64> _number;
};

}  // namespace Ivra::BasePlugin
