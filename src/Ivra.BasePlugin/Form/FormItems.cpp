#include "Ivra.BasePlugin/Form/FormItems.h"

#include "Ivra.BasePlugin/Form/Items/ComboboxViewModel.h"
#include "Ivra.BasePlugin/Form/Items/DatePickerViewModel.h"
#include "Ivra.BasePlugin/Form/Items/DocumentLinksViewModel.h"
#include "Ivra.BasePlugin/Form/Items/FormLinkViewModel.h"
#include "Ivra.BasePlugin/Form/Items/FreeTextViewModel.h"
#include "Ivra.BasePlugin/Form/Items/NumericViewModel.h"
#include "Ivra.BasePlugin/Form/Items/QuestionViewModel.h"
#include "Ivra.BasePlugin/Form/Items/SliderViewModel.h"

namespace Ivra::BasePlugin {
namespace {

using Maker = std::shared_ptr<FormItemViewModelBase> (*)(const FormElement&, FormViewModel&);

template <class ViewModel>
std::shared_ptr<FormItemViewModelBase> Make(const FormElement& element, FormViewModel& form) {
  const auto item = MakeShared<ViewModel>(element, form);
  item->Initialize();
  return item;
}

struct InputKind {
  const char* Type;
  Maker Create;
};
constexpr InputKind InputKinds[]{
    {"singlechoice", Make<QuestionViewModel>},
    {"multiplechoice", Make<QuestionViewModel>},
    {"multichoice", Make<QuestionViewModel>},
    {"singlelinetext", Make<FreeTextViewModel>},
    {"multiplelinetext", Make<FreeTextViewModel>},
    {"multilinetext", Make<FreeTextViewModel>},
    {"slider", Make<SliderViewModel>},
    {"combobox", Make<ComboboxViewModel>},
    {"dropdown", Make<ComboboxViewModel>},
    {"document", Make<DocumentLinksViewModel>},
    {"documents", Make<DocumentLinksViewModel>},
    {"datepicker", Make<DatePickerViewModel>},
    {"dateselector", Make<DatePickerViewModel>},
    {"numeric", Make<NumericViewModel>},
    {"number", Make<NumericViewModel>},
    {"formlink", Make<FormLinkViewModel>},
    {"form", Make<FormLinkViewModel>},
};

}  // namespace

std::shared_ptr<FormItemViewModelBase> CreateFormItem(const FormElement& element, FormViewModel& form) {
  const auto kind = std::ranges::find(InputKinds, element.Type(), &InputKind::Type);
  return kind == std::end(InputKinds) ? nullptr : kind->Create(element, form);
}

}  // namespace Ivra::BasePlugin
