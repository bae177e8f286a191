#pragma once
#include "Ivra.BasePlugin/Form/FormElement.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::BasePlugin {

class FormViewModel;

/// The base of what stands in a form: it knows its element, and when that is shown.
class FormItemViewModelBase : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  Q_PROPERTY(QString text READ Text CONSTANT)
  Q_PROPERTY(QString tooltip READ Tooltip CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource image READ Image CONSTANT)
  Q_PROPERTY(bool disabled READ Disabled CONSTANT)
  Q_PROPERTY(bool compact READ Compact CONSTANT)
  Q_PROPERTY(Ivra::Framework::Theme theme READ Theme CONSTANT)

 public:
  /// The form outlives its items. The element is a part of the form's tree.
  FormItemViewModelBase(const FormElement& element, FormViewModel& form);

  const FormElement& Model() const { return _model; }
  virtual QString Text() const { return _model.Text(); }
  QString Tooltip() const { return _model.Attribute("tooltip"); }
  Framework::PictureSource Image() const;
  bool Disabled() const { return _model.IsDisabled(); }
  bool Compact() const { return _model.IsCompact(); }
  Framework::Theme Theme() const;

  /// Its own rule and those of the sections around it.
  std::vector<const VisibilityCalculator*> ShownBy;
  /// Whether these show it. `OpenForms` follows them.
  bool IsVisible() const { return _isVisible; }
  void SetVisible(bool isVisible) { _isVisible = isVisible; }

  /// Called when a rule has hidden the element, which was visible until then.
  virtual void OnHidden() {}
  /// Called when the element appears, also as the form opens.
  virtual void OnShown() {}
  /// The next person must not read what it has hidden.
  virtual void ForgetHidden() {}
  /// Stores what is being typed, if the last key of it was pressed by then.
  Q_INVOKABLE virtual void StoreInput(Milliseconds /*until*/ = Milliseconds::max()) {}
  /// Called first by whatever somebody does with the element. It stores what is being typed elsewhere in the form, as
  /// no field is left by that. False where this has hidden the element, which then does nothing more.
  Q_INVOKABLE bool Touch();
  FormViewModel& Form() const { return _form; }

 private:
  const FormElement& _model;
  FormViewModel& _form;
  bool _isVisible = false;
};

}  // namespace Ivra::BasePlugin
