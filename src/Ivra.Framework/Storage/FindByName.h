#pragma once
#include <QString>
#include <algorithm>
#include <functional>

#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Framework {
namespace Internal {
/// Whether the name has only ASCII characters, which all systems store alike.
bool IsPlain(QStringView name);
}  // namespace Internal

/// Whether both are one name: in any letter case, and with accents composed or apart, as systems store them either way.
bool IsSameName(QStringView a, QStringView b);
/// Equal for all that `IsSameName` takes for one name: the key of an index.
QString FoldedName(const QString& name);

/// The one rule for names: the first that is spelled so, else the first in any letter case, else the first whose
/// accents are stored otherwise, else the range's end.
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
  if (similar != std::ranges::end(range) || Internal::IsPlain(name)) return similar;
  return std::ranges::find_if(range, [&](const QString& other) { return IsSameName(other, name); }, nameOf);
}

namespace Internal {
/// The only one for which that holds. The range's end for none, and for several.
template <class Range, class Predicate, class NameOf>
auto FindOnly(const Range& range, const Predicate& holds, NameOf nameOf) {
  const auto end = std::ranges::end(range);
  const auto found = std::ranges::find_if(range, holds, nameOf);
  return found == end || std::ranges::find_if(std::next(found), end, holds, nameOf) == end ? found : end;
}
}  // namespace Internal

/// What numbering has made of the name: the only one that has all of it behind a number, else the only one that can
/// stand for it. The range's end where there are several.
template <class Range, class NameOf = std::identity>
auto FindNumbered(const Range& range, const QString& name, NameOf nameOf = {}) {
  const auto isWhole = [&](const QString& other) { return Tools::HasNumberBefore(other, name); };
  const auto isFrom = [&](const QString& other) { return Tools::IsNumberedFrom(other, name); };
  const auto found = Internal::FindOnly(range, isWhole, nameOf);
  return found != std::ranges::end(range) ? found : Internal::FindOnly(range, isFrom, nameOf);
}

/// The other way round: that from which numbering has made the name.
template <class Range, class NameOf = std::identity>
auto FindUnnumbered(const Range& range, const QString& name, NameOf nameOf = {}) {
  const auto isWhole = [&](const QString& other) { return Tools::HasNumberBefore(name, other); };
  const auto isFrom = [&](const QString& other) { return Tools::IsNumberedFrom(name, other); };
  const auto found = Internal::FindOnly(range, isWhole, nameOf);
  return found != std::ranges::end(range) ? found : Internal::FindOnly(range, isFrom, nameOf);
}

/// For a name that somebody wrote into a document, a link or a project: `FindByName`, else `FindNumbered`.
template <class Range, class NameOf = std::identity>
auto FindWritten(const Range& range, const QString& name, NameOf nameOf = {}) {
  const auto found = FindByName(range, name, nameOf);
  return found != std::ranges::end(range) ? found : FindNumbered(range, name, nameOf);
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
