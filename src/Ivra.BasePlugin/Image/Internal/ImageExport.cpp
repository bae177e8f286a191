/*
 * Chooses the cheapest way to export a picture that still shows what was done to it. A mask or a
 * text needs the host's rendering of the view; an untouched, unturned picture is copied from its
 * source; the rest is decoded, turned, overlaid where needed and encoded. ExtensionOf must make
 * the same distinctions as RunAsync, because its answer also selects the encoder.
 */
#include "Ivra.BasePlugin/Image/Internal/ImageExport.h"

#include "Ivra.BasePlugin/Common/SourceFile.h"
#include "Ivra.BasePlugin/Image/ImageExtension.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Imaging/Imaging.h"

namespace Ivra::BasePlugin::ImageExport {
namespace {

bool hasOverlay(const IItemInstance& instance) { return instance.HasAnnotation() || instance.HasAttachedItems(); }

/// Nothing leaves the choice to the host.
std::optional<QSize> turnedSize(const IItemInstance& instance) {
  const auto image = instance.Item()->Extension<ImageExtension>();
  if (instance.Orientation() % 180 == 0 || !image || !image->ImageInfo()) return std::nullopt;
  // At 90 degrees a picture of 1920 by 1080 gives 1080 by 1920. FailureSize stands in for a size
  // that could not be read.
  return image->ImageInfo()->Size().value_or(ImageInfo::FailureSize).transposed();
}

QByteArray encode(const QImage& picture, const QString& extension) {
  if (extension == ".png") return EncodePng(picture);
  if (extension == ".bmp") return Framework::EncodeBmp(picture);
  if (extension == ".webp") return Framework::EncodeWebp(picture);
  // JPEG takes whatever is not named above, so .jpg, .jpeg and .jfif all end here.
  return EncodeJpeg(picture);
}

}  // namespace

bool NeedsView(const IItemInstance& instance) {
  const Item& item = *instance.Item();
  return item.UIMask() || (item.CanWrite && !instance.Data().GetValue(ItemDataKeys::Text, "").isEmpty());
}

QString ExtensionOf(const IItemInstance& instance) {
  const auto& resource = instance.Item()->Resource();
  const QString source = resource ? resource->StoreExtension.toLower() : QString();
  // Once something is drawn over the picture, only PNG keeps its format: a .webp with annotations
  // leaves as .jpg.
  if (NeedsView(instance) || hasOverlay(instance)) return source == ".png" ? ".png" : ".jpg";
  // encode has no branch for these two. Unturned they are copied as they are; turned they become
  // PNG.
  const bool isReadOnly = source == ".gif" || source == ".dds";
  return isReadOnly && instance.Orientation() != 0 ? ".png" : source;
}

Task<> RunAsync(ExportData data, std::shared_ptr<IItemInstance> instance, std::shared_ptr<IExportHelper> helper) {
  const auto file = SourceFileToExport(*instance->Item());
  const QString extension = ExtensionOf(*instance);
  if (NeedsView(*instance))
    co_return co_await helper->DefaultExportAsync(instance, data, turnedSize(*instance), extension == ".png");
  if (!hasOverlay(*instance) && instance->Orientation() == 0) co_return co_await ExportSourceCopyAsync(data, instance);

  QImage picture = co_await DecodeImageAsync(file, {}, instance->Orientation());
  if (hasOverlay(*instance))
    picture = co_await helper->AddAnnotationAndStickedItemsToImageAsync(picture, InstancePage::CurrentOf(instance));
  ThrowIfStopped(data.Progress.CancellationToken);
  // Encoding runs in the background on its own copies of picture and extension.
  co_await data.Stream->WriteAsync(co_await RunInBackground([=] { return encode(picture, extension); }));
}

}  // namespace Ivra::BasePlugin::ImageExport
