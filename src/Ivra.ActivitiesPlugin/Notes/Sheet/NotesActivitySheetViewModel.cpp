#include "Ivra.ActivitiesPlugin/Notes/Sheet/NotesActivitySheetViewModel.h"

#include "Ivra.Common/Actions/TextActions.h"

namespace Ivra::ActivitiesPlugin {

void NotesActivitySheetViewModel::OnInitialize() {
  SetWriting(Own(Common::ItemTextViewModel::Create(SharedInstance())));
  Common::EnsureAddTextAction(Instance(), SharedFrom(Writing()));
}

}  // namespace Ivra::ActivitiesPlugin
