#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"

namespace Ivra::BasePlugin {

/// Shows a series of pictures that may change faster than they can be decoded: always the newest that is ready, and
/// never an earlier one after it. Of those that it skips, none is decoded. Until the first is ready it is empty.
class TurningImage : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// The picture to arrive at.
  Q_PROPERTY(Ivra::Framework::PictureSource source MEMBER _source NOTIFY sourceChanged)
  Q_PROPERTY(qreal radius MEMBER _radius NOTIFY radiusChanged)
  /// Whether what is shown is the source's own picture, or that it has none.
  Q_PROPERTY(bool isCurrent READ IsCurrent NOTIFY shownChanged)
  /// Whether what is shown is a picture that could not be decoded.
  Q_PROPERTY(bool hasFailed READ HasFailed NOTIFY shownChanged)
  Q_PROPERTY(qreal aspectRatio READ AspectRatio NOTIFY shownChanged)
  Q_PROPERTY(bool isSeeThrough READ IsSeeThrough NOTIFY shownChanged)

 public:
  explicit TurningImage(QQuickItem* parent = nullptr);

  PictureSource Shown() const { return sourceOf(*_shown); }
  bool IsCurrent() const { return !_source.IsEmpty() && Shown() == _source; }
  bool HasFailed() const { return _shown->Image->OpeningState() == ImageEx::ImageOpeningState::Error; }
  qreal AspectRatio() const { return _shown->Image->AspectRatio(); }
  bool IsSeeThrough() const { return _shown->Image->IsSeeThrough(); }

 Q_SIGNALS:
  void sourceChanged();
  void radiusChanged();
  void shownChanged();

 private:
  struct Slot {
    ImageEx* Image;
    quint64 Request;  // The later, the greater.
  };

  static PictureSource sourceOf(const Slot& slot) { return slot.Image->Source().value<PictureSource>(); }
  void ask();
  void onOpened(Slot& slot);
  void show(Slot& slot);
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;

  PictureSource _source;
  qreal _radius = 0;
  std::array<Slot, 3> _slots{};  // One is shown, and two decode.
  Slot* _shown = &_slots.front();
  quint64 _requests = 0;
};

}  // namespace Ivra::BasePlugin
