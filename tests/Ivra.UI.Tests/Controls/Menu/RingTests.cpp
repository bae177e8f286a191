#include "../Board/Cards.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::UI {
namespace {

class Ring : public Cards {
 protected:
  /// With the actions "a0", "a1"…, which count their runs.
  BoardItem& showWith(int count, QPointF centre = {500, 300}, const QString& metadata = "{}",
                      const QString& content = {}) {
    BoardItem& item = show({centre, {400, 200}}, metadata, content);
    for (int i = 0; i < count; ++i) {
      item.Instance().EnsureAction(QString("a%1").arg(i), [&](MenuAction& action) {
        action.SetLabel(action.Key());
        action.SetIcon("star");
        action.OnAction([this, key = action.Key()] { _runs << key; });
      });
    }
    return item;
  }
  static MenuAction& actionOf(BoardItem& item, const QString& key) { return *item.Instance().EnsureAction(key, {}); }
  static bool isOpen(const BoardItem& item) { return item.ViewModel().Menu()->IsMenuOpen(); }

  /// Gives its centre, once it has its full size.
  QPointF open(BoardItem& item) {
    _hands.Tap(partOf(item, "menuButtons")->mapToScene({}));
    const QQuickItem* ring = partOf(item, "menu");
    if (!ring) throw Exception("The ring has not opened.");
    Testing::WaitUntil([&] { return ring->scale() == 1; });
    return ring->mapToScene({});
  }

  QStringList _runs;
};

TEST_F(Ring, FillsItsSlotsAroundTheTop) {
  const struct {
    int Count;
    QPointF First, Last;
  } cases[] = {{1, {0, -80}, {0, -80}}, {3, {-57, -57}, {57, -57}}, {10, {-31, 74}, {31, 74}}};
  for (const auto& c : cases) {
    BoardItem& item = showWith(c.Count);
    const QPointF centre = open(item);
    EXPECT_EQ(_hands.CentreOf("a0") - centre, c.First) << c.Count;
    EXPECT_EQ(_hands.CentreOf(QString("a%1").arg(std::min(c.Count, 8) - 1)) - centre, c.Last) << c.Count;
    EXPECT_FALSE(_hands.TryFind("a8"));
    _hands.Tap("backButton");
    EXPECT_FALSE(isOpen(item));
  }
}

TEST_F(Ring, APressGoesToTheNearestSlotUnlessThatIsDisabled) {
  BoardItem& item = showWith(3);
  const QPointF centre = open(item);
  _hands.Tap(centre + QPointF(28.5, -80));  // Within the squares of both.
  _hands.Tap(centre + QPointF(0, 80));
  _hands.Click(centre + QPointF(0, -139));  // On its name.
  actionOf(item, "a0").SetIsEnabled(false);
  _hands.Tap("a0");
  EXPECT_EQ(_runs, QStringList({"a1", "a1"}));
  EXPECT_TRUE(isOpen(item));
}

TEST_F(Ring, LeavesNoButtonOfItsItemBesideItsNames) {
  BoardItem& item = showWith(1);
  open(item);
  EXPECT_FALSE(partOf(item, "closeButton")) << "It would take a tap that misses the name.";
  _hands.Tap("backButton");
  EXPECT_TRUE(partOf(item, "closeButton"));
}

TEST_F(Ring, FollowsItsActionsWhileItIsOpen) {
  BoardItem& item = showWith(2);
  open(item);
  MenuAction& action = actionOf(item, "a0");
  action.SetIsToggle(true);
  action.SetStatusIcon("check");
  EXPECT_FALSE(partOf(item, "checkedMark"));
  EXPECT_TRUE(partOf(item, "statusIcon"));
  action.SetIsChecked(true);
  action.SetFillIcon("circle");
  EXPECT_TRUE(partOf(item, "checkedMark") && partOf(item, "fillIcon") && !partOf(item, "statusIcon"));

  const auto view =
      _board.Project.Files.Write("Own.qml", "import QtQuick; Item { required property var action; objectName: 'own' }");
  action.SetIconView(QUrl::fromLocalFile(view.ToString()));
  EXPECT_TRUE(partOf(item, "own") && !partOf(item, "fillIcon"));

  for (const bool isVisible : {false, true, true}) action.SetIsVisible(isVisible);
  EXPECT_EQ(item.ViewModel().Menu()->CurrentMenuActions().Count(), 2);
}

TEST_F(Ring, ClosesFiveSecondsAfterItsItemHasTurnedIdle) {
  BoardItem& item = showWith(1);
  open(item);
  _board.Clock.Advance(9s);
  _hands.Tap("a0");
  _board.Clock.Advance(9900ms);
  EXPECT_TRUE(isOpen(item));
  _board.Clock.Advance(200ms);
  EXPECT_FALSE(isOpen(item));
}

TEST_F(Ring, IsUsedByTheKeyboardAlone) {
  BoardItem& item = showWith(2);
  _hands.Find("Menu")->forceActiveFocus(Qt::TabFocusReason);
  _hands.Key(Qt::Key_Return);
  Testing::WaitUntil([&] { return partOf(item, "menu")->scale() == 1; });
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Tab, Qt::Key_Return, Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return}) {
    _board.Clock.Advance(4s);
    _hands.Key(key);
  }
  EXPECT_EQ(_runs, QStringList({"a0", "a1", "a0"}));
  EXPECT_TRUE(isOpen(item));
  _hands.Key(Qt::Key_Escape);
  EXPECT_FALSE(isOpen(item));
  EXPECT_EQ(_hands.Window().activeFocusItem(), &item);
}

