#include "Ivra.ActivitiesPlugin/Presenter/PresentersActivity.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"

namespace Ivra::ActivitiesPlugin {
namespace {

using Sdk::ActivityState;

constexpr Logger logger{"PresentersActivity"};
constexpr int DefaultRenderSize = 800;

int renderSize() {
  const auto settings = Resolve<Sdk::IActivitiesService>()->Settings();
  return settings ? settings->GetValue("presenter.renderSize", DefaultRenderSize) : DefaultRenderSize;
}

}  // namespace

PresentersActivity::PresentersActivity(const std::shared_ptr<Sdk::IActivitySession>& session, QString id)
    : ActivityBase(session, std::move(id)), _renderSize(renderSize()) {}

PresentersActivityArgs PresentersActivity::dataArgs() const {
  PresentersActivityArgs args;
  for (const auto& presenter : _presenters) args.Presenters.push_back(presenter->DataArgs());
  return args;
}

std::shared_ptr<Presenter> PresentersActivity::PresenterOf(const IWorkspaceItemInstance& instance) const {
  for (const auto& presenter : _presenters)
    if (presenter->Instance().get() == &instance) return presenter;
  return nullptr;
}

// Their start.

Task<std::shared_ptr<Presenter>> PresentersActivity::StartPresenterAsync(std::shared_ptr<Sdk::IUser> user,
                                                                         Instance instance) {
  const auto presenter = co_await admitAsync(std::move(user), std::move(instance));
  if (presenter) co_await presenter->SendFirstRendersAsync();
  co_return presenter;
}

Task<std::shared_ptr<Presenter>> PresentersActivity::admitAsync(std::shared_ptr<Sdk::IUser> user, Instance instance) {
  const auto self = SharedFrom(this);
  const auto session = Session();
  if (!session) co_return nullptr;
  bool isClosed = false;
  const Subscription closing = instance->Closed.Subscribe([&] { isClosed = true; });
  const auto hold = co_await _starting.LockAsync();  // People tap twice where nothing happens at once.
  for (const auto& busy : _presenters.Snapshot()) {
    const bool isSamePerson = busy->User()->Id().compare(user->Id(), Qt::CaseInsensitive) == 0;
    const bool isSameItem = busy->Instance() == instance;
    if (isSamePerson && isSameItem) co_return busy;
    if ((isSamePerson || isSameItem) && remove(busy, Ending::Wanted))
      co_await announceEndAsync(busy->DataArgs(), busy->User());
  }
  if (State() != ActivityState::Started && !isClosed) co_await StartAsync();
  if (State() != ActivityState::Started && !isClosed) co_return nullptr;

  const auto presenter = std::make_shared<Presenter>(weak_from_this(), session, user, instance, _renderSize);
  const bool isTold =
      !isClosed && co_await session->BroadcastToAsync(*this, *user, "startPresentation", presenter->StartArgs());
  if (isTold && isClosed) co_await announceEndAsync(presenter->DataArgs(), user);
  if (!isTold || isClosed) {
    if (_presenters.IsEmpty()) co_await StopAsync();
    if (isClosed) throw OperationCanceledException();
    co_return nullptr;
  }
  if (State() != ActivityState::Started) co_return nullptr;  // It ended meanwhile.
  presenter->Start();
  _presenters.Add(presenter);
  _following += presenter->Failed.Subscribe([this, weak = std::weak_ptr(presenter)] { StopPresenter(weak.lock()); });
  co_await session->BroadcastAllAsync(*this, "presentersChanged", dataArgs());
  co_return presenter;
}

// What they do.

void PresentersActivity::MapEvents() {
  Session()->On<PresenterPageDataArgs>("pageChanged", [this](const auto& message) { onPageDataChanged(message); });
}

void PresentersActivity::onPageDataChanged(const Sdk::HubMessage<PresenterPageDataArgs>& message) {
  const auto isTheirs = [&](const auto& presenter) {
    return presenter->User()->Id().compare(message.UserId, Qt::CaseInsensitive) == 0;
  };
  const auto found = std::ranges::find_if(_presenters, isTheirs);
  if (found == _presenters.end()) return logger.Warn("Failed to retrieve presenter " + message.UserId);
  const auto presenter = *found;
  Safe::Check([presenter, data = message.Data] { return presenter->UpdatePageAsync(data); }, "onPageDataChanged")
      .OnException([self = SharedFrom(this), presenter](const auto&) { self->StopPresenter(presenter); })
      .RunAndForget();
}

// Their end.

bool PresentersActivity::remove(const std::shared_ptr<Presenter>& presenter, Ending why) {
  if (!presenter || !_presenters.Remove(presenter)) return false;
  presenter->Stop();
  if (why == Ending::Lost) ControlLost.Raise(presenter);
  return true;
}

Task<> PresentersActivity::announceEndAsync(PresenterDataArgs ended, std::shared_ptr<Sdk::IUser> user) {
  const auto self = SharedFrom(this);
  const auto session = Session();
  if (!session) co_return;
  co_await session->BroadcastToAsync(*this, *user, "stopPresentation", ended);
  co_await session->BroadcastAllAsync(*this, "presentersChanged", dataArgs());
}

void PresentersActivity::StopPresenter(std::shared_ptr<Presenter> presenter, Ending why) {
  if (!remove(presenter, why)) return;
  const auto end = [self = SharedFrom(this), presenter]() -> Task<> {
    co_await self->announceEndAsync(presenter->DataArgs(), presenter->User());
    if (self->_presenters.IsEmpty()) co_await self->StopAsync();
  };
  Safe::Check(end, "StopPresenter")
      .OnException(
          [presenter](const auto&) { logger.Warn("Failed to stop presenter for user " + presenter->User()->Id()); })
      .RunAndForget();
}

void PresentersActivity::stopAll() {
  for (const auto& presenter : _presenters.Snapshot()) remove(presenter, Ending::Lost);
}

void PresentersActivity::OnActivityStarted() {
  _following += Session()->Users().CollectionChanged.Subscribe([this](const auto& change) {
    if (change.Action == CollectionAction::Replace) return;  // The same person, on another line.
    for (const auto& user : change.OldItems)
      for (const auto& presenter : _presenters.Snapshot())
        if (presenter->User()->Id() == user->Id()) StopPresenter(presenter);
  });
}

void PresentersActivity::OnActivityStopped() {
  _following.Clear();
  stopAll();
}

}  // namespace Ivra::ActivitiesPlugin
