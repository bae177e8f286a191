/*
 * Drives the view of a panorama, which is either a film or a set of scenes. A scene goes through
 * `loadAsync` and `show`, and the view's answer in `OnShown` then places the hotspots and ends the
 * hiding. Loading and sharpening each have a source of stop tokens, `_changing` and `_sharpening`;
 * a restart stops the run before, so coroutines check their token after waiting and before they
 * touch the view. The camera is kept in `Scene()` beside the content, so whoever replaces one
 * passes the other along.
 */
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"

#include <QGuiApplication>
#include <map>

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.HelixPlugin3D/Cameras/CameraData.h"
#include "Ivra.HelixPlugin3D/Cameras/LookAround.h"
#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"
#include "Ivra.HelixPlugin3D/Panoramas/KrpanoReader.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"
#include "Ivra.HelixPlugin3D/Panoramas/TextureBuilder.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr Logger logger{"PanoramaViewModel"};
constexpr Milliseconds hidingTime = 200ms;  // As long as the view takes to fade.
constexpr Milliseconds messageTime = 5s;

bool isSameName(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

}  // namespace

void PanoramaViewModel::OnInitialize() {
  _extension = Instance().Item()->Extension<PanoramaExtension>();
  // A film has its own navigation and no scenes, so nothing below applies to it.
  if (_extension->VideoItem()) return showFilm();
  SetNavigation(Own(MakeShared<SceneNavigation>(
      SharedInstance(), [this](QPointF step, bool isInertial) { lookAround(step, isInertial); })));
  EnsureStopNavigationAction(Instance(), StopPanoramaNavigationIcon);
  Listening +=
      Navigation()->RegisterPropertyChanged(&SceneNavigation::isEnabledChanged, [this] { CloseDescription(); });
  Listening += Instance().CurrentPageChanged.Subscribe([this] { followPage(); });
  // Comes before the loading, which works out the pictures' sharpness from this camera.
  readCamera();
  Safe::Forget("BuildAsync", showFirstAsync(_changing.Restart()));
}

void PanoramaViewModel::OnCleanup() {
  // Runs hold a reference to this object and may end after the cleanup; their stopped tokens keep
  // them from filling the scene again.
  _changing.Stop();
  _sharpening.Stop();
  _messageTime.Stop();
  CloseDescription();
  _hotspots.Clear();
  SetScene({});
}

void PanoramaViewModel::showFilm() {
  SetIsLoadingScene(false);
  if (Instance().RenderOnly()) return;  // The plug-in gives its picture.
  const auto film = MakeShared<PanoramaFilm>();
  // Comes before its control and navigation are used below.
  film->Initialize(SharedInstance());
  Listening += film->Control()->Playback().MediaEnded.Subscribe([this] {
    // Keeps this object alive while the listeners react, even if one of them lets go of it.
    const auto self = SharedFrom(this);
    MediaEnded.Raise();
  });
  SetNavigation(film->Navigation());
  SetFilm(Own(film));
}

UIActionDetails PanoramaViewModel::Details() const { return Core::DetailsOf(Instance()); }

// Scenes

/// The one of that name, else the one that the universe names, else the first. Null where there is none at all.
const KvScene* PanoramaViewModel::sceneOfPage(const QString& id) const {
  // The page's name is tried by itself first, because `GetStartingScene` would answer an unknown
  // one with the first scene and pass over the one that the universe names.
  const KvScene* const own = _extension->Pano.GetScene(id);
  return own ? own : _extension->Pano.GetStartingScene(_extension->StartingScene());
}

/// Others turn pages too: to show what sticks to one.
void PanoramaViewModel::followPage() {
  const KvScene* const scene = sceneOfPage(Instance().CurrentPageId());
  // `show` sets `_current` before it turns the page, so its own page turn ends here and doesn't
  // load the scene again.
  if (scene && !isSameName(scene->Name, _current.Name)) ChangeScene(scene->Name);
}

