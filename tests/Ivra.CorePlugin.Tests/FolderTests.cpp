#include <gmock/gmock.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::Testing {
namespace {

struct Folders : testing::Test {
  Folders() {
    Resolve<PluginService>()->RegisterPlugins<CorePlugin::PluginRegistar>("Core");
    Board.Project.Register<LeafPlugin>();
  }

  struct LeafPlugin final : Sdk::IItemExtensionPlugin {
    static constexpr auto Id = "Leaf";
    struct Extension final : Sdk::IItemExtension {
      QString ExtensionIcon() const override { return "eco"; }
    };
    void Initialize(Sdk::ItemExtensionInfo& kind) override {
      kind.SetExtension<Extension>();
      kind.AddIdentifier(ResourceStoreType::File, {"leaf"});
    }
  };

  void write(const QStringList& paths) const {
    for (const QString& path : paths) Board.Project.Write(path);
  }
  void show(const QString& path) { Board.Show(path, {{400, 400}, {400, 350}}); }
  QString title() const { return Hands.Property("title", "text").toString(); }

  ServedBoard Board;
  WindowDriver& Hands = Board.Hands;
};

TEST_F(Folders, HiddenOnesKeepTheirContentAndIgnoredOnesDoNot) {
  write({"Shop/Oak.leaf", "Shop/a.hidden/x.leaf", "Shop/b.content/y.leaf", "Shop/c.ignore/z.leaf"});
  EXPECT_THAT(Board.Project.Find("Shop")->VisibleContent(), testing::ElementsAre(Board.Project.Find("Shop/Oak.leaf")));
  EXPECT_NO_THROW(Board.Project.Find("Shop/a.hidden/x.leaf"));
  EXPECT_NO_THROW(Board.Project.Find("Shop/b.content/y.leaf"));
  EXPECT_ANY_THROW(Board.Project.Find("Shop/c.ignore/z.leaf"));
}

TEST_F(Folders, OfStickersAreWindowsLikeAnyOtherUnlessTheyAskThemselves) {
  write({"Figures/Oak.leaf", "Drawer/Ash.leaf"});
  Board.Project.Write("Figures/_meta.json", R"({"*": {"isSticker": true}})");
  Board.Project.Write("Drawer/_meta.json", R"({"isSticker": true})");
  const auto isSticker = [&](const QString& path) {
    const auto item = Board.Project.Find(path);
    WaitFor(item->EnsurePreparedAsync());
    return item->IsSticker();
  };
  EXPECT_TRUE(isSticker("Figures/Oak.leaf"));
  EXPECT_FALSE(isSticker("Figures"));
  EXPECT_TRUE(isSticker("Drawer"));
}

TEST_F(Folders, AreBrowsedInsideTheirCardButNotUpToTheRoot) {
  write({"Shop/Oak.leaf", "Shop/Chairs/Wood/Ash.leaf", "Shop/Chairs/Steel.leaf"});
  show("Shop");
  EXPECT_FALSE(Hands.TryFind("Back"));
  Hands.Tap("Chairs");
  Hands.Tap("Wood");
  EXPECT_EQ(title(), "Wood");
  EXPECT_TRUE(Hands.TryFind("Shop > Chairs"));
  EXPECT_EQ(Board.Project->Workspace().Count(), 1);

  Hands.Tap("Back");
  Hands.SavePicture("folder");
  Hands.Tap("Back");
  EXPECT_TRUE(Hands.Find("Oak"));
  EXPECT_FALSE(Hands.TryFind("Back"));
}

TEST_F(Folders, AnyOtherTileOpensItsItemFromThere) {
  write({"Shop/Oak.leaf"});
  show("Shop");
  const QPointF tile = Hands.CentreOf("Oak");
  Hands.Tap(tile);
  const auto opened = Board.Project->Workspace().Snapshot().back();
  EXPECT_EQ(opened->Item(), Board.Project.Find("Shop/Oak.leaf"));
  EXPECT_NEAR(opened->ShowSource().value().RelativePosition.x() * Hands.Window().width(), tile.x(), 2);
}

TEST_F(Folders, TilesShowTheEndsOfLongNames) {
  write({"Requiem/Requiem op. 9, 9 Libera me, final rehearsal, Alto.leaf", "Requiem/Kyrie.leaf"});
  show("Requiem");
  const QQuickItem* const tile = Hands.Find("Requiem op. 9, 9 Libera me, final rehearsal, Alto");
  for (const auto* part : tile->findChildren<QQuickItem*>()) EXPECT_FALSE(part->property("truncated").toBool());
}

TEST_F(Folders, ATileMayHideItsTypeIconUnlessItIsAFolder) {
  write({"Shop/Oak.leaf", "Shop/Elm.leaf", "Shop/Chairs/Ash.leaf"});
  for (const char* path : {"Shop/Elm_meta.json", "Shop/Chairs/_meta.json"})
    Board.Project.Write(path, R"({"hideLinkTypeIcon": true})");
  show("Shop");
  EXPECT_EQ(Hands.Property("Oak", "icon"), "eco");
  EXPECT_EQ(Hands.Property("Elm", "icon"), "");
  EXPECT_EQ(Hands.Property("Chairs", "icon"), "\uE8B7");
}

TEST_F(Folders, TheGridWidensWithItsTilesUntilTheyWouldBeTooSmall) {
  const struct {
    int Tiles, Columns, Width;
  } cases[] = {{0, 1, 400}, {2, 2, 400}, {9, 4, 600}, {60, 4, 600}};
  for (const auto& c : cases) {
    Board.Project.Write(QString("f%1/_meta.json").arg(c.Tiles), "{}");
    for (int i = 0; i < c.Tiles; ++i) write({QString("f%1/Leaf %2.leaf").arg(c.Tiles).arg(i)});
  }
  for (const auto& c : cases) {
    show(QString("f%1").arg(c.Tiles));
    EXPECT_EQ(Hands.Property("tiles", "columns"), c.Columns) << c.Tiles;
    EXPECT_EQ(Hands.Property("tiles", "width"), c.Width) << c.Tiles;
  }
}

}  // namespace
}  // namespace Ivra::Testing
