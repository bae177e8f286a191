#include "Ivra.BasePlugin/Sequence/TurningImage.h"

namespace Ivra::BasePlugin {

using State = ImageEx::ImageOpeningState;

TurningImage::TurningImage(QQuickItem* parent) : QQuickItem(parent) {
  for (Slot& slot : _slots) {
    slot.Image = new ImageEx(this);
    slot.Image->IsCached = false;
    slot.Image->setOpacity(0);  // An invisible one would not follow a zoom.
    connect(slot.Image, &ImageEx::imageOpened, this, [this, &slot] { onOpened(slot); });
    connect(this, &TurningImage::radiusChanged, slot.Image,
            [this, &slot] { slot.Image->setProperty("radius", _radius); });
  }
  connect(this, &TurningImage::sourceChanged, this, [this] {
    ask();
    Q_EMIT shownChanged();
  });
}

/// Has the wanted picture decoded, unless both decoders are busy: then whoever is done first asks again.
void TurningImage::ask() {
  if (_source.IsEmpty()) return;
  const auto holds = [this](const Slot& slot) { return sourceOf(slot) == _source; };
  if (const auto holder = std::ranges::find_if(_slots, holds); holder != _slots.end()) {
    holder->Request = ++_requests;
    if (holder->Image->OpeningState() != State::Opening) show(*holder);
    return;
  }
  const auto isFree = [this](const Slot& slot) {
    return &slot != _shown && slot.Image->OpeningState() != State::Opening;
  };
  const auto free = std::ranges::find_if(_slots, isFree);
  if (free == _slots.end()) return;
  free->Request = ++_requests;
  free->Image->SetSource(QVariant::fromValue(_source));
}

void TurningImage::onOpened(Slot& slot) {
  const bool isWanted = sourceOf(slot) == _source;
  const bool isPicture = slot.Image->OpeningState() == State::Opened;
  if (isWanted || (isPicture && slot.Request > _shown->Request)) show(slot);
  if (!isWanted) ask();
}

void TurningImage::show(Slot& slot) {
  _shown->Image->setOpacity(0);
  _shown = &slot;
  _shown->Image->setOpacity(1);
  Q_EMIT shownChanged();
}

void TurningImage::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  for (const Slot& slot : _slots) slot.Image->setSize(geometry.size());
}

}  // namespace Ivra::BasePlugin
