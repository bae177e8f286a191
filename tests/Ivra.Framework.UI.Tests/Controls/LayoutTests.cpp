#include <gtest/gtest.h>

#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

TEST(WrapPanel, BreaksLinesWhereTheNextChildDoesNotFit) {
  const struct {
    const char* Why;
    const char* Panel;
    const char* Widths;
    QRectF Last;
    QSizeF Size;
  } cases[] = {
      {"third wraps", "width: 100", "40, 40, 40", {0, 11, 40, 12}, {80, 23}},
      {"fits exactly", "width: 100; useLayoutRounding: false", "40, 60", {40, 0, 60, 11}, {100, 11}},
      {"a rounding error", "width: 0.3; useLayoutRounding: false", "0.1, 0.2", {0.1, 0, 0.2, 11}, {0.3, 11}},
      {"a little more",
       "width: 100; useLayoutRounding: false",
       "40, 60.000001",
       {0, 10, 60.000001, 11},
       {60.000001, 21}},
      {"ties round to even", "width: 100", "40, 60.5", {40, 0, 60, 11}, {100, 11}},
      {"too wide for any line", "width: 100", "150, 10", {0, 10, 10, 11}, {150, 21}},
      {"no width", "", "900, 900", {900, 0, 900, 11}, {1800, 11}},
      {"fixed width", "width: 100; itemWidth: 50", "10, 90", {50, 0, 50, 11}, {100, 11}},
      {"columns", "height: 25; orientation: Qt.Vertical", "40, 30, 20", {40, 0, 20, 12}, {60, 21}},
      {"as thick as its line", "height: 25; orientation: Qt.Vertical", "40, 30", {0, 10, 40, 11}, {40, 21}},
  };
  WindowDriver window;
  for (const auto& c : cases) {
    const QQuickItem* panel = window.ShowQml(QString(R"(WrapPanel { %1
        Repeater { model: [%2]; Item { objectName: "child"; implicitWidth: modelData; implicitHeight: 10 + index } } })")
                                                 .arg(c.Panel, c.Widths));
    const QQuickItem* last = window.Find("child");
    EXPECT_EQ(QRectF(last->position(), last->size()), c.Last) << c.Why;
    EXPECT_EQ(QSizeF(panel->implicitWidth(), panel->implicitHeight()), c.Size) << c.Why;
  }
}

TEST(Viewbox, WidensItsChildUntilItFills) {
  WindowDriver window;
  window.ShowQml(
      R"(Viewbox { width: 200; height: 100; fillContent: Qt.Horizontal; Item { objectName: "child"; height: 50 } })");
  const QQuickItem* child = window.Find("child");
  EXPECT_EQ(child->width(), 100);
  EXPECT_EQ(child->mapRectToScene(child->boundingRect()), QRectF(0, 0, 200, 100));
}

TEST(ScrollingLists, ShowEachRowToWhoeverGoesThroughThemByTheTabKey) {
  WindowDriver window;
  for (const char* list : {"ScrollList { spacing: 16", "ScrollList { orientation: ListView.Horizontal",
                           "ScrollGrid { cellWidth: 90; cellHeight: 60"}) {
    window.ShowQml(QString(R"(%1; objectName: "list"; width: 200; height: 200; cacheBuffer: 0; model: 40; delegate:
        Pressable { required property int index; width: 80; height: 50 } })")
                       .arg(list));
    const QQuickItem* view = window.Find("list");
    const auto shownRow = [&] {
      const QQuickItem* row = window.Window().activeFocusItem();
      const bool isSeen = view->boundingRect().contains(row->mapRectToItem(view, row->boundingRect()));
      return isSeen ? row->property("index").toInt() : -1;
    };
    for (int i = 0; i < 40; ++i) {
      window.Key(Qt::Key_Tab);
      Settle();
      ASSERT_EQ(shownRow(), i) << list;
    }
    for (int i = 38; i >= 0; --i) {
      window.Key(Qt::Key_Backtab);
      Settle();
      ASSERT_EQ(shownRow(), i) << list;
    }

    const char* position = view->property("orientation").toInt() == Qt::Horizontal ? "contentX" : "contentY";
    window.Find("list")->setProperty(position, 30);
    for (const bool isHere : {false, true}) window.Window().contentItem()->setFocus(isHere);
    EXPECT_EQ(view->property(position), 30) << "a dialog or another window has only given the keyboard back";

    window.Press(0, {150, 150});
    window.Slide({{0, {100, 100}}});
    const QVariant held = view->property(position);
    for (int i = 0; i < 20; ++i) window.Key(Qt::Key_Tab);
    EXPECT_EQ(view->property(position), held) << "somebody else's finger has the list";
    window.Lift(0);
  }
}

TEST(TemplateSelector, GoesByTheClassNameAndShowsNothingForOthers) {
  RelayCommand known([] {});
  QObject unknown;
  WindowDriver window;
  QQuickItem* selector = window.ShowQml(R"(ResourcesTemplateSelector {
      property Component view: Item { objectName: "view" }
      templates: ({ RelayCommand: view, QObject: 5 }) })");
  for (QObject* viewModel : std::initializer_list<QObject*>{&known, &unknown, nullptr}) {
    selector->setProperty("viewModel", QVariant::fromValue(viewModel));
    EXPECT_EQ(window.TryFind("view") != nullptr, viewModel == &known);
  }
}

TEST(AnnotationSite, IsFilledByItsContentAndOutlivesIt) {
  AnnotationSite site;
  {
    QQuickItem ink;
    site.SetContent(&ink);
    site.setSize({300, 200});
    EXPECT_EQ(ink.size(), QSizeF(300, 200));
  }
  site.setSize({10, 10});
  EXPECT_EQ(site.Analyzer(), nullptr);
}

}  // namespace
}  // namespace Ivra::Testing