Task<> PanoramaViewModel::showFirstAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  co_await Yield();  // A view in the making has no size yet.
  if (run.stop_requested()) co_return;
  const KvScene* const scene = sceneOfPage(Instance().CurrentPageId());
  LoadedScene loaded;
  // Without any scene `loaded` stays empty, and `show` then reports that there is no picture.
  if (scene) loaded = co_await loadAsync(*scene, run);
  if (!run.stop_requested()) show(std::move(loaded));
}

void PanoramaViewModel::ChangeScene(const QString& name) {
  // An unknown name changes nothing, and a loading that is under way goes on.
  if (const KvScene* const scene = _extension->Pano.GetScene(name))
    Safe::Forget("onSceneChanging", changeSceneAsync(*scene, _changing.Restart()));
}

Task<> PanoramaViewModel::changeSceneAsync(KvScene scene, std::stop_token run) {
  const auto self = SharedFrom(this);
  CloseDescription();
  SetMessage({});
  SetIsSceneHidden(true);
  // Started before the loading so that both times overlap: a scene that loads in 50 ms waits for
  // the full 200, one that takes 500 ms waits no longer than that.
  const Task<> hidden = Delay(hidingTime);
  LoadedScene loaded = co_await loadAsync(scene, run);
  co_await hidden;
  // A newer change has taken over and will show its own scene, so this one leaves the view hidden.
  if (run.stop_requested()) co_return;
  // A failed scene is shown as a failure only while no scene has been shown yet. Later, the old
  // one stays.
  if (!loaded.Failure || IsLoadingScene()) co_return show(std::move(loaded));
  // The page may already be that of the failed scene, so it goes back to the one that is still
  // there.
  turnToPageOf(_current);
  SetIsSceneHidden(false);
  SetMessage(Res::Get("3D.Panorama.SceneFailed"));
  _messageTime.Start(messageTime, [this] { SetMessage({}); });
}

/// Once stopped, it gives anything.
Task<PanoramaViewModel::LoadedScene> PanoramaViewModel::loadAsync(KvScene scene, std::stop_token run) const {
  constexpr QSizeF usual(960, 540);
  // The size last reported by the view is best. Before there is one, its logical size is scaled to
  // device pixels, and 960 by 540 serves where that is empty too.
  const QSizeF pixels = _viewPixels.isEmpty() ? ViewSize() * qGuiApp->devicePixelRatio() : _viewPixels;
  // Holds the unresolved scene for now, so that even after a failure `show` has its name and
  // hotspots.
  LoadedScene loaded{.Model = scene};
  loaded.FocalLength = FocalLengthOf(Scene().Camera, (pixels.isEmpty() ? usual : pixels).height());
  try {
    loaded.Model = co_await KrpanoReader::ResolveAsync(scene, Instance().Item());
    loaded.Content = co_await TextureBuilder::BuildAsync(loaded.Model, loaded.FocalLength, run);
  } catch (const std::exception&) {
    // Kept and not thrown, since the callers differ in what they do with it. A stopped run isn't
    // logged, as its result is no longer wanted.
    loaded.Failure = std::current_exception();
    if (!run.stop_requested()) logger.Error("The scene \"" + scene.Name + "\" cannot be read.", loaded.Failure);
  }
  co_return loaded;
}

