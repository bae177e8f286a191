#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"
#include "Ivra.UI/Setup/Internal/CloudBackgroundTask.h"
#include "Ivra.UI/Setup/SetupHandler.h"

namespace Ivra::UI::Setup {

class Stages final : public IStartStages, public std::enable_shared_from_this<Stages> {
 public:
  explicit Stages(SetupHandler handler) : _handler(std::move(handler)) {}

  Task<> EnsureMinimalServicesInitializedAsync() override { return _minimal.EnsureInitializedAsync(); }
  Task<> EnsureShellInitializedAsync() override { return _shell.EnsureInitializedAsync(); }
  Task<> EnsureShellFullyInitializedAsync() override { return _late.EnsureInitializedAsync(); }

 private:
  Task<> initializeMinimalServicesAsync();
  Task<> initializeShellAsync();
  Task<> lateInitializeShellAsync();

  AsyncInitializer _minimal{[this] { return initializeMinimalServicesAsync(); }};
  AsyncInitializer _shell{[this] { return initializeShellAsync(); }};
  AsyncInitializer _late{[this] { return lateInitializeShellAsync(); }};
  SetupHandler _handler;
  CloudBackgroundTask _backgroundTask;
};

}  // namespace Ivra::UI::Setup
