#pragma once
#include "Ivra.BasePlugin/Simulators/ColumnChart.h"
#include "Ivra.BasePlugin/Simulators/SimulatorItem.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// What the views of both simulators show: a name, figures under people's hands, and their chart.
class SimulatorViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A simulator is one of its kinds.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  /// Only drawn for an export: nothing moves.
  IVRA_READONLY_PROPERTY(bool, IsStill, isStill)
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::ColumnChart, Series, series)

 public:
  Q_SIGNAL void figuresChanged();

 protected:
  void OnInitialize() override;
  /// A figure that somebody has set. The others follow it.
  void Store(const char* key, const Json& value);
};

}  // namespace Ivra::BasePlugin
