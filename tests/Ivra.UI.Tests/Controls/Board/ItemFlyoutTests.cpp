#include <gmock/gmock.h>

#include "Cards.h"
#include "Ivra.Framework/UI/Controls/Board/ItemLayer.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::UI {
namespace {

using Framework::UI::ItemLayer;

class ItemFlyouts : public Cards {
 protected:
  ItemLayer& layerIn(const BoardItem& item) {
    for (QQuickItem* part : FindChildrenImplementing<QQuickItem>(item.Content().View()))
      if (auto* layer = qobject_cast<ItemLayer*>(part)) return *layer;
    throw std::runtime_error("No layer");
  }
  /// The panel's corners in the coordinates of the item's view.
  QRectF panelIn(const BoardItem& item) {
    const ItemLayer& layer = layerIn(item);
    return layer.mapRectToItem(item.Content().View(), layer.Panel());
  }
};

const QString choosing = R"(ItemDropDown { objectName: "list"; x: 50; y: 20; width: 200; scale: 0.5
                                           model: ["One", { name: "Two" }, "Three"]
                                           onChosen: index => currentIndex = index })";

TEST_F(ItemFlyouts, ADropDownTurnsAndZoomsWithItsItemWhileOthersTypeAndTouch) {
  BoardItem& typed = show({{200, 700}, {300, 150}}, "{}", R"(
      BoardTextBox { objectName: "text"; anchors.fill: parent; enableFocusByTouch: true })");
  show({{700, 350}, {400, 200}, 180}, "{}", choosing);
  _hands.Tap("text");
  _hands.Tap("list");
  const QPointF field = _hands.CentreOf("list"), row = _hands.CentreOf("Two");
  EXPECT_LT(row.y(), field.y()) << "below its field, which is turned upside down";
  EXPECT_NEAR(field.y() - row.y(), 0.5 * (28 + 8 + 8 + 48 + 24), 3);

  _hands.Type("hello");
  EXPECT_EQ(_hands.Property("text", "text"), "hello");
  drag(typed.mapToScene({20, 140}), {500, 600});
  _hands.Tap({1200, 100});
  _hands.Tap("Two");
  EXPECT_EQ(_hands.Property("list", "currentText"), "Two");
  EXPECT_EQ(_hands.TryFind("One"), nullptr);
}

TEST_F(ItemFlyouts, FollowTheirOwnerAndCloseOnceItIsOutOfSight) {
  BoardItem& item = show({{600, 300}, {400, 300}}, "{}",
                         R"(
      Flickable { objectName: "form"; width: 400; height: 150; contentHeight: 900; clip: true; )" +
                             choosing + "}");
  _hands.Tap("list");
  const double before = panelIn(item).top();
  _hands.Find("form")->setProperty("contentY", 10);
  Testing::WaitUntil([&] { return panelIn(item).top() == before - 10; });  // It follows in the next frame.

  _hands.Find("form")->setProperty("contentY", 200);
  Testing::WaitUntil([&] { return !layerIn(item).IsOpen(); });
}

TEST_F(ItemFlyouts, CloseOnceTheirItemHasLeftTheWindow) {
  BoardItem& item = show({{600, 300}, {400, 300}}, "{}", choosing);
  _hands.Tap("list");
  const ItemLayer& layer = layerIn(item);
  QQuickItem* const view = item.Content().View();
  QQuickItem* const parent = view->parentItem();
  view->setParentItem(nullptr);
  item.update();
  Testing::WaitUntil([&] { return !layer.IsOpen(); });
  view->setParentItem(parent);
}

TEST_F(ItemFlyouts, StayInTheItemIfAsked) {
  const struct {
    const char* Why;
    const char* Place;
    QRectF Panel;
  } cases[] = {
      {"below", "x: 20; y: 20", {20, 84, 216, 166}},
      {"above, where there is more room", "x: 20; y: 230", {20, 56, 216, 166}},
      {"at the field's right edge", "x: 250; y: 20", {134, 84, 216, 166}},
      {"smaller between the field and the edge", "x: 20; y: 100", {20, 164, 216, 128}},
  };
  for (const auto& c : cases) {
    BoardItem& item = show({{640, 400}, {400, 300}}, "{}",
                           QString(R"(
        PressArea { objectName: "opener"; %1; width: 100; height: 56; onClicked: flyout.toggle()
            ItemFlyout { id: flyout; staysInItem: true; contentWidth: 200; Item { implicitHeight: 150 } } })")
                               .arg(c.Place));
    _hands.Tap("opener");
    EXPECT_EQ(panelIn(item), c.Panel) << c.Why;
    item.Discard();
  }
}

