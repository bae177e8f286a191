#include "Ivra.BasePlugin/PowerBI/PowerBIItemViewModel.h"

#include "Ivra.BasePlugin/PowerBI/PowerBIPlugins.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

/// No real site can have this name.
constexpr auto ViewerAddress = "https://report.invalid/";

/// The token must not travel in the open. Nobody listens in on this computer itself.
bool isSafe(const QUrl& address) {
  return address.scheme() == u"https" || (address.scheme() == u"http" && address.host() == u"127.0.0.1");
}

}  // namespace

Task<> PowerBIItemViewModel::loadAsync() {
  const auto self = SharedFrom(this);
  if (const auto failure = co_await FailureOf(showReportAsync())) {
    ClassLogger().Warn("The report cannot be shown", failure);
    Fail(MessageOf(failure), Res::Get("PowerBI.TapToLoadAgain"));
  }
}

Task<> PowerBIItemViewModel::showReportAsync() {
  const auto self = SharedFrom(this);
  const auto service = Resolve<PowerBIService>();
  const QString id = Instance().Data().GetValue<QString>("ReportId");
  const QString key = Instance().Data().GetValue<QString>("ClientId");
  const MSAccountUIMode mode = IsCopy() ? MSAccountUIMode::NoUI : MSAccountUIMode::Auto;
  const std::vector<PowerBIReport> reports = co_await service->GetReportsAsync(key, mode);
  const auto report = std::ranges::find(reports, id, &PowerBIReport::Id);
  if (reports.empty()) throw Exception(Res::Get("PowerBI.NoReports"));
  if (report == reports.end()) throw Exception(Res::Get("PowerBI.ReportGone"));
  if (!isSafe(report->EmbedUrl)) throw Exception(Res::Get("PowerBI.BadAnswer"));
  const QString token = co_await service->GetAccountAccessTokenAsync(key, mode);
  OpenHtml(PowerBIItemExtension::GetPowerBiHtmlString(*report, token), QUrl(ViewerAddress));
}

}  // namespace Ivra::BasePlugin
