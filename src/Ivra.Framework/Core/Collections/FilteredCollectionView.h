#pragma once
#include <functional>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"

namespace Ivra::Framework {

/// Those items of a source that pass a filter, brought up to date on demand, one notification an item.
/// It starts with all of them. Items that stay are never moved by an update, so a sorted view keeps its order.
template <class T>
class FilteredCollectionView {
 public:
  FilteredCollectionView(std::function<std::vector<T>()> source, std::function<bool(const T&)> filter)
      : _source(std::move(source)), _filter(std::move(filter)), _view(_source()) {}

  Event<> FilteredCollectionUpdated;

  const ObservableCollection<T>& Items() const { return _view; }

  void UpdateFilter() {
    qsizetype position = 0;
    for (const T& item : _source()) {
      if (!_filter(item)) {
        _view.Remove(item);
        continue;
      }
      if (!_view.Contains(item)) _view.Insert(std::min(position, _view.Count()), item);  // Equal items count twice.
      ++position;
    }
    FilteredCollectionUpdated.Raise();
  }

  /// By a three-way comparer, which need not be a strict order.
  void Sort(const auto& compare) {
    std::vector<T> sorted = _view.Snapshot();
    SafeSort(sorted, compare);
    for (qsizetype i = 0; i < std::ssize(sorted); ++i)
      _view.Move(std::find(_view.begin() + i, _view.end(), sorted[i]) - _view.begin(), i);
  }

 private:
  std::function<std::vector<T>()> _source;
  std::function<bool(const T&)> _filter;
  ObservableCollection<T> _view;
};

}  // namespace Ivra::Framework
