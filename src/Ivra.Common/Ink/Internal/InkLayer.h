#pragma once
#include <QQuickItem>

#include "Ivra.Ink/Drawing/InkPicture.h"

namespace Ivra::Common {

/// Shows an ink picture over the whole of its parent, whatever scale it was drawn at. Uploads only changed tiles.
class InkLayer final : public QQuickItem {
 public:
  explicit InkLayer(QQuickItem* parent) : QQuickItem(parent) { setFlag(ItemHasContents); }

  const Ink::InkPicture& Picture() const { return _picture; }
  const Ink::InkViewport& Viewport() const { return _picture.Viewport(); }
  /// For changing it: the next frame shows the result.
  Ink::InkPicture& Edit() {
    update();
    return _picture;
  }

 private:
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

  Ink::InkPicture _picture;
};

}  // namespace Ivra::Common
