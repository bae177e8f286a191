#include "Ivra.UI/Controls/Board/Internal/Pile.h"

#include <private/qquickshadereffectsource_p.h>

namespace Ivra::UI {
namespace {

constexpr size_t crowd = 20;    // Fewer items are drawn sooner than a texture of the window's size.
constexpr size_t inReach = 10;  // As many as people use at the same time.

}  // namespace

Pile::Pile(QQuickItem& canvas) : QQuickItem(&canvas) {
  setZ(-1);
  setSize({1, 1});  // Qt makes no texture of an empty item.
}

size_t Pile::ShareOf(std::span<QQuickItem* const> items) const {
  // Qt's software renderer repaints only what has changed anyway, and lets such a texture go stale.
  if (window() && window()->rendererInterface()->graphicsApi() == QSGRendererInterface::Software) return 0;
  const size_t share = items.size() > crowd ? items.size() - inReach : 0;

  // An item that changes its parent loses the keyboard: the one that has it stays on its side.
  const QQuickItem* focused = window() ? window()->activeFocusItem() : nullptr;
  while (focused && focused->parentItem() != this && focused->parentItem() != parentItem())
    focused = focused->parentItem();
  const size_t index = std::ranges::find(items, focused) - items.begin();
  if (index == items.size()) return share;
  return focused->parentItem() == this ? std::max(share, index + 1) : std::min(share, index);
}

void Pile::Update() {
  if (childItems().isEmpty()) return delete std::exchange(_picture, nullptr);
  if (!_picture) {
    _picture = new QQuickShaderEffectSource(parentItem());
    _picture->setZ(-1);
    _picture->setSourceItem(this);
    _picture->setHideSource(true);
  }
  const QRectF seen = mapRectFromScene({{}, window()->size()});
  _picture->setSourceRect(seen);
  _picture->setPosition(seen.topLeft());
  _picture->setSize(seen.size());
}

}  // namespace Ivra::UI
