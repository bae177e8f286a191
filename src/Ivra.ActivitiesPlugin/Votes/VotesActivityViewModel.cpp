#include "Ivra.ActivitiesPlugin/Votes/VotesActivityViewModel.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::ActivitiesPlugin {

void VotesActivityViewModel::OnInitialize() {
  _activity = Attach<VotesActivity>();
  if (!_activity) return;
  if (_activity->Choices().IsEmpty())
    _activity->Initialize(Instance().Data().GetValue<VotesActivityData>(ActivityDataKeys::Data));
  _choices.Follow(_activity->Choices(), [this](const std::shared_ptr<VoteChoice>& choice) {
    return MakeShared<VoteChoiceViewModel>(_activity, choice, Theme());
  });
  Listening += _activity->VotesChanged.Subscribe([this] { SaveSoon(); });
  Follow();
  if (_activity->State() != Sdk::ActivityState::Disabled && !Instance().RenderOnly()) ensureResetAction();
}

void VotesActivityViewModel::OnCleanup() {
  ActivityViewModelBase::OnCleanup();
  _choices.Dispose();
}

Json VotesActivityViewModel::Results() const {
  const VotesActivityData data = _activity->ToData();
  return data.Votes.empty() ? Json() : ToJson(data);
}

void VotesActivityViewModel::ensureResetAction() {
  const auto ensured = Instance().EnsureAction("resetVotes", [](MenuAction& action) {
    action.SetLabel(Res::Get("VotesActivity.Reset"));
    action.SetIcon(Glyphs::ResetVotes);
    action.DefaultLocation = ActionLocation::Shortcut;
    action.SetIsVisible(false);
  });
  MenuAction& action = *ensured;
  action.OnAction([this] { return resetAsync(); });
  // Not while the vote only starts: this button would then come before the one that pauses, and take its place.
  const auto refresh = [this, &action](const auto&...) {
    action.SetIsVisible(ActivitySession()->State() == Sdk::SessionState::Created && IsCurrentActivity() &&
                        _activity->State() == Sdk::ActivityState::Started && !ActivitySession()->Users().IsEmpty() &&
                        _activity->HasVotes());
  };
  Listening += _activity->StateChanged.Subscribe(refresh);
  Listening += _activity->VotesChanged.Subscribe(refresh);
  Listening += ActivitySession()->ActivityChanged.Subscribe(refresh);
  Listening += ActivitySession()->StateChanged.Subscribe(refresh);
  Listening += ActivitySession()->Users().CollectionChanged.Subscribe(refresh);
  refresh();
}

/// Its arrow looks like one that refreshes, and is next to the button that pauses.
Task<> VotesActivityViewModel::resetAsync() {
  const auto activity = _activity;
  ClassLogger().UIAction("Activities.Votes.Reset", DetailsOf(Instance()));
  const Question question{.Title = Res::Get("VotesActivity.Reset"),
                          .Text = Res::Get("VotesActivity.Reset.Text"),
                          .Primary = Res::Get("VotesActivity.Reset.Confirm"),
                          .IsDestructive = true};
  if (co_await Resolve<IDialogService>()->AskAsync(question) == DialogResult::Primary)
    co_await activity->ResetVotesAsync();
}

}  // namespace Ivra::ActivitiesPlugin
