#pragma once
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// Lists the user's reports. Each opens as an item of its own.
class PowerBIViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(bool, Loading, loading, false)
  /// The names, in the service's order.
  IVRA_READONLY_PROPERTY(QStringList, Items, items)
  /// Why there are none; empty while there are.
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)
  /// Of the grid of reports, which is kept in the item's shape.
  IVRA_READONLY_PROPERTY(double, MaxWidth, maxWidth, 400)
  /// Takes the report's tile, whose `index` names it and out of which the viewer grows.
  IVRA_COMMAND(ShowCommand, showCommand)
  IVRA_COMMAND(RetryCommand, retryCommand)

 public:
  static int MaxElementsPerColumn(qsizetype count, double aspectRatio);

 private:
  void OnInitialize() override;
  Task<> initializeAsync();
  void showReports(const std::vector<PowerBIReport>& reports);

  QString _clientId;
  std::vector<PowerBIReport> _reports;
  std::vector<std::shared_ptr<Core::Item>> _viewers;
};

}  // namespace Ivra::BasePlugin
