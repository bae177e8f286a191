#include "Ivra.ActivitiesPlugin/Votes/VoteAction.h"

#include "Ivra.ActivitiesPlugin/Common/IActivityExtension.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::ActivitiesPlugin {
namespace {

using Sdk::ActivityState;

constexpr Logger logger{"VoteActionViewModel"};

bool canBeVotedOn(const Item& item) {
  return !item.Extension<IActivityExtension>() && item.CanBelongToSelection && item.CanExport();
}

/// What one item has to do with the vote that runs. The action's handler keeps it.
class Candidate {
 public:
  Candidate(MenuAction& action, IWorkspaceItemInstance& instance, const Sdk::IActivitySession& session)
      : _action(action), _instance(instance), _session(session) {
    _action.Listening += session.ActivityChanged.Subscribe([this] { followVote(); });
    _action.Listening += session.StateChanged.Subscribe([this] { update(); });
    followVote();
  }

  Task<> ToggleAsync() {
    const auto vote = _vote;
    if (!vote) return CompletedTask();
    logger.UIAction("Activities.Votes.ToggleVote", DetailsOf(_instance));
    if (_action.IsChecked()) return vote->RemoveVoteChoiceAsync(_instance.Id());
    vote->AddVoteChoice(_instance.Instance());
    return CompletedTask();
  }

 private:
  void followVote() {
    _vote = std::dynamic_pointer_cast<VotesActivity>(_session.CurrentActivity());
    _following.Clear();
    if (_vote) {
      _following += _vote->StateChanged.Subscribe([this] { update(); });
      _following += _vote->Choices().CollectionChanged.Subscribe([this](const auto& change) {
        if (change.Action != CollectionAction::Move) update();  // A crowd's votes only change the order.
      });
    }
    update();
  }

  void update() {
    const auto choice = _vote ? _vote->FindChoice(_instance.Id()) : nullptr;
    const auto state = _vote ? _vote->State() : ActivityState::Disabled;
    const bool isOpen =
        state == ActivityState::Created || state == ActivityState::Started || state == ActivityState::Stopped;
    const bool isOffered = isOpen && _session.State() == Sdk::SessionState::Created &&
                           (choice || _vote->Choices().Count() < VotesActivity::MostChoices);
    _action.SetIsChecked(isOffered && choice);
    _action.SetLabel(Res::Get(_action.IsChecked() ? "Menu.Vote.Remove" : "Menu.Vote.Add"));
    if (!_action.IsToggle()) {
      _action.SetFillIcon(_action.IsChecked() ? "circle" : "");
      _action.SetIconColor(_action.IsChecked() ? QColor(Qt::white) : QColor());  // Else as dark as the disc below it.
    }
    _action.SetIsVisible(isOffered);
  }

  MenuAction& _action;
  IWorkspaceItemInstance& _instance;
  const Sdk::IActivitySession& _session;
  std::shared_ptr<VotesActivity> _vote;
  Subscriptions _following;
};

}  // namespace

std::shared_ptr<MenuAction> CreateVoteAction(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  const auto service = TryResolve<Sdk::IActivitiesService>();
  const auto session = service ? service->Session() : nullptr;
  if (!session || !canBeVotedOn(*instance->Item())) return nullptr;

  const auto action = MakeShared<MenuAction>("vote");
  action->SetIcon(Glyphs::Vote);
  action->DefaultLocation = ActionLocation::Shortcut;
  action->SetIsToggle(!instance->Item()->NoButtonChrome);
  action->SetFillColor(instance->Theme().MediumDarkColor);
  const auto candidate = std::make_shared<Candidate>(*action, *instance, *session);
  action->OnAction([candidate, session] { return candidate->ToggleAsync(); });
  return action;
}

}  // namespace Ivra::ActivitiesPlugin