TEST_F(ItemFlyouts, LieInWhatTheBarsLeaveFreeHoweverTheirItemIsTurned) {
  _board->setProperty("bottomPadding", 200);
  const QRectF free = _board->GetBounds();
  for (const double angle : {0, 40, 90, 180}) {
    for (const double height : {150, 2000}) {
      BoardItem& item = show(
          {{640, 500}, {400, 200}, angle}, "{}",
          QString(
              R"(PressArea { objectName: "opener"; x: 150; y: 140; width: 100; height: 50; onClicked: flyout.toggle()
              ItemFlyout { id: flyout; contentWidth: 200; contentHeight: %1; Item {} } })")
              .arg(height));
      _hands.Tap("opener");
      const ItemLayer& layer = layerIn(item);
      const QRectF seen = layer.mapRectToScene(layer.Panel());
      EXPECT_TRUE(free.contains(seen)) << angle << " " << height << " " << testing::PrintToString(seen);
      EXPECT_GT(layer.Panel().height(), 149);
      item.Discard();
    }
  }
}

TEST_F(ItemFlyouts, StayOpenWhileSomebodyUsesTheirControls) {
  const QString opener = R"(
      PressArea { objectName: "%1"; width: 100; height: 50; onClicked: flyout.toggle()
          ItemFlyout { id: flyout; idleMs: 300; BoardButton { objectName: "key of %1"; implicitHeight: 100 } } })";
  const ItemLayer& used = layerIn(show({{300, 300}, {400, 200}}, "{}", opener.arg("used")));
  const ItemLayer& idle = layerIn(show({{900, 300}, {400, 200}}, "{}", opener.arg("idle")));
  _hands.Tap("used");
  _hands.Press(0, _hands.CentreOf("key of used"));
  _hands.Tap("idle");
  Testing::WaitUntil([&] { return idle.IsOpen(); });
  Testing::WaitUntil([&] { return !idle.IsOpen(); });
  EXPECT_TRUE(used.IsOpen());
  _hands.Lift(0);
  Testing::WaitUntil([&] { return !used.IsOpen(); });
}

TEST_F(ItemFlyouts, AListWithoutEntriesStaysClosed) {
  BoardItem& item = show({{600, 300}, {400, 200}}, "{}", "ItemDropDown { objectName: 'list'; model: [] }");
  _hands.Tap("list");
  EXPECT_FALSE(layerIn(item).IsOpen());
}

TEST_F(ItemFlyouts, HaveTheKeyboardOnlyFromTheirOwnButton) {
  BoardItem& item = show({{700, 350}, {400, 200}}, "{}", choosing);
  _hands.Find("list")->forceActiveFocus();
  for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) _hands.Key(key);
  EXPECT_EQ(_hands.Property("list", "currentText"), "Two");
  _hands.Key(Qt::Key_Space);
  EXPECT_TRUE(layerIn(item).IsOpen()) << "its button has the keyboard again";
  _hands.Key(Qt::Key_Escape);
  EXPECT_FALSE(layerIn(item).IsOpen());
  EXPECT_TRUE(_hands.Find("list")->hasActiveFocus());

  show({{200, 700}, {300, 150}}, "{}",
       "BoardTextBox { objectName: 'text'; anchors.fill: parent; enableFocusByTouch: true }");
  _hands.Key(Qt::Key_Space);
  _hands.Tap("text");
  _hands.Tap("Three");
  _hands.Type("hello");
  EXPECT_EQ(_hands.Property("text", "text"), "hello") << "somebody else has it by now";
}

TEST_F(ItemFlyouts, ALongListMakesOnlyTheRowsInView) {
  BoardItem& item = show({{600, 200}, {400, 200}}, "{}", R"(ItemDropDown {
      objectName: "list"; model: Array.from({ length: 5000 }, (_, i) => "Row " + i); currentIndex: 3000 })");
  const qsizetype closed = std::ssize(FindChildrenImplementing<QQuickItem>(&item));
  _hands.Tap("list");
  EXPECT_TRUE(_hands.Find("Row 3000"));
  EXPECT_LT(std::ssize(FindChildrenImplementing<QQuickItem>(&item)) - closed, 600);
  _hands.Tap("list");
  Testing::Settle();
  EXPECT_EQ(std::ssize(FindChildrenImplementing<QQuickItem>(&item)), closed) << "closed again, it holds nothing";
}

TEST_F(ItemFlyouts, APenChoosesWhereInkLiesBelow) {
  BoardItem& item = show({{600, 300}, {600, 300}}, "{}", choosing);
  FakeInk ink(item);
  _hands.Tap({_hands.CentreOf("list")});
  layerIn(item).open();
  _hands.PenTap(_hands.CentreOf("Three"));
  EXPECT_EQ(_hands.Property("list", "currentText"), "Three");
  EXPECT_THAT(ink.Finished, testing::IsEmpty());
}

}  // namespace
}  // namespace Ivra::UI
