#pragma once
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Media/Items/IPlayableMedia.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::BasePlugin {

/// What films, songs and folders of them have in common.
class AudioVideoExtensionBase : public Sdk::IItemExtension, public Media::IPlayableMedia {
 public:
  void Setup(Core::Item& item) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override { return GetStillAsync(300); }

  QSize MediaSize() const override { return _size; }
  Milliseconds Duration() const override { return _duration; }
  std::shared_ptr<Framework::IIvraFile> File() const override;

  /// What its view plays: itself, unless it is a folder.
  virtual Media::MediaSources Sources() { return {{SharedFrom(this)}}; }

 protected:
  /// The item takes its shape from it.
  void SetFacts(QSize size, Milliseconds duration);
  /// An early frame, or the cover. Null where the file has neither.
  Task<std::shared_ptr<Core::ImageInfo>> GetStillAsync(int maxSize) const;
  /// Fails where there is none.
  std::shared_ptr<Framework::IIvraFile> RequireFile() const;

 private:
  QSize _size{0, 0};
  Milliseconds _duration{0};
};

}  // namespace Ivra::BasePlugin
