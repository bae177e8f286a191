#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"

namespace Ivra::Framework::UI {

void AnnotationSite::SetContent(QQuickItem* content) {
  if (_content == content) return;
  if (_content) _content->setParentItem(nullptr);
  _content = content;
  if (content) {
    content->setParentItem(this);
    content->setSize(size());
  }
  Q_EMIT contentChanged();
}

void AnnotationSite::SetStrokeContainer(std::shared_ptr<Ink::InkStrokeContainer> strokes) {
  if (std::exchange(_strokes, strokes) != strokes) Q_EMIT strokeContainerChanged();
}

void AnnotationSite::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  if (_content) _content->setSize(geometry.size());
}

}  // namespace Ivra::Framework::UI
