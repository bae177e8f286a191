#pragma once
#include <map>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

class SourceViewModel;

/// Where the start page leads. A service, filled before the page is shown; the way to what is missing is hidden.
struct StartPageExtensions {
  /// Shown in place of the tiles, for the mode that the settings name. The tiles return if its view cannot be made.
  std::map<StartPageMode, std::function<Framework::UI::HostedView(std::shared_ptr<SourceViewModel>)>> Viewers;
  /// The universe editor. Both are called once all plug-ins are there.
  std::function<Task<>(std::shared_ptr<IUniverseSource>)> CreateUniverse;
  std::function<Task<>(std::shared_ptr<IUniverseInfo>)> EditUniverse;
};

}  // namespace Ivra::UI
