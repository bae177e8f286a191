#include "Ivra.Framework/Storage/FindByName.h"

#include <QSet>

#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/LikenessInData.h"

namespace Ivra::Framework {
namespace {

/// Two ways to store one name part where either has an accent, composed or apart. Most names part elsewhere.
bool hasOneForm(QStringView rest) {
  if (Internal::IsPlain(rest.left(1))) return true;
  return !rest[0].isMark() && !rest[0].isSurrogate() && rest[0].decomposition().isEmpty();
}

/// Of a competition's entry, as "238701 - Piers", or the date of "20240517 - Minutes": no folder has so many places.
/// Empty for what may be a place, as in "02024 - Card".
QStringView ownNumberOf(QStringView name) {
  const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
  while (name.startsWith(u'0')) name = name.sliced(1);
  const qsizetype digits = std::ranges::find_if_not(name, isDigit) - name.begin();
  return name.first(digits < 5 ? 0 : digits);
}

/// Then these are two, though all else is alike.
bool haveOwnNumbers(QStringView a, QStringView b) {
  const QStringView ofA = ownNumberOf(a), ofB = ownNumberOf(b);
  return !ofA.isEmpty() && !ofB.isEmpty() && ofA != ofB;
}

}  // namespace

bool Internal::IsPlain(QStringView name) {
  return std::ranges::all_of(name, [](QChar character) { return character.unicode() < 0x80; });
}

bool IsSameName(QStringView a, QStringView b) {
  const auto isSame = [](QChar x, QChar y) { return x == y || x.toCaseFolded() == y.toCaseFolded(); };
  const auto [inA, inB] = std::ranges::mismatch(a, b, isSame);
  const QStringView restOfA(inA, a.end()), restOfB(inB, b.end());
  if (restOfA.isEmpty() && restOfB.isEmpty()) return true;
  if (hasOneForm(restOfA) && hasOneForm(restOfB)) return false;
  return FoldedName(a.toString()) == FoldedName(b.toString());
}

QString FoldedName(const QString& name) { return name.normalized(QString::NormalizationForm_C).toCaseFolded(); }

Likeness LikenessInData(QStringView written, QStringView today) {
  using Tools::Number, Tools::WithoutNumber;
  const QStringView numbered = WithoutNumber(today, Number::Position),
                    unnumbered = WithoutNumber(written, Number::Position);
  const bool isNumbered = numbered != today, wasNumbered = unnumbered != written;
  if (IsSameName(written, today)) return Likeness::Same;
  if (isNumbered && IsSameName(written, numbered)) return Likeness::Whole;
  if (wasNumbered && IsSameName(unnumbered, today)) return Likeness::Whole;
  if (haveOwnNumbers(written, today)) return Likeness::None;
  if (isNumbered && IsSameName(WithoutNumber(written), numbered)) return Likeness::ButForNumber;
  if (wasNumbered && IsSameName(unnumbered, WithoutNumber(today, Number::Order))) return Likeness::ButForNumber;
  return Likeness::None;
}

Likeness LikenessOf(QStringView written, QStringView today) {
  const Likeness likeness = LikenessInData(written, today);
  // "05 Sales.pdf" becomes "06 Sales.pdf" where people number by hand. "12 Main Street" is another house than 14.
  const bool isByHand = (written.startsWith(u'0') || today.startsWith(u'0')) && !haveOwnNumbers(written, today);
  if (likeness != Likeness::None || !isByHand) return likeness;
  const QStringView name = Tools::WithoutNumber(today, Tools::Number::Order);
  if (!IsSameName(Tools::WithoutNumber(written, Tools::Number::Order), name)) return Likeness::None;
  return name.front().isDigit() ? Likeness::None : Likeness::ButForNumber;  // "03.05. Minutes" has a date.
}

QString UniqueBaseName(const QStringList& names, const QString& baseName, const QString& extension,
                       const QString& pattern) {
  QSet<QString> taken;
  for (const QString& name : names) taken.insert(FoldedName(name));
  QString candidate = baseName;
  for (int counter = 1; taken.contains(FoldedName(candidate + extension)); ++counter)
    candidate = FormatInvariant(pattern, baseName, counter);
  return candidate;
}

}  // namespace Ivra::Framework
