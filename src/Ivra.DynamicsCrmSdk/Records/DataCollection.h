#pragma once
#include <QHash>
#include <vector>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::DynamicsCrmSdk {

/// Values by their keys, in the order in which the keys came.
template <class TKey, class TValue>
class DataCollection {
 public:
  struct Entry {
    TKey Key;
    TValue Value;
  };

  /// Fails for a key that is there already.
  void Add(TKey key, TValue value) {
    if (Contains(key)) throw ArgumentException("A record's key comes twice.");
    Set(std::move(key), std::move(value));
  }
  /// Replaces a value in its place.
  void Set(TKey key, TValue value) {
    if (const auto place = _places.constFind(key); place != _places.cend()) {
      _entries[*place].Value = std::move(value);
      return;
    }
    if constexpr (requires { key.isNull(); })
      if (key.isNull()) throw ArgumentException("A record's value has no key.");
    _places.insert(key, _entries.size());
    _entries.push_back({std::move(key), std::move(value)});
  }

  bool Contains(const TKey& key) const { return _places.contains(key); }
  /// Null where there is none. Valid until the next change.
  const TValue* Find(const TKey& key) const {
    const auto place = _places.constFind(key);
    return place == _places.cend() ? nullptr : &_entries[*place].Value;
  }

  bool IsEmpty() const { return _entries.empty(); }
  size_t Size() const { return _entries.size(); }
  auto begin() const { return _entries.begin(); }
  auto end() const { return _entries.end(); }

 private:
  std::vector<Entry> _entries;
  QHash<TKey, size_t> _places;
};

}  // namespace Ivra::DynamicsCrmSdk
