#pragma once
#include "Ivra.ActivitiesPlugin/Votes/VoteRecords.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::ActivitiesPlugin {

enum class VoteChoiceState { Updating, Ready, Error };

/// An item on the board that people can vote for, its picture, and its voters.
class VoteChoice {
 public:
  VoteChoice(QString id, QString instanceId) : _id(std::move(id)), _instanceId(std::move(instanceId)) {}

  /// By which the phones know it.
  const QString& Id() const { return _id; }
  const QString& InstanceId() const { return _instanceId; }
  /// What its item is called, or was, where that is gone.
  QString Name;

  // Its picture. An earlier one stays until the next is there.
  VoteChoiceState State() const { return _state; }
  const QString& ErrorMessage() const { return _errorMessage; }
  /// A PNG as Base64; empty until there is one.
  const QString& Thumbnail() const { return _thumbnail; }
  /// The picture on the audience service; null until it is there.
  const std::shared_ptr<Sdk::IVennicRemoteFile>& File() const { return _file; }
  /// A new one is on its way. The token stops when a later one overtakes it, or when nobody needs it any more.
  std::stop_token ResetUpdateState();
  void StopUpdating() { _updating.Stop(); }
  void UpdateVoteResources(QString thumbnail, std::shared_ptr<Sdk::IVennicRemoteFile> file);
  void SetError(const QString& message) { set(VoteChoiceState::Error, message); }
  /// The audience service may have lost the picture.
  void ForgetFile() { _file.reset(); }
  Event<> StateChanged;

  // Its voters, in the order of their votes.
  const std::vector<QString>& Voters() const { return _voters; }
  /// In place of an earlier one.
  void AddVote(const QString& userId);
  /// Tells whether there was one.
  bool RemoveVote(const QString& userId);
  void Clear();
  Event<> VotesChanged;

 private:
  void set(VoteChoiceState state, QString errorMessage);

  const QString _id;
  const QString _instanceId;
  VoteChoiceState _state = VoteChoiceState::Updating;
  QString _errorMessage;
  QString _thumbnail;
  std::shared_ptr<Sdk::IVennicRemoteFile> _file;
  LatestRun _updating;
  std::vector<QString> _voters;
};

}  // namespace Ivra::ActivitiesPlugin
