#pragma once
#include "Ivra.Sdk/Editor/MetadataEditors.h"

namespace Ivra::BasePlugin {

/// Shows several switches of an item, of which at most one should be on, as one choice among the values of `E`.
template <class E>
class BooleanSetMetadataEditor {
 public:
  /// `none` is chosen while no switch is on.
  explicit BooleanSetMetadataEditor(E none) : _none(none) {}

  /// Where several are on, the first that was mapped counts.
  void Map(E value, std::shared_ptr<BoolMetadataEditor> editor) { _map.emplace_back(value, std::move(editor)); }

  E Value() const {
    const auto isOn = [](const auto& entry) { return entry.second->Value() == true; };
    const auto found = std::ranges::find_if(_map, isOn);
    return found == _map.end() ? _none : found->first;
  }

  std::vector<E> PossibleValues() const {
    std::vector<E> values;
    Framework::ForEachEnumName<E>([&](E value, QLatin1String) { values.push_back(value); });
    std::ranges::sort(values);
    return values;
  }

  Task<> SetAsync(E chosen) const { return setAsync(_map, chosen); }

 private:
  using Entries = std::vector<std::pair<E, std::shared_ptr<BoolMetadataEditor>>>;

  static Task<> setAsync(Entries map, E chosen) {
    for (const auto& [value, editor] : map) co_await editor->SetAsync(value == chosen ? true : editor->DefaultValue);
  }

  E _none;
  Entries _map;
};

}  // namespace Ivra::BasePlugin
