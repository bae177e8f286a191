#include "Ivra.BasePlugin/Form/Items/FormLinkViewModel.h"

#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::BasePlugin {

FormLinkViewModel::FormLinkViewModel(const FormElement& element, FormViewModel& form)
    : FormItemViewModelBase(element, form) {
  for (const FormElement& label : element.Content)
    if (!label.Text().isEmpty()) _labels.Add(MakeShared<FormLabelViewModel>(label, form));
}

void FormLinkViewModel::Initialize() {
  if (HasItem()) Safe::Forget(_link->ShowAsync(Model().SourceItem));
}

QString FormLinkViewModel::Name() const {
  const QString own = Model().Text();
  return own.isEmpty() && HasItem() ? Model().SourceItem->Name() : own;
}

void FormLinkViewModel::Show(QQuickItem* from) {
  if (!HasItem() || !Touch()) return;
  ClassLogger().UIAction("Show");
  Form().ShowItem(Model().SourceItem, from);
}

void FormLinkViewModel::OnHidden() {
  if (!Model().Flag("clearvalues") || !Form().StoresAnswers()) return;
  for (const auto& label : _labels.Snapshot()) label->Reset();
}

void FormLinkViewModel::Cleanup() {
  for (const auto& label : _labels.Snapshot()) label->Cleanup();
}

}  // namespace Ivra::BasePlugin
