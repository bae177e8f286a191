#include "Ivra.Core.UI/Model/HoldsWork.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Core::UI {

bool HoldsWork(const IItemInstance& instance) {
  const auto holdsWork = [](const IItemInstance& each) {
    const MetadataContainer& data = each.Data();
    return each.HasAnnotation() || data.HasValue(ItemDataKeys::Answers) || data.HasValue(ItemDataKeys::HoldsWork) ||
           data.GetValue<QString>(ItemDataKeys::Text) != data.GetValue<QString>(ItemDataKeys::GivenText);
  };
  // Also a plain picture was put in its place. A new note lands there by itself, and a sheet comes with what it lists.
  const bool isSheet = instance.Data().HasValue(ItemDataKeys::GivenText);
  const auto wasPutThere = [&](const IItemInstance& attached) {
    return !attached.Item()->TypeId().startsWith(u"Ivra.UI") &&
           !(isSheet && attached.Data().HasValue(ItemDataKeys::GivenText));
  };
  return holdsWork(instance) || std::ranges::any_of(instance.AllInstances(), [&](const auto& attached) {
           return wasPutThere(*attached) || holdsWork(*attached);
         });
}

bool HistoryHoldsWork(const IProject& project) {
  return std::ranges::any_of(project.History(), [&](const auto& instance) {
    return HoldsWork(*instance) && !project.Favorites().Contains(instance);
  });
}

}  // namespace Ivra::Core::UI
