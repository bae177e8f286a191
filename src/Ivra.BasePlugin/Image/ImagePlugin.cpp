/*
 * Registers pictures as a kind of item and answers the host when an instance is exported, measured
 * or rendered. Export is left to ImageExport, and its NeedsView also decides whether the host may
 * render without the view. Rendering starts from the ImageInfo that the item's extension holds,
 * and decodes pixels only for a turned instance.
 */
#include "Ivra.BasePlugin/Image/ImagePlugin.h"

#include "Ivra.BasePlugin/Image/ImageExtension.h"
#include "Ivra.BasePlugin/Image/ImageViewModel.h"
#include "Ivra.BasePlugin/Image/Internal/ImageExport.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void ImagePlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Image";
  kind.Icon = ImageExtension::Icon;
  kind.CanBeATemplate = true;
  kind.CanImportFromUri = true;
  kind.SetExtension<ImageExtension, ImageViewModel>("qrc:/Ivra/BasePlugin/Image/ImageView.qml");
  kind.AddIdentifier(ResourceStoreType::File, {"jpg", "jpeg", "png", "bmp", "dds", "jfif", "webp", "gif"});
  kind.RegisterStoreMetadata("mask", ResourceStoreType::File, {"mask.kvxaml"});
}

QString ImagePlugin::GetInstanceExportExtension(const IItemInstance& instance) const {
  return ImageExport::ExtensionOf(instance);
}

Task<> ImagePlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                        std::shared_ptr<IExportHelper> helper) {
  return ImageExport::RunAsync(std::move(data), std::move(instance), std::move(helper));
}

// A quarter turn swaps the sides, so the ratio is inverted: 1.5 stays 1.5 at 180 degrees and
// becomes 1 / 1.5, about 0.67, at 90 or 270.
double ImagePlugin::GetInstanceAspectRatio(const InstancePage& page) const {
  const double ratio = page.Instance->Item()->InitialAspectRatio;
  return page.Instance->Orientation() % 180 == 0 ? ratio : 1 / ratio;
}

bool ImagePlugin::CanRender(const InstancePage& page) const { return !ImageExport::NeedsView(*page.Instance); }

Task<std::shared_ptr<ImageInfo>> ImagePlugin::RenderAsync(InstancePage page, std::stop_token token) {
  const auto image = page.Instance->Item()->Extension<ImageExtension>();
  const auto picture = image ? image->ImageInfo() : nullptr;
  // Null goes back while the item has no prepared picture. Unturned, the item's own ImageInfo will
  // do.
  if (!picture || page.Instance->Orientation() == 0) co_return picture;

  const QImage turned = co_await picture->GetSoftwareBitmapAsync({}, page.Instance->Orientation());
  // A stop asked for during decoding takes effect here, before the turned pixels get an ImageInfo.
  ThrowIfStopped(token);
  co_return co_await ImageService::GetInfoAsync(turned);
}

}  // namespace Ivra::BasePlugin
