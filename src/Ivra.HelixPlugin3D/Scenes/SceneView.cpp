/*
 * Keeps an item's picture in step with its scene and its size on the screen. A new scene is drawn
 * at once without smoothing, and a timer then asks for the smooth drawing. watchSize runs with the
 * window's frames and asks again once a changed size has come to rest. drawAsync hands the
 * finished picture to the base class, whose paintedChanged then leads to OnPictureChanged.
 */
#include "Ivra.HelixPlugin3D/Scenes/SceneView.h"

#include <QQuickWindow>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.HelixPlugin3D/Scenes/ExEffectsManager.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr Milliseconds rest = 150ms;

}  // namespace

SceneView::SceneView(QQuickItem* parent) : ImageEx(parent, Stretch::Fill) {
  connect(this, &QQuickItem::windowChanged, this, &SceneView::followWindow);
  connect(this, &ImageEx::paintedChanged, this, &SceneView::followPicture);
  followWindow();
}

SceneView::~SceneView() { EffectsManagerHelper::Instance()->Forget(this); }

void SceneView::SetScene(const HelixPlugin3D::Scene& scene) {
  if (_scene == scene) return;
  _scene = scene;
  // Without a window or size, draw returns early; the empty size left here makes watchSize draw as
  // soon as there is one.
  _latest = {};
  draw(false);
  Q_EMIT sceneChanged();
}

QSize SceneView::WantedSize() const {
  if (!window()) return {};
  const double density =
      QLineF(mapToScene({0, 0}), mapToScene({1, 0})).length() * window()->effectiveDevicePixelRatio();
  const QSizeF shown = size() * density;
  // Shrinks both sides alike to keep within the limit: were it 4096, 8192 x 2048 would become 4096
  // x 1024. The 1.0 in the divisor keeps an empty item from dividing by zero.
  const double fit =
      std::min(1.0, Framework::PictureCache::LongestSide / std::max({shown.width(), shown.height(), 1.0}));
  // Taking off 0.01 keeps rounding errors from adding a pixel: 300.004 gives 300, not 301.
  return {qCeil(shown.width() * fit - 0.01), qCeil(shown.height() * fit - 0.01)};
}

// Nobody tells an item that an ancestor was scaled, so it looks as frames are drawn.
void SceneView::followWindow() {
  disconnect(_frames);
  if (window()) _frames = connect(window(), &QQuickWindow::afterAnimating, this, &SceneView::watchSize);
}

void SceneView::watchSize() {
  if (!isVisible()) return;
  const QSize wanted = WantedSize();
  // At rest means that two frames in a row found the same size.
  const bool isAtRest = std::exchange(_lastWanted, wanted) == wanted;
  if (isAtRest && std::exchange(_lastAtRest, wanted) != wanted) OnSizeAtRest(wanted);
  if (!_scene.Content) return;
  if (wanted.isEmpty() || _latest == Drawing{wanted, true}) return _rest.Stop();
  if (_latest.Size.isEmpty()) return draw(false);  // It has had no size until now.
  // A size that still changes starts the wait anew with each frame; one at rest lets a running
  // timer finish.
  if (!isAtRest || !_rest.IsRunning()) _rest.Start(rest, [this] { draw(true); });
}

void SceneView::draw(bool isSmooth) {
  const QSize size = WantedSize();
  if (!_scene.Content || size.isEmpty()) return;
  _latest = {size, isSmooth};
  if (!isSmooth) _rest.Start(rest, [this] { draw(true); });
  Safe::Forget("SceneView", drawAsync(_latest, _living));
}

Task<> SceneView::SharpenAsync() {
  const Drawing sharp{WantedSize(), true};
  if (!_scene.Content || sharp.Size.isEmpty()) return CompletedTask();
  _rest.Stop();
  _latest = sharp;
  // Forgotten, so that the next size at rest is reported again, even if it is the same.
  _lastAtRest = {};  // It may have been enlarged only for this.
  return drawAsync(sharp, _living);
}

// The view may die meanwhile.
Task<> SceneView::drawAsync(Drawing drawing, std::stop_token life) {
  // A copy, since SetScene may replace the member while this waits.
  const HelixPlugin3D::Scene scene = _scene;
  const Task<QImage> picture = EffectsManagerHelper::Instance()->DrawAsync(
      this, {.Scene = scene, .Size = drawing.Size, .IsSmooth = drawing.IsSmooth});
  const std::exception_ptr failure = co_await FailureOf(picture);
  // The token is this coroutine's own copy, so it can be asked before any member is touched. A
  // cancelled drawing is no failure and changes nothing.
  if (life.stop_requested() || IsCancellation(failure)) co_return;
  if (failure) Logger("SceneView").Error("A scene cannot be drawn.", failure);
  setHasFailed(failure != nullptr);
  // No new picture will be painted, so the change is told here instead of in followPicture.
  if (failure) co_return OnPictureChanged(scene);
  ++drawnFrames;
  // Set before the source, so that followPicture finds it when the picture is painted.
  _next = scene;
  co_await SetSourceAsync(PictureSource(picture.Result()));
}

void SceneView::followPicture() {
  // Emptying _next makes each picture count once, however often the signal comes.
  if (_next.Content && HasPicture()) OnPictureChanged(std::exchange(_next, {}));
}

void SceneView::setHasFailed(bool hasFailed) {
  if (std::exchange(_hasFailed, hasFailed) != hasFailed) Q_EMIT hasFailedChanged();
}

}  // namespace Ivra::HelixPlugin3D
