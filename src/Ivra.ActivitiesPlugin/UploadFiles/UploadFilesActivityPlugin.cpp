#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivityPlugin.h"

#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivityViewModel.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::ActivitiesPlugin {

void UploadFilesActivityPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "UploadFilesActivity";
  kind.Icon = "M11 3H13V11H17L12 16L7 11H11Z M4 14H6V19H18V14H20V21H4Z";  // An arrow into a tray.
  kind.Preview = "qrc:/Ivra/ActivitiesPlugin/Assets/img/FilesActivityPreview.svg";
  kind.CanBeATemplate = true;
  kind.AddIdentifier(ResourceStoreType::Directory, {"filesactivity"});
  kind.SetExtension<UploadFilesActivityExtension, UploadFilesActivityViewModel>(
      "qrc:/Ivra/ActivitiesPlugin/UploadFiles/UploadFilesActivityView.qml");
}

void UploadFilesActivityExtension::Setup(Item& item) {
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
  item.InitialAspectRatio = 1.5;
  item.CanExportAsFile = false;
  item.CanDuplicate = false;
  item.CanHostPinnedItems = false;
  item.CanHostStickedItems = false;
  item.CanHostTapedItems = false;
}

}  // namespace Ivra::ActivitiesPlugin
