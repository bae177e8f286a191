#include "Ivra.ActivitiesPlugin/PluginRegistar.h"

#include "Ivra.ActivitiesPlugin/ActivitiesItemActionsPlugin.h"
#include "Ivra.ActivitiesPlugin/ActivitiesPlugin.h"
#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNotePlugin.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivityPlugin.h"
#include "Ivra.ActivitiesPlugin/Notes/Sheet/NotesActivitySheetPlugin.h"
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivityPlugin.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivityPlugin.h"

namespace Ivra::ActivitiesPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  plugins.Register<NotesActivityPlugin>();
  plugins.Register<NotesActivitySheetPlugin>();
  plugins.Register<NotesActivityNotePlugin>();
  plugins.Register<UploadFilesActivityPlugin>();
  plugins.Register<VotesActivityPlugin>();
  plugins.Register<ActivitiesPlugin>();
  plugins.Register<ActivitiesItemActionsPlugin>();
}

}  // namespace Ivra::ActivitiesPlugin
