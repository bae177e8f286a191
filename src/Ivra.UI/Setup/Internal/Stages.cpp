#include "Ivra.UI/Setup/Internal/Stages.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.UI/Services/UIService.h"

namespace Ivra::UI::Setup {
namespace {

constexpr Logger logger{"Setup"};

Task<> registerPluginsAsync(std::vector<PluginAssembly> assemblies) {
  TimeSlice slice;
  for (const PluginAssembly& assembly : assemblies) {
    logger.Debug("Register " + assembly.Name);
    assembly.Register();
    co_await slice.GiveWayAsync();
  }
}

}  // namespace

Task<> Stages::initializeMinimalServicesAsync() {
  const auto self = shared_from_this();
  logger.Info("Initialize minimal services");
  logger.Info("Register background plugins");
  co_await registerPluginsAsync(_handler.BackgroundPlugins);
  if (_handler.BackgroundPlugins.empty()) logger.Debug("No background plugin, skip background task registration.");
}

Task<> Stages::initializeShellAsync() {
  const auto self = shared_from_this();
  co_await Minimal.EnsureInitializedAsync();
  logger.Info("Register shell plugins");
  co_await registerPluginsAsync(_handler.ShellPlugins);
  if (_handler.OnShellInitializing) _handler.OnShellInitializing();
}

Task<> Stages::lateInitializeShellAsync() {
  const auto self = shared_from_this();
  co_await Shell.EnsureInitializedAsync();
  co_await Resolve<UIService>()->NextFrameAsync();
  logger.Info("Register other plugins");
  co_await registerPluginsAsync(_handler.OtherPlugins);
}

}  // namespace Ivra::UI::Setup
