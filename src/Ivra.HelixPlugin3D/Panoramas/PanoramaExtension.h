#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.HelixPlugin3D/Panoramas/KvPano.h"
#include "Ivra.Media/Items/IPlayableMedia.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::HelixPlugin3D {

/// A folder that surrounds who looks at it: a tour, a film, six faces of a cube, or one picture of the whole sphere.
/// The first of these that it holds counts.
class PanoramaExtension final : public Sdk::IItemExtension, public Media::IPlayableMedia {
 public:
  void Setup(Core::Item& item) override;
  /// Reads the tour, but no picture. Fails with line and column where the tour is damaged.
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override;

  /// The item of the film that it is; null for a panorama of scenes.
  std::shared_ptr<Core::Item> VideoItem() const;
  // That of its film, if it is one.
  QSize MediaSize() const override;
  Milliseconds Duration() const override;
  std::shared_ptr<Framework::IIvraFile> File() const override;

  /// The scene that the universe names for new instances, or "default".
  QString StartingScene() const;
  /// From top to bottom, in degrees.
  double VerticalFieldOfView() const;

  /// Without scenes until it is prepared, and for a film.
  KvPano Pano;
  /// For hotspots without a picture of their own; null until it is prepared.
  std::shared_ptr<Core::ImageInfo> HotspotImage;

 private:
  bool belongsToPanorama() const;
  std::shared_ptr<Framework::IIvraFile> tourFile() const;
  Task<> prepareFilmAsync(ItemProgressInfo progress);
  Task<KvPano> readScenesAsync();
  /// Reads them once, for the preview and for the board. After a failure, the next who asks tries again.
  Task<KvPano> getScenesAsync();

  AsyncLazy<KvPano> _scenes{[this] { return readScenesAsync(); }};
};

}  // namespace Ivra::HelixPlugin3D
