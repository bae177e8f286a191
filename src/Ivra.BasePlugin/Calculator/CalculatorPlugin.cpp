#include "Ivra.BasePlugin/Calculator/CalculatorPlugin.h"

#include "Ivra.BasePlugin/Calculator/CalculatorViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void CalculatorPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Calculator";
  kind.Icon = Glyphs::Calculator;
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/CalculatorPreview.svg";
  kind.CanBeATemplate = true;
  kind.SetExtension<CalculatorExtension, CalculatorViewModel>("qrc:/Ivra/BasePlugin/Calculator/CalculatorView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"calculator"});
}

void CalculatorExtension::Setup(Item& item) {
  item.InitialAspectRatio = 0.73;
  item.DesiredSize = QSizeF(292, 400);
  item.CanDuplicate = false;
  item.CanExportAsFile = false;
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.CanBelongToSelection = false;
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
}

}  // namespace Ivra::BasePlugin
