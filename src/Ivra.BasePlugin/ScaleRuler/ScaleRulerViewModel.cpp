#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/UI/ViewModels/ValueText.h"
#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::BasePlugin {
namespace {

using Sdk::BoardTransform;

constexpr double LeastAdjustment = 0.01;
constexpr double MostAdjustment = 100;

// Keys of the project's data, and one of the metadata of a plan.
constexpr auto GlobalKey = "scaleruler.global";
constexpr auto PlanKey = "scaleruler";

QString InstanceKeyOf(const IWorkspaceItemInstance& plan) { return "scaleruler.instances." + plan.Id(); }
QString ItemKeyOf(const IWorkspaceItemInstance& plan) {
  return "scaleruler.items." + QString(plan.Item()->Id()).replace('/', '_');
}

/// Nothing where the board has not placed it yet.
QSizeF SizeOf(const IWorkspaceItemInstance& instance) {
  try {
    const auto place = BoardTransform::Deserialize(instance.Data().GetValue(BoardTransform::PositionKey, ""));
    return place ? QSizeF(place->Width, place->Height) : QSizeF();
  } catch (const Exception&) {
    return {};
  }
}

/// Without the rounding errors of many small steps.
double Tidied(double factor) { return std::round(factor * 1e6) / 1e6; }

}  // namespace

void ScaleRulerViewModel::OnInitialize() {
  _choices.emplace(Instance().Metadata());
  QStringList formats, scales;
  for (const PaperFormat& format : _choices->Formats()) formats.append(format.Name);
  for (const Scale& scale : _choices->Scales()) scales.append(scale.Name);
  SetFormats(formats);
  SetScales(scales);

  OnDataChanged(BoardTransform::PositionKey, [this] { updateScale(); });
  Listening += Instance().ParentChanged.Subscribe([this] {
    followParent();
    saveInfos();
  });
  followParent();
}

void ScaleRulerViewModel::followParent() {
  _followingParent.Clear();
  const auto plan = Instance().Parent();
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

std::optional<ScaleRulerInfo> ScaleRulerViewModel::rememberedInfo() const {
  const auto project = Instance().Project();
  const auto ask = [&](const QString& key) {
    return project ? project->Data().TryGetValue<ScaleRulerInfo>(key) : std::nullopt;
  };
  if (const auto plan = Instance().Parent()) {
    if (auto info = ask(InstanceKeyOf(*plan))) return info;
    if (auto info = ask(ItemKeyOf(*plan))) return info;
    if (auto info = plan->Metadata().TryGetValue<ScaleRulerInfo>(PlanKey)) return info;
  }
  return ask(GlobalKey);
}

/// Only reads: showing a ruler changes no project.
void ScaleRulerViewModel::initInfos() {
  const ScaleRulerInfo info = rememberedInfo().value_or(_choices->Defaults());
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
  const auto plan = Instance().Parent();
  if (plan) {
    data.ChangeValue(InstanceKeyOf(*plan), info);
    if (!data.HasValue(ItemKeyOf(*plan))) data.SetValue(ItemKeyOf(*plan), info);
  }
  if (!plan || !data.HasValue(GlobalKey)) data.ChangeValue(GlobalKey, info);
}

void ScaleRulerViewModel::updateScale() {
  SetSelectedFormat(_format.Name);
  SetSelectedScale(_scale.Name);
  SetAdjustmentString(Framework::UI::ValueText<double>::Of(Tidied(_adjustment * 100)) + QStringLiteral("\u2009%"));

  const auto plan = Instance().Parent();
  const QSizeF paper = plan ? SizeOf(*plan) : QSizeF();
  const double shorterSide = std::min(paper.width(), paper.height());
  SetRulerSize(shorterSide > 0 ? _adjustment * _format.Small * SizeOf(Instance()).width() / shorterSide * _scale.Ratio
                               : 0);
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
