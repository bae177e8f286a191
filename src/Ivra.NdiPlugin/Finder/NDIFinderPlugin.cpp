#include "Ivra.NdiPlugin/Finder/NDIFinderPlugin.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.NdiPlugin/Finder/NDIFinderViewModel.h"

namespace Ivra::NdiPlugin {
namespace {

class NDIFinderExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override {
    item.CanDuplicate = false;
    item.CanBelongToSelection = false;
  }
};

}  // namespace

void NDIFinderPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "NDIFinder";
  kind.Icon = Glyphs::Web;
  kind.Preview = "qrc:/Ivra/NdiPlugin/Assets/img/NdiPreview.svg";
  kind.SetExtension<NDIFinderExtension, NDIFinderViewModel>("qrc:/Ivra/NdiPlugin/Finder/NDIFinderView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"ndi"});
}

}  // namespace Ivra::NdiPlugin
