#pragma once
#include <map>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

class SourceViewModel;

/// What the start page asks of a viewer's view-model, if that can do it.
class IUniversesViewer {
 public:
  virtual ~IUniversesViewer() = default;
  /// Takes the user one step back within the viewer. Tells whether there was one.
  virtual bool GoBack() = 0;
  /// It can't go on, after its view was made: the tiles return.
  Event<> Failed;
};

/// Where the start page leads. A service, filled before the page is shown; the way to what is missing is hidden.
struct StartPageExtensions {
  /// Shown in place of the tiles, for the mode that the settings name. The tiles return if its view cannot be made.
  /// An empty view says that this source has nothing to show so.
  std::map<StartPageMode, std::function<Framework::UI::HostedView(std::shared_ptr<SourceViewModel>)>> Viewers;
  /// The universe editor. Both are called once all plug-ins are there.
  std::function<Task<>(std::shared_ptr<IUniverseSource>)> CreateUniverse;
  std::function<Task<>(std::shared_ptr<IUniverseInfo>)> EditUniverse;
};

}  // namespace Ivra::UI
