#include <gtest/gtest.h>
#include <QSignalSpy>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"
#include "Support/CountedFrames.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/TempFolder.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

using Framework::Picture, Framework::PictureCache, Framework::PictureSize;
using State = ImageEx::ImageOpeningState;

QImage filled(QColor color, QSize size = {400, 200}) {
  QImage image(size, QImage::Format_RGB32);
  image.fill(color);
  return image;
}

PictureSource png(QColor color, QSize size = {400, 200}) { return PictureSource(EncodePng(filled(color, size))); }

TEST(PictureCache, DecodesAtTheWantedSize) {
  const struct {
    const char* Why;
    PictureSize Wanted;
    QSize Decoded;
  } cases[] = {
      {"fits", {{100, 100}}, {100, 50}},
      {"covers", {{100, 100}, true}, {200, 100}},
      {"never larger", {{900, 900}}, {400, 200}},
      {"limited height", {{900, 900}, false, 20}, {40, 20}},
  };
  PictureCache cache(1 << 20);
  for (const auto& c : cases)
    EXPECT_EQ(WaitFor(cache.GetAsync(png(Qt::red), c.Wanted)).Pixels.size(), c.Decoded) << c.Why;
  EXPECT_EQ(PictureSize({9504, 6336}).Of({9504, 6336}), QSize(9504, 6336)) << "a photo at 100 %";
}

TEST(PictureCache, SharesOneDecodingUntilTheFileChanges) {
  const TempFolder folder;
  folder.Write("a.png", EncodePng(filled(Qt::red)));
  PictureCache cache(1 << 20);
  const auto get = [&] { return cache.GetAsync(PictureSource(folder.File("a.png")), {{100, 100}}); };
  const Task<Picture> first = get(), meanwhile = get();
  const qint64 pixels = WaitFor(first).Pixels.cacheKey();
  EXPECT_EQ(WaitFor(meanwhile).Pixels.cacheKey(), pixels);
  EXPECT_EQ(WaitFor(get()).Pixels.cacheKey(), pixels);

  folder.Write("a.png", EncodePng(filled(Qt::blue, {10, 10})));
  EXPECT_EQ(WaitFor(get()).Pixels.pixelColor(0, 0), QColor(Qt::blue));
}

