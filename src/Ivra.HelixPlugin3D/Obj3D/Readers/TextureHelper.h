#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::HelixPlugin3D {

/// Where the files lie that a model names.
struct ModelFolder {
  std::shared_ptr<IIvraFolder> Folder;  ///< Null where a model stands alone: then it finds none.
  /// The universe or package around it. A name may lead out of the folder, but never out of this.
  std::shared_ptr<IIvraFolder> Root;
};

/// Of a model that is a folder, or a file in one.
ModelFolder FolderOf(const Item& item);

namespace TextureHelper {

/// The file of that name or relative path; null where there is none. Of another machine's path only the name counts.
/// Fails where a folder stands in its place.
Task<std::shared_ptr<IIvraFile>> LoadTextureFileAsync(QString name, ModelFolder folder);

}  // namespace TextureHelper
}  // namespace Ivra::HelixPlugin3D