void PanoramaViewModel::show(LoadedScene loaded) {
  CloseDescription();  // Its hotspot goes.
  _sharpening.Stop();
  // Forgets the run for the old scene, so that `SharpenAsync` doesn't wait for it in place of a
  // new one.
  _reloading = {};
  // Must be set before the page turns, as `followPage` compares with it.
  _current = std::move(loaded.Model);
  _focalLength = loaded.FocalLength;
  turnToPageOf(_current);

  // Sorted by rising order, and equal ones stay as they came: 2, 0, 2 becomes 0, then the first 2,
  // then the second.
  std::multimap<int, std::shared_ptr<HotspotViewModel>> hotspots;  // Those above others come last.
  for (const KvHotspot& hotspot : _current.Hotspots)
    hotspots.emplace(hotspot.Model.ZOrder, MakeShared<HotspotViewModel>(*this, hotspot, _extension->HotspotImage));
  const auto inOrder = hotspots | std::views::values;
  _hotspots.Reset({inOrder.begin(), inOrder.end()});

  SetFailure(loaded.Content ? QString() : Res::Get("3D.Panorama.NoPicture"));
  // Only the content changes; who looks around keeps the direction across scenes.
  SetScene({loaded.Content, Scene().Camera});
  if (!loaded.Content) OnShown(Scene());  // There will be no picture to wait for.
  // The view may have changed its size during the loading. If the pictures fit already, this ends
  // at once.
  if (!_viewPixels.isEmpty()) Safe::Forget("SharpenAsync", SharpenAsync(_viewPixels.toSize()));
}

/// The scene's page has its name. But what people have stuck on before there was a scene, or before scenes were
/// renamed, lies on a page that names none, and stays with the scene that is shown for such a page.
void PanoramaViewModel::turnToPageOf(const KvScene& scene) {
  const IItemInstance& instance = *Instance().Instance();
  if (scene.Name.isEmpty() || isSameName(instance.CurrentPageId(), scene.Name)) return;
  QString id;
  for (const auto& page : instance.Pages()) {
    const bool isNamed = isSameName(page->Id(), scene.Name);
    const KvScene* const shown = sceneOfPage(page->Id());
    // A page counts if it holds something and would show this scene. The one with the scene's name
    // wins wherever it stands, else the first: with notes only on "old", which falls back to the
    // scene "Lobby", "old" is chosen; with notes on both, "Lobby" is.
    if (!page->IsEmpty() && shown && isSameName(shown->Name, scene.Name) && (isNamed || id.isEmpty())) id = page->Id();
  }
  // Nothing has been stuck on for this scene yet, so it gets the page of its own name.
  if (id.isEmpty()) id = scene.Name;
  if (id != instance.CurrentPageId()) Instance().ChangeCurrentPage(id);
}

void PanoramaViewModel::OnShown(const HelixPlugin3D::Scene& shown) {
  // A late report of an earlier picture must not end the hiding of the next. Cameras aren't
  // compared, as they change with each movement.
  if (shown.Content != Scene().Content) return;
  // Takes the camera of the picture that is really on screen, so that the hotspots stay in place
  // on it.
  placeHotspots(shown.Camera);
  SetIsLoadingScene(false);
  SetIsSceneHidden(false);
}

// The pictures' sharpness

Task<> PanoramaViewModel::SharpenAsync(QSize view) {
  const auto self = SharedFrom(this);
  // Noted even where nothing is loaded now, because `loadAsync` and `show` go by it for the next
  // scene.
  _viewPixels = view;
  const double wanted = FocalLengthOf(Scene().Camera, view.height());
  constexpr double tolerance = 1.05;
  // Pictures may be 5 percent too coarse, and must be less than twice as fine as needed. For a
  // wanted 1000, anything from about 953 to just under 2000 is kept, so small changes of size load
  // nothing.
  const auto suits = [&](double has) { return wanted <= tolerance * has && 2 * wanted > has; };
  if (!Scene().Content || view.isEmpty() || suits(_focalLength)) co_return;
  // A run that is still going and will fit is shared by all who ask; otherwise a new one stops it.
  if (!_reloading.Run || _reloading.Run->IsDone() || !suits(_reloading.FocalLength))
    _reloading = {wanted, reloadAsync(wanted, _sharpening.Restart())};
  // Waits until the run is over, so that callers can count on the result. A failure is only
  // logged, since the coarser picture is still there.
  if (const auto failure = co_await FailureOf(*_reloading.Run); failure && !IsCancellation(failure))
    logger.Warn("A panorama stays as sharp as it was.", failure);
}

