#include "Ivra.UI/Items/PluginRegistar.h"

#include "Ivra.UI/Items/ActivitiesLink/ActivityLinkPlugin.h"
#include "Ivra.UI/Items/Blanksheet/TxtBlanksheetPlugin.h"
#include "Ivra.UI/Items/CorkBoard/CorkBoardPlugin.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"

namespace Ivra::UI::Items {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  plugins.Register<BlanksheetPlugin>();
  plugins.Register<NotePlugin>();
  plugins.Register<CorkBoardPlugin>();
  plugins.Register<TxtBlanksheetPlugin>();
  plugins.Register<ActivityLinkPlugin>();
}

}  // namespace Ivra::UI::Items
