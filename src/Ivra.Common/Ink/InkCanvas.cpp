#include "Ivra.Common/Ink/InkCanvas.h"

#include <QQuickWindow>
#include <algorithm>
#include <cmath>

#include "Ivra.Common/Ink/Internal/InkLayer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::Common {
namespace {

using namespace Ivra::Ink;

constexpr Milliseconds restBeforeSharpening = 150ms;
constexpr int fadeInMs = 1000;

// Finer pixels than the screen's keep lines crisp on an item that is turned.
constexpr double oversampling = 1.5, mostOversampledSide = 3000;
/// Of a page with more pixels a side, only the part in and around the window is drawn.
constexpr double mostWholeSide = 4096;

QPolygonF maskOver(const QRectF& page, const QString& markup) {
  constexpr double fineness = 16;  // Curves are cut into pieces of about one unit of the space that they are in.
  const auto shape = markup.isEmpty() ? std::nullopt : Framework::ReadShape(markup);
  if (!shape) return {};
  const QTransform finer = QTransform::fromScale(fineness, fineness);
  return finer.inverted().map(finer.map(shape->StretchedOver(page)).simplified().toFillPolygon());
}

/// The picture with those spots drawn again, from the strokes as they are at this call. Each tile is a job of its own.
Task<InkPicture> redrawAsync(InkPicture picture, std::shared_ptr<InkStrokeContainer> container,
                             std::vector<QRectF> spots) {
  const InkViewport viewport = picture.Viewport();
  std::map<InkPicture::TileId, QRect> stale;
  for (const QRectF& spot : spots)
    for (const InkPicture::TileId tile : InkPicture::TilesAt(viewport.PixelsOf(spot)))
      stale[tile] |= viewport.PixelsOf(spot) & InkPicture::ExtentOf(tile);

  std::vector<Task<QImage>> jobs;
  for (const auto& [tile, area] : stale)
    jobs.push_back(
        RunInBackground([tile, image = picture.ImageOf(tile), strokes = container->GetStrokes(viewport.UnitsOf(area)),
                         part = InkViewport{viewport.Scale, area, viewport.Mask}] {
          return InkPicture::Redrawn(image, tile, strokes, part);
        }));
  std::vector<QImage> images = co_await WhenAll(std::move(jobs));
  for (size_t i = 0; const auto& [tile, area] : stale) picture.SetImage(tile, std::move(images[i++]));
  co_return picture;
}

}  // namespace

InkCanvas::InkCanvas(QQuickItem* parent) : _finishedLayer(new InkLayer(this)), _liveLayer(new InkLayer(this)) {
  setParent(parent);
  setParentItem(parent);  // Only now does `itemChange` hear of the window.
  _fade.setTargetObject(_finishedLayer);
  _fade.setPropertyName("opacity");
  _fade.setDuration(fadeInMs);
  _fade.setEasingCurve(QEasingCurve::OutCubic);
  _fade.setStartValue(0.0);
  _fade.setEndValue(1.0);
}

void InkCanvas::SetStrokes(std::shared_ptr<InkStrokeContainer> strokes, bool fadesIn) {
  _latest.Stop();
  _drawing = Framework::CompletedTask();
  _following.Clear();
  _strokes = std::move(strokes);
  _finishedLayer->Edit() = InkPicture(_viewport.value_or(InkViewport()));
  _fade.stop();
  _finishedLayer->setOpacity(1);
  if (!_strokes) return;

  _following += _strokes->StrokeAdded.Subscribe([this](const InkStroke& stroke) { onStrokeAdded(stroke); });
  _following += _strokes->StrokeRemoved.Subscribe([this](const InkStroke& gone) { markStale(gone.BoundingRect()); });
  if (_strokes->IsEmpty()) return;
  markStale(page());
  if (!page().isEmpty()) startDrawing();  // The next frame may be long in coming.
  if (!fadesIn) return;
  _fade.start();
  _sinceFadeBegan.start();
}

void InkCanvas::SetMask(const QString& markup) {
  if (std::exchange(_mask, markup) != markup) dropViewport();
}

