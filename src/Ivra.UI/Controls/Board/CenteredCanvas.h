#pragma once
#include <QQuickItem>
#include <vector>

namespace Ivra::UI {

class BoardItem;
class Pile;

/// Holds board items in their stacking order: those on the board, or those on one item.
class CenteredCanvas final : public QQuickItem {
 public:
  using QQuickItem::QQuickItem;

  /// From now on, the lower items of a crowd go into this pile.
  Pile& CreatePile();

  /// The lowest first. A loop whose body may add, remove or restack runs over a copy.
  const std::vector<BoardItem*>& Items() const { return _items; }
  /// On top. The item keeps the fingers that are on it.
  void Add(BoardItem& item);
  void Remove(BoardItem& item) { std::erase(_items, &item); }

  /// Puts it above all whose stacking number is not higher than its own. No number changes.
  void OrderByZIndex(BoardItem& item);
  /// Puts it on top of its stacking group, and numbers all items from 1.
  void BringChildToFront(BoardItem& item);

 private:
  void move(BoardItem& item, ptrdiff_t index);
  void arrange();

  std::vector<BoardItem*> _items;
  Pile* _pile = nullptr;
};

}  // namespace Ivra::UI
