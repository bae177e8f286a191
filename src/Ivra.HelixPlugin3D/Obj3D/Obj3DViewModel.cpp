#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.HelixPlugin3D/Cameras/CameraData.h"
#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DExtension.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"

namespace Ivra::HelixPlugin3D {
namespace {

/// One JSON object for each group, with ";" between them.
const QString LayersKey = "obj3d.layers";

constexpr float degreesAcrossView = 215;
constexpr float hardlyThere = 0.1f;

/// One for each group, found by its name: a new revision of the model may have other files. Without names, nothing
/// where the text was written for another number of groups.
std::vector<Obj3DGroupViewModel::State> parseLayers(const QString& text, const std::vector<Obj3DGroupModel>& groups) {
  using State = Obj3DGroupViewModel::State;
  std::vector<State> states;
  for (const QString& part : text.split(';', Qt::SkipEmptyParts))
    states.push_back(TryFromJson<State>(TryParseJson(part).value_or(Json())).value_or(State{.Visible = true}));
  if (std::ranges::any_of(states, [](const State& state) { return !state.Name.isEmpty(); })) {
    std::vector<State> named = std::exchange(states, {});
    for (const Obj3DGroupModel& group : groups) {
      const auto own = std::ranges::find(named, group.Name, &State::Name);
      states.push_back(own == named.end() ? State{.Visible = true} : std::exchange(*own, {}));
    }
  }
  if (states.size() != groups.size()) return {};
  bool hasFocus = false;  // Only one can have it: the last.
  for (auto& state : states | std::views::reverse) hasFocus |= state.Focus = state.Focus && !hasFocus;
  return states;
}

SceneLights lightsFor(const BoundingBox& box, const Orientation& model) {
  const float radius = box.LongestEdge() / 2;
  const QVector3D away = (model.Up * 2 + QVector3D::crossProduct(model.Up, model.Front) + model.Front * 2) * radius;
  return {.Up = box.Center() + away, .Down = box.Center() - away, .Direction = -away, .Range = 8 * radius};
}

SceneFloor floorBelow(const BoundingBox& box, const Orientation& model) {
  return {box.Center() - model.Up * box.Size() / 2, model, 5 * box.LongestEdge()};
}

}  // namespace

void Obj3DViewModel::OnInitialize() {
  const QString key = Obj3DModelsPool::KeyOf(*Instance().Item());
  std::shared_ptr<Obj3DModel>& model = Obj3DModelsPool::Instance().Models[key];
  if (!model) model = std::make_shared<Obj3DModel>();  // A file of another model, opened by itself.
  _model = model;
  SetNavigation(Own(MakeShared<SceneNavigation>(SharedInstance(),
                                                [this](QPointF step, bool isInertial) { orbit(step, isInertial); })));
  EnsureStopNavigationAction(Instance(), Stop3dObjectNavigationIcon);
  Safe::Forget("BuildAsync", buildAsync(_building.Restart()));
}

void Obj3DViewModel::OnCleanup() {
  _building.Stop();
  _gliding.Stop();
  SetScene({});
}

void Obj3DViewModel::TreatAsControls(QQuickItem* element) {
  Instance().SetVisualBehavior(element, VisualBehavior::Default);
}

Task<> Obj3DViewModel::buildAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  const std::shared_ptr<Item> item = Instance().Item();
  try {
    co_await _model->PrepareAsync(item, run);
    if (const auto extension = item->Extension<Obj3DExtension>()) _backdrop = co_await extension->GetBackdropAsync();
    ThrowIfStopped(run);
    showGroups();
    placeCamera();
  } catch (const Exception& failure) {
    SetFailureAdvice(failure.what());
    SetFailure(Res::Format("3D.Object.CannotBeShown", item->Name()));
  }
  SetIsLoadingObject(false);
}

void Obj3DViewModel::showGroups() {
  std::vector<std::shared_ptr<Obj3DGroupViewModel>> groups;
  for (const Obj3DGroupModel& group : _model->Groups())
    groups.push_back(MakeShared<Obj3DGroupViewModel>(*this, group.Name, groups.size()));
  const auto stored = parseLayers(Instance().Data().GetValue(LayersKey, ""), _model->Groups());
  for (size_t i = 0; i < stored.size(); ++i) groups[i]->Show(stored[i]);
  _groupViewModels.Reset(groups);
}

void Obj3DViewModel::placeCamera() {
  const Orientation& model = _model->Orientation();
  const MetadataContainer& data = Instance().Data();
  PerspectiveCamera camera{.UpDirection = model.Up};
  bool isPlaced = CameraData::HasData(data);
  if (isPlaced) {
    camera = CameraData::ReadCameraData(data, camera, _model->Origin());
    const QVector3D corner = _model->Whole().BoundingBox.Maximum;
    const QVector3D former = CameraData::ReadCameraData(data, CameraData::ModelCornerKey, corner, _model->Origin());
    isPlaced = former.distanceToPoint(corner) <= _model->Whole().BoundingSphere.Radius / 2;
  } else {
    const float pitch = metadataAngle("obj3D.camera.v", 89), azimuth = metadataAngle("obj3D.camera.h", 180);
    camera.LookDirection = -GetCameraRelativePosition(model, pitch, azimuth, 1);
  }
  if (!isPlaced) camera = frameFocused(camera);
  SetScene({makeContent(), camera});
}

PerspectiveCamera Obj3DViewModel::frameFocused(const PerspectiveCamera& camera) const {
  return Frame(camera, currentlyFocused().BoundingSphere, static_cast<float>(Instance().AspectRatio()));
}

