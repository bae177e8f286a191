#include "Ivra.CatalogPlugin/Data/FilterDescription.h"

#include "Ivra.Framework/Core/Collections/Sequences.h"

namespace Ivra::CatalogPlugin {

QString FilterDescription::WithoutPrefix(const QString& key) {
  if (!key.startsWith('[')) return key;
  QStringList parts = key.split('.');
  while (!parts.isEmpty() && parts.first().startsWith('[')) parts.removeFirst();
  return parts.join('.');
}

QStringList FilterDescription::ValueKeys() const {
  QStringList keys;
  for (const QString& key : TextKeys()) keys.append(WithoutPrefix(key));
  return keys;
}

bool FilterDescription::IsDouble() const {
  static const QStringList types{"double", "float", "int", "surface", "price", "geo"};
  return types.contains(Type);
}

}  // namespace Ivra::CatalogPlugin
