#include <gtest/gtest.h>
#include <QDirIterator>
#include <QFontMetrics>
#include <QPainter>

#include "Ivra.Framework/Imaging/PackagedFiles.h"
#include "Ivra.Framework/UI/Controls/Symbols/Icons.h"
#include "Ivra.Framework/UI/Style/Colors.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

using Framework::UI::Colors, Framework::UI::Icons;

QImage sunset() {
  QImage image(600, 400, QImage::Format_RGB32);
  QLinearGradient sky(0, 0, 0, 300);
  sky.setStops({{0, QColor(0x2B3A8F)}, {1, QColor(0xFFA066)}});
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.fillRect(image.rect(), sky);
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(0xFFF0C0));
  painter.drawEllipse(QPoint(300, 200), 70, 70);
  painter.fillRect(0, 260, 600, 140, QColor(0x1B5A7A));
  return image;
}

TEST(Look, TheGalleryShowsEachThemeWithoutAWarning) {
  WindowDriver window({1920, 1080});
  QQuickItem* gallery = window.ShowView(QUrl("qrc:/Gallery/Gallery.qml"), {{"photo", sunset()}});
  const QColor before = window.Picture().pixelColor(90, 200);
  window.SavePicture("gallery");

  gallery->setProperty("themeColor", "#FFE000");
  window.Tap("languages");
  WaitUntil([&] { return window.Picture().pixelColor(90, 200) != before; });
  window.SavePicture("gallery-yellow");
}

TEST(Look, NoThemeMakesTextIllegible) {
  WindowDriver window;
  QQuickItem* view = window.ShowQml(R"(Item { id: root
      property string themeColor
      Binding { target: Style; property: "theme"; value: Colors.ThemeOf(root.themeColor) }
      property real worst: Math.min(...[[Style.text, Style.accent], [Style.text, Style.panel], [Style.glow, Style.panel],
          [Style.panelDeep, Style.chosen], [Style.accentDeep, Style.paperChosen]].map(pair => Colors.Contrast(pair[0], pair[1]))) })");
  for (const char* color : {"#69305A", "#FFE000", "#00FF00", "#0000FF", "#FFFFFF", "#000000", "#00FFFF"}) {
    view->setProperty("themeColor", color);
    EXPECT_GE(view->property("worst").toDouble(), 4.5) << color;
  }
}

TEST(Look, ColorsFollowTheRulesOfContent) {
  EXPECT_EQ(Colors::Parse("255, 128, 0"), QColor(255, 128, 0));
  EXPECT_EQ(Colors::Parse("#80FF0000", 0.5), QColor(255, 0, 0, 64));
  EXPECT_EQ(Colors::Parse("no colour"), QColor(Qt::black));
  EXPECT_EQ(Colors::WithAlpha(QColor(255, 0, 0, 10), 0.3), QColor(255, 0, 0, 76));
  EXPECT_EQ(Colors::WithLuminance(QColor(255, 0, 0, 10), 0.25), QColor(128, 0, 0));
  EXPECT_EQ(Colors::WithLuminance({}, 0.25), QColor(Qt::white));
}

TEST(Look, EveryCodePointHasAPictureInTheIconFont) {
  QFont font("Material Icons");
  font.setPixelSize(24);
  for (char16_t code = 0xE000; code < 0xF900; ++code) {
    const QString name = Icons::GlyphOf(QChar(code), "circle");
    // The font shows a name that it lacks as its letters.
    if (!name.isEmpty()) EXPECT_EQ(QFontMetrics(font).horizontalAdvance(name), 24) << name.toStdString();
  }
  EXPECT_EQ(Icons::GlyphOf(QChar(0xE102), {}), "play_arrow");
  EXPECT_EQ(Icons::GlyphOf(" ", "circle") + Icons::PathOf(" "), "");
  EXPECT_EQ(Icons::GlyphOf("M0,0 9,0 9,9z", "circle") + Icons::PathOf("M0,0 9,0 9,9z"), "M0,0 9,0 9,9z");
}

