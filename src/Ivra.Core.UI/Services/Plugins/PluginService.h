#pragma once
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::Core::UI {

/// Where all plug-ins enter. Nothing that a library or a plug-in does wrong here stops the others, or the start.
class PluginService final : public Sdk::IPluginRegisterizer {
 public:
  /// In the order of their coming. Most come after the first page is shown.
  const ObservableCollection<std::shared_ptr<const Sdk::PluginInfo>>& Plugins() const { return _plugins; }

  template <std::derived_from<Sdk::IPluginRegistar> Registrar>
  void RegisterPlugins(const QString& name) {
    RegisterPlugins(name, [](IPluginRegisterizer& plugins) { Registrar().Register(plugins); });
  }
  void RegisterPlugins(const QString& name, const std::function<void(IPluginRegisterizer&)>& registrar);

  /// The view-model for the plug-in's `SettingsPanel`. Null, and logged, where it cannot be made.
  static std::shared_ptr<QObject> CreateSettingsView(const Sdk::PluginInfo& plugin);

 private:
  void registerPlugin(const QString& id, std::type_index sort, const Describe& describe) override;

  ObservableCollection<std::shared_ptr<const Sdk::PluginInfo>> _plugins;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::PluginService;
}
