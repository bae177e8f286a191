#pragma once
#include <typeindex>

#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Sdk {

/// The part of the host to which a library of plug-ins hands them.
class IPluginRegisterizer {
 public:
  /// Creates the plug-in, lets it describe itself, and hands it to the service that owns its sort. Its class has a
  /// constant `Id` and derives from one of the `I…Plugin` contracts. One that fails is logged and left out.
  template <class Plugin>
  void Register() {
    registerPlugin(Plugin::Id, typeid(typename Plugin::Info), DescribePlugin<Plugin>);
  }

 protected:
  using Describe = std::function<std::shared_ptr<const PluginInfo>()>;

  ~IPluginRegisterizer() = default;

 private:
  virtual void registerPlugin(const QString& id, std::type_index sort, const Describe& describe) = 0;
};

/// The door of a library of plug-ins. Each has one, named `PluginRegistar`, with a line in the program's list:
///
///     void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
///       plugins.Register<DicePlugin>();
///     }
class IPluginRegistar {
 public:
  virtual ~IPluginRegistar() = default;
  virtual void Register(IPluginRegisterizer& plugins) = 0;
};

}  // namespace Ivra::Sdk
