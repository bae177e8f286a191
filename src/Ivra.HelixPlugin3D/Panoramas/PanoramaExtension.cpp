/*
 * Decides what a panorama folder holds and gets it ready. A tour file comes first, then a film,
 * then six cube pictures, then one sphere picture. For a film, most calls are handed on to the
 * item that `VideoItem` finds; for the others, `PrepareAsync` and `GetPreviewAsync` both get their
 * scenes from `getScenesAsync`, so the folder is read once for both. Coroutines hold
 * `shared_from_this` so that the item outlives their waits.
 */
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"

#include <cmath>

#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Pictures.h"
#include "Ivra.HelixPlugin3D/Panoramas/KrpanoReader.h"
#include "Ivra.HelixPlugin3D/Panoramas/TextureBuilder.h"

namespace Ivra::HelixPlugin3D {
namespace {

// Also the shape of the view to which "panorama.fieldOfView" refers, so another value here changes
// what that angle means.
constexpr double widescreen = 16.0 / 9;
constexpr int previewSize = 1024;

// Keeps away from 0 and 180 degrees, where a perspective view breaks down. It also turns down the
// -1 that stands for a missing entry.
bool isAngle(double degrees) { return degrees >= 1 && degrees <= 179; }

}  // namespace

void PanoramaExtension::Setup(Item& item) {
  item.CanCapture = true;
  item.CanHostStickedItems = true;
  item.CanAnnotate = false;
  item.CanExportAsFile = true;
  item.DefaultPageId = "default";
  item.InitialAspectRatio = widescreen;
}

/// One that lies in another is only a part of that.
bool PanoramaExtension::belongsToPanorama() const {
  const auto parent = GetItem().Parent();
  return parent && parent->Resource() && parent->Resource()->StoreItem->Name().endsWith(".panorama");
}

/// Programs that make tours call it "tour.xml"; as a side file it is "_tour.xml".
std::shared_ptr<IIvraFile> PanoramaExtension::tourFile() const {
  // A tour registered in the metadata goes before a child file that merely has the right name.
  if (const auto tour = GetItem().Metadata().GetFileResource("tour")) return tour->File();
  for (const auto& child : GetItem().Resource()->Children)
    if (child->File() && child->File()->Name().compare(u"tour.xml", Qt::CaseInsensitive) == 0) return child->File();
  return nullptr;
}

std::shared_ptr<Item> PanoramaExtension::VideoItem() const {
  // A tour that comes with films is still a tour, so its films must not take over the whole
  // panorama.
  if (tourFile()) return nullptr;
  for (const auto& child : GetItem().Content())
    if (child->Extension<Media::IPlayableVideo>()) return child;
  return nullptr;
}

Task<> PanoramaExtension::PrepareAsync(ItemProgressInfo progress) {
  const auto item = shared_from_this();
  // `Pano` stays without scenes here, and nothing is read or reported as missing.
  if (belongsToPanorama()) co_return;
  if (VideoItem()) co_return co_await prepareFilmAsync(progress);
  const auto own = item->Metadata().GetFileResource("hotspot");
  HotspotImage = own && own->File() ? ImageInfo::Of(own->File())
                                    : Core::PackagedImage("qrc:/Ivra/HelixPlugin3D/Assets/DefaultHotspot.svg");
  Pano = co_await getScenesAsync();
}

Task<> PanoramaExtension::prepareFilmAsync(ItemProgressInfo progress) {
  const auto item = shared_from_this();
  const auto film = VideoItem();
  // Has to come first: the film's state and its aspect ratio are read below.
  co_await film->EnsurePreparedAsync({.CancellationToken = progress.CancellationToken}, /*allowStreaming=*/true);
  // The film keeps its failure in its state, so it is thrown on from here to fail the panorama
  // too.
  if (film->State() == ItemState::Error) throw Exception(film->ErrorDescription());
  film->Extension<Media::IPlayableVideo>()->Is360 = true;
  item->InitialAspectRatio = film->InitialAspectRatio;
  item->CanBePinned = item->CanBeTaped = item->CanHostPinnedItems = item->CanHostStickedItems = false;
  item->PreferCloudStreaming = true;
}

Task<KvPano> PanoramaExtension::readScenesAsync() {
  const auto item = shared_from_this();
  if (const auto tour = tourFile()) {
    KvPano pano{co_await KrpanoReader::ReadAsync(tour, item->Resource()->Folder())};
    // An empty tour fails here, so after a successful reading there is at least one scene.
    if (pano.Scenes.empty()) throw InvalidDataException(Res::Get("3D.Tour.NoScenes"));
    co_return pano;
  }
  // The same name that `StartingScene` gives when the metadata has none, so the only scene is
  // found by name.
  KvScene scene{.Name = "default"};
  // Single pictures are looked for only when there is no full set of faces.
  if (auto faces = FindCubePictures(*item))
    scene.Meshes = std::move(*faces);
  else if (const auto sphere = FindSpherePicture(*item))
    scene.Meshes = {{.Model = {.Kind = Krpanos::MeshKind::Sphere}, .ResourceFile = sphere}};
  else
    throw InvalidDataException(Res::Get("3D.Panorama.NoPictures"));
  co_return KvPano{{std::move(scene)}};
}

Task<KvPano> PanoramaExtension::getScenesAsync() {
  const auto item = shared_from_this();
  // Held on to because `_scenes` may be reset below; asking it again would start a new reading
  // instead of giving this one's result.
  const Task<KvPano> reading = _scenes.GetAsync();
  // Only a failure is forgotten. The one who asked still gets it from the last line, while the
  // next starts afresh.
  if (co_await FailureOf(reading)) _scenes.Reset();
  co_return co_await reading;
}

Task<std::shared_ptr<ImageInfo>> PanoramaExtension::GetPreviewAsync() {
  const auto item = shared_from_this();
  if (belongsToPanorama()) co_return nullptr;
  if (const auto film = VideoItem()) co_return co_await film->GetExtensionPreviewAsync();
  const KvPano pano = co_await getScenesAsync();
  if (pano.Scenes.empty()) co_return nullptr;
  // Not null: there is at least one scene, and the first stands in for a name that isn't found.
  // Only this scene's pictures are looked up.
  const KvScene scene = co_await KrpanoReader::ResolveAsync(*pano.GetStartingScene(StartingScene()), item);
  // Of a cube, the front face is built for the preview; any other scene gives the file of its
  // first mesh as it is.
  if (const KvMesh* const front = scene.FrontMesh())
    co_return co_await ImageService::GetInfoAsync(
        co_await TextureBuilder::BuildFaceAsync(*front, FaceType::Front, previewSize));
  co_return scene.Meshes.empty() ? nullptr : ImageInfo::Of(scene.Meshes.front().ResourceFile);
}

QSize PanoramaExtension::MediaSize() const {
  const auto film = VideoItem();
  // A fixed size stands in where there is no film to ask.
  return film ? film->Extension<IPlayableMedia>()->MediaSize() : QSize(400, 300);
}

Milliseconds PanoramaExtension::Duration() const {
  const auto film = VideoItem();
  return film ? film->Extension<IPlayableMedia>()->Duration() : 0ms;
}

std::shared_ptr<IIvraFile> PanoramaExtension::File() const {
  const auto film = VideoItem();
  return film ? film->Extension<IPlayableMedia>()->File() : nullptr;
}

QString PanoramaExtension::StartingScene() const {
  return GetItem().Metadata().GetValue("panorama.startingScene", "default");
}

double PanoramaExtension::VerticalFieldOfView() const {
  const MetadataContainer& metadata = GetItem().Metadata();
  const double across = metadata.GetValue("panorama.fieldOfView", -1.0);  // Of a widescreen.
  // Half the width's angle is scaled down to half the height's: 90 degrees across give tan 45 = 1,
  // divided by 16/9 is 0.5625, whose arc tangent is about 29.4, so about 58.7 degrees upright.
  if (isAngle(across)) return qRadiansToDegrees(2 * std::atan(std::tan(qDegreesToRadians(across) / 2) / widescreen));
  constexpr double usual = 78;
  const double upright = metadata.GetValue("panorama.VfieldOfView", usual);
  // The upright angle counts only where the one across is missing or out of range, and falls back
  // to 78 by the same test.
  return isAngle(upright) ? upright : usual;
}

}  // namespace Ivra::HelixPlugin3D
