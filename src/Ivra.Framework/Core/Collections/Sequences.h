#pragma once
#include <QtGlobal>
#include <algorithm>
#include <ranges>
#include <vector>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

// What the standard library's ranges do not say in one word.
namespace Ivra::Framework {

bool Contains(const std::ranges::range auto& range, const auto& value) {
  return std::ranges::find(range, value) != std::ranges::end(range);
}

/// -1 where it is not there.
qsizetype IndexOf(const std::ranges::forward_range auto& range, const auto& value) {
  const auto found = std::ranges::find(range, value);
  return found == std::ranges::end(range) ? -1 : std::ranges::distance(std::ranges::begin(range), found);
}

template <std::ranges::range Range>
auto ToVector(Range&& range) {
  std::vector<std::ranges::range_value_t<Range>> values;
  for (auto&& value : range) values.push_back(std::forward<decltype(value)>(value));
  return values;
}

/// A stable merge sort by a three-way comparer. Unlike `std::sort` it stays within bounds and loses nothing when
/// the comparer is no strict order.
template <class T>
void SafeSort(std::vector<T>& values, const auto& compare) {
  for (size_t width = 1; width < values.size(); width *= 2) {
    std::vector<T> merged;
    merged.reserve(values.size());
    for (size_t left = 0; left < values.size();) {
      const size_t middle = std::min(left + width, values.size()), end = std::min(middle + width, values.size());
      for (size_t right = middle; left < middle || right < end;) {
        const bool takeLeft = right == end || (left < middle && compare(values[left], values[right]) <= 0);
        merged.push_back(std::move(values[takeLeft ? left++ : right++]));
      }
      left = end;
    }
    values = std::move(merged);
  }
}

/// One after the other; the first failure ends the loop.
template <class T, class Action>
Task<> ForAllAsync(std::vector<T> values, Action action) {
  for (const T& value : values) co_await action(value);
}

/// Starts `select` for all at once, and joins the lists that they give in the order of the values.
template <class T, class Select>
auto SelectManyAsync(std::vector<T> values, Select select) -> std::invoke_result_t<Select&, const T&> {
  using ListTask = std::invoke_result_t<Select&, const T&>;
  std::vector<ListTask> tasks;
  for (const T& value : values) tasks.push_back(InvokeAsync(std::ref(select), value));
  typename ListTask::ResultType all;
  for (auto& list : co_await WhenAll(std::move(tasks))) std::ranges::move(list, std::back_inserter(all));
  co_return all;
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Contains, Framework::IndexOf, Framework::ToVector;
}
