#include "Ivra.BasePlugin/PowerBI/PowerBIPlugins.h"

#include <QRegularExpression>

#include "Ivra.BasePlugin/PowerBI/PowerBIItemViewModel.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

void PowerBIPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "PowerBI";
  kind.SetExtension<PowerBIExtension, PowerBIViewModel>("qrc:/Ivra/BasePlugin/PowerBI/PowerBIView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"powerbi"});
  Ioc::Instance().Register<PowerBIService>();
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

/// All places at once, and each value as a text of a script: none can change the page.
QString PowerBIItemExtension::GetPowerBiHtmlString(const PowerBIReport& report, const QString& token) {
  static const QRegularExpression places(R"("\{REPORT_(TITLE|ID|EMBEDURL|TOKEN)\}")");
  const QMap<QString, QString> values{{"TITLE", report.Name},
                                      {"ID", report.Id},
                                      {"EMBEDURL", report.EmbedUrl.toString(QUrl::FullyEncoded)},
                                      {"TOKEN", token}};
  const QString text = Res::GetTextResource(":/Ivra/BasePlugin/Assets/powerbi-viewer.html");
  QString page;
  qsizetype end = 0;
  for (auto found = places.globalMatch(text); found.hasNext();) {
    const QRegularExpressionMatch place = found.next();
    page += text.mid(end, place.capturedStart() - end);
    page += PrintJsonText(Json(values.value(place.captured(1)))).replace(u'<', QStringLiteral("\\u003c"));
    end = place.capturedEnd();
  }
  return page + text.mid(end);
}

}  // namespace Ivra::BasePlugin
