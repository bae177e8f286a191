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

/// For a name that somebody wrote into a document, a link or a project: `FindByName`, else the only one that numbering
/// can have made of it. The range's end where there are several.
template <class Range, class NameOf = std::identity>
auto FindWritten(const Range& range, const QString& name, NameOf nameOf = {}) {
  auto found = FindByName(range, name, nameOf);
  if (found != std::ranges::end(range)) return found;
  for (auto candidate = std::ranges::begin(range); candidate != std::ranges::end(range); ++candidate) {
    if (!Tools::IsNumberedFrom(std::invoke(nameOf, *candidate), name)) continue;
    if (found != std::ranges::end(range)) return std::ranges::end(range);
    found = candidate;
  }
  return found;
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
