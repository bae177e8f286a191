#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Common/Ink/InkCanvas.h"
#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"

namespace Ivra::BasePlugin {

/// Shows the ink of one saved page, which nobody can change.
class GuestbookPageView : public Ivra::Common::InkCanvas, public IDrawnForSize {
  Q_OBJECT
  QML_ELEMENT
  /// A `std::shared_ptr<Ink::InkStrokeContainer>`, in units of the ink on a site of this size.
  Q_PROPERTY(QVariant strokes READ Strokes WRITE SetPage NOTIFY strokesChanged)

 public:
  using InkCanvas::InkCanvas;

  const QVariant& Strokes() const { return _page; }
  void SetPage(const QVariant& page) {
    _page = page;
    SetStrokes(page.value<std::shared_ptr<Ink::InkStrokeContainer>>(), /*fadesIn=*/false);
    Q_EMIT strokesChanged();
  }
  Task<> SharpenAsync() override { return DrawAsync(); }
  Q_SIGNAL void strokesChanged();

 private:
  QVariant _page;
};

}  // namespace Ivra::BasePlugin
