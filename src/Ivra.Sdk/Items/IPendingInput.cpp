#include "Ivra.Sdk/Items/IPendingInput.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Sdk {

void IPendingInput::StoreAll(const IProject& project, const QString& key, Milliseconds tap) {
  for (const auto& shown : project.AllWorkspaceInstances())
    if (const auto view = std::dynamic_pointer_cast<IPendingInput>(shown->ExtensionView()))
      Safe::Run([&] { view->StorePendingInput(key, tap); });
}

}  // namespace Ivra::Sdk
