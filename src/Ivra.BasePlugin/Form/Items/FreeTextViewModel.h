#pragma once
#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"

namespace Ivra::BasePlugin {

/// A text, in one line or several. It is stored now and then, and when its field is left, not at every key.
class FreeTextViewModel : public Ivra::BasePlugin::InputViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  IVRA_READONLY_PROPERTY(QString, Value, value)
  Q_PROPERTY(bool multiLine READ MultiLine CONSTANT)
  Q_PROPERTY(double minHeight READ MinHeight CONSTANT)
  Q_PROPERTY(QString placeholder READ Placeholder CONSTANT)

 public:
  using InputViewModelBase::InputViewModelBase;

  bool MultiLine() const { return Model().Type() != "singlelinetext"; }
  double MinHeight() const;
  QString Placeholder() const { return Model().Attribute("placeholder"); }

  Q_INVOKABLE void Type(const QString& text);

 private:
  void ReadAnswer() override;
  void StoreTyped() override { StoreAnswer(Value(), Value()); }
  /// What was typed beside "other" can't be told from what was typed here.
  bool IsRegular(const QString&) const override { return true; }

  Timer _storing;
};

}  // namespace Ivra::BasePlugin
