#pragma once
#include "Ivra.ActivitiesPlugin/Presenter/Presenter.h"

namespace Ivra::ActivitiesPlugin {

/// Whether somebody at the board has taken the item back.
enum class Ending { Lost, Wanted };

/// People in the audience present items of the board from their phones. It runs for as long as somebody does.
class PresentersActivity final : public Sdk::ActivityBase {
 public:
  using Instance = std::shared_ptr<IWorkspaceItemInstance>;

  PresentersActivity(const std::shared_ptr<Sdk::IActivitySession>& session, QString id);

  QString Name() const override { return "Presenter"; }
  bool IsSingleton() const override { return true; }

  /// In the order of their start.
  const ObservableCollection<std::shared_ptr<Presenter>>& Presenters() const { return _presenters; }
  /// Whoever presents that item, or null.
  std::shared_ptr<Presenter> PresenterOf(const IWorkspaceItemInstance& instance) const;

  /// Null where the audience could not be told, and cancelled where the item is closed meanwhile. Whoever presents
  /// something else leaves that first.
  Task<std::shared_ptr<Presenter>> StartPresenterAsync(std::shared_ptr<Sdk::IUser> user, Instance instance);
  /// At once; the audience hears of it a little later. Does nothing for one that has stopped.
  void StopPresenter(std::shared_ptr<Presenter> presenter, Ending why = Ending::Lost);
  /// Somebody presents no more, and nobody at the board has asked for that.
  Event<std::shared_ptr<Presenter>> ControlLost;

  void MapEvents() override;
  void Clear() override { stopAll(); }

 protected:
  Json Data() const override { return ToJson(dataArgs(), Sdk::AudienceFormat); }
  void OnActivityStarted() override;
  void OnActivityStopped() override;
  void OnActivityError() override { stopAll(); }

 private:
  PresentersActivityArgs dataArgs() const;
  Task<std::shared_ptr<Presenter>> admitAsync(std::shared_ptr<Sdk::IUser> user, Instance instance);
  void onPageDataChanged(const Sdk::HubMessage<PresenterPageDataArgs>& message);
  /// Tells whether it was there.
  bool remove(const std::shared_ptr<Presenter>& presenter, Ending why);
  Task<> announceEndAsync(PresenterDataArgs ended, std::shared_ptr<Sdk::IUser> user);
  void stopAll();

  const int _renderSize;
  AsyncLock _starting;
  ObservableCollection<std::shared_ptr<Presenter>> _presenters;
  Subscriptions _following;  // While it runs.
};

}  // namespace Ivra::ActivitiesPlugin
