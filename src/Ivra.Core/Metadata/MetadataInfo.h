#pragma once
#include <QStringList>
#include <vector>

#include "Ivra.Sdk/Items/ResourceIdentifier.h"

namespace Ivra::Core {

/// One kind of metadata: the key of its value, and the rules by which its side files are recognised.
struct MetadataInfo {
  explicit MetadataInfo(QString name, ResourceStoreType type = ResourceStoreType::File,
                        const QStringList& patterns = {});

  /// A picture of that name in any of the usual formats: "icon.png", "icon.jpg"…
  static MetadataInfo Image(const QString& name);

  /// Lets this stand wherever a key is wanted: `metadata.GetValue<bool>(DefaultMetadata::Hidden)`.
  operator QStringView() const { return Name; }

  bool operator==(const MetadataInfo&) const = default;

  QString Name;
  std::vector<ResourceIdentifier> ResourceIdentifiers;
};

/// The plain background of a board, or the one made for screens of one aspect ratio.
struct BackgroundImageMetadataInfo : MetadataInfo {
  BackgroundImageMetadataInfo();
  BackgroundImageMetadataInfo(int ratioWidth, int ratioHeight);

  /// The name of the picture's file, without its extension: "_background16_9".
  QString StoreName() const;

  QString Label;     // "16:9"
  double Ratio = 0;  // Width by height; 0 for the plain background.
};

}  // namespace Ivra::Core
