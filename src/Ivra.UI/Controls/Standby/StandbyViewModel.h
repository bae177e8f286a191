#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"
#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.UI/Controls/Standby/IdleTimer.h"

namespace Ivra::UI {

/// What a display does when it is left alone: it plays its standby items in turn until somebody touches it.
class StandbyViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A page makes it.")
  IVRA_READONLY_PROPERTY(bool, IsActive, isActive, false)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Item, item)
  /// The item is scaled from this size until it fits. Empty for one that fills the window.
  IVRA_READONLY_PROPERTY(QSizeF, ItemSize, itemSize)

 public:
  /// The instances are asked for when they are needed.
  explicit StandbyViewModel(std::function<WorkspaceItemInstances()> standbyInstances);

  /// As an `IdleTimer` counts them. Another value ends what is playing.
  void SetStandbyAfterDuration(double minutes);
  /// For good.
  void Cleanup();

  /// The last visitor has left: a new one has ended the standby, or there was nothing to play.
  Event<> ResetRequested;

 protected:
  /// Sees all input of the application while it plays.
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  void onIdle();
  void loadStandbyItem();
  Task<> showAsync(std::shared_ptr<WorkspaceItemInstance> instance);
  void onItemEnded(bool hasFailed);
  void clearStandbyItemHost();
  void hideStandby();

  std::function<WorkspaceItemInstances()> _standbyInstances;
  IdleTimer _idleTimer;
  const Subscription _waiting = _idleTimer.Idle.Subscribe([this] { onIdle(); });
  std::shared_ptr<WorkspaceItemInstance> _current;
  Subscriptions _followingCurrent;
  size_t _nextIndex = 0;
  size_t _failuresInARow = 0;
};

}  // namespace Ivra::UI
