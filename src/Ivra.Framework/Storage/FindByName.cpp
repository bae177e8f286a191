#include "Ivra.Framework/Storage/FindByName.h"

#include <QSet>

#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Framework {

bool Internal::IsPlain(QStringView name) {
  return std::ranges::all_of(name, [](QChar character) { return character.unicode() < 0x80; });
}

bool IsSameName(QStringView a, QStringView b) {
  if (a.compare(b, Qt::CaseInsensitive) == 0) return true;
  if (Internal::IsPlain(a) || Internal::IsPlain(b)) return false;
  return FoldedName(a.toString()) == FoldedName(b.toString());
}

QString FoldedName(const QString& name) { return name.normalized(QString::NormalizationForm_C).toCaseFolded(); }

QString UniqueBaseName(const QStringList& names, const QString& baseName, const QString& extension,
                       const QString& pattern) {
  QSet<QString> taken;
  for (const QString& name : names) taken.insert(name.toCaseFolded());
  QString candidate = baseName;
  for (int counter = 1; taken.contains((candidate + extension).toCaseFolded()); ++counter)
    candidate = FormatInvariant(pattern, baseName, counter);
  return candidate;
}

}  // namespace Ivra::Framework
