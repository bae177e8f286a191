/*
 * Switches an item between being moved and having its scene steered, and keeps three things in
 * step: the board's interaction, `IsEnabled` and the navigation value in the instance's data. A
 * start only asks the board; `OnEnter` is what enables. Changes to the data come back through
 * `followData`, so writing the value starts or stops the navigation just as the commands do.
 */
#include "Ivra.HelixPlugin3D/Navigation/SceneNavigation.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"

namespace Ivra::HelixPlugin3D {

SceneNavigation::SceneNavigation(std::shared_ptr<IWorkspaceItemInstance> instance, Steer steer)
    : _instance(std::move(instance)), _steer(std::move(steer)) {
  MetadataContainer& data = _instance->Data();
  if (data.GetValue(NavigationKey, 0) != 0)
    data.AddInitialValue(NavigationKey, 0);  // Opening a project changes nothing.
  _listening += data.ValueChanged.Subscribe([this](const QString& key) {
    // An empty key names no single value, so the navigation may have changed too.
    if (key.isEmpty() || key.compare(NavigationKey, Qt::CaseInsensitive) == 0) followData();
  });
  _listening += _instance->InteractionStateChanged.Subscribe([this] { followBoard(); });
  // Once the item is put into a parent, the navigation ends.
  _listening += _instance->ParentChanged.Subscribe([this] {
    if (_instance->HasParent()) stop();
  });
}

RelayCommand* SceneNavigation::StartNavigationCommand() {
  return GetCheckCommand("Navigation.Start", [this] { start(); },
                         {.Details = [this] { return Core::DetailsOf(*_instance); }});
}

RelayCommand* SceneNavigation::StopNavigationCommand() {
  return GetCheckCommand("Navigation.Stop", [this] { stop(); },
                         {.Details = [this] { return Core::DetailsOf(*_instance); }});
}

void SceneNavigation::KeepAlive() {
  if (const auto board = _instance->Interaction()) board->KeepAlive();
}

void SceneNavigation::TreatAsButton(QObject* element) {
  using enum VisualBehavior;
  _instance->SetVisualBehavior(
      element, HideOnManipulationOrAnimation | HideOnRender | HideOnPinned | ScaleWithItem | HideOnDraw);
}

void SceneNavigation::start() {
  const auto board = _instance->Interaction();
  if (!board || IsEnabled()) return;
  // Set before the board is asked, since `OnEnter` stops everything that isn't wanted.
  _isWanted = true;
  board->StartCustomInteraction({.Handler = WeakFrom(this), .AcceptInertia = true});
}

void SceneNavigation::stop() {
  // Comes before the board is told, so that an `OnEnter` during or after that finds nothing
  // wanted. It also makes `followData` see a navigation that is already off, instead of stopping
  // it once more.
  setEnabled(false);
  if (const auto board = _instance->Interaction()) board->StopCustomInteraction();
}

/// The board comes back here after a pinch, also if somebody has stopped the navigation meanwhile.
void SceneNavigation::OnEnter(const Sdk::InteractionState&) { _isWanted ? setEnabled(true) : stop(); }

void SceneNavigation::OnLeave(const Sdk::InteractionState& next) {
  // During a pinch or an animation it stays enabled, and `followBoard` ends it if the board then
  // settles in another state.
  if (!next.IsManipulationOrAnimation) setEnabled(false);
}

/// What began as a pinch may end elsewhere: at a bounce off the board's edge, or with the item closed.
void SceneNavigation::followBoard() {
  const Sdk::InteractionState& now = _instance->InteractionState();
  if (IsEnabled() && now.Name != "CustomInteractionState" && !now.IsManipulationOrAnimation) setEnabled(false);
}

void SceneNavigation::setEnabled(bool isEnabled) {
  _isWanted = isEnabled;
  // The property changes before the data does. The write calls `followData`, which then finds both
  // in agreement and does nothing.
  if (SetIsEnabled(isEnabled)) WriteNavigation(_instance->Data(), isEnabled);
}

void SceneNavigation::followData() {
  // A missing value counts as 0. Values other than 0 and 1 change nothing.
  const int wanted = _instance->Data().GetValue(NavigationKey, 0);
  if (wanted == 0 && IsEnabled()) stop();
  if (wanted == 1 && !IsEnabled()) start();
}

}  // namespace Ivra::HelixPlugin3D
