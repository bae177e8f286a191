#include "Ivra.BasePlugin/Form/Items/DocumentLinksViewModel.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void DocumentLinkViewModel::Present(const Item& item) {
  DocumentTileViewModel::Present(item);
  if (const QString own = _entry.Text(); !own.isEmpty()) SetName(own);
}

void DocumentLinksViewModel::Initialize() {
  for (const FormElement& entry : Model().Content) {
    if (entry.Kind != FormElementKind::Entry || !entry.SourceItem) continue;
    const auto document = MakeShared<DocumentLinkViewModel>(entry);
    _documents.Add(document);
    document->Load();
  }
}

void DocumentLinksViewModel::Show(DocumentLinkViewModel* document, QQuickItem* from) {
  if (Touch()) document->Show(from);
}

}  // namespace Ivra::BasePlugin
