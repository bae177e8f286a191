#include "Ivra.Core.UI/Model/PendingInput.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Sdk/Items/IGatheredData.h"
#include "Ivra.Sdk/Items/IOngoing.h"
#include "Ivra.Sdk/Items/IPendingInput.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core::UI {

void StorePendingInput(const IProject& project) {
  Sdk::IPendingInput::StoreAll(project);
  StoreGatheredData(project);
}

void StoreGatheredData(const IProject& project) {
  for (const auto& shown : project.Workspace().Snapshot()) StoreGatheredData(*shown);
}

void StoreGatheredData(const Sdk::IWorkspaceItemInstance& shown) {
  if (const auto view = std::dynamic_pointer_cast<Sdk::IGatheredData>(shown.ExtensionView()))
    Safe::Run([&] { view->StoreGatheredData(); });
  for (const auto& child : shown.Children()) StoreGatheredData(*child);
}

void StoreRuns(const IProject& project) {
  for (const auto& instance : project.AllWorkspaceInstances())
    if (const auto view = std::dynamic_pointer_cast<Sdk::IOngoing>(instance->ExtensionView()))
      Safe::Run([&] { view->StoreRun(); });
}

}  // namespace Ivra::Core::UI
