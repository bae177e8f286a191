#include "Ivra.ActivitiesPlugin/Votes/VoteChoiceViewModel.h"

#include "Ivra.ActivitiesPlugin/Common/ShownName.h"
#include "Ivra.Common/Data/ItemLabel.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::ActivitiesPlugin {
namespace {

/// A crowd votes more often than a number can be read.
constexpr Milliseconds CountingDelay = 30ms;

}  // namespace

VoteChoiceViewModel::VoteChoiceViewModel(std::shared_ptr<VotesActivity> activity, std::shared_ptr<VoteChoice> choice,
                                         const Framework::Theme& theme)
    : _activity(std::move(activity)), _choice(std::move(choice)), _theme(theme) {
  _following += _choice->StateChanged.Subscribe([this] { followChoice(); });
  _following += _activity->StateChanged.Subscribe([this] { followActivity(); });
  const auto count = [this] {
    SetVotesCount(static_cast<int>(_choice->Voters().size()));
    RaisePropertyChanged(&VoteChoiceViewModel::votersChanged);
  };
  _following += _choice->VotesChanged.Subscribe([this, count] {
    if (!_counting.IsRunning()) _counting.Start(CountingDelay, count);
  });
  count();
  followChoice();
  followActivity();
}

void VoteChoiceViewModel::Cleanup() {
  _following.Clear();
  _counting.Stop();
}

void VoteChoiceViewModel::followChoice() {
  if (const auto instance = Resolve<ISessionService>()->TryGetItemInstance(_choice->InstanceId()))
    _choice->Name = Common::LabelOf(*instance);
  SetName(_choice->Name);
  SetThumbnail(PictureSource(QByteArray::fromBase64(_choice->Thumbnail().toLatin1())));
  SetErrorMessage(_choice->ErrorMessage());
  SetIsUpdatingResource(_choice->State() == VoteChoiceState::Updating);
}

void VoteChoiceViewModel::followActivity() {
  using enum Sdk::ActivityState;
  const auto state = _activity->State();
  SetChoiceColor(state == Started                      ? _theme.BaseColor
                 : state == Disabled || state == Error ? _theme.DarkDarkColor
                                                       : _theme.DarkColor);
  RaisePropertyChanged(&VoteChoiceViewModel::canDeleteChoiceChanged);
}

QStringList VoteChoiceViewModel::Voters() const {
  QStringList names;
  for (const QString& voter : _choice->Voters())
    if (const auto user = _activity->AddOrRetrieveUser(voter)) names << ShownNameOf(*user);
  return names;
}

bool VoteChoiceViewModel::CanDeleteChoice() const { return _activity->State() != Sdk::ActivityState::Disabled; }

RelayCommand* VoteChoiceViewModel::ShowInstanceCommand() {
  const auto instance = [this] { return Resolve<ISessionService>()->TryGetItemInstance(_choice->InstanceId()); };
  const auto show = [instance](QQuickItem* button) {
    if (const auto shown = instance())
      Resolve<ISessionService>()->ShowItemInstance(shown, Common::ItemViewModelBase::ShowSourceOf(button));
  };
  return GetCheckCommand<QQuickItem*>("VoteActivity.ShowInstance", show,
                                      {.CanExecute = [instance](QQuickItem*) { return instance() != nullptr; }});
}

RelayCommand* VoteChoiceViewModel::RemoveChoiceCommand() {
  return GetCheckCommand("VoteActivity.RemoveChoice",
                         [this] { return _activity->RemoveVoteChoiceAsync(_choice->InstanceId()); });
}

RelayCommand* VoteChoiceViewModel::RefreshThumbnailCommand() {
  return GetCheckCommand("VoteActivity.RefreshThumbnail", [this] { _activity->RefreshVoteChoiceThumbnail(_choice); },
                         {.CanExecute = [this] { return CanDeleteChoice(); }});
}

}  // namespace Ivra::ActivitiesPlugin
