#include "Ivra.Core/Items/ItemCapabilities.h"

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Geometry.h"

namespace Ivra::Core {
namespace {

constexpr double StickingItemSize = 240;
constexpr double StickerSize = 80;

}  // namespace

void ItemCapabilities::SetCanStick(bool canStick) {
  _canStick = canStick;
  if (!canStick) _isSticker = false;
}

void ItemCapabilities::SetIsSticker(bool isSticker) {
  _isSticker = isSticker;
  if (isSticker) _canStick = true;
}

void ItemCapabilities::ApplyMetadata(const MetadataContainer& metadata) {
  const auto flag = [&](const QString& key) { return metadata.TryGetValue<bool>(key); };
  const auto sticking = [&](const QString& key) {
    return InheritsSticking || metadata.GetInternalStore().Contains(key) ? flag(key) : std::nullopt;
  };
  const auto setSizeUnlessDesired = [&](double longSide) {
    const auto isGiven = [&](const QString& key) { return metadata.GetRelativeValue(key, 100, 0) > 0; };
    if (!DesiredSize && !isGiven("desiredHeight") && !isGiven("desiredWidth")) DesiredSize = sizeWithLongSide(longSide);
  };

  const std::optional<bool> canWrite = flag("canWrite");
  CanWrite = canWrite.value_or(CanWrite);
  SetCanStick(sticking("canStick").value_or(_canStick));
  NoButtonChrome = flag("isPaper").value_or(NoButtonChrome || CanWrite || _canStick);
  if (_canStick) {
    CanBeTaped = CanBePinned = false;
    CanWrite = canWrite.value_or(true);
    setSizeUnlessDesired(StickingItemSize);
  }

  const bool noChrome = flag("noChrome").value_or(false);
  NoChromeButtons = flag("noChromeButtons").value_or(NoChromeButtons || noChrome);
  NoChromeShadow = flag("noChromeShadow").value_or(NoChromeShadow || noChrome);
  NoRoundedCorner = NoRoundedCorner || flag("noRoundedCorner").value_or(NoChromeShadow || noChrome);

  if (sticking("isSticker").value_or(false)) {
    SetIsSticker(true);
    NoChromeButtons = NoChromeShadow = NoRoundedCorner = true;
    setSizeUnlessDesired(StickerSize);
  }

  NoHistory = NoHistory || flag("noHistory").value_or(false);
  MenuPosition = metadata.TryGetValue<ItemMenuPosition>("menu.position");
}

QSizeF ItemCapabilities::GetIdealSize() const {
  return DesiredSize.value_or(sizeWithLongSide(DefaultMetadata::DefaultItemSize));
}

QSizeF ItemCapabilities::sizeWithLongSide(double length) const {
  return Framework::FitMax({InitialAspectRatio, 1}, length);
}

}  // namespace Ivra::Core
