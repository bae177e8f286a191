#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

/// The page on which an activation runs.
enum class AppActivationUIContext { SetupLoading, Start, Project };

/// A reason for which the program was started or called again.
class IAppActivation {
 public:
  virtual ~IAppActivation() = default;
  virtual Task<> HandleAsync(AppActivationUIContext context) = 0;
  /// What it would open, for the user who is asked to close a project first.
  virtual QString UIString() const { return {}; }
  /// Takes over the files that `earlier` has for the board. Of those that wait for a page, only the latest stays.
  virtual void TakeAlong(IAppActivation& /*earlier*/) {}

  /// The shell sets it as it hands the activation to a page. Whoever clears it has it offered to the next page.
  bool Handled = false;
  /// A source that it has added, which the start page then selects.
  std::shared_ptr<IUniverseSource> CurrentSource;
};

/// A page's view-model that takes activations.
class IActivationHandlerPage {
 public:
  virtual ~IActivationHandlerPage() = default;
  virtual Task<> HandleActivationAsync(std::shared_ptr<IAppActivation> activation) = 0;
};

}  // namespace Ivra::UI