void Obj3DViewModel::storeCamera(const PerspectiveCamera& camera) {
  MetadataContainer& data = Instance().Data();
  CameraData::WriteCameraData(data, camera, _model->Origin());
  CameraData::WriteCameraData(data, CameraData::ModelCornerKey, _model->Whole().BoundingBox.Maximum, _model->Origin());
}

float Obj3DViewModel::metadataAngle(const char* key, float limit) const {
  const float angle = Instance().Metadata().GetValue(QString(key), 30.f);
  return std::isfinite(angle) ? std::clamp(angle, -limit, limit) : 30;
}

std::shared_ptr<const SceneContent> Obj3DViewModel::makeContent() const {
  const auto extension = Instance().Item()->Extension<Obj3DExtension>();
  const auto mode = Instance().Metadata().GetValue("obj3D.renderingMode", RenderingMode::Normal);
  auto content = std::make_shared<SceneContent>();
  content->Model = _model->Orientation();
  const BoundingBox& box = _model->Whole().BoundingBox;
  content->Bounds = _model->Whole().BoundingSphere;
  content->Lights = lightsFor(box, content->Model);
  if (extension && !extension->DisableShadow && !_backdrop.HasSky()) content->Floor = floorBelow(box, content->Model);
  content->Backdrop = _backdrop;

  const Obj3DGroupViewModel* const focused = focusedGroup();
  for (const auto& group : _groupViewModels.Snapshot()) {
    if (!group->IsVisible()) continue;
    const bool isSeeThrough = mode == RenderingMode::Transparent || (focused && focused != group.get());
    for (SceneMesh mesh : _model->Groups()[group->Index()].Parts) {
      if (isSeeThrough) mesh.Material.DiffuseColor.setW(hardlyThere);
      if (mode == RenderingMode::Wireframe) mesh.Shading = SceneShading::Wire;
      mesh.ThrowShadow = !isSeeThrough && mode == RenderingMode::Normal;
      content->Meshes.push_back(std::move(mesh));
    }
  }
  return content;
}

// Groups

std::vector<Obj3DViewModel::GroupState> Obj3DViewModel::states() const {
  std::vector<GroupState> states;
  for (const auto& group : _groupViewModels.Snapshot()) states.push_back(group->ToState());
  return states;
}

const Obj3DGroupViewModel* Obj3DViewModel::focusedGroup() const {
  for (const auto& group : _groupViewModels.Snapshot())
    if (group->HasFocus()) return group.get();
  return nullptr;
}

const Obj3DGroupModel& Obj3DViewModel::currentlyFocused() const {
  const Obj3DGroupViewModel* const focused = focusedGroup();
  return focused ? _model->Groups()[focused->Index()] : _model->Whole();
}

UIActionDetails Obj3DViewModel::DetailsWith(const QString& property, bool value) const {
  UIActionDetails details = DetailsOf(Instance());
  details.Properties = {{property, value ? "true" : "false"}};
  return details;
}

void Obj3DViewModel::FocusGroup(const Obj3DGroupViewModel& group) {
  std::vector<GroupState> all = states();
  const bool hadFocus = group.HasFocus();
  for (GroupState& state : all) state.Focus = false;
  if (!hadFocus) all[group.Index()] = {.Focus = true, .Visible = true, .Name = group.Name()};
  show(all);

  const PerspectiveCamera camera = frameFocused(Scene().Camera);
  storeCamera(camera);
  glideTo(camera);
}

void Obj3DViewModel::HideGroup(const Obj3DGroupViewModel& group, bool isHidden) {
  std::vector<GroupState> all = states();
  all[group.Index()].Visible = !isHidden;
  show(all);
}

void Obj3DViewModel::show(const std::vector<GroupState>& states) {
  QStringList texts;
  for (const GroupState& state : states) {
    _groupViewModels[static_cast<int>(texts.size())]->Show(state);
    texts += PrintJsonText(ToJson(state)).replace(';', "\\u003b");  // In a name.
  }
  Instance().Data().ChangeValue(LayersKey, texts.join(';'));
  SetScene({makeContent(), Scene().Camera});
  Navigation()->KeepAlive();
}

// The camera

void Obj3DViewModel::setCamera(const PerspectiveCamera& camera) { SetScene({Scene().Content, camera}); }

void Obj3DViewModel::orbit(QPointF step, bool isInertial) {
  if (!Scene().Content) return;
  _gliding.Stop();
  const float degrees = degreesAcrossView / static_cast<float>(std::max(1.0, ViewHeight())) * (isInertial ? 0.5f : 1);
  const PerspectiveCamera camera =
      Orbit(Scene().Camera, currentlyFocused().BoundingBox.Center(), _model->Orientation().Up,
            degrees * static_cast<float>(step.x()), degrees * static_cast<float>(step.y()));
  setCamera(camera);
  storeCamera(camera);
}

/// Shows where it went. What is stored is where it arrives.
void Obj3DViewModel::glideTo(const PerspectiveCamera& camera) {
  constexpr auto length = 500ms;
  const PerspectiveCamera from = Scene().Camera;
  const Milliseconds start = Clock::Current().Elapsed();
  _gliding.StartRepeating(16ms, [=, this] {
    const float time = std::min(1.f, static_cast<float>((Clock::Current().Elapsed() - start).count()) / length.count());
    const float left = (1 - time) * (1 - time) * (1 - time);
    PerspectiveCamera now = camera;
    now.Position += (from.Position - camera.Position) * left;
    now.LookDirection += (from.LookDirection - camera.LookDirection) * left;
    setCamera(now);
    if (time >= 1) _gliding.Stop();  // Last, as it ends this function too.
  });
}

}  // namespace Ivra::HelixPlugin3D
