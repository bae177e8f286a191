#include "Ivra.BasePlugin/PowerBI/PowerBIPlugins.h"

#include "Ivra.BasePlugin/PowerBI/PowerBIItemViewModel.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIViewModel.h"
#include "Ivra.BasePlugin/Web/FillPage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

void PowerBIPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "PowerBI";
  kind.SetExtension<PowerBIExtension, PowerBIViewModel>("qrc:/Ivra/BasePlugin/PowerBI/PowerBIView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"powerbi"});
}

void PowerBIExtension::Setup(Item& item) { item.InitialAspectRatio = 4.0 / 3; }

void PowerBIItemPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "PowerBIItem";
  kind.SetExtension<PowerBIItemExtension, PowerBIItemViewModel>("qrc:/Ivra/BasePlugin/PowerBI/PowerBIItemView.qml");
}

void PowerBIItemExtension::Setup(Item& item) {
  item.InitialAspectRatio = 4.0 / 3;
  item.CanCapture = true;
  item.CanAnnotate = true;
  item.Metadata().AddInitialValue("web.viewport.height", "800");
  item.Metadata().AddInitialValue("web.viewport.width", "1067");
}

WebSettings PowerBIItemExtension::Web() const {
  const Item& item = GetItem();
  WebSettings settings;
  settings.Mode = item.Metadata().GetValue("web.manipulationMode", ManipulationMode::Integrated);
  settings.ShowChrome = item.Metadata().GetValue("web.showChrome", false);
  settings.BackgroundColor = item.Theme().DarkColor;
  settings.Viewport = {1066, 799.5};
  return settings;
}

QString PowerBIItemExtension::GetPowerBiHtmlString(const PowerBIReport& report, const QString& token) {
  return FillPage(Res::GetTextResource(":/Ivra/BasePlugin/Assets/powerbi-viewer.html"),
                  {{"\"{REPORT_TITLE}\"", report.Name},
                   {"\"{REPORT_ID}\"", report.Id},
                   {"\"{REPORT_EMBEDURL}\"", report.EmbedUrl.toString(QUrl::FullyEncoded)},
                   {"\"{REPORT_TOKEN}\"", token}});
}

}  // namespace Ivra::BasePlugin
