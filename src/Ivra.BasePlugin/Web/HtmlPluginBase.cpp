#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"

#include "Ivra.BasePlugin/Common/Additions.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/EditorWebPropertiesViewModel.h"
#include "Ivra.BasePlugin/Web/HtmlExtensionBase.h"
#include "Ivra.BasePlugin/Web/Internal/StandalonePage.h"
#include "Ivra.BasePlugin/Web/WebViewModel.h"
#include "Ivra.Common/Web/WebProfile.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::BasePlugin {
namespace {

constexpr int RenderingWidth = 1280;
constexpr auto View = "qrc:/Ivra/BasePlugin/Web/WebView.qml";

struct PageCache final : Sdk::IPluginCache {
  Task<> ClearCacheAsync(Sdk::ItemProgressInfo) override { return Common::WebProfile::ClearCacheAsync(); }
};

std::shared_ptr<HtmlExtensionBase> extensionOf(const IItemInstance& instance) {
  return instance.Item()->Extension<HtmlExtensionBase>();
}

}  // namespace

void HtmlPluginBase::Initialize(Sdk::ItemExtensionInfo& kind) {
  _settings = Resolve<ISettings>()->RequestPluginSettingsSection("webview");
  kind.ItemTypeName = "Web";
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/WebPreview.svg";
  InitializeCore(kind);
}

bool HtmlPluginBase::UsesLegacyEngine(ManipulationMode mode) const {
  const char* const key = mode == ManipulationMode::Toggle ? "toggle.engine" : "integrated.engine";
  return _settings->GetValue<QString>(key).compare(u"EdgeHtml", Qt::CaseInsensitive) == 0;
}

QString HtmlPluginBase::GetInstanceExportExtension(const IItemInstance& instance) const {
  const auto extension = extensionOf(instance);
  return extension && extension->Web().AllowStandaloneExport ? "html" : "pdf";
}

Task<> HtmlPluginBase::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                           std::shared_ptr<IExportHelper> helper) {
  const auto extension = extensionOf(*instance);
  if (!extension) co_return co_await helper->DefaultExportAsync(instance, data);
  const WebSettings settings = extension->Web();
  if (extension->LocalFile()) {
    if (settings.AllowStandaloneExport) {
      TellWhatStays(data, *instance, InkLeaves::No);
      co_return co_await data.Stream->WriteAsync(
          co_await ToStandalonePageAsync(co_await extension->LocalFile()->ReadTextAsync(), instance));
    }
    co_return co_await Resolve<IPdfExporter>()->ExportLocalWebAsync(instance, data, helper);
  }
  const QUrl shown(instance->Data().GetValue<QString>("web.currentUri"));
  co_await Resolve<IPdfExporter>()->ExportWebUriAsync(instance, IsWebAddress(shown) ? shown : extension->UriSource(),
                                                      data, helper, RenderingWidth);
}

double HtmlPluginBase::GetInstanceAspectRatio(const InstancePage& page) const {
  return page.Instance->Item()->InitialAspectRatio;
}

void WebPlugin::InitializeCore(Sdk::ItemExtensionInfo& kind) {
  kind.Icon = Glyphs::Web;
  kind.RegisterStoreMetadata("style", ResourceStoreType::File, {"style.css"});
  kind.RegisterStoreMetadata("script", ResourceStoreType::File, {"script.js"});
  kind.IgnoreChildResources = true;
  kind.Cache = std::make_shared<PageCache>();
  kind.SetExtension<WebExtension, WebViewModel>(View);
  kind.EditorPropertiesView = Sdk::ViewInfo::Of<EditorWebPropertiesViewModel>(EditorWebPropertiesViewModel::View);
  kind.AddIdentifier(ResourceStoreType::File, {"html", "htm"});
  kind.AddIdentifier(ResourceStoreType::Directory, {"html", "web"});
  kind.AddIdentifier(ResourceStoreType::File, {"kvurl"});
}

std::vector<Sdk::EditorAddItemCommand> WebPlugin::BuildAddItemEntries() const {
  return {{.Label = Res::Get("Editor.WebLink"),
           .GlyphOrPath = Glyphs::Add,
           .TemplateAddress = "qrc:/Ivra/BasePlugin/Web/Web Link.kvurl"}};
}

void HtmlAppPlugin::InitializeCore(Sdk::ItemExtensionInfo& kind) {
  kind.Icon = Glyphs::WebApplication;
  kind.SetExtension<HtmlAppExtension, WebViewModel>(View);
  kind.AddIdentifier(ResourceStoreType::Directory, {"htmlapp"});
  kind.RegisterStoreMetadata("view", ResourceStoreType::Directory, {"view.html"});
  kind.RegisterStoreMetadata("view", ResourceStoreType::File, {"view.html"});
}

}  // namespace Ivra::BasePlugin
