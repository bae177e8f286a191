#pragma once
#include <QString>
#include <algorithm>
#include <functional>

namespace Ivra::Framework {

/// The one rule for names: the first that is spelled so, else the first in any letter case, else the range's end.
template <class Range, class NameOf = std::identity>
auto FindByName(const Range& range, const QString& name, NameOf nameOf = {}) {
  auto similar = std::ranges::end(range);
  for (auto candidate = std::ranges::begin(range); candidate != std::ranges::end(range); ++candidate) {
    const QString& candidateName = std::invoke(nameOf, *candidate);
    if (candidateName.size() != name.size()) continue;
    if (candidateName == name) return candidate;
    if (similar == std::ranges::end(range) && candidateName.compare(name, Qt::CaseInsensitive) == 0)
      similar = candidate;
  }
  return similar;
}

/// The order of listings: letter case counts only between names that are otherwise equal.
inline bool SortsBefore(QStringView a, QStringView b) {
  const int order = a.compare(b, Qt::CaseInsensitive);
  return order != 0 ? order < 0 : a < b;
}

/// `baseName` if no name is `baseName + extension` in any letter case, else the first free "a (1)", "a (2)"…
QString UniqueBaseName(const QStringList& names, const QString& baseName, const QString& extension,
                       const QString& pattern = "{0} ({1})");

}  // namespace Ivra::Framework
