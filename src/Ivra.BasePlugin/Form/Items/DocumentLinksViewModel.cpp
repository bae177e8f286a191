#include "Ivra.BasePlugin/Form/Items/DocumentLinksViewModel.h"

#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::BasePlugin {

void DocumentLinkViewModel::Present(const Item& item) {
  ItemLinkViewModel::Present(item);
  if (const QString own = _entry.Text(); !own.isEmpty()) SetName(own);
  SetIsFolder(ExtensionIcon().isEmpty());
  SetContentNumber(IsFolder() ? static_cast<int>(item.VisibleContent().size()) : 0);
}

void DocumentLinkViewModel::Show(QQuickItem* from) {
  ClassLogger().UIAction("Show");
  _form.ShowItem(_entry.SourceItem, from);
}

void DocumentLinksViewModel::Initialize() {
  for (const FormElement& entry : Model().Content) {
    if (entry.Kind != FormElementKind::Entry || !entry.SourceItem) continue;
    const auto document = MakeShared<DocumentLinkViewModel>(entry, Form());
    _documents.Add(document);
    Safe::Forget(document->ShowAsync(entry.SourceItem));
  }
}

}  // namespace Ivra::BasePlugin
