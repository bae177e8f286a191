#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"

namespace Ivra::Framework::UI {

/// Shows a picture with as many pixels as it has on the screen, and sharpens it when a zoom has come to rest.
/// The old picture stays until the new one is ready; the latest source wins. Its implicit size is the original's.
class ImageEx : public QQuickItem, public IDrawnForSize {
  Q_OBJECT
  QML_ELEMENT
  /// A `PictureSource`, a `FrameStream`, a packaged picture's address, or nothing. Any other text leaves the picture as
  /// it is.
  Q_PROPERTY(QVariant source READ Source WRITE SetSource RESET resetSource NOTIFY sourceChanged)
  Q_PROPERTY(Stretch stretch MEMBER _stretch NOTIFY lookChanged)
  Q_PROPERTY(qreal radius MEMBER _radius NOTIFY lookChanged)
  /// The height in pixels to which the picture is decoded at most; 0 for no limit.
  Q_PROPERTY(int maxDecodeSize MEMBER _maxDecodeSize NOTIFY lookChanged)
  Q_PROPERTY(bool isCached MEMBER IsCached NOTIFY lookChanged)
  /// When a view should fade between pictures. The control itself never fades.
  Q_PROPERTY(SourceTransition sourceTransition MEMBER _sourceTransition NOTIFY lookChanged)
  Q_PROPERTY(ImageOpeningState openingState READ OpeningState NOTIFY openingStateChanged)
  Q_PROPERTY(bool hasPicture READ HasPicture NOTIFY paintedChanged)
  Q_PROPERTY(qreal aspectRatio READ AspectRatio NOTIFY paintedChanged)
  /// Whether what lies below shows through at the picture's edges. Many an opaque picture has an alpha channel.
  Q_PROPERTY(bool isSeeThrough READ IsSeeThrough NOTIFY paintedChanged)
  /// The part of this item that the picture covers.
  Q_PROPERTY(QRectF paintedRect READ PaintedRect NOTIFY paintedChanged)

 public:
  /// How the picture fills the item. `ShrinkToFit` is like `Uniform`, but never enlarges.
  enum class Stretch { None, Fill, Uniform, UniformToFill, ShrinkToFit };
  enum class SourceTransition { OnFirst, Between, Always, Never };
  enum class ImageOpeningState { None, Opening, Opened, Error };
  Q_ENUM(Stretch)
  Q_ENUM(SourceTransition)
  Q_ENUM(ImageOpeningState)

  explicit ImageEx(QQuickItem* parent = nullptr) : ImageEx(parent, Stretch::Uniform) {}

  /// Whether the main memory keeps the pixels too. False for pictures that are large or many: then only the graphics
  /// card holds them.
  bool IsCached = true;

  QVariant Source() const { return _source; }
  void SetSource(const QVariant& source);
  /// Shows another picture, and leaves the property `source` as it is. The task never fails: it ends when the picture
  /// is shown or has failed, or when a later one has overtaken it.
  Task<> SetSourceAsync(PictureSource source);

  /// Decodes the picture at once with as many pixels as it has on the screen now, instead of waiting for a zoom to come
  /// to rest.
  Task<> SharpenAsync() override;

  ImageOpeningState OpeningState() const { return _state; }
  bool HasPicture() const { return !_decodedSize.isEmpty(); }
  QSize DecodedSize() const { return _decodedSize; }
  /// The picture's width over height; 1 without a picture.
  qreal AspectRatio() const;
  bool IsSeeThrough() const { return _isSeeThrough; }
  QRectF PaintedRect() const { return wholeRect() & boundingRect(); }

 Q_SIGNALS:
  /// Raised when the latest picture is shown or has failed: `openingState` is `Opened` or `Error`.
  void imageOpened();
  void sourceChanged();
  void lookChanged();
  void openingStateChanged();
  void paintedChanged();

 protected:
  /// Changes a picture's decoded pixels, on the pool.
  using Finish = std::function<QImage(QImage)>;

  /// The pixels have no transparency, and need no soft edge.
  bool IsOpaque = false;

  ImageEx(QQuickItem* parent, Stretch stretch);

  /// The source that `value` names, or nothing if it is no kind of source.
  static std::optional<PictureSource> PictureSourceOf(const QVariant& value);
  void Load(PictureSource source, Finish finish);

 private:
  void resetSource() { SetSource({}); }
  Task<> decodeAsync(std::stop_token run);
  Task<> lookAgainAsync(std::stop_token run);
  void show(Picture picture);
  void setState(ImageOpeningState state);
  QRectF wholeRect() const;
  QRectF alignedRect() const;
  PictureSize wantedSize() const;
  bool needsOtherPixels(const PictureSize& wanted) const;
  void watchSharpness();
  void regainPixels();
  void repaint();

  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  QVariant _source;
  Subscription _stream;
  Stretch _stretch;
  qreal _radius = 0;
  int _maxDecodeSize = 0;
  SourceTransition _sourceTransition = SourceTransition::Never;
  ImageOpeningState _state = ImageOpeningState::None;

  PictureSource _loaded;
  Finish _finish;
  Picture _picture;  // Without its pixels, once they are with the graphics card alone.
  QSize _decodedSize;
  bool _isSeeThrough = false;
  QRectF _place;  // On the pixels of the screen, when it last looked.
  PictureSize _decodedFor;
  PictureSize _lastWanted;
  Subscription _frames;
  Timer _rest;
  LatestRun _latest;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::ImageEx;
}
