#pragma once
#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"

namespace Ivra::BasePlugin {

/// A slider over numbers, or over texts if its element has choices.
class SliderViewModel : public Ivra::BasePlugin::InputViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  Q_PROPERTY(double frequency READ Frequency CONSTANT)
  Q_PROPERTY(double minValue READ MinValue CONSTANT)
  Q_PROPERTY(double maxValue READ MaxValue CONSTANT)
  Q_PROPERTY(QString minText READ MinText CONSTANT)
  Q_PROPERTY(QString maxText READ MaxText CONSTANT)
  /// Where the thumb is: at the step in the middle while there is no answer.
  IVRA_READONLY_PROPERTY(double, Value, value)
  /// The answer as text, also of one that another item has stored beyond the slider's ends; "-" without one.
  IVRA_READONLY_PROPERTY(QString, StringValue, stringValue)

 public:
  SliderViewModel(const FormElement& element, FormViewModel& form);

  double Frequency() const { return _frequency; }
  double MinValue() const { return _min; }
  double MaxValue() const { return _max; }
  const QString& MinText() const { return _minText; }
  const QString& MaxText() const { return _maxText; }

  Q_INVOKABLE void MoveTo(double value);
  void OnShown() override;

 private:
  void ReadAnswer() override;
  void show(std::optional<double> answer);
  QString textOf(double value) const;
  QString formatted(double value) const;

  std::vector<const FormElement*> _textValues;
  double _frequency = 1;
  double _min = 0;
  double _max = 10;
  QString _minText;
  QString _maxText;
  QString _format;
  std::optional<double> _position;
};

}  // namespace Ivra::BasePlugin
