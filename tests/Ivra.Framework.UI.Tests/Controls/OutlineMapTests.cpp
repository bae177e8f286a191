#include <gtest/gtest.h>

#include "Ivra.Framework/Imaging/PathData.h"
#include "Ivra.Framework/UI/Controls/Pictures/OutlineArea.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

using Framework::UI::Outline;

QVariant outlineOf(const QString& path) { return QVariant::fromValue(Outline{*Framework::ReadPathData(path)}); }

/// A red triangle, and a blue square over another one, in a box of 100 × 50, drawn four times as large from (0, 100)
/// on.
class Outlines : public testing::Test {
 protected:
  QColor At(QPoint point) const { return Window.Picture().pixelColor(point); }
  QString Touched() const { return Map->property("touched").toString(); }

  WindowDriver Window{{400, 400}};
  QQuickItem* Map = Window.ShowQml(
      R"(Rectangle { id: root
      property var triangle; property var square; property string touched
      property alias factor: map.scale; property alias offset: map.x
      color: "white"
      OutlineMap { id: map
        width: 400; height: 400; transformOrigin: Item.Left; box: Qt.size(100, 50); strokeThickness: 0
        OutlineArea { outline: root.triangle; fill: pressed ? "#00FF00" : "#FF0000"; Accessible.name: "Triangle"; onClicked: root.touched += "T" }
        OutlineArea { outline: root.square; fill: "#00FFFF"; onClicked: root.touched += "below" }
        OutlineArea { objectName: "square"; outline: root.square; fill: "#0000FF"; onClicked: root.touched += "S" }
      } })",
      {{"triangle", outlineOf("M0,0 L50,0 L0,50 Z")}, {"square", outlineOf("M60,10 L90,10 L90,40 L60,40 Z")}});
};

TEST_F(Outlines, AreTouchedInsideTheirShapeByEverybodyAtOnce) {
  WaitUntil([&] { return At({20, 120}) == Qt::red; });
  Window.Tap({180, 280});  // Inside the triangle's box, but in the sea.
  EXPECT_EQ(Touched(), "");
  Window.Press(0, {20, 120});
  Window.Press(1, {300, 200});
  WaitUntil([&] { return At({20, 120}).green() > 200; });
  Window.Lift(1);
  Window.Lift(0);
  EXPECT_EQ(Touched(), "ST");
  WaitUntil([&] { return At({20, 120}) == Qt::red; });

  Window.Find("square")->setEnabled(false);
  Window.Tap({300, 200});
  EXPECT_EQ(Touched(), "ST");
}

TEST_F(Outlines, StaySharpWhenTheyAreEnlarged) {
  WaitUntil([&] { return At({20, 120}) == Qt::red; });
  Map->setProperty("factor", 8);
  Map->setProperty("offset", 200 - 8 * 240);  // Where the square begins is now at 200.
  const auto edgeWidth = [&] {
    const QImage picture = Window.Picture();
    int blended = 0;
    for (int x = 0; x < picture.width(); ++x) {
      const QColor color = picture.pixelColor(x, 200);
      blended += color != Qt::white && color != Qt::blue;
    }
    return blended;
  };
  WaitUntil([&] { return At({390, 200}) == Qt::blue && edgeWidth() <= 2; });
}

}  // namespace
}  // namespace Ivra::Testing
