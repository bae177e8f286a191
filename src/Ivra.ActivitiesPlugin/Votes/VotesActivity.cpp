#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"

#include <QUuid>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr Logger logger{"VotesActivity"};
constexpr int DefaultThumbnailSize = 500;
constexpr auto FileName = "thumbnail.png";
constexpr auto FileType = "image/png";

bool isSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

int thumbnailSize() {
  const auto settings = Resolve<Sdk::IActivitiesService>()->Settings();
  return settings ? settings->GetValue("vote.thumbnailSize", DefaultThumbnailSize) : DefaultThumbnailSize;
}

/// `file` is what the service made of a picture; null where it did not answer.
QString whyNotSent(const Sdk::IActivitySession::RemoteFile& file) {
  logger.Warn("A choice's picture was not sent: " + (file ? file->ErrorMessage() : QString("no answer")));
  return Res::Get("VotesActivity.NotSent");
}

Task<QByteArray> drawAsync(std::shared_ptr<IItemInstance> instance, int size) {
  const QImage picture =
      co_await Resolve<IRenderService>()->RenderPageAsync(instance->CurrentPage(), {.ClipToPage = true});
  if (picture.isNull()) throw InvalidOperationException(Res::Get("VotesActivity.NothingToDraw"));
  co_return co_await ToPngAsync(picture, size);
}

}  // namespace

VotesActivity::VotesActivity(const std::shared_ptr<Sdk::IActivitySession>& session, QString id)
    : ActivityBase(session, std::move(id)), _thumbnailSize(thumbnailSize()) {}

// Votes.

void VotesActivity::MapEvents() {
  Session()->On<HubVote>("addVote", [this](const auto& vote) { onVoteReceived(vote); });
}

void VotesActivity::onVoteReceived(const Sdk::HubMessage<HubVote>& vote) {
  const QString choiceId = vote.Data.ChoiceId;
  logger.Info(Format("Vote received - [Choice : {0}, UserId : {1}]", Framework::Truncate(choiceId, 40), vote.UserId));
  const auto user = AddOrRetrieveUser(vote.UserId);
  if (!user) return;
  bool hasVote = false;
  const auto count = [&](const Choice& choice) {
    if (!hasVote && isSame(choice->Id(), choiceId)) {
      choice->AddVote(user->Id());
      hasVote = true;
    } else {
      choice->RemoveVote(user->Id());
    }
  };
  std::ranges::for_each(_choices, count);
  std::ranges::for_each(_removed, count);  // Phones show it a moment longer, and it may come back.
  if (!hasVote) RemoveUser(user);
  sortChoices();
  VotesChanged.Raise();
}

/// By moves, so that the tiles on the board can follow.
void VotesActivity::sortChoices() {
  std::vector<Choice> ranking = _choices.Snapshot();
  Framework::SafeSort(
      ranking, [](const Choice& a, const Choice& b) { return std::ssize(b->Voters()) - std::ssize(a->Voters()); });
  for (qsizetype rank = 0; rank < std::ssize(ranking); ++rank)
    if (_choices[rank] != ranking[rank]) _choices.Move(_choices.IndexOf(ranking[rank]), rank);
}

bool VotesActivity::HasVotes() const {
  return std::ranges::any_of(_choices, [](const Choice& choice) { return !choice->Voters().empty(); });
}

Task<> VotesActivity::ResetVotesAsync() {
  const auto self = SharedFrom(this);
  const auto session = Session();
  if (!session || !co_await session->BroadcastAllAsync(*this, "resetVotes")) co_return;
  for (const Choice& choice : _choices) choice->Clear();
  _removed.clear();
  VotesChanged.Raise();
}

// Choices.

std::shared_ptr<VoteChoice> VotesActivity::FindChoice(const QString& instanceId) const {
  const auto found =
      std::ranges::find_if(_choices, [&](const Choice& choice) { return isSame(choice->InstanceId(), instanceId); });
  return found == _choices.end() ? nullptr : *found;
}

std::shared_ptr<VoteChoice> VotesActivity::AddVoteChoice(const std::shared_ptr<IItemInstance>& instance) {
  const auto isIt = [&](const Choice& choice) { return isSame(choice->InstanceId(), instance->Id()); };
  const auto removed = std::ranges::find_if(_removed, isIt);
  const auto choice =
      removed != _removed.end()
          ? *removed
          : std::make_shared<VoteChoice>(QUuid::createUuid().toString(QUuid::WithoutBraces), instance->Id());
  std::erase(_removed, choice);
  _choices.Add(choice);
  sortChoices();
  VotesChanged.Raise();
  prepare("AddVoteChoice", choice, drawingOf(instance));
  return choice;
}

Task<> VotesActivity::RemoveVoteChoiceAsync(QString instanceId) {
  const auto self = SharedFrom(this);
  if (const Choice choice = FindChoice(instanceId)) {
    choice->StopUpdating();
    choice->ForgetFile();  // A cut may take it before the choice comes back.
    _choices.Remove(choice);
    _removed.push_back(choice);
    if (State() == Sdk::ActivityState::Started) co_await announceChoicesAsync();
  }
  VotesChanged.Raise();
}

// Their pictures.

VotesActivity::Draw VotesActivity::drawingOf(const std::shared_ptr<IItemInstance>& instance) const {
  return [instance, size = _thumbnailSize] { return drawAsync(instance, size); };
}

