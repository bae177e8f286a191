#pragma once
#include <algorithm>
#include <vector>

#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Framework {

enum class CollectionAction { Add, Remove, Replace, Move, Reset };

/// One change of a list, told after it was made.
template <class T>
struct CollectionChange {
  CollectionAction Action;
  qsizetype OldIndex = -1;  // Remove, Replace, Move
  qsizetype NewIndex = -1;  // Add, Replace, Move
  std::vector<T> OldItems;  // What left the list: one item, or all of them at a reset.
  std::vector<T> NewItems;  // What came into it. A move has neither.
};

/// A list that tells of each change. Its owner hands out a const reference: that is its read-only view.
/// A loop whose body may change the list runs over `Snapshot()`.
template <class T>
class ObservableCollection {
 public:
  using value_type = T;
  using Change = CollectionChange<T>;

  ObservableCollection() = default;
  explicit ObservableCollection(std::vector<T> items) : _items(std::move(items)) {}

  Event<Change> CollectionChanged;

  qsizetype Count() const { return std::ssize(_items); }
  bool IsEmpty() const { return _items.empty(); }
  const T& operator[](qsizetype index) const { return _items[checked(index, Count() - 1)]; }
  auto begin() const { return _items.begin(); }
  auto end() const { return _items.end(); }
  std::vector<T> Snapshot() const { return _items; }
  bool Contains(const T& item) const { return IndexOf(item) >= 0; }
  qsizetype IndexOf(const T& item) const { return Framework::IndexOf(_items, item); }

  void Add(T item) { Insert(Count(), std::move(item)); }

  void AddRange(std::vector<T> items) {
    for (T& item : items) Add(std::move(item));
  }

  void Insert(qsizetype index, T item) {
    _items.insert(_items.begin() + checked(index, Count()), item);
    CollectionChanged.Raise({.Action = CollectionAction::Add, .NewIndex = index, .NewItems = {std::move(item)}});
  }

  void RemoveAt(qsizetype index) {
    T item = (*this)[index];
    _items.erase(_items.begin() + index);
    CollectionChanged.Raise({.Action = CollectionAction::Remove, .OldIndex = index, .OldItems = {std::move(item)}});
  }

  /// Removes the first that is equal; tells whether there was one.
  bool Remove(const T& item) {
    const qsizetype index = IndexOf(item);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }

  void RemoveAll(const auto& predicate) {
    for (const T& item : ToVector(_items | std::views::filter(predicate))) Remove(item);
  }

  void Replace(qsizetype index, T item) {
    T old = std::exchange(_items[checked(index, Count() - 1)], item);
    CollectionChanged.Raise({CollectionAction::Replace, index, index, {std::move(old)}, {std::move(item)}});
  }

  /// `to` is where the item stands afterwards.
  void Move(qsizetype from, qsizetype to) {
    const auto source = _items.begin() + checked(from, Count() - 1), target = _items.begin() + checked(to, Count() - 1);
    if (from < to)
      std::rotate(source, source + 1, target + 1);
    else
      std::rotate(target, source, source + 1);
    CollectionChanged.Raise({.Action = CollectionAction::Move, .OldIndex = from, .NewIndex = to});
  }

  void MoveRelative(const T& item, qsizetype offset) { Move(IndexOf(item), IndexOf(item) + offset); }

  /// Replaces all at once, with one notification.
  void Reset(std::vector<T> items) {
    std::vector<T> old = std::exchange(_items, items);
    CollectionChanged.Raise(
        {.Action = CollectionAction::Reset, .OldItems = std::move(old), .NewItems = std::move(items)});
  }

  void Clear() { Reset({}); }

 private:
  static qsizetype checked(qsizetype index, qsizetype highest) {
    if (index < 0 || index > highest) throw ArgumentException(QString("The list has no position %1.").arg(index));
    return index;
  }

  std::vector<T> _items;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CollectionAction, Framework::CollectionChange, Framework::ObservableCollection;
}
