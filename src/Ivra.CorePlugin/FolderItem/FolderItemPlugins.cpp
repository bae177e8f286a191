#include "Ivra.CorePlugin/FolderItem/FolderItemPlugins.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.CorePlugin/FolderItem/FolderItemDesignerViewModel.h"
#include "Ivra.CorePlugin/FolderItem/FolderItemViewModel.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CorePlugin {
namespace {

constexpr auto view = "qrc:/Ivra/CorePlugin/FolderItem/FolderItemView.qml";

void showInEditorAsOnTheBoard(Sdk::ItemExtensionInfo& kind) {
  kind.EditorDesignerView =
      Sdk::ViewInfo::Of<FolderItemDesignerViewModel>("qrc:/Ivra/CorePlugin/FolderItem/FolderItemDesignerView.qml");
}

class FolderItemExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Item& item) override {
    item.DesiredSize = QSizeF(400, 350);
    item.InitialAspectRatio = 8.0 / 7;
    item.NoButtonChrome = true;
    item.LightButtonChrome = true;
    item.CanDuplicate = false;
    item.CanBelongToSelection = false;
    item.CanBePinned = false;
    item.CanBeTaped = false;
    item.CanHostStickedItems = false;
    item.InheritsSticking = false;  // A folder of stickers is none itself.
  }
};

}  // namespace

void FolderItemPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.Id = kind.ItemTypeName = Sdk::CoreItemExtensionInfos::Folder;
  kind.Icon = Glyphs::Folder;
  kind.NumbersChildren = true;
  kind.SetExtension<FolderItemExtension, FolderItemViewModel>(view);
  showInEditorAsOnTheBoard(kind);
}

std::vector<Sdk::EditorAddItemCommand> FolderItemPlugin::BuildAddItemEntries() const {
  return {{.Label = Res::Get("Editor.NewFolder"), .GlyphOrPath = Glyphs::NewFolder}};
}

void HiddenFolderItemPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.Id = kind.ItemTypeName = Sdk::CoreItemExtensionInfos::Hidden;
  kind.Icon = Glyphs::HiddenFolder;
  kind.NumbersChildren = true;
  kind.SetExtension<FolderItemExtension, FolderItemViewModel>(view);
  showInEditorAsOnTheBoard(kind);
  kind.AddIdentifier(ResourceStoreType::Directory, {"hidden", "content"});
}

std::vector<Sdk::EditorAddItemCommand> HiddenFolderItemPlugin::BuildAddItemEntries() const {
  return {
      {.Label = Res::Get("Editor.NewHiddenFolder"), .GlyphOrPath = Glyphs::HiddenFolder, .FolderExtension = "hidden"}};
}

void IgnoreFolderItemPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.Id = Sdk::CoreItemExtensionInfos::Hidden;
  kind.ItemTypeName = "Ignore";
  kind.Icon = Glyphs::IgnoredFolder;
  kind.IgnoreChildResources = true;
  kind.SetExtension<FolderItemExtension, FolderItemViewModel>(view);
  showInEditorAsOnTheBoard(kind);
  kind.AddIdentifier(ResourceStoreType::Directory, {"ignore"});
}

}  // namespace Ivra::CorePlugin
