/*
 * Registers panorama folders and answers for their export and rendering. Whether there is a public
 * web address decides between a PDF and a picture, and whether there is a film decides if a frame
 * can be given without a view. `filmOf` makes the second choice for both `CanRender` and
 * `RenderAsync`.
 */
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPlugin.h"

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"
#include "Ivra.Media/Items/MediaData.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"

namespace Ivra::HelixPlugin3D {
namespace {

// Null where the item is no panorama or has no film.
std::shared_ptr<Media::IPlayableVideo> filmOf(const InstancePage& page) {
  const auto panorama = page.Instance->Item()->Extension<PanoramaExtension>();
  const auto film = panorama ? panorama->VideoItem() : nullptr;
  return film ? film->Extension<Media::IPlayableVideo>() : nullptr;
}

}  // namespace

void PanoramaPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Panorama";
  kind.Icon = PanoramaIcon;
  kind.SetExtension<PanoramaExtension, PanoramaViewModel>("qrc:/Ivra/HelixPlugin3D/Panoramas/PanoramaView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"panorama"});
  // `PanoramaExtension` asks for these files by the same keys, "tour" and "hotspot", so both sides
  // must change together.
  kind.RegisterStoreMetadata("tour", ResourceStoreType::File, {"tour.xml"});
  kind.RegisterStoreMetadata("hotspot", ResourceStoreType::File, {"hotspot.png", "hotspot.webp"});
}

QString PanoramaPlugin::GetInstanceExportExtension(const IItemInstance& instance) const {
  // Must ask the same question as `ExportInstanceAsync`, or the file's ending won't fit its
  // content.
  return Core::FindPublicWebUrl(instance) ? "pdf" : "jpg";
}

Task<> PanoramaPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                           std::shared_ptr<IExportHelper> helper) {
  if (const auto address = Core::FindPublicWebUrl(*instance))
    return Resolve<IPdfExporter>()->ExportWebUriAsync(instance, *address, data, helper, std::nullopt);
  return helper->DefaultExportAsync(instance, data);
}

double PanoramaPlugin::GetInstanceAspectRatio(const InstancePage& page) const {
  // For a film, preparing has replaced the widescreen default with the film's own ratio.
  return page.Instance->Item()->InitialAspectRatio;
}

bool PanoramaPlugin::CanRender(const InstancePage& page) const { return filmOf(page) != nullptr; }

Task<std::shared_ptr<ImageInfo>> PanoramaPlugin::RenderAsync(InstancePage page, std::stop_token token) {
  // Used below without a test, so this may be called only where `CanRender` says yes.
  const auto film = filmOf(page);
  const auto stored = page.Find();
  // Without stored data for the page there is no position to ask for, and the film gets none.
  co_return co_await film->GetFrameAtPosition(stored ? Media::ReadPosition(stored->Data()) : std::nullopt, token);
}

}  // namespace Ivra::HelixPlugin3D
