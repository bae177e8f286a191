#include "Ivra.BasePlugin/Image/ImageExtension.h"

#include "Ivra.BasePlugin/Common/SourceFile.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"

namespace Ivra::BasePlugin {

const char ImageExtension::Icon[] =
    "m 33 41 0 2 0 44 63 0 0 -46 -63 0 z m 4 4 39.203125 0 C 77.139139 53.305563 83.694437 59.860861 92 60.796875 "
    "L 92 83 l -4.986328 0 -14.5 -19.769531 -4.589844 7.652343 L 56.890625 56.171875 38.361328 82.642578 "
    "38.873047 83 37 83 37 45 Z M 80.199219 45 92 45 92 56.800781 C 85.862305 55.923473 81.076527 51.137695 "
    "80.199219 45 Z M 57.003906 62.986328 72.013672 83 42.994141 83 57.003906 62.986328 Z M 72.845703 70.449219 "
    "82.050781 83 l -5.892578 0 0.546875 -0.410156 -6.189453 -8.253906 2.330078 -3.886719 z";

void ImageExtension::Setup(Item& item) {
  item.CanAnnotate = true;
  item.CanExportAsFile = true;
  item.CanBeTaped = true;
  item.IsRemotelyControllable = true;
}

Task<> ImageExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  item->CanHostTapedItems = !item->Metadata().GetValue("isSticker", false);
  // A shape casts its own shadow; the board's would be a rectangle.
  if (item->UIMask()) item->NoChromeShadow = true;

  _imageInfo = co_await ImageService::GetInfoAsync(SourceFileOf(*item), true);
  if (const QSize size = _imageInfo ? _imageInfo->Size().value_or(QSize()) : QSize(); !size.isEmpty())
    item->InitialAspectRatio = 1.0 * size.width() / size.height();
}

// The file is its own preview: a tile decodes it at the tile's size, and only once it is in sight.
Task<std::shared_ptr<ImageInfo>> ImageExtension::GetPreviewAsync() {
  return ImageService::GetInfoAsync(SourceFileOf(GetItem()));
}

int ImageExtension::LongerSide() const {
  const QSize size = _imageInfo ? _imageInfo->Size().value_or(QSize()) : QSize();
  return std::max({size.width(), size.height(), 0});
}

bool ImageExtension::HasStickDecorations() const {
  const Item& item = GetItem();
  return item.CanStick() && !(item.NoChromeButtons && item.NoChromeShadow) &&
         !item.Metadata().GetValue("hideStickedDecorations", false);
}

Task<QColor> ImageExtension::findStickColorAsync() {
  const auto item = shared_from_this();
  const auto file = SourceFileOf(*item);
  if (!file || !HasStickDecorations()) co_return DefaultStickColor;

  const QColor average = co_await ImageService::GetAverageColorAsync(file);
  const HslColor color = ToHsl(average);
  if (color.Hue == 0) co_return DefaultStickColor;  // Grey, or unreadable.
  item->SetThemeColor(average);
  co_return ToRgb({std::max(0.0, color.Hue - 4), color.Saturation, std::max(0.0, color.Luminance - 0.06)});
}

}  // namespace Ivra::BasePlugin
