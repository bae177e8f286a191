/*
 * Measures drawn ink by the alpha of its pixels. The parameterized Drawing tests run once through
 * RasterizeInk and once through PaintInk at the same scale, so both have to meet the same limits.
 * The last test builds an InkPicture in steps and compares its tiles with ink drawn at once.
 */
#include <QPainter>

#include "Ivra.Ink/Drawing/InkPicture.h"
#include "Ivra.Ink/Drawing/PaintInk.h"
#include "Strokes.h"

namespace Ivra::Ink {
namespace {

using Strokes = std::vector<InkStroke>;

// Both show 250 units as 500 pixels.
const InkViewport viewport{2, {0, 0, 500, 500}};

QImage rasterized(const Strokes& strokes) { return RasterizeInk(strokes, viewport); }

QImage painted(const Strokes& strokes) {
  QImage image(500, 500, QImage::Format_ARGB32_Premultiplied);
  // A new QImage holds undefined pixels, and the tests read alpha as coverage.
  image.fill(Qt::transparent);
  QPainter painter(&image);
  PaintInk(painter, strokes, {0, 0, 2000, 1000});
  return image;
}

/// Of a line that runs through that column, in pixels.
double thicknessAt(const QImage& image, int x) {
  double sum = 0;
  for (int y = 0; y < image.height(); ++y) sum += qAlpha(image.pixel(x, y)) / 255.0;
  return sum;
}

class Drawing : public testing::TestWithParam<QImage (*)(const Strokes&)> {
 protected:
  QImage draw(const Strokes& strokes) { return GetParam()(strokes); }
};
INSTANTIATE_TEST_SUITE_P(, Drawing, testing::Values(rasterized, painted),
                         [](const auto& each) { return each.index ? "Painted" : "Rasterized"; });

TEST_P(Drawing, WidthFollowsPressureAndEdgesAreSoft) {
  const std::vector<InkPoint> points{{20, 50.2f, 0.1f}, {60, 50.2f, 0.1f}, {100, 50.2f, 1}, {200, 50.2f, 1}};
  const QImage line = draw({{points, {.Size = {10, 10}}}});
  // Columns are pixels, two per unit. Column 60 is at unit 30, where a pressure of 0.1 leaves 4 of
  // the pen's 10 units, or 8 pixels; column 350 has full pressure and 17.5 units.
  EXPECT_NEAR(thicknessAt(line, 60), 8, 0.2);
  EXPECT_NEAR(thicknessAt(line, 350), 35, 0.6);
  // The line's middle is at 50.2 * 2 = 100.4 pixels and half its thickness is 4, so its edge at
  // 96.4 leaves 0.6 of pixel 96 covered.
  EXPECT_NEAR(qAlpha(line.pixel(60, 96)), 0.6 * 255, 10);
  EXPECT_NEAR(thicknessAt(draw({{points, {.Size = {10, 10}, .IgnorePressure = true}}}), 60), 20, 0.2);
  EXPECT_NEAR(thicknessAt(draw({{points, {.Size = {0.2, 0.2}, .IgnorePressure = true}}}), 60), 0.4, 0.1);
}

TEST_P(Drawing, TipsHaveTheirShapes) {
  const auto covers = [&](PenTipShape tip, QSizeF size, QPoint pixel) {
    return qAlpha(draw({StrokeThrough({{50, 50}}, {.Size = size, .PenTip = tip})}).pixel(pixel)) == 255;
  };
  // The dot's middle is at pixel (100, 100) and a size of 20 reaches 20 pixels from it. (117, 117)
  // is about 24 away, outside the circle but inside the square.
  EXPECT_TRUE(covers(PenTipShape::Circle, {20, 20}, {117, 100}));
  EXPECT_FALSE(covers(PenTipShape::Circle, {20, 20}, {117, 117}));
  EXPECT_TRUE(covers(PenTipShape::Rectangle, {20, 20}, {117, 117}));
  EXPECT_TRUE(covers(PenTipShape::Circle, {10, 20}, {100, 117}));
  EXPECT_FALSE(covers(PenTipShape::Circle, {10, 20}, {117, 100}));
}

TEST_P(Drawing, BendsAreRoundedButTurnsKeepTheirTips) {
  const QList<QPointF> bend{{20, 20}, {100, 20}, {120, 100}};
  // The pixel lies at the corner (100, 20). The first path turns by about 76 degrees there and is
  // cut short by the curve; the last turns back by about 153 degrees and keeps its tip.
  EXPECT_EQ(qAlpha(draw({StrokeThrough(bend)}).pixel(199, 40)), 0);
  EXPECT_EQ(qAlpha(draw({StrokeThrough(bend, {.FitToCurve = false})}).pixel(199, 40)), 255);
  EXPECT_EQ(qAlpha(draw({StrokeThrough({{20, 20}, {100, 20}, {20, 60}})}).pixel(199, 40)), 255);
}

TEST_P(Drawing, TranslucentInkDoesNotDarkenWhereItCrossesItself) {
  const QList<QPointF> loop{{20, 50}, {100, 50}, {50, 100}, {50, 20}};
  for (const PenTipShape tip : {PenTipShape::Circle, PenTipShape::Rectangle}) {
    InkDrawingAttributes pen{.Color = QColor(255, 0, 0, 100), .Size = {10, 10}, .PenTip = tip, .FitToCurve = false};
    // The loop crosses itself at this pixel. Laying an alpha of 100 over itself would give about
    // 161.
    EXPECT_EQ(qAlpha(draw({StrokeThrough(loop, pen)}).pixel(100, 100)), 100);

    pen.DrawAsHighlighter = true;
    const QImage marked = draw(
        {StrokeThrough({{30, 0}, {30, 100}}), StrokeThrough(loop, pen), StrokeThrough({{100, 50}, {20, 50}}, pen)});
    // A highlighter has alpha 128 whatever its pen says, even where two of them overlap.
    EXPECT_EQ(qAlpha(marked.pixel(100, 100)), 128);
    EXPECT_EQ(marked.pixelColor(60, 100), QColor(Qt::black)) << "writing lies above a later highlighter";
  }
}

TEST(InkPicture, ChangedPieceByPieceItEqualsOneDrawnAtOnce) {
  const InkStroke kept = StrokeThrough({{10, 120}, {128, 120}, {240, 100}}, {.Color = Qt::red, .Size = {6, 6}});
  const InkStroke erased = StrokeThrough({{120, 10}, {135, 240}});
  InkPicture picture(viewport);
  picture.Overlay(kept);
  EXPECT_LT(picture.Tiles().size(), 4u) << "no tile where no ink lies";
  picture.Overlay(erased);
  // Clears the area of the erased stroke and draws into it only what is left, so the kept stroke
  // must join without a seam.
  picture.Redraw(viewport.PixelsOf(erased.BoundingRect()), {&kept, 1});

  const QImage whole = rasterized({kept});
  for (const auto& [tile, image] : picture.Tiles()) {
    const QImage expected = whole.copy(InkPicture::ExtentOf(tile));
    int worst = 0;
    for (qsizetype i = 0; i < image.sizeInBytes(); ++i)
      worst = std::max(worst, std::abs(image.constBits()[i] - expected.constBits()[i]));
    // One step per colour byte is allowed for rounding.
    EXPECT_LE(worst, 1);
  }
}

}  // namespace
}  // namespace Ivra::Ink
