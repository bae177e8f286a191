#include "Ivra.Sdk/Items/ResourceIdentifier.h"

namespace Ivra::Sdk {

ResourceIdentifier::ResourceIdentifier(const QString& pattern, ResourceStoreType type)
    : _nameExtension(pattern.toLower()), _type(type) {
  while (_nameExtension.startsWith(u'.')) _nameExtension.remove(0, 1);
  _metadataExtension = _nameExtension.startsWith(u'_') ? _nameExtension : u'_' + _nameExtension;
}

bool ResourceIdentifier::Match(QStringView name, bool allowPrefix) const {
  const qsizetype before = name.size() - _nameExtension.size() - 1;
  const bool fits = _nameExtension.startsWith(u'_') ? allowPrefix : before >= 0 && name[before] == u'.';
  return fits && name.endsWith(_nameExtension, Qt::CaseInsensitive);
}

QString ResourceIdentifier::ToString() const {
  return (_type == ResourceStoreType::File ? "File - " : "Directory - ") + _nameExtension;
}

}  // namespace Ivra::Sdk
