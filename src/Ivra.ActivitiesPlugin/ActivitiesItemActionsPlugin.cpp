#include "Ivra.ActivitiesPlugin/ActivitiesItemActionsPlugin.h"

#include "Ivra.ActivitiesPlugin/Presenter/PresenterAction.h"
#include "Ivra.ActivitiesPlugin/Votes/VoteAction.h"

namespace Ivra::ActivitiesPlugin {

Sdk::IItemActionPlugin::Actions ActivitiesItemActionsPlugin::CreateActions(
    const std::shared_ptr<Sdk::IWorkspaceItemInstance>& instance) {
  Actions actions{CreateVoteAction(instance), CreatePresenterAction(instance)};
  std::erase(actions, nullptr);
  return actions;
}

}  // namespace Ivra::ActivitiesPlugin
