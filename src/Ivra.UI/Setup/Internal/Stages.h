#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.UI/Setup/Internal/CloudBackgroundTask.h"
#include "Ivra.UI/Setup/SetupHandler.h"

namespace Ivra::UI::Setup {

class Stages : public std::enable_shared_from_this<Stages> {
 public:
  explicit Stages(SetupHandler handler) : _handler(std::move(handler)) {}

  AsyncInitializer Minimal{[this] { return initializeMinimalServicesAsync(); }};
  AsyncInitializer Shell{[this] { return initializeShellAsync(); }};
  AsyncInitializer Late{[this] { return lateInitializeShellAsync(); }};

 private:
  Task<> initializeMinimalServicesAsync();
  Task<> initializeShellAsync();
  Task<> lateInitializeShellAsync();

  SetupHandler _handler;
  CloudBackgroundTask _backgroundTask;
};

}  // namespace Ivra::UI::Setup
