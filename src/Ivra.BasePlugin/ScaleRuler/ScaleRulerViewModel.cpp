#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerViewModel.h"

#include "Ivra.BasePlugin/Common/KeysOfItem.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/UI/ViewModels/ValueText.h"
#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::BasePlugin {
namespace {

using Sdk::BoardTransform;

constexpr double LeastAdjustment = 0.01;
constexpr double MostAdjustment = 100;

// Keys of the project's data, and one of a plan's metadata and pages.
constexpr auto GlobalKey = "scaleruler.global";
constexpr auto ItemsKey = "scaleruler.items";
constexpr auto PlanKey = "scaleruler";

QString InstanceKeyOf(const IItemInstance& plan) { return "scaleruler.instances." + plan.Id(); }
QString ItemKeyOf(const IItemInstance& plan) {
  return QString(ItemsKey) + '.' + QString(plan.Item()->Id()).replace('/', '_');
}

/// What else lies at that key or below it, such as a universe's settings for all rulers, is no record.
std::optional<ScaleRulerInfo> InfoAt(const MetadataContainer& data, const QString& key) {
  const Json stored = data.GetValue<Json>(key);
  const auto has = [&](const char* name) { return !stored[name].IsNull(); };
  return has("Format") || has("Scale") || has("Adjustment") ? Framework::TryFromJson<ScaleRulerInfo>(stored)
                                                            : std::nullopt;
}

/// What all instances of the plan begin with, also if its folder has been numbered anew since.
std::optional<ScaleRulerInfo> InfoOfItem(const MetadataContainer& data, const IItemInstance& plan) {
  if (auto info = InfoAt(data, ItemKeyOf(plan))) return info;
  for (const QString& key : KeysOf(*plan.Item(), data.GetValue<JsonObject>(QString(ItemsKey)), '_'))
    if (auto info = InfoAt(data, QString(ItemsKey) + '.' + key)) return info;
  return std::nullopt;
}

std::optional<BoardTransform> PlaceOf(const MetadataContainer& data) {
  return BoardTransform::TryDeserialize(data.GetValue(BoardTransform::PositionKey, ""));
}

/// Without the rounding errors of many small steps.
double Tidied(double factor) { return std::round(factor * 1e6) / 1e6; }

}  // namespace

void ScaleRulerViewModel::OnInitialize() {
  OnDataChanged(BoardTransform::PositionKey, [this] { updateScale(); });
  Listening += Instance().ParentChanged.Subscribe([this] {
    followParent();
    saveInfos();
  });
  followParent();
}

/// The page of a plan that the ruler lies on.
std::shared_ptr<IItemInstancePage> ScaleRulerViewModel::findSheet() const {
  const auto project = Instance().Project();
  if (!project || !Instance().RenderOnly()) return Instance().Instance()->ParentPage();
  // Pictures are drawn of a copy, which lies on nothing.
  for (const auto& stored : project->AllInstances())
    if (stored->Id() == Instance().Id()) return stored->ParentPage();
  return nullptr;
}

std::shared_ptr<IItemInstance> ScaleRulerViewModel::findPlan() const {
  const auto sheet = findSheet();
  return sheet ? sheet->Parent() : nullptr;
}

void ScaleRulerViewModel::followParent() {
  _followingParent.Clear();
  const auto plan = findPlan();
  SetIsOnPlan(plan != nullptr);
  SetColor(plan ? Theme().DarkColor : Theme().MediumDarkColor);
  if (plan) {
    _followingParent += plan->Data().ValueChanged.Subscribe([this](const QString& key) {
      if (key.isEmpty() || key.compare(BoardTransform::PositionKey, Qt::CaseInsensitive) == 0) updateScale();
    });
    // A ruler on another instance of the same plan may set what all begin with.
    if (const auto project = Instance().Project())
      _followingParent += project->Data().ValueChanged.Subscribe([this, ours = ItemKeyOf(*plan)](const QString& key) {
        if (key.compare(ours, Qt::CaseInsensitive) == 0) initInfos();
      });
  }
  initInfos();
}

