#include "Ivra.Framework/Storage/FindByName.h"

#include <QSet>

#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Framework {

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
