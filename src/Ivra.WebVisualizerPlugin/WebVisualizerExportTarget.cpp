#include "Ivra.WebVisualizerPlugin/WebVisualizerExportTarget.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/JsonFault.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.WebVisualizerPlugin/WebVisualizerViewModel.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

/// Read anew for every share.
WebVisualizerConfig readConfig() {
  const JsonObject section = Resolve<ISettings>()->RequestPluginSettingsSection("webVisualizer")->GetInternalStore();
  try {
    auto config = FromJson<WebVisualizerConfig>(section);
    if (const Json* width = section.Find("WorkspaceRenderWidth"); width && width->IsNull())
      config.WorkspaceRenderWidth.reset();
    return config;
  } catch (const JsonException& wrong) {
    throw Exception(Res::Format("ExportTarget.WebShare.SettingsError", Framework::Explain(wrong)));
  }
}

}  // namespace

QString WebVisualizerExportTarget::Icon() const { return Glyphs::WebShare; }
QString WebVisualizerExportTarget::Name() const { return Res::Get("ExportTarget.WebShare.Name"); }
QString WebVisualizerExportTarget::Description() const { return Res::Get("ExportTarget.WebShare.Description"); }

Task<> WebVisualizerExportTarget::ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) {
  const auto share = MakeShared<WebVisualizerViewModel>(context, readConfig(), _unsentMail);
  co_await _leftoversRemoved.EnsureInitializedAsync();
  co_await EndSoonAsync(share->ExportAsync(), context->CancellationToken());
}

}  // namespace Ivra::WebVisualizerPlugin
