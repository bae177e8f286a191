#pragma once
#include "Ivra.BasePlugin/ScaleRuler/PlanScales.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// Works out what the ruler's whole width stands for on the plan that it sticks to. The plan's shorter side is that of
/// the paper on which it was drawn. The settings are remembered for each page of a plan on the board, as a set of plans
/// has sheets of several formats and scales, for that plan, and for its item.
class ScaleRulerViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QColor, Color, color)
  IVRA_READONLY_PROPERTY(bool, IsOnPlan, isOnPlan, false)
  /// In centimetres; 0 off a plan.
  IVRA_READONLY_PROPERTY(double, RulerSize, rulerSize, 0)
  IVRA_READONLY_PROPERTY(QStringList, Formats, formats)
  IVRA_READONLY_PROPERTY(QStringList, Scales, scales)
  IVRA_READONLY_PROPERTY(QString, SelectedFormat, selectedFormat)
  IVRA_READONLY_PROPERTY(QString, SelectedScale, selectedScale)
  IVRA_READONLY_PROPERTY(QString, AdjustmentString, adjustmentString)
  IVRA_COMMAND(IncreaseAdjustment, increaseAdjustment)
  IVRA_COMMAND(DecreaseAdjustment, decreaseAdjustment)

 public:
  Q_INVOKABLE void SelectFormat(int index);
  Q_INVOKABLE void SelectScale(int index);

 private:
  void OnInitialize() override;
  std::shared_ptr<IItemInstancePage> findSheet() const;
  std::shared_ptr<IItemInstance> findPlan() const;
  double shareOfPlan() const;
  void followParent();
  void initInfos();
  void saveInfos();
  void updateScale();
  void adjust(double change);
  std::vector<ScaleRulerInfo> infosOfPlan() const;

  std::optional<PlanScales> _choices;
  PaperFormat _format;
  Scale _scale{100};
  double _adjustment = 1;
  Subscriptions _followingParent;
};

}  // namespace Ivra::BasePlugin
