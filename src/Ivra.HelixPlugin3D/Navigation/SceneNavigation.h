#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::HelixPlugin3D {

/// Lets one finger steer the camera of an item's scene, where it would otherwise move the item. Button, shortcut and
/// data follow what the board does: it ends this when nobody has used the item for a while, and goes on with it after a
/// pinch has moved the item.
class SceneNavigation final : public Ivra::Framework::UI::ViewModelBase, public Sdk::ICustomManipulationHandler {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(bool, IsEnabled, isEnabled, false)
  IVRA_COMMAND(StartNavigationCommand, startNavigationCommand)
  IVRA_COMMAND(StopNavigationCommand, stopNavigationCommand)

 public:
  /// One step of a finger, in the item's own frame and pixels.
  using Steer = std::function<void(QPointF step, bool isInertial)>;

  /// Stopped until somebody starts it, whatever the instance's data said when the project was saved.
  SceneNavigation(std::shared_ptr<IWorkspaceItemInstance> instance, Steer steer);

  void Cleanup() override { _listening.Clear(); }
  void KeepAlive();
  /// Called by the button that starts this. It is no part of a picture of the item.
  Q_INVOKABLE void TreatAsButton(QObject* element);

  void OnEnter(const Sdk::InteractionState& previous) override;
  void OnLeave(const Sdk::InteractionState& next) override;
  void ApplyManipulationDelta(QPointF translation, bool inertial) override { _steer(translation, inertial); }

 private:
  void start();
  void stop();
  void setEnabled(bool isEnabled);
  void followData();
  void followBoard();

  std::shared_ptr<IWorkspaceItemInstance> _instance;
  Steer _steer;
  bool _isWanted = false;  // Since somebody has started it, until it ends.
  Subscriptions _listening;
};

}  // namespace Ivra::HelixPlugin3D
