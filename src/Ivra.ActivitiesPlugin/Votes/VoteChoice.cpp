#include "Ivra.ActivitiesPlugin/Votes/VoteChoice.h"

namespace Ivra::ActivitiesPlugin {
namespace {

auto voteOf(auto& voters, const QString& userId) {
  return std::ranges::find_if(voters,
                              [&](const QString& voter) { return voter.compare(userId, Qt::CaseInsensitive) == 0; });
}

}  // namespace

void VoteChoice::set(VoteChoiceState state, QString errorMessage) {
  if (_state == state && _errorMessage == errorMessage) return;
  _state = state;
  _errorMessage = std::move(errorMessage);
  StateChanged.Raise();
}

std::stop_token VoteChoice::ResetUpdateState() {
  const std::stop_token run = _updating.Restart();
  set(VoteChoiceState::Updating, {});
  return run;
}

void VoteChoice::UpdateVoteResources(QString thumbnail, std::shared_ptr<Sdk::IVennicRemoteFile> file) {
  _thumbnail = std::move(thumbnail);
  _file = std::move(file);
  if (_state == VoteChoiceState::Ready) return StateChanged.Raise();
  set(VoteChoiceState::Ready, {});
}

void VoteChoice::AddVote(const QString& userId) {
  if (const auto earlier = voteOf(_voters, userId); earlier != _voters.end()) _voters.erase(earlier);
  _voters.push_back(userId);
  VotesChanged.Raise();
}

bool VoteChoice::RemoveVote(const QString& userId) {
  const auto vote = voteOf(_voters, userId);
  if (vote == _voters.end()) return false;
  _voters.erase(vote);
  VotesChanged.Raise();
  return true;
}

void VoteChoice::Clear() {
  if (_voters.empty()) return;
  _voters.clear();
  VotesChanged.Raise();
}

}  // namespace Ivra::ActivitiesPlugin
