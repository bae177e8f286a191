/*
 * Registers the cork board as an item kind, sets what its items can do, and finds the style of a
 * single board from its data. A board can host pinned items but can't itself be pinned or taped.
 */
#include "Ivra.UI/Items/CorkBoard/CorkBoardPlugin.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.UI/Items/CorkBoard/CorkBoardViewModel.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"

namespace Ivra::UI::Items {

void CorkBoardExtension::Setup(Item& item) {
  item.SetName("CorkBoard");
  item.InitialAspectRatio = 1.5;
  item.NoButtonChrome = true;
  item.CanAnnotate = true;
  item.CanExportAsFile = true;
  item.CanCapture = true;
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.CanHostPinnedItems = true;
}

const CorkBoardStyle& CorkBoardPlugin::GetStyle(const IWorkspaceItemInstance& instance) {
  const bool wasModern = instance.Data().GetValue("Corkboard.IsModernStyle", "") == "1";  // In older projects.
  // The older flag wins over the stored style. A missing or unknown id gives Old, so a reader gets
  // a style in each case.
  return wasModern || instance.Data().GetValue(CorkBoardStyle::Key, "") == Modern.Id ? Modern : Old;
}

void CorkBoardPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "CorkBoard";
  kind.Icon = NoteExtension::Icon;
  kind.SetExtension<CorkBoardExtension, CorkBoardViewModel>("qrc:/Ivra/UI/Items/CorkBoard/CorkBoardView.qml");
}

}  // namespace Ivra::UI::Items