TEST(Look, AnArcTurnsClockwiseFromItsStart) {
  const struct {
    const char* Arc;
    QPointF Inside;
    QPointF Outside;
  } cases[] = {
      {"angle: 90", {82, 18}, {18, 18}},
      {"angle: -200", {18, 82}, {82, 18}},
      {"angle: 100; centerArroundStartAngle: true", {18, 18}, {99, 50}},
      {"angle: 360", {18, 82}, {50, 50}},
  };
  WindowDriver window;
  for (const auto& c : cases) {
    const QQuickItem* arc = window.ShowQml(QString("ArcControl { innerRadius: 40; arcThickness: 10; %1 }").arg(c.Arc));
    EXPECT_TRUE(arc->contains(c.Inside) && !arc->contains(c.Outside)) << c.Arc;
  }
}

TEST(Look, ALargePlateHasOneColourAlsoWhileItFades) {
  WindowDriver window({400, 300});
  window.ShowQml(R"(Rectangle { width: 400; height: 300; color: "black"
      Plate { objectName: "plate"; x: 50; y: 50; width: 300; height: 200; radius: 30; color: "white" } })");
  const struct {
    double Opacity;
    const char* Color;
    QColor Seen;
  } looks[] = {{1, "white", Qt::white},
               {0.2, "white", QColor(51, 51, 51)},
               {1, "#33ffffff", QColor(51, 51, 51)},
               {1, "white", Qt::white}};
  for (const auto& [opacity, color, seen] : looks) {
    window.Find("plate")->setOpacity(opacity);
    window.Find("plate")->setProperty("color", color);
    const QImage picture = window.Picture();
    for (int x = 52; x < 348; ++x) ASSERT_EQ(picture.pixelColor(x, 150), seen) << x;
    EXPECT_EQ(picture.pixelColor(54, 54), QColor(Qt::black)) << "outside the round corner";
  }
}

TEST(Look, RunsOfTextBreakTheirLinesAsPlainTextDoes) {
  WindowDriver window;
  QQuickItem* view = window.ShowQml(R"(Item {
      property bool areAlike: plain.contentWidth === runs.contentWidth
      Label { id: whole; text: "in «\u00a0folders\u00a0»" }
      Label { id: plain; width: whole.implicitWidth - 1; text: whole.text; wrapMode: Text.Wrap }
      InlineLabel { id: runs; width: plain.width; inlines: [whole.text] } })");
  EXPECT_TRUE(view->property("areAlike").toBool());
}

TEST(Look, PackagedFilesAreFoundByTheirStoredAddresses) {
  const struct {
    const char* Address;
    bool IsFound;
  } cases[] = {
      {"ms-appx:///Ivra.Framework.UI/Style/logo.svg", true},
      {"MS-APPX:///ivra.framework/ui/style/Logo.png", true},
      {"ms-appx:///Ivra.Framework.UI/Controls/../Style/logo.svg", false},
      {"ms-appx:///Ivra.Framework.UI/Controls/%2E%2E/Style/logo.svg", false},
      {"ms-appx:///Ivra.Framework.UI/Style/none.svg", false},
      {"file:///Ivra.Framework.UI/Style/logo.svg", false},
  };
  for (const auto& c : cases)
    EXPECT_EQ(Framework::ResolvePackagedFile(c.Address).value_or(""),
              c.IsFound ? ":/Ivra/Framework/UI/Style/logo.svg" : "")
        << c.Address;
}

TEST(Look, EachControlCanBeMadeWithoutAWarning) {
  const QStringList needAnOwner{"CaretHandler", "CommandList", "ContextMenu", "ScrollIndicator"};
  QStringList controls;
  for (QDirIterator file(":/Ivra/Framework/UI/Controls", {"*.qml"}, QDir::Files, QDirIterator::Subdirectories);
       file.hasNext();)
    if (const QString name = file.nextFileInfo().baseName(); !needAnOwner.contains(name)) controls << name + " {}";
  ASSERT_FALSE(controls.isEmpty());

  WindowDriver window;
  window.ShowQml("Item { width: 800; height: 600\n" + controls.join('\n') + "}");
  window.Picture();
}

}  // namespace
}  // namespace Ivra::Testing
