/*
 * Gives a sheet its text, which starts with the beginning of the file where the item has a text
 * extension, and sets how wide it may grow.
 */
#include "Ivra.UI/Items/Blanksheet/BlanksheetViewModel.h"

#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.UI/Items/Blanksheet/TxtBlanksheetPlugin.h"

namespace Ivra::UI::Items {

void BlanksheetViewModel::OnInitialize() {
  const Item& item = *Instance().Item();
  const auto file = item.Extension<TxtBlanksheetExtension>();
  SetWriting(Own(Common::ItemTextViewModel::Create(SharedInstance(), file ? file->Text() : QString())));
  Common::EnsureAddTextAction(Instance(), SharedFrom(Writing()));
  // Landscape at 1.5 keeps 900, portrait at 2/3 gets 600.
  SetMaxTextWidth(900 * std::min(1.0, item.InitialAspectRatio));
}

}  // namespace Ivra::UI::Items
