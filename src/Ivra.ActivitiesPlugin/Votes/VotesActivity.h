#pragma once
#include "Ivra.ActivitiesPlugin/Votes/VoteChoice.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::ActivitiesPlugin {

/// The audience votes on items of the board: everybody has one vote, and may change their mind.
class VotesActivity final : public Sdk::ActivityBase {
 public:
  static constexpr qsizetype MostChoices = 20;

  VotesActivity(const std::shared_ptr<Sdk::IActivitySession>& session, QString id);

  QString Name() const override { return "Vote"; }

  /// Those with the most votes first.
  const ObservableCollection<std::shared_ptr<VoteChoice>>& Choices() const { return _choices; }
  /// The choice that shows this instance, or null.
  std::shared_ptr<VoteChoice> FindChoice(const QString& instanceId) const;
  /// Somebody has voted.
  bool HasVotes() const;
  /// Raised after each change of the choices, their pictures or their votes.
  Event<> VotesChanged;

  /// The audience sees it once its picture is on the service. One that was removed comes back with its votes.
  std::shared_ptr<VoteChoice> AddVoteChoice(const std::shared_ptr<IItemInstance>& instance);
  Task<> RemoveVoteChoiceAsync(QString instanceId);
  /// Draws the item anew.
  void RefreshVoteChoiceThumbnail(const std::shared_ptr<VoteChoice>& choice);
  /// Only where the audience can be told.
  Task<> ResetVotesAsync();

  /// Takes up stored choices with their votes.
  void Initialize(const VotesActivityData& stored);
  /// Nothing where nobody has voted.
  VotesActivityData ToData() const;

  void MapEvents() override;
  Task<> InvalidateResourcesAsync() override;

 protected:
  Json Data() const override;
  Task<> EnsureDataUpToDateAsync() override;
  void OnActivityStarted() override;

 private:
  using Choice = std::shared_ptr<VoteChoice>;
  /// Gives a choice's picture as a PNG.
  using Draw = std::function<Task<QByteArray>()>;

  void onVoteReceived(const Sdk::HubMessage<HubVote>& vote);
  void sortChoices();
  Draw drawingOf(const std::shared_ptr<IItemInstance>& instance) const;
  void prepare(const char* context, const Choice& choice, Draw draw);
  Task<> prepareVoteChoiceAsync(Choice choice, Draw draw, std::stop_token run);
  Task<> announceChoicesAsync();

  const int _thumbnailSize;
  ObservableCollection<Choice> _choices;
  std::vector<Choice> _removed;
  VoteActivityArgs _args;
  QString _sessionId;     // Of the session that has the choices' pictures.
  AsyncLock _announcing;  // So that the latest list reaches the phones last.
};

}  // namespace Ivra::ActivitiesPlugin
