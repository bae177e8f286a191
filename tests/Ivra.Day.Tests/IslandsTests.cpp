#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Presenter.h"

namespace Ivra::Testing {
namespace {

/// The sample source "Islands", added from within its folder.
class Islands : public Presenter {
 protected:
  /// The names of the universes that are listed beside the map, in the alphabet's order.
  QStringList Listed() const {
    QStringList names;
    for (const char* name : {"Birds of Tarn", "Ferry", "The harbour market", "The lagoon by night",
                             "The old lighthouse", "Tide pools", "To the summit"})
      if (App->TryFind(name)) names << name;
    return names;
  }
  void AwaitList(const QStringList& names) {
    WaitUntil([&] { return Listed() == names; });
  }
  /// Of the area's box, from 0 to 1.
  QPointF In(const QString& area, QPointF place) {
    const QQuickItem& item = *App->Find(area);
    return item.mapToScene({place.x() * item.width(), place.y() * item.height()});
  }
};

TEST_F(Islands, AreExploredByTouch) {
  std::filesystem::copy((Samples() / "_sources/Islands").ToString().toStdString(),
                        Files.Path().ToString().toStdString(), std::filesystem::copy_options::recursive);
  Start({1920, 1080}, {"addsource"});
  const QStringList all{"Birds of Tarn",      "Ferry",      "The harbour market", "The lagoon by night",
                        "The old lighthouse", "Tide pools", "To the summit"};
  AwaitList(all);
  Look("map-islands");

  WhereStill("Halfmoon");
  App->Tap(In("Halfmoon", {0.8, 0.5}));  // The sea within the crescent.
  App->Tap(In("Skerry", {0.5, 0.5}));    // It has no universes.
  Settle();
  EXPECT_EQ(Listed(), all);
  EXPECT_FALSE(App->TryFind(Res::Get("StartPage.Back")));

  Tap("Corvan");
  AwaitList({"Ferry", "The harbour market", "To the summit"});
  Look("map-corvan");
  Tap("Harbour");
  AwaitList({"The harbour market"});
  App->Find("The harbour of Corvan");
  Look("map-harbour");
  Choose("StartPage.Back");
  AwaitList({"Ferry", "The harbour market", "To the summit"});
  Choose("StartPage.Back");
  AwaitList(all);

  Tap("moreActionsButton");
  Choose("StartPage.ShowDefaultUniverseViewer");
  WhereStill("Lagoon");  // The plain tiles have the folders' names.
  EXPECT_FALSE(App->TryFind("Halfmoon"));
  Tap("moreActionsButton");
  Choose("StartPage.HideDefaultUniverseViewer");
  WhereStill("Halfmoon");
  App->Tap(In("Halfmoon", {0.1, 0.5}));
  AwaitList({"The lagoon by night"});
  Tap("The lagoon by night");
  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_EQ(Project()->UniverseInfo()->Name(), "Lagoon");
}

}  // namespace
}  // namespace Ivra::Testing