TEST(PictureCache, StaysWithinItsCapacityAndSkipsWhatNobodyWantsAnyMore) {
  PictureCache cache(50'000);
  std::stop_source scrolledAway;
  std::vector<Task<Picture>> tasks;
  for (int shade = 0; shade < 10; ++shade)
    tasks.push_back(cache.GetAsync(png(QColor(shade, 0, 0)), {{100, 100}},
                                   shade == 8 ? scrolledAway.get_token() : std::stop_token()));
  scrolledAway.request_stop();
  Settle();
  EXPECT_THROW(WaitFor(tasks[8]), OperationCanceledException);
  EXPECT_EQ(WaitFor(tasks[9]).Pixels.pixelColor(0, 0), QColor(9, 0, 0));
  EXPECT_EQ(cache.UsedBytes(), 40'000);
}

TEST(PictureCache, KeepsOneLargeSizeOfEachPicture) {
  PictureCache cache(100 << 20);
  const PictureSource picture(EncodePng(filled(Qt::red, {2000, 2000})));
  for (const double side : {100, 1200, 1500, 1800}) WaitFor(cache.GetAsync(picture, {{side, side}}));
  EXPECT_EQ(cache.UsedBytes(), (100 * 100 + 1800 * 1800) * 4);
}

/// Opens when the test says so.
struct SlowFile final : IIvraFile {
  TaskSource<std::shared_ptr<ByteStream>> Opening;
  IvraBasicProperties Properties;

  FilePath Path() const override { return FilePath("slow.png"); }
  Framework::FileAttributes Attributes() const override { return {}; }
  QDateTime DateCreated() const override { return {}; }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { co_return Properties; }
  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() override { return Opening.GetTask(); }
  void Arrive(QColor color) const { Opening.SetResult(std::make_shared<MemoryStream>(EncodePng(filled(color)))); }
};

TEST(PictureCache, ShowsThisComputersWhileACloudKeepsOthersWaiting) {
  const TempFolder disk;
  disk.Write("a.png", EncodePng(filled(Qt::red)));
  const auto late = std::make_shared<SlowFile>();
  PictureCache cache(1 << 20);
  std::vector<Task<Picture>> others;
  for (double side = 1; side <= 8; ++side) others.push_back(cache.GetAsync(PictureSource(late), {{side, side}}));
  EXPECT_EQ(WaitFor(cache.GetAsync(PictureSource(disk.File("a.png")), {{100, 100}})).FullSize, QSize(400, 200));
  late->Arrive(Qt::blue);
  for (const Task<Picture>& other : others) WaitFor(other);
}

TEST(PictureCache, TakesWhatSomebodyHasOpenedBeforeTheTilesThatWait) {
  const auto next = std::make_shared<SlowFile>(), late = std::make_shared<SlowFile>(),
             ready = std::make_shared<SlowFile>();
  PictureCache cache(1 << 20);
  std::vector<Task<Picture>> pictures;
  std::string order;
  const auto ask = [&](char name, const std::shared_ptr<SlowFile>& file, bool isTile) {
    const double side = static_cast<double>(pictures.size() + 1);
    pictures.push_back(cache.GetAsync(PictureSource(file), {{side, side}}, {}, isTile));
    pictures.back().WhenDone([&order, name] { order += name; });
  };
  for (const auto& file : {next, late, late, late}) ask('-', file, true);  // As many as are decoded at a time.
  for (const char tile : {'a', 'b'}) ask(tile, ready, true);
  for (const char opened : {'A', 'B'}) ask(opened, ready, false);
  Settle();
  ready->Arrive(Qt::red);
  next->Arrive(Qt::red);
  WaitUntil([&] { return order.size() == 5; });
  EXPECT_EQ(order, "-ABab");
  late->Arrive(Qt::red);
  for (const Task<Picture>& picture : pictures) WaitFor(picture);
}

TEST(PictureCache, TakesSmallFilesFirstAndOfOthersTheLatest) {
  const auto next = std::make_shared<SlowFile>(), late = std::make_shared<SlowFile>();
  PictureCache cache(1 << 20);
  std::vector<Task<Picture>> pictures;
  std::string order;
  const auto ask = [&](char name, const std::shared_ptr<SlowFile>& file) {
    const double side = static_cast<double>(pictures.size() + 1);
    pictures.push_back(cache.GetAsync(PictureSource(file), {{side, side}}, {}, false));
    pictures.back().WhenDone([&order, name] { order += name; });
  };
  for (const auto& file : {next, late, late, late}) ask('-', file);  // As many as are decoded at a time.
  const std::pair<char, qint64> files[] = {{'S', 90}, {'p', 2}, {'T', 80}, {'q', 2}};
  for (const auto& [name, megabytes] : files) {
    const auto file = std::make_shared<SlowFile>();
    file->Properties.Size = megabytes << 20;
    file->Arrive(Qt::red);
    ask(name, file);
  }
  Settle();
  next->Arrive(Qt::red);
  WaitUntil([&] { return order.size() == 5; });
  EXPECT_EQ(order, "-qpTS");
  late->Arrive(Qt::red);
  for (const Task<Picture>& picture : pictures) WaitFor(picture);
}

class Pictures : public testing::Test {
 protected:
  ImageEx& Show(const QString& qml) {
    Window.Window().setColor(Qt::black);
    return dynamic_cast<ImageEx&>(*Window.ShowQml(qml));
  }
  QColor At(int x, int y) const { return Window.Picture().pixelColor(x, y); }

  WindowDriver Window{{400, 400}};
};

TEST_F(Pictures, TheLatestSourceWinsAndTheOldPictureStaysMeanwhile) {
  ImageEx& image = Show("ImageEx { width: 100; height: 100 }");
  WaitFor(image.SetSourceAsync(png(Qt::green)));
  const QSignalSpy opened(&image, &ImageEx::imageOpened);

  const auto slow = std::make_shared<SlowFile>();
  image.SetSource(QVariant::fromValue(PictureSource(slow)));
  EXPECT_EQ(image.OpeningState(), State::Opening);
  EXPECT_EQ(At(50, 50), QColor(Qt::green));
  image.SetSource(QVariant::fromValue(png(Qt::blue)));
  Settle();
  slow->Arrive(Qt::red);
  EXPECT_EQ(At(50, 50), QColor(Qt::blue));
  EXPECT_EQ(At(50, 10), QColor(Qt::black));
  EXPECT_EQ(image.AspectRatio(), 2);

  image.SetSource("/etc/picture.png");
  EXPECT_EQ(At(50, 50), QColor(Qt::blue));
  image.SetSource({});
  EXPECT_EQ(At(50, 50), QColor(Qt::black));
  EXPECT_EQ(image.OpeningState(), State::None);
  EXPECT_EQ(opened.size(), 1);
}

TEST_F(Pictures, AFailureIsAnErrorAndIsForgotten) {
  const LogRecorder log;
  const TempFolder folder;
  folder.Write("a.png", "no picture yet");
  const QVariant source = QVariant::fromValue(PictureSource(folder.File("a.png")));
  ImageEx& image = Show("ImageEx { width: 100; height: 100 }");
  const QSignalSpy opened(&image, &ImageEx::imageOpened);
  image.SetSource(source);
  WaitUntil([&] { return opened.size() == 1; });
  EXPECT_EQ(image.OpeningState(), State::Error);
  EXPECT_EQ(log.Troubles().size(), 1);

  folder.Write("a.png", EncodePng(filled(Qt::red)));
  image.SetSource(source);
  WaitUntil([&] { return opened.size() == 2; });
  EXPECT_EQ(image.OpeningState(), State::Opened);
}

TEST_F(Pictures, ComeBackWithTheirDriveWhileADamagedOneIsReadOnceMore) {
  ManualClock clock;
  const LogRecorder log;
  const TempFolder drive;
  drive.Write("torn.png", "no picture");
  const auto open = [&](const char* name) -> ImageEx& {
    auto& image = *new ImageEx(Window.Window().contentItem());
    image.setSize({100, 100});
    WaitFor(image.SetSourceAsync(PictureSource(drive.File(name))));
    EXPECT_EQ(image.OpeningState(), State::Error);
    return image;
  };
  const ImageEx &away = open("away.png"), &torn = open("torn.png");
  const QSignalSpy changes(&away, &ImageEx::openingStateChanged);
  const auto wait = [&] {
    clock.Advance(3s);
    Settle();
  };
  for (int look = 0; look < 3; ++look) wait();
  EXPECT_EQ(changes.size(), 0) << "its notice stays still";
  EXPECT_EQ(log.Troubles().size(), 2);

  for (const char* name : {"away.png", "torn.png"}) drive.Write(name, EncodePng(filled(Qt::red)));
  wait();
  EXPECT_EQ(away.OpeningState(), State::Opened);
  EXPECT_EQ(torn.OpeningState(), State::Error);
}

TEST_F(Pictures, OneThatOnlyTheGraphicsCardHeldComesBackWithItsItem) {
  ImageEx& image = Show("ImageEx { width: 60; height: 60; isCached: false }");
  WaitFor(image.SetSourceAsync(png(Qt::red, {100, 100})));
  const auto isSeen = [&] { return At(30, 30) == Qt::red; };
  ASSERT_TRUE(isSeen());

  QQuickItem* parent = image.parentItem();
  image.setParentItem(nullptr);
  ASSERT_FALSE(isSeen());
  image.setParentItem(parent);
  WaitUntil(isSeen);
}

TEST_F(Pictures, PixelsFollowTheSizeOnTheScreen) {
  ImageEx& image = Show("ImageEx { width: 60; height: 60 }");
  WaitFor(image.SetSourceAsync(png(Qt::red, {1000, 1000})));
  EXPECT_EQ(image.DecodedSize().width(), 60);
  for (const double scale : {8.0, 7.9, 1.0}) {
    image.parentItem()->setScale(scale);
    WaitUntil([&] { return image.DecodedSize().width() == qRound(60 * scale); });
  }

  ImageEx& unsized = Show("ImageEx {}");
  WaitFor(unsized.SetSourceAsync(png(Qt::red)));
  EXPECT_EQ(unsized.DecodedSize(), QSize(400, 200));
  EXPECT_GE(Show(R"(ImageEx { width: 2000; height: 2000; source: "ms-appx:///Ivra.Framework.UI/Style/logo.png" })")
                .DecodedSize()
                .width(),
            2000);
}

TEST_F(Pictures, GiveEachOfTheirPixelsOneOfTheScreens) {
  QImage print(100, 60, QImage::Format_RGB32);
  for (int y = 0; y < print.height(); ++y)
    for (int x = 0; x < print.width(); ++x) print.setPixelColor(x, y, (x + y) % 2 ? Qt::white : Qt::black);
  ImageEx& image = Show("ImageEx { width: 100; height: 60 }");
  WaitFor(image.SetSourceAsync(PictureSource(EncodePng(print))));
  for (const int angle : {0, 90, 180}) {
    image.parentItem()->setRotation(angle);
    for (const QPointF place : {QPointF(150.4, 120.3), QPointF(151.5, 119.8)}) {
      const QSignalSpy frames(&Window.Window(), &QQuickWindow::frameSwapped);
      image.setPosition(place);
      WaitUntil([&] { return !frames.empty(); });
      const QPoint middle = image.mapToScene({50, 30}).toPoint();
      for (const QPoint near : {QPoint(0, 0), QPoint(7, 0), QPoint(0, 12), QPoint(-21, -17)}) {
        const int seen = At(middle.x() + near.x(), middle.y() + near.y()).green();
        EXPECT_TRUE(seen == 0 || seen == 255) << angle << ' ' << place.x() << ": " << seen;
      }
    }
  }
}

TEST_F(Pictures, KeepTheirPixelsUntilAPinchHasComeToRest) {
  ManualClock clock;
  ImageEx& image = Show("ImageEx { width: 60; height: 60 }");
  WaitFor(image.SetSourceAsync(png(Qt::red, {1000, 1000})));
  const QSignalSpy frames(&Window.Window(), &QQuickWindow::afterAnimating);
  for (int step = 1; step <= 50; ++step) {
    const qsizetype before = frames.size();
    image.parentItem()->setScale(1 + step / 10.0);
    WaitUntil([&] { return frames.size() > before; });
    clock.Advance(16ms);
    ASSERT_EQ(image.DecodedSize().width(), 60) << step;
  }
  clock.Advance(150ms);
  WaitUntil([&] { return image.DecodedSize().width() == 360; });
}

TEST_F(Pictures, FramesShowAtOnceWithRoundCorners) {
  ImageEx& image = Show("Picture { width: 100; height: 100; radius: 30 }");
  for (const QColor color : {Qt::red, Qt::blue}) {
    image.SetSource(filled(color));
    EXPECT_EQ(image.OpeningState(), State::Opened);
    EXPECT_EQ(At(50, 0), color);
    EXPECT_EQ(At(3, 3), QColor(Qt::black));
    EXPECT_EQ(At(101, 50), QColor(Qt::black));
  }
}

TEST_F(Pictures, AStreamsFramesReachEachViewAndOnlyTheNewestIsKept) {
  FrameStream stream;
  const QVariantMap properties{{"frames", QVariant::fromValue(&stream)}};
  const auto show = [&](const QString& qml) {
    Window.ShowQml("Item { property var frames; Repeater { model: 2; " + qml + " } }", properties);
  };
  const int before = CountedFrames::Alive();
  show("ImageEx { x: 100 * index; width: 100; height: 100; source: frames }");
  for (int frame = 0; frame < 100; ++frame) {
    stream.Show(CountedFrames::Next({100, 100}));
    Settle();
  }
  for (const int x : {50, 150}) EXPECT_EQ(At(x, 50), QColor(Qt::darkCyan));
  EXPECT_LE(CountedFrames::Alive() - before, 3);

  stream.Show(filled(Qt::red, {100, 100}));
  show("ImageEx { y: 100; width: 100; height: 100; source: frames }");
  EXPECT_EQ(At(50, 150), QColor(Qt::red)) << "a paused film sends no other";
  Window.ShowQml("Item {}");
  stream.Show(filled(Qt::blue));
}

TEST_F(Pictures, WhatLiesBelowShowsThroughFadedAndTranslucentOnes) {
  QImage translucent(400, 200, QImage::Format_ARGB32_Premultiplied);
  translucent.fill(QColor(255, 255, 255, 51));
  const struct {
    const char* Why;
    QImage Picture;
    double Opacity;
    QColor Seen;
  } cases[] = {{"opaque", filled(Qt::white), 1, Qt::white},
               {"faded", filled(Qt::white), 0.2, QColor(51, 51, 51)},
               {"translucent", translucent, 1, QColor(51, 51, 51)}};
  ImageEx& image = Show("Picture { width: 100; height: 100 }");
  for (const auto& c : cases) {
    image.setOpacity(c.Opacity);
    WaitFor(image.SetSourceAsync(PictureSource(EncodePng(c.Picture))));
    for (const int y : {1, 9, 10, 11, 50}) EXPECT_EQ(At(50, y), c.Seen) << c.Why << " at " << y;
  }
}

TEST_F(Pictures, ABackgroundHidesAllBelowIt) {
  ImageEx& image = Show("BackgroundImage { width: 200; height: 100; ground: 'blue' }");
  image.parentItem()->window()->setColor(Qt::green);
  const struct {
    const char* Why;
    QColor Picture, Seen;
  } cases[] = {{"opaque", Qt::red, Qt::red}, {"the ground shows through", Qt::transparent, Qt::blue}};
  for (const auto& c : cases) {
    QImage pixels(40, 40, QImage::Format_ARGB32_Premultiplied);
    pixels.fill(c.Picture);
    WaitFor(image.SetSourceAsync(PictureSource(EncodePng(pixels))));
    EXPECT_EQ(At(0, 0), c.Seen) << c.Why;
    EXPECT_EQ(At(199, 99), c.Seen) << c.Why;
  }
}

TEST_F(Pictures, AViewMayGoWhileItsPictureLoads) {
  const LogRecorder log;
  const auto slow = std::make_shared<SlowFile>();
  const Task<> load = Show("ImageEx { width: 100; height: 100 }").SetSourceAsync(PictureSource(slow));
  Settle();
  Window.ShowQml("Item {}");
  slow->Arrive(Qt::red);
  WaitFor(load);
  EXPECT_EQ(log.Troubles(), QStringList());
}

TEST_F(Pictures, AMaskCutsThePictureAndOtherMarkupGivesTheFallback) {
  ImageEx& image = Show(R"(MaskedImage { width: 100; height: 100; mask: "<Ellipse/>" })");
  image.setProperty("imageSource", QVariant::fromValue(png(Qt::blue)));
  EXPECT_EQ(At(95, 50), QColor(Qt::blue));
  EXPECT_EQ(At(95, 28), QColor(Qt::black));
  EXPECT_EQ(image.PaintedRect(), QRectF(0, 25, 100, 50));

  image.setProperty("mask", "<Button/>");
  EXPECT_EQ(At(50, 50), QColor(Qt::red));
  EXPECT_EQ(image.PaintedRect(), QRectF(25, 25, 50, 50));
}

}  // namespace
}  // namespace Ivra::Testing
