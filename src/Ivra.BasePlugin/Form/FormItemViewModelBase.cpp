#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"

#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Core/Images/ImageInfo.h"

namespace Ivra::BasePlugin {

FormItemViewModelBase::FormItemViewModelBase(const FormElement& element, FormViewModel& form)
    : _model(element), _form(form) {}

Framework::PictureSource FormItemViewModelBase::Image() const { return GetImageSource(_model.Image); }

Framework::Theme FormItemViewModelBase::Theme() const { return _form.Theme(); }

bool FormItemViewModelBase::Touch() {
  if (!_form.StoresAnswers()) return false;
  _form.StorePendingInput();
  return IsVisible();
}

}  // namespace Ivra::BasePlugin
