#pragma once
#include <functional>
#include <unordered_set>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"

namespace Ivra::Framework {

/// Those items of a source that pass a filter, each once, brought up to date on demand. It starts with all of them.
/// A few changes are told one by one, and many as one reset. Items that stay are never moved by an update, and items
/// that return to a sorted view come back to their places in it.
template <class T>
class FilteredCollectionView {
 public:
  FilteredCollectionView(std::function<std::vector<T>()> source, std::function<bool(const T&)> filter)
      : _source(std::move(source)), _filter(std::move(filter)), _view(_source()) {}

  Event<> FilteredCollectionUpdated;

  const ObservableCollection<T>& Items() const { return _view; }

  void UpdateFilter() {
    std::vector<T> source = _source();
    if (_compare) SafeSort(source, _compare);
    std::unordered_set<T> passing;
    std::erase_if(source, [&](const T& item) { return !_filter(item) || !passing.insert(item).second; });

    const std::unordered_set<T> shown(_view.begin(), _view.end());
    std::vector<qsizetype> leaving, coming;
    std::vector<T> staying, updated;
    for (qsizetype i = 0; i < _view.Count(); ++i)
      passing.contains(_view[i]) ? staying.push_back(_view[i]) : leaving.push_back(i);
    auto next = staying.begin();
    for (const T& item : source) {
      const bool isNew = !shown.contains(item);
      if (isNew) coming.push_back(std::ssize(updated));
      updated.push_back(isNew ? item : *next++);
    }
    updated.insert(updated.end(), next, staying.end());  // Equal ones, of which the source told once.
    apply(leaving, coming, std::move(updated));
    FilteredCollectionUpdated.Raise();
  }

  /// By a three-way comparer, which need not be a strict order. Later updates keep to it.
  void Sort(std::function<int(const T&, const T&)> compare) {
    _compare = std::move(compare);
    std::vector<T> sorted = _view.Snapshot();
    SafeSort(sorted, _compare);
    if (sorted != _view.Snapshot()) _view.Reset(std::move(sorted));
  }

 private:
  static constexpr size_t few = 50;

  void apply(const std::vector<qsizetype>& leaving, const std::vector<qsizetype>& coming, std::vector<T> updated) {
    if (leaving.size() + coming.size() > few) return _view.Reset(std::move(updated));
    for (const qsizetype index : leaving | std::views::reverse) _view.RemoveAt(index);
    for (const qsizetype index : coming) _view.Insert(index, updated[index]);
  }

  std::function<std::vector<T>()> _source;
  std::function<bool(const T&)> _filter;
  std::function<int(const T&, const T&)> _compare;
  ObservableCollection<T> _view;
};

}  // namespace Ivra::Framework
