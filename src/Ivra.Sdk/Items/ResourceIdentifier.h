#pragma once
#include <QString>

namespace Ivra::Sdk {

enum class ResourceStoreType { Directory, File };

/// A rule by which the name of a file or folder is recognised: "pdf", "meta.json", or with "_" first, "_toolbox".
class ResourceIdentifier {
 public:
  /// Leading dots and letter case of the pattern do not count.
  ResourceIdentifier(const QString& pattern, ResourceStoreType type);

  /// The extension without a dot or "_" in front: "meta.json".
  const QString& NameExtension() const { return _nameExtension; }
  /// "_meta.json": how the name of a side file ends.
  const QString& MetadataExtension() const { return _metadataExtension; }
  ResourceStoreType ResourceType() const { return _type; }

  /// Whether a name or path ends with a dot and the extension, in any letter case.
  /// A pattern that begins with "_" needs no dot, and matches only with `allowPrefix`.
  bool Match(QStringView name, bool allowPrefix) const;

  /// For the log: "File - pdf".
  QString ToString() const;

  bool operator==(const ResourceIdentifier&) const = default;

 private:
  QString _nameExtension;
  QString _metadataExtension;
  ResourceStoreType _type;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ResourceIdentifier, Sdk::ResourceStoreType;
}
