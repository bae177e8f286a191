#pragma once
#include "Ivra.ActivitiesPlugin/Presenter/PresenterRecords.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::ActivitiesPlugin {

/// Somebody in the audience who presents one item of the board: they turn its pages and draw on them.
class Presenter final : public std::enable_shared_from_this<Presenter> {
 public:
  /// In an item's data while somebody presents it: their name.
  static constexpr auto ControlledByKey = "remote.controlledBy";

  /// `renderSize` is the longer side of the pages' pictures, in pixels.
  Presenter(std::weak_ptr<const Sdk::ActivityBase> activity, std::shared_ptr<Sdk::IActivitySession> session,
            std::shared_ptr<Sdk::IUser> user, std::shared_ptr<IWorkspaceItemInstance> instance, int renderSize);

  const std::shared_ptr<Sdk::IUser>& User() const { return _user; }
  const std::shared_ptr<IWorkspaceItemInstance>& Instance() const { return _instance; }
  PresenterDataArgs DataArgs() const { return {_user->Id(), _user->Name()}; }
  PresenterStartDataArgs StartArgs() const;

  /// The item shows in whose hands it is.
  void Start();
  /// For good. A second call does nothing.
  void Stop();
  /// A picture did not reach the phone.
  Event<> Failed;

  /// The page that is shown, and its neighbours.
  Task<> SendFirstRendersAsync();
  /// One after the other, in the order of the calls.
  Task<> UpdatePageAsync(PresenterPageDataArgs data);

 private:
  struct Drawn {
    std::shared_ptr<Ink::InkAnnotation> Annotation;
    Ink::StrokeId Stroke;
  };

  bool hasPage(int page) const { return page >= 0 && page < _pageCount; }
  std::shared_ptr<IItemInstancePage> pageOf(int page) const;
  void turnTo(int page);
  Task<> sendPageAsync(int page);
  Task<> uploadAsync(QImage picture, int page);
  Task<> drawAsync(std::vector<PresenterStroke> strokes);
  Task<> eraseAsync(std::vector<StrokeReference> strokes);

  const std::weak_ptr<const Sdk::ActivityBase> _activity;
  const std::shared_ptr<Sdk::IActivitySession> _session;
  const std::shared_ptr<Sdk::IUser> _user;
  const std::shared_ptr<IWorkspaceItemInstance> _instance;
  const int _renderSize;
  const int _pageCount;
  int _page;  // On the phone: somebody at the board may have turned to another.
  QHash<QString, Drawn> _strokes;
  AsyncLock _updating;
  bool _isPresenting = false;
  bool _hasFailed = false;
  bool _hasSentFirst = false;
};

}  // namespace Ivra::ActivitiesPlugin
