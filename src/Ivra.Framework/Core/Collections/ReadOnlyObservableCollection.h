#pragma once
#include <QScopedValueRollback>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"

namespace Ivra::Framework {

/// A view of a list whose holder may only reorder it. That holder shows the new order already, so its own move comes
/// back as `Reordered`, not as a change. The list outlives the view.
template <class T>
class ReadOnlyObservableCollection {
 public:
  explicit ReadOnlyObservableCollection(ObservableCollection<T>& source)
      : _source(source), _forwarding(source.CollectionChanged.Subscribe([this](const CollectionChange<T>& change) {
          if (!_isReordering) CollectionChanged.Raise(change);
        })) {}

  Event<CollectionChange<T>> CollectionChanged;
  Event<> Reordered;

  qsizetype Count() const { return _source.Count(); }
  const T& operator[](qsizetype index) const { return _source[index]; }
  std::vector<T> Snapshot() const { return _source.Snapshot(); }

  void Reorder(qsizetype from, qsizetype to) {
    {
      const QScopedValueRollback reordering(_isReordering, true);
      _source.Move(from, to);
    }
    Reordered.Raise();
  }

 private:
  ObservableCollection<T>& _source;
  bool _isReordering = false;
  Subscription _forwarding;
};

}  // namespace Ivra::Framework
