#include "Ivra.ActivitiesPlugin/ActivitiesPlugin.h"

#include "Ivra.ActivitiesPlugin/Notes/NotesActivityPlugin.h"
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivityPlugin.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivityPlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::ActivitiesPlugin {
namespace {

/// The project's one item of that kind, in the project's colours.
template <class Extension>
std::shared_ptr<Item> boardOf(IProject& project, const QString& id) {
  const auto item = project.GetOrCreatePluginItem<Extension>(id);
  if (item) item->SetTheme(project.Theme());
  return item;
}

std::shared_ptr<MenuAction> entry(const QString& titleKey, const QString& icon, auto show) {
  const auto action = MakeShared<MenuAction>();
  action->SetLabel(Res::Get(titleKey));
  action->SetIcon(icon);
  action->OnAction([show](ItemInstanceShowSource from) {
    const auto session = Resolve<ISessionService>();
    if (const auto project = session->Project()) show(*session, *project, from);
  });
  return action;
}

/// Each use shows one more of them.
template <class Extension>
std::shared_ptr<MenuAction> entryForNew(const QString& titleKey, const QString& icon, const QString& id) {
  return entry(titleKey, icon, [id](ISessionService& session, IProject& project, ItemInstanceShowSource from) {
    session.ShowItemInstance(project.CreateItemInstance(boardOf<Extension>(project, id)), from);
  });
}

}  // namespace

void ActivitiesPlugin::Initialize(Info&) {
  _settings = Resolve<ISettings>()->RequestPluginSettingsSection("activities");
}

std::vector<std::shared_ptr<MenuAction>> ActivitiesPlugin::CreateDashboardActions() {
  return {entryForNew<NotesActivityExtension>("NotesActivity.Title", Glyphs::Notes, "ideaBoard"),
          entry("UploadFilesActivity.Title", Glyphs::Import,
                [](ISessionService& session, IProject& project, ItemInstanceShowSource from) {
                  session.ShowItem(boardOf<UploadFilesActivityExtension>(project, "filesBoard"), from);
                }),
          entryForNew<VotesActivityExtension>("VotesActivity.Title", Glyphs::Vote, "votesBoard")};
}

}  // namespace Ivra::ActivitiesPlugin