void VotesActivity::RefreshVoteChoiceThumbnail(const std::shared_ptr<VoteChoice>& choice) {
  if (const auto instance = Resolve<ISessionService>()->TryGetItemInstance(choice->InstanceId()))
    return prepare("RefreshVoteChoiceThumbnail", choice, drawingOf(instance));
  choice->StopUpdating();
  choice->SetError(Res::Get("VotesActivity.ItemIsGone"));
}

void VotesActivity::prepare(const char* context, const Choice& choice, Draw draw) {
  const std::stop_token run = choice->ResetUpdateState();
  const auto work = [self = SharedFrom(this), choice, draw = std::move(draw), run] {
    return self->prepareVoteChoiceAsync(choice, draw, run);
  };
  Safe::Check(work, context)
      .OnException([choice, run](const SafeCheckExceptionArgs& failure) {
        if (!run.stop_requested()) choice->SetError(MessageOf(failure.Exception));
      })
      .RunAndForget();
}

Task<> VotesActivity::prepareVoteChoiceAsync(Choice choice, Draw draw, std::stop_token run) {
  const auto self = SharedFrom(this);
  const QByteArray picture = co_await draw();
  const auto session = Session();
  if (!session || run.stop_requested()) co_return;
  const auto file = co_await session->UploadAsync(std::make_shared<MemoryStream>(picture), FileName, FileType);
  if (run.stop_requested()) co_return;
  if (file && file->Success()) {
    choice->UpdateVoteResources(QString::fromLatin1(picture.toBase64()), file);
    co_await announceChoicesAsync();
  } else {
    choice->SetError(whyNotSent(file));
  }
  VotesChanged.Raise();
}

/// A cut may have taken the service's copies. What cannot be sent now is sent when the vote goes on.
Task<> VotesActivity::InvalidateResourcesAsync() {
  const auto self = SharedFrom(this);
  const auto session = Session();
  if (!session) co_return;
  for (const Choice& choice : _choices) choice->ForgetFile();
  for (const Choice& choice : _choices.Snapshot()) {
    if (choice->Thumbnail().isEmpty() || choice->State() == VoteChoiceState::Updating) continue;
    const QString picture = choice->Thumbnail();
    const auto content = std::make_shared<MemoryStream>(QByteArray::fromBase64(picture.toLatin1()));
    const auto file = co_await session->UploadAsync(content, FileName, FileType);
    if (!file) co_return;
    if (choice->Thumbnail() != picture || choice->State() == VoteChoiceState::Updating) continue;
    if (file->Success())
      choice->UpdateVoteResources(picture, file);
    else
      choice->SetError(whyNotSent(file));
  }
}

void VotesActivity::OnActivityStarted() {
  for (const Choice& choice : _choices.Snapshot()) {
    if (choice->File() || choice->State() == VoteChoiceState::Updating) continue;
    if (choice->Thumbnail().isEmpty())
      RefreshVoteChoiceThumbnail(choice);
    else
      prepare("OnActivityStarted", choice,
              [picture = QByteArray::fromBase64(choice->Thumbnail().toLatin1())] { return TaskFromResult(picture); });
  }
}

// What the audience knows of them.

Task<> VotesActivity::announceChoicesAsync() {
  const auto self = SharedFrom(this);
  const auto hold = co_await _announcing.LockAsync();
  co_await EnsureDataUpToDateAsync();
  if (const auto session = Session()) co_await session->BroadcastAllAsync(*this, "updateVoteChoices", _args);
}

/// Those whose pictures are there.
Task<> VotesActivity::EnsureDataUpToDateAsync() {
  const auto self = SharedFrom(this);
  const auto session = Session();
  const QString former = std::exchange(_sessionId, session ? session->Id() : QString());
  if (!former.isEmpty() && former != _sessionId)
    for (const Choice& choice : _choices) choice->ForgetFile();

  std::vector<std::pair<Choice, QString>> addresses;
  for (const Choice& choice : _choices.Snapshot())
    if (const auto file = choice->File()) addresses.emplace_back(choice, co_await file->GetUriAsync());
  _args.Choices.clear();
  for (const Choice& choice : _choices)
    for (const auto& [known, address] : addresses)
      if (known == choice && !address.isEmpty()) _args.Choices.push_back({choice->Id(), address});
}

Json VotesActivity::Data() const { return ToJson(_args, Sdk::AudienceFormat); }

// What projects know of them.

void VotesActivity::Initialize(const VotesActivityData& stored) {
  const auto session = Session();
  if (!session) return;
  _sessionId = session->Id();
  for (const SerializedVoteChoice& record : stored.Votes) {
    const auto choice = std::make_shared<VoteChoice>(record.ChoiceId, record.InstanceId);
    choice->Name = record.Name;
    const auto file = session->DeserializeFile(record.File);
    choice->UpdateVoteResources(record.Thumbnail, file && file->Success() ? file : nullptr);
    for (const SerializedVote& vote : record.Votes) {
      LoadUsers({{vote.UserId, {}}});  // If the list of users has lost them.
      choice->AddVote(vote.UserId);
    }
    _choices.Add(choice);
  }
}

VotesActivityData VotesActivity::ToData() const {
  VotesActivityData data;
  const auto session = Session();
  if (!session || !HasVotes()) return data;
  for (const Choice& choice : _choices) {
    SerializedVoteChoice& record = data.Votes.emplace_back();
    record = {choice->Id(), choice->InstanceId(), choice->Name, choice->Thumbnail(), {}, {}};
    record.File = session->SerializeFile(choice->File());
    for (const QString& voter : choice->Voters()) record.Votes.push_back({voter});
  }
  return data;
}

}  // namespace Ivra::ActivitiesPlugin
