#include <QPainter>

#include "../TestKinds.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Images/Thumbnails.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::Testing {
namespace {

using Images = ContentTest;

/// Upright stripes of equal width.
QImage Stripes(QSize size, const std::vector<QColor>& colors) {
  QImage image(size, QImage::Format_RGB32);
  const int width = size.width() / static_cast<int>(colors.size());
  for (int i = 0; i < std::ssize(colors); ++i) QPainter(&image).fillRect(i * width, 0, width, size.height(), colors[i]);
  return image;
}

QByteArray Png(QSize size, const std::vector<QColor>& colors = {Qt::red}) { return EncodePng(Stripes(size, colors)); }

TEST_F(Images, AFileIsMeasuredOnceAndOnlyWhenAsked) {
  const auto image = ImageInfo::Of(disk.File("a.png")), rubbish = ImageInfo::Of(disk.File("b.png"));
  disk.Write("a.png", Png(ImageInfo::FailureSize));
  disk.Write("b.png", "rubbish");
  EXPECT_EQ(image->Size(), std::nullopt);
  EXPECT_TRUE(WaitFor(image->EnsureSizeLoadedAsync()));
  EXPECT_FALSE(WaitFor(rubbish->EnsureSizeLoadedAsync()));

  disk.Write("b.png", Png({30, 20}));
  EXPECT_FALSE(WaitFor(rubbish->EnsureSizeLoadedAsync()));
  EXPECT_EQ(rubbish->Size(), ImageInfo::FailureSize);
  EXPECT_EQ(WaitFor(ImageService::GetInfoAsync(disk.File("b.png"), true))->Size(), QSize(30, 20));
}

TEST_F(Images, APictureInMemoryServesSeveralReadersAtOnce) {
  const auto image = WaitFor(ImageService::GetInfoAsync(Png({40, 20})));
  EXPECT_EQ(image->Size(), QSize(40, 20));
  const auto whole = image->GetSoftwareBitmapAsync(), small = image->GetSoftwareBitmapAsync(10, 90);
  EXPECT_EQ(WaitFor(whole).size(), QSize(40, 20));
  EXPECT_EQ(WaitFor(small).size(), QSize(5, 10));

  EXPECT_EQ(WaitFor(ImageService::GetInfoAsync(QByteArray())), nullptr);
  EXPECT_EQ(WaitFor(ImageService::GetInfoAsync(QByteArray("rubbish")))->Size(), std::nullopt);
  const auto thumbnail = WaitFor(ImageService::GetInfoAsync(Stripes({4, 2}, {Qt::red}), QSize(4000, 2000)));
  EXPECT_TRUE(WaitFor(thumbnail->EnsureSizeLoadedAsync()));
  EXPECT_EQ(thumbnail->Size(), QSize(4000, 2000));
}

TEST_F(Images, ASmallFileCannotUnfoldIntoAGigabyte) {
  QImage blank(17'000, 17'000, QImage::Format_Mono);
  blank.setColorTable({qRgb(0, 0, 0), qRgb(255, 255, 255)});
  blank.fill(0);
  const auto image = WaitFor(ImageService::GetInfoAsync(EncodePng(blank)));
  EXPECT_EQ(image->Size(), blank.size());
  EXPECT_THROW(WaitFor(image->GetSoftwareBitmapAsync()), InvalidDataException);
}

TEST_F(Images, TheAverageColorLeavesOutWhatIsGrey) {
  const struct {
    const char* Why;
    QByteArray File;
    QColor Average;
  } cases[] = {
      {"only grey", Png({20, 10}, {Qt::white, QColor(100, 110, 115)}), Qt::black},
      {"just colourful enough", Png({20, 10}, {Qt::gray, QColor(100, 116, 100)}), QColor(100, 116, 100)},
      {"sampled, not blended", Png({1200, 900}, {Qt::red, Qt::white, Qt::blue}), QColor(127, 0, 127)},
      {"flatter than one row of samples", Png({900, 1}), Qt::red},
      {"no picture", "rubbish", QColor(0, 0, 0, 0)},
  };
  for (const auto& c : cases) {
    disk.Write("a.png", c.File);
    EXPECT_EQ(WaitFor(ImageService::GetAverageColorAsync(disk.File("a.png"))), c.Average) << c.Why;
  }
  disk.Write("a.jpg", EncodeJpeg(Stripes({1600, 900}, {Qt::blue})));
  EXPECT_GT(WaitFor(ImageService::GetAverageColorAsync(disk.File("a.jpg"))).blue(), 250);
  EXPECT_EQ(log.Troubles().filter("failed to determine average color of ").size(), 1);
}

TEST_F(Images, AMaskThatCannotBeReadLeavesThePictureWhole) {
  const QByteArray disc = R"(<Ellipse Width="5" Height="5" Fill="#0000FF"/>)";
  const struct {
    const char* Name;
    QByteArray Markup;
    const char* Warning;
  } cases[] = {
      {"Star.KVXAML", disc, nullptr},
      {"star.xaml", disc, "Unknown mask file type: .xaml"},
      {"torn.kvxaml", "<Ellipse", "failed to load shape"},
  };
  for (const auto& c : cases) {
    const LogRecorder warnings;
    disk.Write(c.Name, c.Markup);
    const auto mask = WaitFor(ImageService::GetMaskInfoAsync(disk.File(c.Name)));
    const QPainterPath outline = Framework::ReadShape(mask->GetXaml()).value().StretchedOver({0, 0, 100, 100});
    EXPECT_EQ(outline.contains(QPointF(1, 1)), c.Warning != nullptr) << c.Name;
    EXPECT_TRUE(c.Warning ? warnings.Contains(c.Warning) : warnings.Troubles().isEmpty()) << c.Name;
  }
}

TEST_F(Images, UniversesAndGroupsFindTheirThumbnails) {
  for (const char* name : {"Own_icon.png", "own_PREVIEW.webp", "Shoes_preview.jpg", "Retail, Shoes, Summer/_icon.png",
                           "Cars, A bare/icon.png", "Cars, A bare/_icon.gif", "Cars, Coupé/_Preview.JPEG"})
    disk.Write(name);
  const auto all = WaitFor(
      Thumbnails::GetAllThumbailsAsync(disk.Folder(), {"Own", "2026 Own", "Retail", "Shoes", "Cars", "None", "None"}));
  const auto described = [&](const char* group) { return all.value(group).ToString().remove(disk.Path().ToString()); };

  EXPECT_EQ(all.size(), 6);
  EXPECT_EQ(described("Own"), "Icon /Own_icon.png");
  EXPECT_EQ(described("2026 Own"), "Icon /Own_icon.png");
  EXPECT_NE(all["Own"].Preview, nullptr);
  EXPECT_EQ(described("Retail"), "Preview /Shoes_preview.jpg");
  EXPECT_EQ(described("Cars"), "Preview /Cars, Coupé/_Preview.JPEG");
  EXPECT_EQ(all["None"].MainThumbnailType(), ThumbnailType::None);

  EXPECT_EQ(WaitFor(Thumbnails::CreateAsync(disk.Folder("missing"))).MainThumbnailType(), ThumbnailType::None);
  EXPECT_TRUE(log.Contains("failed to read previews for universe"));
}

}  // namespace
}  // namespace Ivra::Testing
