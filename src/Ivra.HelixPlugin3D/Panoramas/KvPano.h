#pragma once
#include <memory>
#include <optional>

#include "Ivra.HelixPlugin3D/Panoramas/Krpanos/Krpano.h"

namespace Ivra::Core {
class ImageInfo;
class Item;
}  // namespace Ivra::Core
namespace Ivra::Framework {
class IIvraFile;
class IIvraFolder;
}  // namespace Ivra::Framework

// What a panorama shows, whether it comes from a tour or from loose pictures. These are values: reading a tour of
// hundreds of scenes looks for no picture. `KrpanoReader::ResolveAsync` finds those of one scene.
namespace Ivra::HelixPlugin3D {

/// One source of a scene's picture: the whole sphere, or one face or all six of a cube.
struct KvMesh {
  Krpanos::Mesh Model;
  // Of a tiled face. Tiles are counted from the base index on.
  bool IsMultiRes = false;
  int BaseIndex = 0, TileSize = 0;
  int TileWidth = 1024, TileHeight = 1024;  ///< Of the whole face, in pixels.

  // One of them, once it is resolved: the picture itself, or where its faces or tiles lie.
  std::shared_ptr<Framework::IIvraFile> ResourceFile;
  std::shared_ptr<Framework::IIvraFolder> ResourceFolder;
};

/// A spot in a scene that can be tapped.
struct KvHotspot {
  Krpanos::HotSpot Model;
  /// In plain text. The title is that of the scene to which it leads.
  QString Title, Description;
  /// Empty where it leads to no scene.
  QString TargetSceneName;
  /// The address of its picture, relative to the tour; may be empty.
  QString VisualUrl;

  // Found when its scene is resolved; each may be null.
  std::weak_ptr<Core::Item> TargetItem;
  std::shared_ptr<Core::ImageInfo> Visual;
};

struct KvScene {
  QString Name;
  std::vector<KvHotspot> Hotspots;
  std::vector<KvMesh> Meshes;

  bool IsCube() const;
  bool IsSphere() const;
  /// Of a cube: the one with its front. Null for other scenes.
  const KvMesh* FrontMesh() const;
};

struct KvPano {
  std::vector<KvScene> Scenes;

  /// Names are known in any letter case. Null where there is none.
  const KvScene* GetScene(const QString& name) const;
  /// The scene of that name, else the first. Null without scenes.
  const KvScene* GetStartingScene(const QString& name) const;
};

}  // namespace Ivra::HelixPlugin3D
