#pragma once
#include <gmock/gmock.h>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectInfoViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Support/App/RunningApp.h"
#include "Support/Printing.h"
#include "Support/Project/SourceFolder.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {

/// Content is written first, then `Start` shows the page.
class StartPage : public testing::Test {
 protected:
  ~StartPage() override {
    if (App && Resolve<AppService>()->CurrentProject()) WaitFor(Resolve<AppService>()->CloseProjectAsync());
  }

  /// `settings` are the members of "kova".
  void Start(const QByteArray& settings = {}, UI::SetupHandler plugins = {}) {
    SourceFolder{ApplicationData::LocalCacheFolder()}.Write("settings.json", "{\"kova\": {" + settings + "}}");
    App.emplace(AppOptions{.Plugins = std::move(plugins), .Size = {1920, 1080}});
    App->WaitForPage<UI::StartPageViewModel>();
    Settle();
  }

  UI::StartPageViewModel& Page() const { return *App->WaitForPage<UI::StartPageViewModel>(); }
  UI::SourceViewModel& Source() const { return *Page().SelectedSource(); }

  /// Another folder as a source, which the list then shows as "Shows".
  SourceFolder AddShows() const {
    const SourceFolder shows{Elsewhere.MakeFolder("share/Shows")};
    WaitFor(Resolve<UniverseService>()->AddCustomLocalSourceAsync(shows.Path));
    return shows;
  }

  QStringList SourceNames() const {
    QStringList names;
    for (const auto& source : Page().Sources().Snapshot()) names << source->Name();
    return names;
  }

  /// What the current tab lists, once all has settled: "Universes: Alpha Beta; Categories: Sales(2)".
  QString Listed() const {
    Settle();
    const UI::TileRows* tiles =
        Page().IsOpenAction() ? Source().Projects()->ProjectGroups() : Source().Universes()->Tiles();
    QStringList groups;
    for (const UI::TileGroup& group : tiles->Groups()) {
      if (group.Tiles.empty()) continue;
      groups << group.Heading + ':';
      for (const auto& tile : group.Tiles) {
        groups.last() += ' ' + tile->property("name").toString();
        if (const int count = tile->property("universeCount").toInt()) groups.last() += QString("(%1)").arg(count);
      }
    }
    return groups.join("; ");
  }

  /// Once the layout stands and the thing has faded in.
  QPointF At(const QString& name) const {
    WaitUntil([&] { return App->Find(name)->opacity() > 0; });
    App->Picture();
    return App->CentreOf(name);
  }
  void Tap(const QString& name) { App->Tap(At(name)); }
  void Choose(const QString& button, const QString& entry) {
    App->Click(At(button), Qt::RightButton);
    Tap(entry);
  }

  SourceFolder Documents;
  TempFolder Elsewhere;
  std::optional<RunningApp> App;
};

}  // namespace Ivra::Testing
