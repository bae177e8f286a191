#include <gtest/gtest.h>

#include "Ivra.Framework/Imaging/PathData.h"
#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::Framework {
namespace {

TEST(PathData, DrawsWhatTheTextSays) {
  const struct {
    const char* Text;
    QPointF Inside;
    QPointF Outside;
  } cases[] = {
      {"M0,0 10,0 0,10z", {2, 2}, {8, 8}},
      {"m5 5h10v10h-10z", {14, 14}, {4, 4}},
      {"M0,0 A5,5 0 0 1 10,0 Z", {5, -4}, {5, 4}},
      {"M0,0 A5,5 0 0 0 10,0 Z", {5, 4}, {5, -4}},
      {"M0,0 A10,10 0 1 1 10,0 Z", {5, -17}, {5, 2}},
      {"M0,0 A10,2 90 0 1 0,20 Z", {1.5, 10}, {3, 10}},
      {"M0,0 C0,10 10,10 10,0 S20,-10 20,0 Z", {15, -5}, {15, 5}},
      {"M0,0 Q5,10 10,0 T20,0 Z", {15, -3}, {15, 3}},
      {"M0,0H9V9H0Z M3,3H6V6H3Z", {1, 1}, {4, 4}},
      {"F1 M0,0H9V9H0Z M3,3H6V6H3Z", {4, 4}, {10, 4}},
      {"M-.5-.5L1e1.5.5 10z", {2, 2}, {9, 9}},
  };
  for (const auto& c : cases) {
    const auto path = ReadPathData(QString(c.Text));
    ASSERT_TRUE(path) << c.Text;
    EXPECT_TRUE(path->contains(c.Inside)) << c.Text;
    EXPECT_FALSE(path->contains(c.Outside)) << c.Text;
  }
}

TEST(PathData, RefusesMistakes) {
  for (const char* text :
       {"", "L1,1", "M1", "M0,0 X1,1", "M0,0 Z 5", "M0,0 L1e99,0", "M0,0 Lnan,0", "M0,0 A1,1 0 2 0 1,1"})
    EXPECT_FALSE(ReadPathData(QString(text))) << text;
}

TEST(ShapeReader, ReadsEachKindAndStretchesItOverAnArea) {
  for (const char* markup :
       {R"(<Ellipse Fill="Red"/>)", R"(<Rectangle x:Name="a" RadiusX="50" RadiusY="50" Fill="#FFFF0000"/>)",
        R"(<Polygon Points="5,0 10,5 5,10 0,5" Fill="Red"/>)", R"(<Path Data="M15,0 20,5 15,10 10,5z" Fill="Red"/>)",
        R"(<Path Fill="Red"><Path.Data><PathGeometry Figures="M5,0 10,5 5,10 0,5z"/></Path.Data></Path>)"}) {
    const auto shape = ReadShape(markup);
    ASSERT_TRUE(shape) << markup;
    const QPainterPath outline = shape->StretchedOver({0, 0, 400, 200});
    EXPECT_TRUE(outline.contains(QPointF(390, 100)) && !outline.contains(QPointF(10, 10))) << markup;
    EXPECT_EQ(shape->Fill, QColor(Qt::red)) << markup;
  }
}

TEST(ShapeReader, RefusesEverythingElse) {
  for (const char* markup :
       {"", "import QtQuick; Item {}", R"(<WebView Source="http://127.0.0.1"/>)", "<Ellipse>", "<Ellipse/><Ellipse/>",
        R"(<Path Data="M0,0 L5,0"/>)", R"(<!DOCTYPE a [<!ENTITY b "1">]><Ellipse Width="&b;"/>)"})
    EXPECT_FALSE(ReadShape(markup)) << markup;
}

}  // namespace
}  // namespace Ivra::Framework
