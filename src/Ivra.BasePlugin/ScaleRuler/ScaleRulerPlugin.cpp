#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerPlugin.h"

#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void ScaleRulerPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "ScaleRuler";
  kind.Icon = Glyphs::ScaleRuler;
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/ScaleRulerPreview.svg";
  kind.CanBeATemplate = true;
  kind.SetExtension<ScaleRulerExtension, ScaleRulerViewModel>("qrc:/Ivra/BasePlugin/ScaleRuler/ScaleRulerView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"scaleruler", "kutsch"});
}

void ScaleRulerExtension::Setup(Item& item) {
  item.InitialAspectRatio = 7;
  item.DesiredSize = QSizeF(630, 90);
  item.CanDuplicate = false;
  item.CanExportAsFile = false;
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.CanBelongToSelection = false;
  item.CanHostStickedItems = false;
  item.CanHostPinnedItems = false;
  item.CanHostTapedItems = false;
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
  item.SetCanStick(true);
  item.AlwaysOnTop = true;
}

}  // namespace Ivra::BasePlugin
