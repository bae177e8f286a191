#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.HelixPlugin3D/Navigation/SceneNavigation.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DGroupViewModel.h"

namespace Ivra::HelixPlugin3D {

/// Sets a 3D model into a scene, and remembers for its instance how that is looked at.
class Obj3DViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::Scene, Scene, scene)
  IVRA_READONLY_PROPERTY(bool, IsLoadingObject, isLoadingObject, true)
  /// Why there is no scene, in the user's words. `FailureAdvice` says where in the file.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_READONLY_PROPERTY(QString, FailureAdvice, failureAdvice)
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::SceneNavigation*, Navigation, navigation)
  /// The view's height in the item's own pixels: a drag over it turns the model by 215 degrees.
  IVRA_PROPERTY(double, ViewHeight, viewHeight, 400)
  IVRA_LIST(groupViewModels)

 public:
  /// Called by the view, with an element that is no part of a picture of it.
  Q_INVOKABLE void TreatAsControls(QQuickItem* element);

  /// Whether the camera is on its way to what was chosen.
  bool IsGliding() const { return _gliding.IsRunning(); }

  /// Looks at the group alone; at the whole model again if it does so already.
  void FocusGroup(const Obj3DGroupViewModel& group);
  void HideGroup(const Obj3DGroupViewModel& group, bool isHidden);
  /// What the log tells of either.
  UIActionDetails DetailsWith(const QString& property, bool value) const;

 private:
  using GroupState = Obj3DGroupViewModel::State;

  void OnInitialize() override;
  void OnCleanup() override;
  Task<> buildAsync(std::stop_token run);
  void showGroups();
  void placeCamera();
  std::shared_ptr<const SceneContent> makeContent() const;
  void show(const std::vector<GroupState>& states);
  void orbit(QPointF step, bool isInertial);
  void setCamera(const PerspectiveCamera& camera);
  void storeCamera(const PerspectiveCamera& camera);
  PerspectiveCamera frameFocused(const PerspectiveCamera& camera) const;
  void glideTo(const PerspectiveCamera& camera);
  float metadataAngle(const char* key, float limit) const;

  std::vector<GroupState> states() const;
  const Obj3DGroupViewModel* focusedGroup() const;
  /// The group with the focus, else the whole model.
  const Obj3DGroupModel& currentlyFocused() const;

  std::shared_ptr<Obj3DModel> _model;
  ViewModelList<Obj3DGroupViewModel> _groupViewModels;
  SceneBackdrop _backdrop;
  LatestRun _building;
  Timer _gliding;
};

}  // namespace Ivra::HelixPlugin3D
