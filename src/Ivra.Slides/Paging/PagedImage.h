#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"

namespace Ivra::Slides {

/// Shows one picture of a series, and holds its two neighbours decoded: a turn to one of them is there in the next
/// frame. For any other the old picture stays until the new one is ready. Pages that were left take no memory.
class PagedImage : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Ivra::Framework::PictureSource source MEMBER _source NOTIFY sourcesChanged)
  Q_PROPERTY(Ivra::Framework::PictureSource previous MEMBER _previous NOTIFY sourcesChanged)
  Q_PROPERTY(Ivra::Framework::PictureSource next MEMBER _next NOTIFY sourcesChanged)
  Q_PROPERTY(qreal radius MEMBER _radius NOTIFY radiusChanged)
  Q_PROPERTY(bool hasPicture READ HasPicture NOTIFY shownChanged)
  /// Whether the picture that should be shown could not be decoded.
  Q_PROPERTY(bool hasFailed READ HasFailed NOTIFY shownChanged)

 public:
  explicit PagedImage(QQuickItem* parent = nullptr);

  /// Whether the picture is decoded, be it shown or a neighbour.
  bool Holds(const PictureSource& picture) const;
  /// The picture that the next frame shows. It may still be an earlier page's.
  PictureSource Shown() const { return sourceOf(_shown); }
  bool HasPicture() const { return _shown->OpeningState() == ImageEx::ImageOpeningState::Opened; }
  bool HasFailed() const { return _shown->OpeningState() == ImageEx::ImageOpeningState::Error; }

 Q_SIGNALS:
  void sourcesChanged();
  void radiusChanged();
  void shownChanged();

 private:
  static PictureSource sourceOf(const ImageEx* image) { return image->Source().value<PictureSource>(); }
  ImageEx* load(const PictureSource& picture);
  void arrange();
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;

  PictureSource _source;
  PictureSource _previous;
  PictureSource _next;
  qreal _radius = 0;
  std::array<ImageEx*, 3> _images;
  ImageEx* _shown;
};

}  // namespace Ivra::Slides
