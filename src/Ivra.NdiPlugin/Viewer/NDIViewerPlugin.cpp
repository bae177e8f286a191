#include "Ivra.NdiPlugin/Viewer/NDIViewerPlugin.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerViewModel.h"

namespace Ivra::NdiPlugin {

void NDIViewerPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "NDIViewer";
  kind.Icon = NDIViewerExtension::Icon;
  kind.Preview = "qrc:/Ivra/NdiPlugin/Assets/img/NDI.svg";
  kind.SetExtension<NDIViewerExtension, NDIViewerViewModel>("qrc:/Ivra/NdiPlugin/Viewer/NDIViewerView.qml");
  kind.AddIdentifier(ResourceStoreType::File, {"ndi"});
}

void NDIViewerExtension::Setup(Core::Item& item) {
  item.CanCapture = true;
  item.CanDuplicate = false;
  item.CanBelongToSelection = false;
  item.InitialAspectRatio = 16.0 / 9;
}

Task<> NDIViewerExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  if (!item->Resource()) {
    Source = {item->Id()};
    HideName = item->Metadata().GetValue("ndi.hideName", true);
    co_return;
  }
  for (const auto& [key, value] : co_await item->Resource()->ReadTextMetadataAsync()) {
    if (key.toLower() == "source" && !value.isEmpty()) Source = {value};
    if (key.toLower() == "hidename") HideName = TryParseBool(value).value_or(HideName);
  }
}

}  // namespace Ivra::NdiPlugin
