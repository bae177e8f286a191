/*
 * Remembers the version of the listed display model last reported as enabled and, while one is
 * remembered, turns the contact width of a touch into the usage value that tells pen from finger.
 */
#include "Ivra.UI/Controls/Board/Input/PenDisplay.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"SamsungFlipWatcher"};

constexpr struct Model {
  Platform::HidInterface Interface;
  int Version;
} models[] = {
    {{0xFF01, 0x00F1, 0x25B5, 0x0054}, 1},
    {{0x000D, 0x0004, 0x25B5, 0x0054}, 2},
    {{0x000D, 0x0004, 0x04E8, 0x20A6}, 4},
};

}  // namespace

SamsungFlipWatcher::SamsungFlipWatcher(std::shared_ptr<Platform::IHidWatcher> devices) : _devices(std::move(devices)) {
  _devices->Watch(std::bind_front(&SamsungFlipWatcher::onReported, this));
}

void SamsungFlipWatcher::onReported(const Platform::HidInterface& device, bool isEnabled) {
  const Model* model = std::ranges::find(models, device, &Model::Interface);
  if (model == std::end(models)) return;
  if (isEnabled) {
    _version = model->Version;
    logger.Info(QString("Samsung flip detected (V%1)").arg(model->Version));
  } else if (_version == model->Version) {
    // Only the remembered model clears the version: after reports of 1 and then 2, losing 1 leaves
    // 2 in place.
    _version.reset();
  }
}

RErorPointerPoint SamsungFlipWatcher::GetRErorPointerPoint(const QEventPoint& touch) const {
  // A width below 0.5 rounds to 0 and so yields -1, while 7.6 rounds to 8, a finger.
  const int width = qRound(touch.ellipseDiameters().width());
  return {_version && width > 0 ? width : -1};
}

}  // namespace Ivra::UI
