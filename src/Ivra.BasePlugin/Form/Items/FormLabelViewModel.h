#pragma once
#include "Ivra.BasePlugin/Form/FormElement.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::BasePlugin {

class FormViewModel;

/// A text with answers in it: "{crm.name}", "{price:$ euros}", "{vip?:with a lounge}".
class FormLabelViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  IVRA_READONLY_PROPERTY(QString, Label, label)
  IVRA_READONLY_PROPERTY(bool, IsVisible, isVisible)

 public:
  FormLabelViewModel(const FormElement& element, FormViewModel& form);

  /// Removes the answers that the label shows.
  void Reset();
  void Cleanup() override { _listening.Reset(); }

 private:
  void read();

  const FormElement& _model;
  FormViewModel& _form;
  QStringList _keys;
  Subscription _listening;
};

}  // namespace Ivra::BasePlugin