Task<> PanoramaViewModel::reloadAsync(double focalLength, std::stop_token run) {
  const auto self = SharedFrom(this);
  const auto old = Scene().Content;
  const auto content = co_await TextureBuilder::BuildAsync(_current, focalLength, run);
  // The scene may have changed during the building; its content then differs from `old`, and these
  // pictures would be the wrong ones.
  if (run.stop_requested() || !content || Scene().Content != old) co_return;
  _focalLength = focalLength;
  // Reads the camera anew, as it may have been turned during the wait.
  SetScene({content, Scene().Camera});
}

// The camera

void PanoramaViewModel::readCamera() {
  const PerspectiveCamera ahead{.LookDirection = {0, 1, 0}, .FieldOfView = float(_extension->VerticalFieldOfView())};
  PerspectiveCamera stored = ahead;
  const MetadataContainer& data = Instance().Data();
  stored.LookDirection = CameraData::ReadCameraData(data, CameraData::LookDirectionKey, ahead.LookDirection);
  stored.UpDirection = CameraData::ReadCameraData(data, CameraData::UpDirectionKey, ahead.UpDirection);
  // A stored camera that isn't level is dropped as a whole, not mended. The field of view is never
  // taken from the stored data.
  SetScene({Scene().Content, IsLevel(stored) ? stored : ahead});
}

void PanoramaViewModel::lookAround(QPointF step, bool isInertial) {
  CloseDescription();
  // What lies in the middle of the view stays under the finger.
  const double degrees = qRadiansToDegrees(1 / FocalLengthOf(Scene().Camera, std::max(1.0, ViewSize().height())));
  const PerspectiveCamera camera = LookAround(Scene().Camera, step * degrees * (isInertial ? 0.5 : 1));
  SetScene({Scene().Content, camera});
  // With content, the view reports the new camera through `OnShown`. Without it no picture
  // follows, so the hotspots are moved here.
  if (!Scene().Content) placeHotspots(camera);
  // Both directions are stored after each step, and `readCamera` starts from them next time.
  CameraData::WriteCameraData(Instance().Data(), CameraData::LookDirectionKey, camera.LookDirection);
  CameraData::WriteCameraData(Instance().Data(), CameraData::UpDirectionKey, camera.UpDirection);
}

// Hotspots

void PanoramaViewModel::placeHotspots(const PerspectiveCamera& camera) {
  for (const auto& hotspot : _hotspots.Snapshot()) hotspot->PlaceFor(camera, ViewSize());
}

void PanoramaViewModel::Tap(HotspotViewModel* hotspot, QQuickItem* button) {
  Navigation()->KeepAlive();
  // Has to be asked before `CloseDescription` clears the selection. It makes a second tap on an
  // open hotspot close it.
  const bool wasOpen = SelectedHotspot() == hotspot;
  CloseDescription();
  const QVariant from = QVariant::fromValue(button);
  // Only one thing happens per tap: leading to a scene goes before opening an item, and the
  // description is for hotspots that can do neither.
  if (hotspot->ChangeSceneCommand()->CanExecute())
    hotspot->ChangeSceneCommand()->Execute();
  else if (hotspot->OpenItemCommand()->CanExecute(from))
    hotspot->OpenItemCommand()->Execute(from);
  else if (!hotspot->Description().isEmpty() && !wasOpen)
    SetSelectedHotspot(hotspot);
}

void PanoramaViewModel::OpenItem(const std::shared_ptr<Core::Item>& item, QQuickItem* from) {
  if (item) Session()->ShowItem(item, ShowSourceOf(from));
}

void PanoramaViewModel::TreatAsHotspots(QQuickItem* element) {
  using enum VisualBehavior;
  Instance().SetVisualBehavior(element, HideOnRender | HideOnPinned);
}

}  // namespace Ivra::HelixPlugin3D
