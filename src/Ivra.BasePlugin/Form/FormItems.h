#pragma once
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// What presents the element, by its "type"; null for a type that no input kind has.
std::shared_ptr<FormItemViewModelBase> CreateFormItem(const FormElement& element, FormViewModel& form);

}  // namespace Ivra::BasePlugin
