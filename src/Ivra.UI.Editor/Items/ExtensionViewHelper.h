#pragma once
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Plugins/ViewInfo.h"

namespace Ivra::UI::Editor {

/// A view that a kind has in the editor, for one item. `Contract` is what its view-model has to be, and `initialize`
/// gets it. Without such a view, or if it cannot be made, it is empty: that costs only its own place.
template <class Contract>
Framework::UI::HostedView CreateCustomView(const Sdk::ViewInfo& view, auto initialize, const Logger& logger) {
  if (!view) return {};
  try {
    const std::shared_ptr<QObject> viewModel = view.CreateViewModel();
    auto* const contract = dynamic_cast<Contract*>(viewModel.get());
    if (!contract) throw InvalidOperationException("It has another contract.");
    initialize(*contract);
    return {view.Address.toString(), viewModel};
  } catch (const std::exception& failure) {
    logger.Warn(QString("Failed to create extension view ") + failure.what(), std::current_exception());
    return {};
  }
}

}  // namespace Ivra::UI::Editor
