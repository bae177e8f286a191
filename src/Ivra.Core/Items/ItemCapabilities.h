#pragma once
#include <QSizeF>
#include <QStringList>
#include <optional>

#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::Core {

class MetadataContainer;

enum class ItemMenuPosition : quint8 { Left, Right };  // Small, as each of a universe's thousands of items has one.
constexpr auto NamesOf(ItemMenuPosition) {
  return EnumNames<ItemMenuPosition>({{ItemMenuPosition::Left, "Left"}, {ItemMenuPosition::Right, "Right"}});
}

/// How an item looks and behaves on the board. Its extension sets these; when the item is prepared, its metadata
/// has the last word. Nothing announces a change: read them after awaiting the item.
class ItemCapabilities {
 public:
  /// The page that a new instance shows.
  QString DefaultPageId = QStringLiteral("0");
  /// Instance data that does not make an instance hold anything of its own.
  QStringList IgnorableDataKeys;

  /// Width over height of a new instance.
  double InitialAspectRatio = 1;
  std::optional<QSizeF> DesiredSize;
  std::optional<ItemMenuPosition> MenuPosition;
  bool AllowAspectRatioModification = false;
  bool AlwaysBehind = false;
  bool AlwaysOnTop = false;

  bool NoButtonChrome = false;
  bool LightButtonChrome = false;
  bool NoChromeButtons = false;
  bool NoChromeShadow = false;
  bool NoRoundedCorner = false;

  /// Ink may be drawn over it.
  bool CanAnnotate = false;
  /// It is a surface to write on.
  bool CanWrite = false;
  bool CanExportAsFile = false;
  bool CanDuplicate = true;
  bool CanCapture = false;
  bool CanBelongToSelection = true;
  /// The presenters of an activity may steer it.
  bool IsRemotelyControllable = false;
  /// A closed instance does not enter the project's history.
  bool NoHistory = false;
  /// A cloud file need not be downloaded first.
  bool PreferCloudStreaming = false;

  bool CanBePinned = true;
  bool CanBeTaped = true;
  bool CanHostStickedItems = true;
  bool CanHostPinnedItems = false;
  bool CanHostTapedItems = false;

  /// Whether "canStick" and "isSticker" count also where the item only inherits them.
  bool InheritsSticking = true;

  /// A sticker always can stick.
  bool CanStick() const { return _canStick; }
  bool IsSticker() const { return _isSticker; }
  void SetCanStick(bool canStick);
  void SetIsSticker(bool isSticker);

  /// Lets "isPaper", "canWrite", "canStick", "isSticker", "noChrome" and their like override what was set so far.
  void ApplyMetadata(const MetadataContainer& metadata);

  /// The desired size, or else the default item size in the initial aspect ratio.
  QSizeF GetIdealSize() const;

 private:
  QSizeF sizeWithLongSide(double length) const;

  bool _canStick = false;
  bool _isSticker = false;
};

}  // namespace Ivra::Core
