#include "Ivra.Core/Metadata/MetadataInfo.h"

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core {

MetadataInfo::MetadataInfo(QString name, ResourceStoreType type, const QStringList& patterns) : Name(std::move(name)) {
  for (const QString& pattern : patterns) ResourceIdentifiers.emplace_back(pattern, type);
}

MetadataInfo MetadataInfo::Image(const QString& name) {
  return MetadataInfo(name, ResourceStoreType::File, {name + ".png", name + ".jpg", name + ".jpeg", name + ".webp"});
}

BackgroundImageMetadataInfo::BackgroundImageMetadataInfo() : MetadataInfo(Image("background")), Label("(Default)") {}

BackgroundImageMetadataInfo::BackgroundImageMetadataInfo(int ratioWidth, int ratioHeight)
    : MetadataInfo(Image(Format("background{0}_{1}", ratioWidth, ratioHeight))),
      Label(Format("{0}:{1}", ratioWidth, ratioHeight)),
      Ratio(ratioHeight == 0 ? 0 : static_cast<double>(ratioWidth) / ratioHeight) {}

QString BackgroundImageMetadataInfo::StoreName() const { return DefaultMetadata::MetadataPrefixChar + Name; }

}  // namespace Ivra::Core
