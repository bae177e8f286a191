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
