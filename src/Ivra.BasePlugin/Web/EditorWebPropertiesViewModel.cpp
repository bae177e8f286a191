#include "Ivra.BasePlugin/Web/EditorWebPropertiesViewModel.h"

#include "Ivra.BasePlugin/Web/HtmlExtensionBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::BasePlugin {

void EditorWebPropertiesViewModel::OnInitialize(const std::shared_ptr<ICoreItemEditor>& editor) {
  const auto extension = editor->Item()->Extension<HtmlExtensionBase>();
  if (!extension) throw InvalidOperationException("The item has no web page.");
  extension->ReadMetadata();  // The item is a new one after each change.
  const bool isLocal = extension->Web().IsLocal;
  const QSizeF viewport = extension->DefaultViewport();
  const auto length = [&](const char* key, double standard) {
    const auto setting = CreateMetadataEditor<double>(editor, key, std::floor(standard));
    setting->MinValue = 250;
    setting->MaxValue = 2500;
    return setting;
  };
  const auto url = CreateMetadataEditor<QString>(editor, "url");
  url->DefaultValueProvider = [weak = std::weak_ptr(editor)]() -> std::optional<QString> {
    const auto item = weak.lock() ? weak.lock()->Item() : nullptr;
    return item && item->Resource() ? std::optional(item->Resource()->Uri) : std::nullopt;
  };
  const auto mode = CreateMetadataEditor<BasePlugin::ManipulationMode>(
      editor, "web.manipulationMode",
      isLocal ? BasePlugin::ManipulationMode::Integrated : BasePlugin::ManipulationMode::Toggle);

  SetIsUrlLink(!isLocal);
  SetUrl(Add(url, "Editor.Web.Url"));
  SetShowChrome(Add(CreateMetadataEditor<bool>(editor, "web.showChrome", !isLocal), "Editor.Web.ShowChrome"));
  SetViewportHeight(Add(length("web.viewport.height", viewport.height()), "Editor.Web.ViewportHeight"));
  SetViewportWidth(Add(length("web.viewport.width", viewport.width()), "Editor.Web.ViewportWidth"));
  SetManipulationMode(Add(mode, "Editor.Web.ManipulationMode"));
}

}  // namespace Ivra::BasePlugin