void InkCanvas::updatePolish() {
  drawLive();
  startDrawing();
}

/// Qt's animations stand still while a frame is long in coming, as a window's first one is.
void InkCanvas::keepFadeInTime() {
  if (_fade.state() == QAbstractAnimation::Running) _fade.setCurrentTime(static_cast<int>(_sinceFadeBegan.elapsed()));
}

// Which pixels are drawn

QRectF InkCanvas::page() const { return size().isEmpty() ? QRectF() : QRectF({}, size() / PixelsPerUnit(size())); }

QRectF InkCanvas::visiblePart() const {
  if (!window() || size().isEmpty()) return {};
  const QRectF seen = mapRectFromScene(QRect({}, window()->size()));
  return QRectF(seen.topLeft() / PixelsPerUnit(size()), seen.size() / PixelsPerUnit(size())) & page();
}

double InkCanvas::density() const { return window() ? window()->effectiveDevicePixelRatio() : 1; }

/// Whether the screen's rows of pixels run along an edge of the page.
bool InkCanvas::isStraight() const {
  const QPointF along = mapToScene({1, 0}) - mapToScene({0, 0});
  return std::min(std::abs(along.x()), std::abs(along.y())) < 1e-4 * along.manhattanLength();
}

double InkCanvas::wantedScale() const {
  const double length = QLineF(mapToScene({0, 0}), mapToScene({1, 0})).length() * density();
  const double exact = std::max(PixelsPerUnit(size()) * length, 0.01);
  return isStraight() ? exact : std::clamp(mostOversampledSide / UnitsPerSide, exact, exact * oversampling);
}

bool InkCanvas::isSharpAt(double scale) const {
  const double tolerance = isStraight() ? 1e-4 : 0.05;  // Each pixel of a straight page has one of the screen's.
  return std::abs(scale / _viewport->Scale - 1) < tolerance;
}

void InkCanvas::alignPixels() {
  const QPointF corner = mapToScene({0, 0}) * density();
  const QPointF shift = isStraight() ? mapFromScene(QPointF(corner.toPoint()) / density()) : QPointF();
  for (InkLayer* layer : {_finishedLayer, _liveLayer}) layer->setPosition(shift);
}

void InkCanvas::ensureViewport() {
  if (_viewport) return;
  const double scale = wantedScale();
  QRectF part = page();
  if (const QRectF seen = visiblePart(); scale * UnitsPerSide > mostWholeSide && window())
    part &= seen + QMarginsF(seen.width(), seen.height(), seen.width(), seen.height()) / 4;
  const QRect area = QRectF(part.topLeft() * scale, part.size() * scale).toAlignedRect();
  _viewport = {scale, area, maskOver(page(), _mask)};

  _liveLayer->Edit() = InkPicture(*_viewport);
  if (!_live.empty()) _staleLive = {{nullptr, page()}};
}

void InkCanvas::dropViewport() {
  _viewport.reset();
  _rest.Stop();
  _finishedLayer->update();
  polish();
}

// Nobody tells an item that an ancestor was scaled or moved, so it looks before each frame.
void InkCanvas::watchViewport() {
  if (!_viewport || !isVisible()) return;
  if (!hasInk()) return _viewport.reset();
  alignPixels();
  const QRectF seen = visiblePart();
  if (!seen.isEmpty() && !_viewport->UnitsOf(_viewport->Area).contains(seen)) return dropViewport();

  const double scale = wantedScale();
  const bool isAtRest = qFuzzyCompare(std::exchange(_lastWantedScale, scale), scale);
  if (isSharpAt(scale)) return _rest.Stop();
  if (!isAtRest || !_rest.IsRunning()) _rest.Start(restBeforeSharpening, [this] { dropViewport(); });
}

void InkCanvas::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  if (geometry.size() != previous.size()) dropViewport();
}

void InkCanvas::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change != ItemSceneChange) return;
  disconnect(_frames);
  if (!data.window) return;
  _frames = connect(data.window, &QQuickWindow::afterAnimating, this, [this] {
    keepFadeInTime();
    watchViewport();
  });
}

