#pragma once
#include "Ivra.ActivitiesPlugin/Common/Readable.h"
#include "Ivra.Sdk/Activities/IVennicRemoteFile.h"

// What a vote's phones and projects know of it.
namespace Ivra::ActivitiesPlugin {

/// From a phone. An id that names no choice takes the vote back.
struct HubVote {
  QString ChoiceId;

  static void Fields(auto& field, auto& self) { field("choiceId", self.ChoiceId); }
};

struct RestVoteChoice {
  QString Id;
  /// Where the phones find its picture.
  QString Uri;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("uri", self.Uri);
  }
};

/// For the phones: what they can vote for.
struct VoteActivityArgs {
  std::vector<RestVoteChoice> Choices;

  static void Fields(auto& field, auto& self) { field("choices", self.Choices); }
};

/// The numbers are stored, and never change. Phones only ever say `Ok`.
enum class VoteOpinion { Ok, Ko, NoOpinion };
constexpr auto NamesOf(VoteOpinion) {
  using enum VoteOpinion;
  return EnumNames<VoteOpinion>({{Ok, "Ok"}, {Ko, "Ko"}, {NoOpinion, "NoOpinion"}});
}

struct SerializedVote {
  QString UserId;
  VoteOpinion Opinion = VoteOpinion::Ok;

  static void Fields(auto& field, auto& self) {
    field("UserId", self.UserId);
    field("Opinion", self.Opinion);
  }
};

struct SerializedVoteChoice {
  QString ChoiceId;
  /// The item instance that people vote on.
  QString InstanceId;
  /// What that was called: its file may be renamed or deleted.
  QString Name;
  /// A PNG as Base64.
  QString Thumbnail;
  Sdk::SerializedVennicRemoteFile File;
  std::vector<SerializedVote> Votes;

  static void Fields(auto& field, auto& self) {
    field("ChoiceId", self.ChoiceId);
    field("InstanceId", self.InstanceId, IfReadable<QString>());
    field("Name", self.Name, IfReadable<QString>());
    field("Thumbnail", self.Thumbnail, IfReadable<QString>());
    field("File", self.File, IfReadable<Sdk::SerializedVennicRemoteFile>());
    field("Votes", self.Votes, ReadableOf<SerializedVote>());
  }
};

struct VotesActivityData {
  std::vector<SerializedVoteChoice> Votes;

  static void Fields(auto& field, auto& self) { field("Votes", self.Votes, ReadableOf<SerializedVoteChoice>()); }
};

}  // namespace Ivra::ActivitiesPlugin
