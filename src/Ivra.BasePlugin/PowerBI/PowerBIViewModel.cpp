#include "Ivra.BasePlugin/PowerBI/PowerBIViewModel.h"

#include "Ivra.BasePlugin/PowerBI/PowerBIPlugins.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

void PowerBIViewModel::OnInitialize() {
  _clientId = Resolve<IMicrosoftAccountsService>()->GetMsServiceClientAppId(MSService::PowerBI);
  if (Instance().RenderOnly())
    SetErrorMessage(Instance().Item()->Name());  // Nobody is there to sign in.
  else
    Safe::Forget("InitializeAsync", initializeAsync());
}

Task<> PowerBIViewModel::initializeAsync() {
  const auto self = SharedFrom(this);
  SetErrorMessage({});
  SetLoading(true);
  const Task<std::vector<PowerBIReport>> reports = Resolve<PowerBIService>()->GetReportsAsync(_clientId);
  const std::exception_ptr failure = co_await FailureOf(reports);
  if (failure) {
    ClassLogger().Warn("The reports cannot be listed", failure);
    SetErrorMessage(MessageOf(failure));
  } else {
    showReports(co_await reports);
  }
  SetLoading(false);
}

int PowerBIViewModel::MaxElementsPerColumn(qsizetype count, double aspectRatio) {
  return count == 0 ? 1 : static_cast<int>(std::ceil(std::sqrt(static_cast<double>(count) * aspectRatio)));
}

void PowerBIViewModel::showReports(const std::vector<PowerBIReport>& reports) {
  constexpr double tileWidth = 180;
  const MetadataContainer& settings = Instance().Metadata();
  _reports = reports;
  _viewers.clear();
  QStringList names;
  for (const PowerBIReport& report : reports) {
    const auto viewer = Instance().GetOrCreatePluginItem<PowerBIItemExtension>(report.Id);
    if (!viewer) return;
    // Each list that shows a report says anew how its viewers look.
    MetadataContainer& look = viewer->Metadata();
    look.AddInitialValue("name", report.Name);
    look.AddInitialValue("web.manipulationMode",
                         ToJson(settings.GetValue("web.manipulationMode", ManipulationMode::Toggle)));
    look.AddInitialValue("web.showChrome", settings.GetValue("web.showChrome", true));
    _viewers.push_back(viewer);
    names.append(report.Name);
  }
  SetMaxWidth(std::max(400.0, MaxElementsPerColumn(std::ssize(reports), Instance().AspectRatio()) * tileWidth));
  SetItems(names);
  if (reports.empty()) SetErrorMessage(Res::Get("PowerBI.NoReports"));
}

RelayCommand* PowerBIViewModel::ShowCommand() {
  return GetCheckCommand<QQuickItem*>("Show", [this](QQuickItem* tile) {
    const size_t index = tile->property("index").toUInt();
    Session()->ShowNewItemInstance(_viewers.at(index), ShowSourceOf(tile),
                                   {{"ReportId", _reports.at(index).Id}, {"ClientId", _clientId}});
  });
}

RelayCommand* PowerBIViewModel::RetryCommand() {
  return GetCheckCommand("PowerBI.Retry", [this] { return initializeAsync(); });
}

}  // namespace Ivra::BasePlugin
