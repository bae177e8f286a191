#pragma once
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.NdiPlugin/Runtime/Source.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::NdiPlugin {

/// One source, live. Its item is a file of "key = value" lines, or is made up with the source's name as its id.
class NDIViewerPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.NdiPlugin.Items.Viewer.NDIViewerPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

class NDIViewerExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  static constexpr auto Icon = Glyphs::NetworkVideo;

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  NdiPlugin::Source Source;
  bool HideName = false;
};

}  // namespace Ivra::NdiPlugin
