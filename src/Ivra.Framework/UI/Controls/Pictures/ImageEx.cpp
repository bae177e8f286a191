#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"

#include <cmath>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PackagedFiles.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.Framework/UI/Controls/Pictures/Internal/FrameRounds.h"
#include "Ivra.Framework/UI/Controls/Pictures/Internal/PictureNode.h"

namespace Ivra::Framework::UI {
namespace {

constexpr Milliseconds restBeforeSharpening = 150ms;
constexpr Milliseconds untilNextLook = 3s;

int longerSide(QSize size) { return std::max(size.width(), size.height()); }

/// Lets the layouts above an item give it its size now, rather than before the next frame.
void layOut(QQuickItem* item) {
  if (!item) return;
  layOut(item->parentItem());
  item->ensurePolished();
}

Task<Picture> finishAsync(Task<Picture> decoding, std::function<QImage(QImage)> finish) {
  Picture picture = co_await decoding;
  if (finish) picture.Pixels = co_await RunInBackground([finish, pixels = picture.Pixels] { return finish(pixels); });
  co_return picture;
}

}  // namespace

ImageEx::ImageEx(QQuickItem* parent, Stretch stretch) : _stretch(stretch) {
  setParent(parent);
  setParentItem(parent);  // Only now does `itemChange` hear of the window.
  setFlag(ItemHasContents);
  connect(this, &ImageEx::lookChanged, this, &ImageEx::repaint);
}

std::optional<PictureSource> ImageEx::PictureSourceOf(const QVariant& value) {
  if (value.metaType() == QMetaType::fromType<PictureSource>()) return value.value<PictureSource>();
  if (value.typeId() == QMetaType::QImage) return PictureSource(value.value<QImage>());
  if (const auto* frames = value.value<FrameStream*>()) return PictureSource(frames->Newest());
  if (value.typeId() == QMetaType::QByteArray) return PictureSource(value.toByteArray());
  const QString text = value.toString();
  if (text.isEmpty() || IsPackagedAddress(text) || text.startsWith("qrc:")) return PictureSource(text);
  return std::nullopt;
}

void ImageEx::SetSource(const QVariant& source) {
  _source = source;
  const auto load = [this] {
    const std::optional<PictureSource> picture = PictureSourceOf(_source);
    if (picture && (picture != _loaded || _state == ImageOpeningState::Error)) Load(*picture, _finish);
  };
  const auto* frames = source.value<FrameStream*>();
  _stream = frames ? frames->NewestChanged.Subscribe(load) : Subscription();
  load();
  Q_EMIT sourceChanged();
}

void ImageEx::Load(PictureSource source, Finish finish) {
  _finish = std::move(finish);
  Safe::Forget("onSourceUpdated", SetSourceAsync(std::move(source)));
}

// The item may die at any await, which stops the run.
Task<> ImageEx::SetSourceAsync(PictureSource source) {
  const std::stop_token run = _latest.Restart();
  _rest.Stop();
  _loaded = source;
  if (source.IsEmpty()) {
    show({});
    co_return setState(ImageOpeningState::None);
  }

  setState(ImageOpeningState::Opening);
  if (!std::holds_alternative<QImage>(source.Content)) co_await Yield();  // A view in the making has no size yet.
  if (run.stop_requested()) co_return;
  const std::exception_ptr failure = co_await FailureOf(decodeAsync(run));
  if (run.stop_requested()) co_return;
  if (failure) {
    Logger("ImageEx").Warn("A picture cannot be shown.", failure);
    show({});
  }
  const auto* file = std::get_if<std::shared_ptr<IIvraFile>>(&source.Content);
  if (failure && file && (*file)->DiskPath()) Safe::Forget(lookAgainAsync(run));
  setState(failure ? ImageOpeningState::Error : ImageOpeningState::Opened);
  if (!run.stop_requested()) Q_EMIT imageOpened();
}

/// A drive that was pulled for a moment may be back, and so may the rest of what was just being read.
Task<> ImageEx::lookAgainAsync(std::stop_token run) {
  std::exception_ptr failure;
  do {
    co_await Delay(untilNextLook, run);
    if (run.stop_requested()) co_return;
    failure = co_await FailureOf(decodeAsync(run));
    if (run.stop_requested()) co_return;
  } while (Is<FileNotFoundException>(failure));
  if (failure) co_return;
  setState(ImageOpeningState::Opened);
  if (!run.stop_requested()) Q_EMIT imageOpened();
}

Task<> ImageEx::decodeAsync(std::stop_token run) {
  // Twice where the item takes its size from the picture.
  for (int pass = 0; pass < 2 && !run.stop_requested(); ++pass) {
    if (!std::holds_alternative<QImage>(_loaded.Content)) layOut(this);
    if (run.stop_requested() || (pass > 0 && !needsOtherPixels(wantedSize()))) co_return;
    _decodedFor = wantedSize();
    Picture picture =
        co_await finishAsync(PictureCache::Shared().GetAsync(_loaded, _decodedFor, run, IsCached), _finish);
    if (run.stop_requested()) co_return;
    show(std::move(picture));
    if (run.stop_requested() || !_picture.CanGrow) co_return;
  }
}

void ImageEx::show(Picture picture) {
  _picture = std::move(picture);
  _decodedSize = _picture.Pixels.size();
  _isSeeThrough = HasClearEdge(_picture.Pixels);
  const QSize size = _picture.FullSize.expandedTo({0, 0});
  setImplicitSize(size.width(), size.height());
  repaint();
}

void ImageEx::setState(ImageOpeningState state) {
  if (std::exchange(_state, state) != state) Q_EMIT openingStateChanged();
}

qreal ImageEx::AspectRatio() const {
  return HasPicture() ? 1.0 * _picture.FullSize.width() / _picture.FullSize.height() : 1;
}

QRectF ImageEx::wholeRect() const {
  if (!HasPicture()) return {};
  const QSizeF full = _picture.FullSize;
  QRectF whole({}, full.scaled(size(), _stretch == Stretch::UniformToFill ? Qt::KeepAspectRatioByExpanding
                                                                          : Qt::KeepAspectRatio));
  if (_stretch == Stretch::Fill) whole.setSize(size());
  if (_stretch == Stretch::None || (_stretch == Stretch::ShrinkToFit && whole.width() > full.width()))
    whole.setSize(full);
  whole.moveCenter(boundingRect().center());
  return whole;
}

/// Where the whole picture is drawn. If it lies straight, and has as many pixels as the screen gives it, each of them
/// gets one of the screen's, and none is blended with its neighbours.
QRectF ImageEx::alignedRect() const {
  const QRectF whole = wholeRect();
  const double density = window() ? window()->effectiveDevicePixelRatio() : 1;
  const QTransform toScreen = itemTransform(nullptr, nullptr) * QTransform::fromScale(density, density);
  const QLineF unit = toScreen.map(QLineF(0, 0, 1, 0));
  const bool isStraight = std::min(std::abs(unit.dx()), std::abs(unit.dy())) < 1e-4 * unit.length();
  QRectF aligned({}, QSizeF(_decodedSize) / unit.length());
  aligned.moveCenter(whole.center());
  const QPointF excess = (whole.topLeft() - aligned.topLeft()) * unit.length();  // Its proportions may be rounded.
  if (!isStraight || !(std::abs(excess.x()) < 1 && std::abs(excess.y()) < 1)) return whole;
  aligned.moveTopLeft(toScreen.inverted().map(QPointF(toScreen.map(aligned.topLeft()).toPoint())));
  return aligned;
}

PictureSize ImageEx::wantedSize() const {
  const double density =
      QLineF(mapToScene({0, 0}), mapToScene({1, 0})).length() * (window() ? window()->effectiveDevicePixelRatio() : 1);
  const QSizeF shown = (_stretch == Stretch::None ? QSizeF(_picture.FullSize) : size()) * density;
  // Without a size yet, a view's scale may be no number. In this order, that counts as 1.
  return {.Box = QSizeF(1, 1).expandedTo(shown),
          .Covers = _stretch == Stretch::UniformToFill || _stretch == Stretch::Fill,
          .MaxHeight = _maxDecodeSize};
}

bool ImageEx::needsOtherPixels(const PictureSize& wanted) const {
  if (std::holds_alternative<QImage>(_loaded.Content)) return false;
  const QSize pixels = wanted.Of(_picture.FullSize);
  if (pixels == _decodedFor.Of(_picture.FullSize)) return false;  // They may be on their way.
  const int has = longerSide(_decodedSize), needs = longerSide(pixels);
  return needs < has || (needs > has && _picture.CanGrow);
}

// Nobody tells an item that an ancestor was scaled, so it looks as frames are drawn.
void ImageEx::watchSharpness() {
  if (_state != ImageOpeningState::Opened || !isVisible()) return;
  if (const QRectF place = alignedRect(); std::exchange(_place, place) != place) update();
  const PictureSize wanted = wantedSize();
  const bool isAtRest = std::exchange(_lastWanted, wanted) == wanted;
  if (!needsOtherPixels(wanted)) return _rest.Stop();
  if (isAtRest && _rest.IsRunning()) return;
  _rest.Start(restBeforeSharpening, [this] { Safe::Forget(decodeAsync(_latest.Restart())); });
}

Task<> ImageEx::SharpenAsync() {
  if (_state != ImageOpeningState::Opened || !isVisible() || !needsOtherPixels(wantedSize())) return CompletedTask();
  _rest.Stop();
  return decodeAsync(_latest.Restart());
}

/// For when its texture is lost.
void ImageEx::regainPixels() {
  if (_state == ImageOpeningState::Opened && _picture.Pixels.isNull()) Safe::Forget(decodeAsync(_latest.Restart()));
}

void ImageEx::repaint() {
  update();
  Q_EMIT paintedChanged();
}

QSGNode* ImageEx::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  if (PaintedRect().isEmpty()) {
    delete old;
    return nullptr;
  }
  if (!old && _picture.Pixels.isNull()) {
    QMetaObject::invokeMethod(this, &ImageEx::regainPixels, Qt::QueuedConnection);
    return nullptr;
  }
  auto* node = old ? static_cast<PictureNode*>(old) : new PictureNode(IsOpaque);
  const QRectF whole = alignedRect();
  QRectF shown = boundingRect();
  shown.moveCenter(whole.center());
  node->Show(*window(), _picture.Pixels, whole, shown & whole, _radius);
  if (!IsCached && window()->isVisible()) _picture.Pixels = {};  // What is drawn off the screen cannot wait for them.
  return node;
}

void ImageEx::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  if (geometry.size() != previous.size()) repaint();
}

void ImageEx::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change != ItemSceneChange) return;
  _frames.Reset();
  if (data.window)
    _frames = FrameRounds::Join(*data.window, [this] { watchSharpness(); });
  else  // So that it has them when it comes back. Most leave to be deleted.
    _rest.Start(restBeforeSharpening, [this] { regainPixels(); });
}

}  // namespace Ivra::Framework::UI
