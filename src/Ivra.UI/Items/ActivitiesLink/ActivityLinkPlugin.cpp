/*
 * Registers the session-link card as an item kind, joining its extension, view-model and QML view.
 * The extension's setup marks the item as one that can't be duplicated, selected with others,
 * pinned or taped, and hosts no sticking items.
 */
#include "Ivra.UI/Items/ActivitiesLink/ActivityLinkPlugin.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.UI/Items/ActivitiesLink/ActivitiesLinkViewModel.h"

namespace Ivra::UI::Items {

void ActivitiesLinkExtension::Setup(Item& item) {
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
  item.CanDuplicate = false;
  item.CanBelongToSelection = false;
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.CanHostStickedItems = false;
  item.IgnorableDataKeys = {"board.zindex", "board.position"};
}

void ActivityLinkPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "ActivityLink";
  kind.SetExtension<ActivitiesLinkExtension, ActivitiesLinkViewModel>(
      "qrc:/Ivra/UI/Items/ActivitiesLink/ActivitiesLinkView.qml");
}

}  // namespace Ivra::UI::Items
