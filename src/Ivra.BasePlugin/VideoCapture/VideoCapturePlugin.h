#pragma once
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// A camera or a capture card, live. Its item is a file of "key = value" lines, or is made up with the device's name
/// as its id.
class VideoCapturePlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.VideoCapture.VideoCapturePlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

class VideoCaptureExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  static constexpr auto Icon = Glyphs::VideoCapture, BuiltInIcon = Glyphs::BuiltInCamera;

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  /// Keys for `FindDevice`.
  QString VideoDeviceId;
  QString AudioDeviceId;
};

}  // namespace Ivra::BasePlugin