// Strokes that are being drawn

void InkCanvas::Extend(const std::shared_ptr<LiveStroke>& stroke, InkPoint point) {
  std::vector<InkPoint>& points = stroke->Points;
  if (points.empty()) _live.push_back(stroke);
  points.push_back(point);
  _staleLive[stroke.get()] |= stroke->Attributes.BoundsOf(std::span(points).last(std::min<size_t>(points.size(), 3)));
  polish();
}

void InkCanvas::Drop(const std::shared_ptr<LiveStroke>& stroke) {
  if (_live.remove(stroke) == 0) return;
  if (_live.empty()) return DropAll();
  _staleLive[stroke.get()] |= stroke->Attributes.BoundsOf(stroke->Points);
  polish();
}

void InkCanvas::DropAll() {
  _live.clear();
  _staleLive.clear();
  _liveLayer->Edit() = InkPicture(_liveLayer->Viewport());
}

void InkCanvas::drawLive() {
  if (_live.empty()) return;
  ensureViewport();
  std::vector<InkStroke> strokes;
  for (const auto& stroke : _live)
    if (stroke->Points.size() > 1) strokes.emplace_back(stroke->Points, stroke->Attributes);
  for (const auto& [stroke, stale] : std::exchange(_staleLive, {}))
    _liveLayer->Edit().Redraw(_viewport->PixelsOf(stale), strokes);
}

// Finished strokes

/// At once, so that it is there in the frame in which its live stroke goes.
void InkCanvas::onStrokeAdded(const InkStroke& stroke) {
  if (_fade.state() == QAbstractAnimation::Running) _fade.setCurrentTime(fadeInMs);
  ensureViewport();
  if (_strokes->ById().size() == 1) _finishedLayer->Edit() = InkPicture(*_viewport);
  _finishedLayer->Edit().Overlay(stroke);
  if (!_drawing.IsDone()) _addedWhileDrawing.push_back(stroke);
  if (stroke.DrawingAttributes().DrawAsHighlighter) markStale(stroke.BoundingRect());  // It belongs below the others.
  polish();
}

void InkCanvas::markStale(const QRectF& units) {
  constexpr size_t mostSpots = 8;
  const auto near = std::ranges::find_if(_stale, [&](const QRectF& spot) { return spot.intersects(units); });
  if (near == _stale.end() && _stale.size() < mostSpots)
    _stale.push_back(units);
  else
    (near != _stale.end() ? *near : _stale.back()) |= units;
  polish();
}

void InkCanvas::startDrawing() {
  if (!_drawing.IsDone() || !_strokes) return;
  _drawing = drawStaleAsync(_latest.Restart());
  if (!_drawing.IsDone()) Safe::Forget(_drawing);
}

Task<> InkCanvas::DrawAsync() {
  const QPointer self(this);
  if (_viewport && !isSharpAt(wantedScale())) dropViewport();
  do {
    startDrawing();
    co_await Task(_drawing);
  } while (self && !_drawing.IsDone());
}

// The canvas may die at any await, which stops the run.
Task<> InkCanvas::drawStaleAsync(std::stop_token run) {
  while (!_strokes->IsEmpty()) {
    ensureViewport();
    const bool isAnew = *_viewport != _finishedLayer->Viewport();
    if (isAnew) _stale = {page()};
    if (_stale.empty()) co_return;

    _addedWhileDrawing.clear();
    InkPicture picture = co_await redrawAsync(isAnew ? InkPicture(*_viewport) : _finishedLayer->Picture(), _strokes,
                                              std::exchange(_stale, {}));
    if (run.stop_requested()) co_return;
    for (const InkStroke& stroke : std::exchange(_addedWhileDrawing, {})) picture.Overlay(stroke);
    _finishedLayer->Edit() = std::move(picture);
  }
  _stale.clear();
  _finishedLayer->Edit() = InkPicture(_finishedLayer->Viewport());
}

}  // namespace Ivra::Common
