/*
 * Feeds ReadInk hand-made streams, damaged data and sample files, and sends strokes through
 * WriteInk, WriteInkText and WriteInkGif and back again. streamOf puts the header before the items
 * of a stream, while expectAt and expectSame judge what was read. Strokes hold units of 1/96 inch
 * but the streams hold himetric, so expectAt takes the read value in units and the expected one in
 * himetric. Damaged data has to end in a DamagedInkException that still carries the strokes which
 * could be read.
 */
#include <QFile>
#include <random>

#include "Ivra.Ink/Format/InkFormat.h"
#include "Strokes.h"
#include "Support/Printing.h"

namespace Ivra::Ink {
namespace {

constexpr double himetric = 2540.0 / 96;  // In one unit.

QByteArray streamOf(const char* hex) {
  // fromHex skips the blanks, so the literals can use them to set items apart.
  const QByteArray items = QByteArray::fromHex(hex);
  // A zero byte for the version comes first, then the length of the items. That length is written
  // as a single byte, so keep the items below 128 bytes: longer ones need a length of several
  // bytes.
  return QByteArray(1, '\0') + static_cast<char>(items.size()) + items;
}

void expectAt(QPointF units, QPointF expected) {
  // The margin of 0.6 leaves room for rounding to a whole himetric, which moves a coordinate by up
  // to 0.5.
  EXPECT_NEAR(units.x() * himetric, expected.x(), 0.6);
  EXPECT_NEAR(units.y() * himetric, expected.y(), 0.6);
}

void expectSame(std::span<const InkStroke> read, std::span<const InkStroke> written) {
  // A failed ASSERT leaves this helper but not the test that called it. It has to stand before the
  // loop, which indexes both spans by the size of the first.
  ASSERT_EQ(read.size(), written.size());
  for (size_t i = 0; i < read.size(); ++i) {
    InkDrawingAttributes pen = read[i].DrawingAttributes();
    const QSizeF size = written[i].DrawingAttributes().Size;
    expectAt({pen.Size.width(), pen.Size.height()}, QPointF(size.width(), size.height()) * himetric);
    // The size was compared with a margin just above. Taking over the written one lets the next
    // line compare the remaining attributes exactly.
    pen.Size = size;
    EXPECT_TRUE(pen == written[i].DrawingAttributes()) << i;
    ASSERT_EQ(read[i].Points().size(), written[i].Points().size());
    for (size_t k = 0; k < read[i].Points().size(); ++k) {
      expectAt(read[i].Points()[k].Position(), written[i].Points()[k].Position() * himetric);
      EXPECT_NEAR(read[i].Points()[k].Pressure, written[i].Points()[k].Pressure, 0.001);
    }
  }
}

TEST(InkFormat, ReadsOneStrokeInEveryWrapping) {
  const QByteArray raw =
      streamOf("0309 4810 44FF01 4535 4635 050138 110000803F 0A1103 0A1912C4B0 0A320C8708 0B3FEAF00000");
  // Image data that holds 21 FE, the same two bytes that introduce the ink in the picture below. A
  // reader that searches for them, instead of walking from block to block, would stop here and
  // find no ink.
  const QByteArray decoy = QByteArray::fromHex("2C 00000000 01000100 00 02 04 21FE0100 00");
  // The ink goes into one block whose length is a single byte, so raw may not grow beyond 255
  // bytes.
  const QByteArray gif =
      "GIF89a" + QByteArray(7, '\0') + decoy + "\x21\xFE" + static_cast<char>(raw.size()) + raw + '\0' + ';';
  for (const QByteArray& data :
       {raw, raw + "trailing", raw.toBase64(), "base64:" + raw.toBase64() + "=\r\n" + '\0', gif, gif.toBase64()}) {
    const std::vector<InkStroke> strokes = ReadInk(data);
    ASSERT_EQ(strokes.size(), 1u);
    EXPECT_EQ(strokes[0].DrawingAttributes().Color, QColor(Qt::red));
    // 53 himetric are about 2.003 units, so the width is compared after conversion and with a
    // margin.
    EXPECT_NEAR(strokes[0].DrawingAttributes().Size.width() * himetric, 53, 0.01);
    expectAt(strokes[0].Points()[2].Position(), {300, 450});
    EXPECT_NEAR(strokes[0].Points()[1].Pressure, 700.0 / 1023, 0.001);
  }
}

// Most cases end in the same stroke, whose last point is (3, 3) when nothing transforms it. The
// expected place therefore shows the transform: (12, 12) is a factor of four, and (6, 6) a factor
// of two picked by the index.
TEST(InkFormat, FollowsPackingsAndTransforms) {
  const struct {
    const char *Why, *Items;
    QPointF Last;
  } cases[] = {
      {"signed bit fields", "0A07 03 033D80 033D80", {3, 3}},
      {"second differences in prefix code", "0A0D 05 82FD59FAAE6D 82FD59FAAE6D", {102, 102}},
      {"scale and translation", "15 00000040 00004040 00002041 0000A041 0A07 03 033D80 033D80", {16, 29}},
      {"doubles win", "11 00000040 1F09 11 0000000000001040 0A07 03 033D80 033D80", {12, 12}},
      {"an index", "0F0A 11 0000803F 11 00000040 1701 0A07 03 033D80 033D80", {6, 6}},
      {"unknown items are skipped", "2002 FFFF 6406 00 030005000000 0A07 03 033D80 033D80", {3, 3}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    // Where values are stored as differences, the last point depends on those before it, so
    // checking it covers the whole row. at(0) throws if no stroke was read.
    expectAt(ReadInk(streamOf(c.Items)).at(0).Points().back().Position(), c.Last);
  }
}

TEST(InkFormat, WhatWasWrittenComesBack) {
  const InkDrawingAttributes pens[] = {
      {},
      {.Color = QColor(1, 2, 3, 200), .Size = {12, 12}, .FitToCurve = false, .IgnorePressure = true},
      {.Color = Qt::yellow, .Size = {8, 20}, .PenTip = PenTipShape::Rectangle, .DrawAsHighlighter = true},
  };
  // The fixed seed gives the same strokes on every run with the same standard library.
  std::mt19937 random(1);
  std::vector<InkStroke> strokes;
  for (int i = 0; i < 24; ++i) {
    // The range grows with i, from below 1 for the first stroke to about 11,200 for the last, so
    // that both tiny and large coordinates have to survive.
    std::uniform_real_distribution<float> place(-1, std::pow(1.5f, static_cast<float>(i))), pressure;
    std::vector<InkPoint> points(1 + 3 * i);
    // Pressure varies in every second stroke and pens change in threes, so the 24 strokes meet
    // each pairing of pen and pressure four times. Pressure must come back even under the pen that
    // ignores it.
    for (InkPoint& point : points) point = {place(random), -place(random), i % 2 ? pressure(random) : 0.5f};
    strokes.emplace_back(points, pens[i % 3]);
  }
  for (const size_t count : {0, 1, 2, 24}) {
    const auto some = std::span(strokes).first(count);
    // The vector that ReadInk returns lives until the end of this statement, so the span over it
    // stays valid during the comparison.
    expectSame(ReadInk(WriteInkText(some).toLatin1()), some);
  }
  // Without strokes there is still a header: the zero version and a length of zero.
  EXPECT_EQ(WriteInk({}), QByteArray(2, '\0'));
}

TEST(InkFormat, BelievesNoDamagedInkButKeepsItsWholeStrokes) {
  const struct {
    const char* Why;
    QByteArray Data;
    size_t Readable;
  } cases[] = {
      {"no Base64", "no ink!", 0},
      {"another version", QByteArray("\x01\x00", 2).toBase64(), 0},
      {"cut off", streamOf("0A07 03 033D80 033D80 0A07 03 033D80 033D80").chopped(3), 1},
      {"more points than bytes", streamOf("0A08 FFFFFF03 033D80 03 0A07 03 033D80 033D80"), 1},
      {"a size that overflows", streamOf("64 FFFFFFFFFFFFFFFFFF01 00"), 0},
      {"points without values", streamOf("0502 0708 0A04 FFFFFF03"), 0},
      {"an index outside its table", streamOf("0905 0A07 03 033D80 033D80"), 0},
      {"a transform of NaN", streamOf("11 0000C07F 0A07 03 033D80 033D80"), 0},
      {"a picture without an end", "GIF89a" + QByteArray(7, '\0') + "\x21\xFE\xF0", 0},
  };
  for (const auto& c : cases) {
    try {
      ReadInk(c.Data);
      // Reached when ReadInk returns normally, which would pass damaged data off as whole.
      ADD_FAILURE() << c.Why;
    } catch (const DamagedInkException& damage) {
      EXPECT_EQ(damage.Readable.size(), c.Readable) << c.Why;
    }
  }
}

TEST(InkFormat, ReadsWhatOtherProgramsWrote) {
  const QString folder = qEnvironmentVariable("IVRA_INK_SAMPLES");
  if (folder.isEmpty()) GTEST_SKIP() << "IVRA_INK_SAMPLES names no folder.";
  // Returns the strokes for closer checks. Since it returns a value, it can't use ASSERT, which
  // needs a void function; without a valid box, the comparison of bounds is left out.
  const auto read = [&](const QString& name, size_t strokeCount, size_t pointCount, QRectF box = {}) {
    SCOPED_TRACE(name.toStdString());
    QFile file(folder + '/' + name);
    EXPECT_TRUE(file.open(QFile::ReadOnly));
    std::vector<InkStroke> strokes = ReadInk(file.readAll());
    QPolygonF points;
    for (const InkStroke& stroke : strokes)
      for (const InkPoint& point : stroke.Points()) points << point.Position();
    EXPECT_EQ(strokes.size(), strokeCount);
    EXPECT_EQ(static_cast<size_t>(points.size()), pointCount);
    if (box.isValid()) {
      expectAt(points.boundingRect().topLeft(), box.topLeft());
      expectAt(points.boundingRect().bottomRight(), box.bottomRight());
    }
    // Strokes from elsewhere must also survive being written and read by this library.
    expectSame(ReadInk(WriteInk(strokes)), strokes);
    return strokes;
  };
  // Sizes are in himetric: 79.375 by 105.833 stands for 3 by 4 units.
  const auto expectPen = [](const InkStroke& stroke, QRgb color, QSizeF size, PenTipShape tip, bool highlights) {
    const InkDrawingAttributes& pen = stroke.DrawingAttributes();
    EXPECT_EQ(pen.Color.rgba(), color);
    EXPECT_NEAR(pen.Size.width() * himetric, size.width(), 0.01);
    EXPECT_NEAR(pen.Size.height() * himetric, size.height(), 0.01);
    EXPECT_EQ(pen.PenTip, tip);
    EXPECT_EQ(pen.DrawAsHighlighter, highlights);
  };

  const auto plain = read("plain.txt", 5, 201, {QPointF(709, 390), QPointF(4847, 2565)});
  expectPen(plain.at(0), 0xFF000000, {53, 53}, PenTipShape::Circle, false);
  expectAt(plain.at(0).Points()[0].Position(), {709, 656});

  const auto mixed = read("highlighter-and-pressure.isf", 10, 1752, {QPointF(262, 260), QPointF(3254, 3277)});
  expectPen(mixed.at(0), 0xFFDEB887, {79.375, 105.833}, PenTipShape::Circle, false);
  expectPen(mixed.at(9), 0xFFFFFF00, {317.5, 211.667}, PenTipShape::Rectangle, true);
  float mostPressure = 0;
  for (const InkStroke& stroke : mixed)
    for (const InkPoint& point : stroke.Points()) mostPressure = std::max(mostPressure, point.Pressure);
  EXPECT_NEAR(mostPressure * 255, 190, 0.01);

  const auto tables = read("all-tables.isf", 7, 171);
  expectPen(tables.at(0), 0xDCC86400, {134.937, 127}, PenTipShape::Rectangle, true);
  expectAt(tables.at(6).Points().back().Position(), {10922, 7006.167});
  EXPECT_EQ(tables.at(6).Points().back().Pressure, 0.5f);

  const auto picture = read("fortified.gif", 11, 264, {QPointF(2064, 1773), QPointF(6853, 4551)});
  EXPECT_EQ(picture.at(0).DrawingAttributes().PenTip, PenTipShape::Rectangle);
  read("buttons.isf", 60, 2748);
}

TEST(InkFormat, APictureForBrowsersCarriesTheInk) {
  const InkStroke line({{10, 10}, {110, 60}}, {.Color = Qt::red, .Size = {6, 6}});
  const std::vector<InkStroke> ink{line};
  const QByteArray gif = WriteInkGif(ink);
  expectSame(ReadInk(gif), ink);
  const QImage picture = QImage::fromData(gif, "GIF");
  EXPECT_EQ(picture.size(), line.BoundingRect().toAlignedRect().size());
  EXPECT_GT(picture.pixelColor(picture.rect().center()).red(), 240);  // The format has few colours.
  // The line falls from the top left to the bottom right, so the top right corner has no ink and
  // must be transparent.
  EXPECT_EQ(picture.pixelColor(picture.width() - 2, 2).alpha(), 0);
  EXPECT_TRUE(ReadInk(WriteInkGif({})).empty());
}

}  // namespace
}  // namespace Ivra::Ink
