#include "Ivra.UI/Controls/Board/Chrome/CoveredButtons.h"

#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemChrome.h"
#include "Ivra.UI/Controls/Board/Internal/Pile.h"

namespace Ivra::UI {
namespace {

/// On the board: the middles of the outer and the inner button, at the top and at the menu's corner,
/// and the place of a pin or a tape.
QPolygonF buttonPoints(const BoardItem& item) {
  constexpr double buttonWidth = 48;
  const double inset = item.Chrome().Inset();
  const QRectF inner = item.Geometry().Bounds().adjusted(inset, inset, -inset, -inset);
  const bool isMenuLeft = item.ViewModel().MenuCorner() == Qt::BottomLeftCorner;
  const QPointF menu = isMenuLeft ? inner.bottomLeft() : inner.bottomRight(), next(buttonWidth, 0);
  QPolygonF points{{inner.topRight(), inner.topRight() - next, menu, isMenuLeft ? menu + next : menu - next}};
  if (item.Chrome().PinOpacity() > 0 || item.Chrome().TapeOpacity() > 0) points << QPointF(inner.center().x(), 0);
  return item.ToBoard().map(points);
}

/// Tells for which of the items nothing of their buttons could be seen.
class Cover {
 public:
  explicit Cover(std::span<BoardItem* const> items) : _items(items) {
    for (const BoardItem* item : items) _areas.push_back({item->ToBoard().inverted(), item->Geometry().Bounds()});
  }

  bool HidesButtonsOf(size_t index) const {
    const BoardItem& item = *_items[index];
    if (!dynamic_cast<const Pile*>(item.parentItem()) || item.ViewModel().Menu()->IsMenuOpen()) return false;
    return std::ranges::all_of(buttonPoints(item), [&](QPointF point) {
      // Buttons slide along their item to stay on the board.
      return item.HostBoard().GetBounds().contains(point) &&
             std::any_of(_areas.begin() + index + 1, _areas.end(),
                         [point](const Area& area) { return area.Bounds.contains(area.FromBoard.map(point)); });
    });
  }

 private:
  struct Area {
    QTransform FromBoard;
    QRectF Bounds;
  };

  std::span<BoardItem* const> _items;
  std::vector<Area> _areas;
};

}  // namespace

void ShowUncoveredButtons(std::span<BoardItem* const> items) {
  const Cover cover(items);
  for (size_t i = 0; i < items.size(); ++i)
    if (!items[i]->Chrome().Buttons() && !cover.HidesButtonsOf(i)) items[i]->Chrome().ShowButtons();
}

void DropCoveredButtons(std::span<BoardItem* const> items) {
  const Cover cover(items);
  for (size_t i = 0; i < items.size(); ++i)
    if (items[i]->Chrome().Buttons() && cover.HidesButtonsOf(i)) items[i]->Chrome().DropButtons();
}

}  // namespace Ivra::UI
