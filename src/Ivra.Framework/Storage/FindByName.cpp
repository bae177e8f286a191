#include "Ivra.Framework/Storage/FindByName.h"

#include <QSet>

#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Framework {

bool Internal::IsPlain(QStringView name) {
  return std::ranges::all_of(name, [](QChar character) { return character.unicode() < 0x80; });
}

bool IsSameName(QStringView a, QStringView b) {
  const auto isSame = [](QChar x, QChar y) { return x == y || x.toCaseFolded() == y.toCaseFolded(); };
  const auto [inA, inB] = std::ranges::mismatch(a, b, isSame);
  const QStringView restOfA(inA, a.end()), restOfB(inB, b.end());
  if (restOfA.isEmpty() && restOfB.isEmpty()) return true;
  // Two ways to store one name part at a character beyond ASCII. Most names part at another one.
  if (Internal::IsPlain(restOfA.left(1)) && Internal::IsPlain(restOfB.left(1))) return false;
  return FoldedName(a.toString()) == FoldedName(b.toString());
}

QString FoldedName(const QString& name) { return name.normalized(QString::NormalizationForm_C).toCaseFolded(); }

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
