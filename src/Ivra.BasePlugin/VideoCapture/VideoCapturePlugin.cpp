#include "Ivra.BasePlugin/VideoCapture/VideoCapturePlugin.h"

#include "Ivra.BasePlugin/VideoCapture/VideoCaptureViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::BasePlugin {

void VideoCapturePlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "VideoCapture";
  kind.Icon = VideoCaptureExtension::Icon;
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/VideoCapturePreview.svg";
  kind.SetExtension<VideoCaptureExtension, VideoCaptureViewModel>(
      "qrc:/Ivra/BasePlugin/VideoCapture/VideoCaptureView.qml");
  kind.AddIdentifier(ResourceStoreType::File, {"videocapture"});
}

void VideoCaptureExtension::Setup(Core::Item& item) {
  item.CanCapture = true;
  item.CanDuplicate = false;
  item.CanBelongToSelection = false;
  item.InitialAspectRatio = 16.0 / 9;
}

Task<> VideoCaptureExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  if (item->Resource()) {
    for (const auto& [key, value] : co_await item->Resource()->ReadTextMetadataAsync()) {
      if (key.toLower() == "videodevice" && !value.isEmpty()) VideoDeviceId = value;
      if (key.toLower() == "audiodevice" && !value.isEmpty()) AudioDeviceId = value;
    }
  }
  if (VideoDeviceId.isEmpty()) VideoDeviceId = item->Resource() ? item->Name() : item->Id();
  if (AudioDeviceId.isEmpty()) AudioDeviceId = VideoDeviceId;
}

}  // namespace Ivra::BasePlugin
