#include "Ivra.UI/Controls/Board/CenteredCanvas.h"

#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Internal/Pile.h"
#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

namespace Ivra::UI {

Pile& CenteredCanvas::CreatePile() { return *(_pile = new Pile(*this)); }

void CenteredCanvas::Add(BoardItem& item) {
  _items.push_back(&item);
  arrange();
}

void CenteredCanvas::OrderByZIndex(BoardItem& item) {
  const auto isBelow = [&](const BoardItem* other) { return other != &item && other->ZIndex() <= item.ZIndex(); };
  move(item, std::ranges::count_if(_items, isBelow));
}

void CenteredCanvas::BringChildToFront(BoardItem& item) {
  const auto count = [this](ZIndexStrategy group) {
    return std::ranges::count(_items, group, [](const BoardItem* each) { return each->Rules().Stacking; });
  };
  ptrdiff_t end = std::ssize(_items);
  if (item.Rules().Stacking == ZIndexStrategy::Normal) end -= count(ZIndexStrategy::Foreground);
  if (item.Rules().Stacking == ZIndexStrategy::Background) end = count(ZIndexStrategy::Background);
  move(item, end - 1);

  int number = 0;
  for (BoardItem* each : std::vector(_items)) each->SetZIndex(++number);
}

void CenteredCanvas::move(BoardItem& item, ptrdiff_t index) {
  if (_items[index] == &item) return;
  Remove(item);
  _items.insert(_items.begin() + index, &item);
  arrange();
}

void CenteredCanvas::arrange() {
  const std::vector<QQuickItem*> items(_items.begin(), _items.end());
  const size_t piled = _pile ? _pile->ShareOf(items) : 0;
  for (size_t i = 0; i < items.size(); ++i) {
    const QQuickItem* const before = items[i]->parentItem();
    if (before && before != this && before != _pile) ForgetPlaceInFrame(*items[i]);
    items[i]->setParentItem(i < piled ? static_cast<QQuickItem*>(_pile) : this);
    items[i]->setZ(static_cast<double>(i));
  }
}

}  // namespace Ivra::UI
