#pragma once
#include <QColor>

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Sdk/Items/IImageExtension.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::BasePlugin {

/// What all instances of one picture share. Preparing reads only its size: pixels are decoded by whoever shows them.
class ImageExtension final : public Sdk::IItemExtension, public Sdk::IImageExtension {
 public:
  static constexpr QColor DefaultStickColor{0, 0, 0, 50};
  static const char Icon[];

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override;
  int LongerSide() const override;

  /// Null until it is prepared.
  const std::shared_ptr<Core::ImageInfo>& ImageInfo() const { return _imageInfo; }

  /// Whether it shows a shade along its top edge, like a note's glue, while it sticks to another item.
  bool HasStickDecorations() const;
  /// The colour of that shade. Worked out once, and the item's theme with it. Never fails.
  Task<QColor> GetStickColorAsync() { return _stickColor.GetAsync(); }

 private:
  Task<QColor> findStickColorAsync();

  std::shared_ptr<Core::ImageInfo> _imageInfo;
  AsyncLazy<QColor> _stickColor{[this] { return findStickColorAsync(); }};
};

}  // namespace Ivra::BasePlugin
