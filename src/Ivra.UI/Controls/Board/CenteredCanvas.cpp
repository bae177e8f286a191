#include "Ivra.UI/Controls/Board/CenteredCanvas.h"

#include "Ivra.UI/Controls/Board/BoardItem.h"

namespace Ivra::UI {

void CenteredCanvas::Add(BoardItem& item) {
  _items.push_back(&item);
  item.setParentItem(this);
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
  if (index > 0)
    item.stackAfter(_items[index - 1]);
  else
    item.stackBefore(_items[1]);
}

}  // namespace Ivra::UI
