/*
 * Registers notes as an item kind that can be a template, sets what their item can do, offers the
 * colours and exports a note as a picture. The colour belongs to the single note's data, not to
 * the item.
 */
#include "Ivra.UI/Items/Note/NotePlugin.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Items/Note/NoteViewModel.h"

namespace Ivra::UI::Items {

// The first entry is what the menu shows for a colour not in this list. Changing a code leaves
// notes stored with the former one without a tick.
std::vector<NamedColor> NoteExtension::Colors() {
  return {{"#FDD924", Res::Get("Note.Color.Yellow")},
          {"#FFA21E", Res::Get("Note.Color.Orange")},
          {"#93E024", Res::Get("Note.Color.Green")},
          {"#59D0D1", Res::Get("Note.Color.Blue")},
          {"#FD90A4", Res::Get("Note.Color.Pink")}};
}

void NoteExtension::Setup(Item& item) {
  item.SetName("Note");
  item.DesiredSize = QSizeF(240, 240);
  item.NoButtonChrome = true;
  item.CanAnnotate = true;
  item.CanExportAsFile = true;
  item.SetCanStick(true);
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.IgnorableDataKeys = {ColorKey};
}

void NotePlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Note";
  kind.Icon = NoteExtension::Icon;
  kind.CanBeATemplate = true;
  kind.SetExtension<NoteExtension, NoteViewModel>("qrc:/Ivra/UI/Items/Note/NoteView.qml");
}

Task<> NotePlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                       std::shared_ptr<IExportHelper> helper) {
  // Square, 600 by 600 pixels, to match the aspect ratio of 1 that the plugin reports.
  co_await helper->DefaultExportAsync(instance, data, QSize(PictureSize(), PictureSize()), /*png=*/true);
}

}  // namespace Ivra::UI::Items