TEST_F(Ring, OpenedByAFingerLeavesTheKeyboardToWhoeverTypesInTheItem) {
  BoardItem& item = showWith(1, {500, 300}, "{}", "TextField { objectName: 'field'; x: 20; y: 20; width: 200 }");
  _hands.Tap("field");
  open(item);
  _hands.Type("a b");
  EXPECT_EQ(_hands.Property("field", "text"), "a b");
}

TEST_F(Ring, SeveralAreOpenAtOnceAndMovingAnItemClosesOnlyItsOwn) {
  BoardItem &left = showWith(1, {250, 300}), &right = showWith(1, {800, 300});
  const QPointF first = open(left) + QPointF(0, -80), second = open(right) + QPointF(0, -80);
  _hands.Press(0, first);
  _hands.Press(1, second);
  _hands.Lift(0);
  _hands.Lift(1);
  EXPECT_EQ(_runs.size(), 2);

  drag(first, first + QPointF(0, 200));
  EXPECT_EQ(_runs.size(), 2);
  EXPECT_TRUE(!isOpen(left) && isOpen(right));
  open(left);
}

TEST_F(Ring, StaysOnTheScreenWithItsNames) {
  BoardItem& item = showWith(8, {1100, 720});
  actionOf(item, "a5").SetLabel("Remove from the selection");
  open(item);
  const QRectF window({}, _hands.Window().size());
  for (const QQuickItem* part : FindChildrenImplementing<QQuickItem>(partOf(item, "menu")))
    if (part->isVisible()) EXPECT_TRUE(window.contains(part->mapToScene({part->width(), part->height()})));
}

TEST_F(Ring, ShowsTheInksColoursInPlace) {
  const auto paper = card(R"({"actions": {"ink": {"disabled": false}}})");
  paper->CanAnnotate = true;
  BoardItem& item = _board.Show(paper, {{500, 300}, {400, 200}});
  const QPointF centre = open(item);
  _hands.Tap("Draw");
  _hands.Tap(centre + QPointF(-152, -63));  // The outermost of the second spoke.
  EXPECT_EQ(item.Instance().CurrentInk().InkColor, Ink::InkColor::Pink);
  _hands.SavePicture("ink-ring");
}

TEST_F(Ring, ShortcutsRunInwardsFromEitherCorner) {
  BoardItem& item = showWith(2, {500, 300}, R"({"actions": {"a1": {"location": "Shortcut"}}})");
  partOf(item, "menuButtons");
  EXPECT_EQ(_hands.CentreOf("a1"), QPointF(700 - 27 - 48, 400 - 27));
  EXPECT_EQ(item.Instance().ShortcutWidth(), 96);
  item.Instance().UpdateMenuPosition(Core::ItemMenuPosition::Left);
  _hands.Tap(QPointF(300 + 27 + 48, 400 - 27));
  EXPECT_EQ(_runs, QStringList{"a1"});
}

}  // namespace
}  // namespace Ivra::UI
