#pragma once
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Sdk/Import/IImportService.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// The screen that a laptop or a phone projects to this machine. A project has one such item, and an instance of it
/// for each transmitter.
class MiracastPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Miracast.MiracastPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

class MiracastExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  static constexpr auto Name = "Miracast", Icon = Glyphs::ScreenCast;

  void Setup(Core::Item& item) override;
};

/// Starts the receiver, and where there is one offers an item that waits for the next transmitter.
class MiracastSourceCollectionPlugin final : public Sdk::IImportSourcePlugin,
                                             public Sdk::IImportStreamableSourceCollection {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Miracast.MiracastSourceCollectionPlugin";

  void Initialize(Info& info) override;
  QString TargetId() const override { return MiracastExtension::Name; }
  QString Icon() const override { return MiracastExtension::Icon; }
  QString Name() const override;
  bool IsAvailable() const override { return !_sources.IsEmpty(); }
  const ObservableCollection<std::shared_ptr<Sdk::IImportSource>>& Sources() override { return _sources; }

 private:
  ObservableCollection<std::shared_ptr<Sdk::IImportSource>> _sources;
};

}  // namespace Ivra::BasePlugin