/// What is known of how the plan was drawn; the first counts.
std::vector<ScaleRulerInfo> ScaleRulerViewModel::infosOfPlan() const {
  const auto project = Instance().Project();
  const auto sheet = findSheet();
  const auto plan = findPlan();
  std::vector<ScaleRulerInfo> infos;
  if (!project || !plan) return infos;
  const auto own = InfoAt(plan->Item()->Metadata(), PlanKey);
  // Older versions, which knew no sheets, have stored a usual scale in place of a plan's own that the list lacked.
  const auto isSet = [](const auto& page) { return InfoAt(page->Data(), PlanKey).has_value(); };
  const bool isOld = std::ranges::none_of(plan->Pages(), isSet);
  const auto isInItsPlace = [&](const ScaleRulerInfo& info) {
    return isOld && own && info.Adjustment == own->Adjustment && info.Format == _choices->GetFormat(*own).Name &&
           info.Scale == _choices->GetScale(*own).Ratio;
  };
  if (const auto info = InfoAt(sheet->Data(), PlanKey)) infos.push_back(*info);
  for (const auto& info : {InfoAt(project->Data(), InstanceKeyOf(*plan)), InfoOfItem(project->Data(), *plan)})
    if (info && !isInItsPlace(*info)) infos.push_back(*info);
  if (own) infos.push_back(*own);
  return infos;
}

/// Only reads: showing a ruler changes no project.
void ScaleRulerViewModel::initInfos() {
  _choices.emplace(Instance().Metadata());
  const std::vector<ScaleRulerInfo> infos = infosOfPlan();
  for (const ScaleRulerInfo& info : infos) _choices->Offer(info);
  QStringList formats, scales;
  for (const PaperFormat& format : _choices->Formats()) formats.append(format.Name);
  for (const Scale& scale : _choices->Scales()) scales.append(scale.Name);
  SetFormats(formats);
  SetScales(scales);

  const auto project = Instance().Project();
  const auto ofAll = project ? InfoAt(project->Data(), GlobalKey) : std::nullopt;
  const ScaleRulerInfo info = infos.empty() ? ofAll.value_or(_choices->Defaults()) : infos.front();
  _format = _choices->GetFormat(info);
  _scale = _choices->GetScale(info);
  const double adjustment = Tidied(info.Adjustment + 1);
  _adjustment = adjustment >= LeastAdjustment && adjustment <= MostAdjustment ? adjustment : 1;
  updateScale();
}

void ScaleRulerViewModel::saveInfos() {
  const auto project = Instance().Project();
  if (!project || Instance().RenderOnly()) return;
  MetadataContainer& data = project->Data();
  const ScaleRulerInfo info{_format.Name, _scale.Ratio, Tidied(_adjustment - 1)};
  const auto plan = findPlan();
  if (plan) {
    findSheet()->Data().ChangeValue(PlanKey, info);
    data.ChangeValue(InstanceKeyOf(*plan), info);
    if (!InfoOfItem(data, *plan)) data.SetValue(ItemKeyOf(*plan), info);
  }
  if (!plan || !InfoAt(data, GlobalKey)) data.ChangeValue(GlobalKey, info);
}

void ScaleRulerViewModel::updateScale() {
  SetSelectedFormat(_format.Name);
  SetSelectedScale(_scale.Name);
  SetAdjustmentString(Framework::UI::ValueText<double>::Of(Tidied(_adjustment * 100)) + QStringLiteral("\u2009%"));

  SetRulerSize(_adjustment * _format.Small * _scale.Ratio * shareOfPlan());
}

/// The ruler's width over the plan's shorter side; 0 off a plan.
double ScaleRulerViewModel::shareOfPlan() const {
  const auto plan = findPlan();
  const auto own = PlaceOf(Instance().Data());
  if (!plan || !own) return 0;
  // Only this share is true for good: the width in pixels is that of the plan's last place.
  if (const auto place = PlaceOf(plan->Data()))
    return own->RelativeWidthToParent * place->Width / std::min(place->Width, place->Height);
  // A closed plan has no place.
  return own->RelativeWidthToParent * std::max(1.0, plan->Item()->InitialAspectRatio);
}

void ScaleRulerViewModel::SelectFormat(int index) {
  if (index < 0 || index >= Formats().size()) return;
  _format = _choices->Formats()[static_cast<size_t>(index)];
  updateScale();
  saveInfos();
}

void ScaleRulerViewModel::SelectScale(int index) {
  if (index < 0 || index >= Scales().size()) return;
  _scale = _choices->Scales()[static_cast<size_t>(index)];
  updateScale();
  saveInfos();
}

void ScaleRulerViewModel::adjust(double change) {
  _adjustment = std::clamp(Tidied(_adjustment + change), LeastAdjustment, MostAdjustment);
  updateScale();
  saveInfos();
}

RelayCommand* ScaleRulerViewModel::IncreaseAdjustment() {
  return GetCheckCommand("ScaleRuler.IncreaseAdjusment", [this] { adjust(0.01); });
}

RelayCommand* ScaleRulerViewModel::DecreaseAdjustment() {
  return GetCheckCommand("ScaleRuler.DecreaseAdjustment", [this] { adjust(-0.01); });
}

}  // namespace Ivra::BasePlugin
