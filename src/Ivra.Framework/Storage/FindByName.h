#pragma once
#include <QString>
#include <algorithm>
#include <functional>

#include "Ivra.Framework/Storage/Tools.h"

// Which names are one, and where a name leads:
//
//   IsSameName, FoldedName   "Photo.JPG" and "photo.jpg"
//   FindByName               "photo.jpg" leads to "Photo.JPG"
//   FindWritten              a board's "Sales.pdf" leads to today's "2 - Sales.pdf"
//   FindSurest               of a board's "Sales.pdf" and "2024 Sales.pdf", the first leads to today's "2 - Sales.pdf"
//   LikenessOf               the order in which these two look
//   Tools::WithoutNumber     "Sales.pdf" of "2 - Sales.pdf"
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

/// How a name that somebody wrote into a document, a link or a project may stand for one of today's. The universe
/// editor numbers folders, and takes the numbers away again, at any time. The surest comes first:
///
///                  written            today
///     Same         "sales.pdf"        "Sales.pdf"
///     Whole        "2024 Sales.pdf"   "3 - 2024 Sales.pdf", and the other way round
///     ButForNumber "2 - Sales.pdf"    "4 - Sales.pdf", "04 Sales.pdf"
///                  "2024 Sales.pdf"   "3 - Sales.pdf", as earlier versions cut off years too
enum class Likeness { Same, Whole, ButForNumber, None };
Likeness LikenessOf(QStringView written, QStringView today);

/// The only one of the surest likeness. The range's end where there is none, or several could be meant.
template <class Range, class ToLikeness>
auto FindSurest(const Range& range, const ToLikeness& likenessOf) {
  const auto end = std::ranges::end(range);
  auto found = end;
  auto surest = Likeness::None;
  for (auto candidate = std::ranges::begin(range); candidate != end; ++candidate) {
    const Likeness likeness = likenessOf(*candidate);
    if (likeness <= surest) found = likeness < surest ? candidate : end;
    surest = std::min(surest, likeness);
  }
  return found;
}

/// What a written name stands for today: `FindByName`, else `FindSurest`.
template <class Range, class NameOf = std::identity>
auto FindWritten(const Range& range, const QString& written, NameOf nameOf = {}) {
  const auto found = FindByName(range, written, nameOf);
  if (found != std::ranges::end(range)) return found;
  return FindSurest(range, [&](const auto& each) { return LikenessOf(written, std::invoke(nameOf, each)); });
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
