#include <QBuffer>
#include <QColorSpace>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <QRandomGenerator>
#include <future>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

/// Red on the left, blue on the right.
QImage picture(int width, int height) {
  QImage image(width, height, QImage::Format_RGB32);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) image.setPixelColor(x, y, x < width / 2 ? Qt::red : Qt::blue);
  return image;
}

QImage decode(const QByteArray& bytes, std::optional<int> maxSize = {}, int rotation = 0) {
  return WaitFor(DecodeImageAsync(std::make_shared<MemoryStream>(bytes), maxSize, rotation));
}

TEST(Imaging, DecodingOnlyShrinksAndEncodingAlsoEnlarges) {
  const struct {
    QSize Size;
    int MaxSize;
    QSize Decoded, Encoded;
  } cases[] = {{{400, 300}, 100, {100, 75}, {100, 75}},
               {{100, 300}, 1000, {100, 300}, {333, 1000}},
               {{900, 2}, 100, {100, 1}, {100, 1}}};
  for (const auto& c : cases) {
    const QImage image = picture(c.Size.width(), c.Size.height());
    EXPECT_EQ(decode(EncodePng(image), c.MaxSize).size(), c.Decoded);
    EXPECT_EQ(decode(EncodeJpeg(image), c.MaxSize).size(), c.Decoded);
    EXPECT_EQ(decode(EncodeJpeg(image, c.MaxSize)).size(), c.Encoded);
  }
  EXPECT_THROW(decode("no picture"), InvalidDataException);
}

TEST(Imaging, ShrinksAPhotoThatWouldTakeTooMuchMemory) {
  const QByteArray photo = EncodeJpeg(picture(1000, 800));
  EXPECT_EQ(decode(photo).size(), QSize(1000, 800));
  const QScopeGuard restoring([limit = QImageReader::allocationLimit()] { QImageReader::setAllocationLimit(limit); });
  QImageReader::setAllocationLimit(1);
  EXPECT_EQ(decode(photo).size(), QSize(500, 400));
}

TEST(Imaging, TurnsByTheOrientationTagAndByQuarters) {
  const QByteArray png = EncodePng(picture(40, 20));
  EXPECT_EQ(decode(png, {}, 90).pixelColor(10, 35), QColor(Qt::blue));
  EXPECT_EQ(decode(png, {}, -90).pixelColor(10, 35), QColor(Qt::red));
  EXPECT_EQ(decode(png, {}, 45).size(), QSize(40, 20));

  QBuffer tagged;
  QImageWriter writer(&tagged, "tiff");
  writer.setTransformation(QImageIOHandler::TransformationRotate90);
  ASSERT_TRUE(writer.write(picture(40, 20)));
  const TempFolder disk;
  const auto file = FileAt(disk.Write("misnamed.jpg", tagged.data()));
  EXPECT_EQ(WaitFor(file->GetImagePropertiesAsync()).Height, 40);
  EXPECT_EQ(WaitFor(file->GetScaledImageAsThumbnailAsync(10)).value_or(QImage()).size(), QSize(5, 10));
  EXPECT_EQ(WaitFor(file->OpenReadWithContentTypeAsync())->ContentType(), "image/jpeg");
}

TEST(Imaging, TurnsAPngAndAWebpByTheirExifOrientation) {
  // Written by another program: 3 x 2 pixels, of which the first is red, to be turned by a quarter.
  const QByteArray png = QByteArray::fromBase64(
      "iVBORw0KGgoAAAANSUhEUgAAAAMAAAACCAIAAAASFvFNAAAAGmVYSWZNTQAqAAAACAABARIAAwAAAAEABgAAAAAAANZnS2kAAAAXSURBVHjaBc"
      "EBAQAAAIIg+j/aQBCNgAMy6wP+9+06awAAAABJRU5ErkJggg==");
  QByteArray webp = QByteArray::fromBase64(
      "UklGRlIAAABXRUJQVlA4WAoAAAAIAAAAAgAAAQAAVlA4TBIAAAAvAkAAAA8Q87//8x8OJiCi/xFFWElGGgAAAE1NACoAAAAIAAEBEgADAAAAAQ"
      "AGAAAAAAAA");
  EXPECT_EQ(decode(png), decode(webp));

  const QPoint topLeft(0, 0), topRight(1, 0), bottomLeft(0, 1), bottomRight(1, 1);
  const std::array redCorners{topLeft, topRight, bottomRight, bottomLeft, topLeft, topRight, bottomRight, bottomLeft};
  for (int orientation = 1; orientation <= 8; ++orientation) {
    webp[webp.size() - 7] = static_cast<char>(orientation);
    const QSize size = orientation < 5 ? QSize(3, 2) : QSize(2, 3);
    QBuffer buffer(&webp);
    buffer.open(QIODevice::ReadOnly);
    EXPECT_EQ(Framework::ReadImageSize(buffer), size) << orientation;
    const QImage image = decode(webp);
    ASSERT_EQ(image.size(), size) << orientation;
    const QPoint corner = redCorners.at(orientation - 1);
    EXPECT_EQ(image.pixelColor(corner.x() * (size.width() - 1), corner.y() * (size.height() - 1)), QColor(Qt::red))
        << orientation;
  }
}

TEST(Imaging, ReadsTheSizeOfALargePngInAFewSteps) {
  struct Counted final : QBuffer {
    qint64 readData(char* data, qint64 count) override {
      ++Reads;
      return QBuffer::readData(data, count);
    }
    int Reads = 0;
  } device;
  QImage noise(800, 600, QImage::Format_RGB32);
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.bits()), noise.sizeInBytes() / 4);
  QByteArray png = EncodePng(noise);  // Its pixels fill some 180 blocks.
  // Some programs write the EXIF block behind them.
  png.insert(png.size() - 12, QByteArray::fromHex("0000001A 65584966 4D4D002A 00000008 0001 0112 0003 00000001 00060000"
                                                  "00000000 D6674B69"));
  device.setData(png);
  device.open(QIODevice::ReadOnly);
  EXPECT_EQ(Framework::ReadImageSize(device), QSize(600, 800));
  EXPECT_LT(device.Reads, 50);
}

TEST(Imaging, APictureOnASilentDiskHoldsUpNoOther) {
  const auto png = std::make_shared<MemoryStream>(EncodePng(picture(4, 3)));
  std::promise<void> silence;
  const auto isAsked = std::make_shared<std::atomic_bool>(false);
  const auto wait = [isAsked, answer = silence.get_future().share()](qint64, qint64) {
    *isAsked = true;
    answer.wait();
    return QByteArray();
  };
  const auto late = RunInBackground([disk = Framework::BlockingReader{1000, wait}] {
    disk.WithDevice([](QIODevice& device) { Framework::ReadImageSize(device); });
  });
  WaitUntil([&] { return isAsked->load(); });
  EXPECT_NO_THROW(WaitFor(WithTimeout(DecodeImageAsync(png), 10s, "It waits for the other.")));
  silence.set_value();
  EXPECT_THROW(WaitFor(late), InvalidDataException);
}

TEST(Imaging, ReadsNoDrawing) {
  const TempFolder disk;
  const FilePath secret = disk.Write("secret.png", EncodePng(picture(40, 20)));
  const QByteArray drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"
      width="40" height="20"><image width="40" height="20" xlink:href=")" +
                             secret.ToString().toUtf8() + "\"/></svg>";
  EXPECT_THROW(decode(drawing), InvalidDataException);
  const auto photo = FileAt(disk.Write("photo.png", drawing));
  EXPECT_THROW(WaitFor(photo->GetImagePropertiesAsync()), InvalidDataException);
  EXPECT_FALSE(WaitFor(photo->GetScaledImageAsThumbnailAsync(10)));
}

TEST(Imaging, ClearsOneColourOfADeepPng) {
  const QImage image = decode(
      QByteArray::fromBase64("iVBORw0KGgoAAAANSUhEUgAAAAIAAAABEAIAAAAr0DSeAAAABnRSTlMSNFZ4mryJ5E7mAAAAFUlEQVR4nGMQMgmr"
                             "mLXn//8GBgYGACGeBOlXzT/HAAAAAElFTkSuQmCC"));
  ASSERT_EQ(image.size(), QSize(2, 1));
  EXPECT_EQ(image.pixelColor(0, 0).alpha(), 0);
  EXPECT_EQ(image.pixelColor(1, 0).name(), "#ff8000");
}

TEST(Imaging, ShrinksWhatIsSeenAndNotWhatIsStored) {
  QImage disc(600, 600, QImage::Format_ARGB32);
  disc.fill(Qt::transparent);  // That is black, too.
  QPainter painter(&disc);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(Qt::white);
  painter.drawEllipse(disc.rect());
  painter.end();

  QImage sheet(600, 600, QImage::Format_Indexed8);
  QList<QRgb> palette{qRgb(250, 250, 250)};
  for (int shade = 1; shade < 256; ++shade) palette += qRgb(255 - shade, shade, 0);
  sheet.setColorTable(palette);
  sheet.fill(0);
  for (int y = 0; y < 280; ++y)
    for (int x = 0; x < 600; ++x) sheet.setPixel(x, y, x * y % 256);  // More colours than a palette has, once blended.

  const struct {
    const char* Why;
    QImage Picture;
    int Darkest;
  } cases[] = {{"clear pixels have no colour", disc, 254}, {"a palette is too small", sheet, 250}};
  for (const auto& c : cases) {
    const QImage shrunk = Framework::OnGround(decode(EncodePng(c.Picture), 250));
    int darkest = 255;
    for (int y = shrunk.height() / 2; y < shrunk.height(); ++y)
      for (int x = 0; x < shrunk.width(); ++x) darkest = std::min(darkest, qGreen(shrunk.pixel(x, y)));
    EXPECT_GE(darkest, c.Darkest) << c.Why;
  }
}

TEST(Imaging, ShowsPrintingInksAsTheyLookOnPaper) {
  const struct {
    const char* Why;
    QByteArray Jpeg;
    QColor Seen;
  } cases[] = {{"a sky without a profile",
                "/9j/7gAOQWRvYmUAZAAAAAAA/9sAQwADAgIDAgIDAwMDBAMDBAUIBQUEBAUKBwcGCAwKDAwLCgsLDQ4SEA0OEQ4LCxAWEBETFBUV"
                "FQwPFxgWFBgSFBUU/8AAFAgACAAIBEMRAE0RAFkRAEsRAP/EABUAAQEAAAAAAAAAAAAAAAAAAAgJ/8QAFBABAAAAAAAAAAAAAAAA"
                "AAAAAP/aAA4EQwBNAFkASwAAPwCXQaHgqm//2Q==",
                QColor(27, 79, 146)},
               {"its profile says that the first ink is green",
                "/9j/7gAOQWRvYmUAZAAAAAAA/+IBcElDQ19QUk9GSUxFAAEBAAABYAAAAAACQAAAcHJ0ckNNWUtMYWIgAAAAAAAAAAAAAAAAYWNz"
                "cAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAPbWAAEAAAAA0y0AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"
                "AAAAAAAAAAAAAAAAAAAAAAACQTJCMAAAAJwAAACwd3RwdAAAAUwAAAAUbWZ0MgAAAAAEAwIAAAEAAAAAAAAAAAAAAAAAAAABAAAA"
                "AAAAAAAAAAAAAAAAAQAAAAIAAgAA//8AAP//AAD//wAA////AIABf/oAAIAAgAD45nBA3WAAAIAAgACZb92OQ3oAAIAAgACKctDR"
                "xeEAAIAAgACMAUnat04AAIAAgACMAUnat04AAIAAgAAAAIAAgAAAAIAAgAAAAIAAgAAAAIAAgAAAAP//AAD//wAA//9YWVogAAAA"
                "AAAA9tYAAQAAAADTLf/bAEMAAwICAwICAwMDAwQDAwQFCAUFBAQFCgcHBggMCgwMCwoLCw0OEhANDhEOCwsQFhARExQVFRUMDxcY"
                "FhQYEhQVFP/AABQIAAgACARDEQBNEQBZEQBLEQD/xAAUAAEAAAAAAAAAAAAAAAAAAAAJ/8QAFBABAAAAAAAAAAAAAAAAAAAAAP/a"
                "AA4EQwBNAFkASwAAPwAqiplTKm//2Q==",
                QColor(0, 153, 0)}};
  for (const auto& c : cases) {
    const QImage photo = decode(QByteArray::fromBase64(c.Jpeg));
    ASSERT_EQ(photo.size(), QSize(8, 8)) << c.Why;
    const QColor seen = photo.pixelColor(4, 4);
    EXPECT_TRUE(std::abs(seen.red() - c.Seen.red()) < 4 && std::abs(seen.green() - c.Seen.green()) < 4 &&
                std::abs(seen.blue() - c.Seen.blue()) < 4)
        << c.Why << ": " << seen.name().toStdString();
  }
}

TEST(Imaging, ShowsPhotosInTheColoursThatTheirCameraSaw) {
  const QColor red(200, 40, 40);
  QColorSpace sameAsTheScreens(QColorSpace::Primaries::SRgb, 2.2F);
  const struct {
    const char* Why;
    QColorSpace Space;
    bool IsConverted;
  } cases[] = {{"Adobe RGB", QColorSpace::AdobeRgb, true},
               {"Display P3", QColorSpace::DisplayP3, true},
               {"a screen's", QColorSpace::SRgb, false},
               {"as good as a screen's", sameAsTheScreens, false},
               {"no profile", {}, false}};
  for (const auto& c : cases) {
    QImage photo(32, 32, QImage::Format_RGB32);
    photo.fill(red);
    photo.setColorSpace(QColorSpace::SRgb);
    if (c.IsConverted) photo.convertToColorSpace(c.Space);
    photo.setColorSpace(c.Space);
    for (const QByteArray& file : {EncodePng(photo), EncodeJpeg(photo, {}, 1)}) {
      const QColor seen = decode(file).pixelColor(16, 16);
      EXPECT_LE(std::max({std::abs(seen.red() - 200), std::abs(seen.green() - 40), std::abs(seen.blue() - 40)}), 2)
          << c.Why << ": " << seen.name().toStdString();
    }
  }

  // A camera's file, which has no profile.
  QImage numbers(32, 32, QImage::Format_RGB32);
  numbers.fill(QColor(172, 44, 43));
  QByteArray jpeg = EncodeJpeg(numbers, {}, 1);
  jpeg.insert(2, QByteArray::fromHex("FFE1 001E 457869660000 49492A0008000000 0100 0100 0200 04000000 52303300"));
  EXPECT_NEAR(decode(jpeg).pixelColor(16, 16).red(), 200, 3);
}

TEST(Imaging, LeavesNoTailOfALongerFile) {
  const TempFolder disk;
  WaitFor(ToJpegAsync(picture(8, 8), FileAt(disk.Write("a.jpg", QByteArray(100'000, 'x'))), 0.8));
  EXPECT_TRUE(disk.Read("a.jpg").endsWith("\xFF\xD9"));
  const auto stream = std::make_shared<MemoryStream>(QByteArray(100'000, 'x'));
  WaitFor(ToStreamAsync(picture(8, 8), stream, {}, false));
  EXPECT_TRUE(stream->Bytes().endsWith("\xFF\xD9"));
}

TEST(MediaProbe, ReadsAVideosLengthSizeAndFrame) {
  const QByteArray redFrame = "FRAME\n" + QByteArray(64 * 32, 81) + QByteArray(512, 90) + QByteArray(512, '\xF0');
  const TempFolder disk;
  const QByteArray film = "YUV4MPEG2 W64 H32 F10:1 Ip A1:1 C420\n" + redFrame.repeated(20);
  const auto file = FileAt(disk.Write("clip.avi", film));
  const IvraVideoProperties video = WaitFor(file->GetVideoPropertiesAsync());
  EXPECT_EQ(QSize(video.Width, video.Height), QSize(64, 32));
  EXPECT_EQ(video.Duration.count(), 2000);
  const QImage still = WaitFor(file->GetScaledImageAsThumbnailAsync(30)).value_or(QImage());
  ASSERT_EQ(still.size(), QSize(30, 15));
  EXPECT_TRUE(still.pixelColor(29, 14).red() > 240 && still.pixelColor(29, 14).blue() < 16);
  EXPECT_FALSE(WaitFor(file->GetMusicPropertiesAsync()));
  EXPECT_TRUE(WaitFor(FileAt(disk.Write("clip.ts", film))->GetScaledImageAsThumbnailAsync(30)))
      << "translations have that name too";
}

TEST(MediaProbe, ReadsASoundsLength) {
  const QByteArray header = QByteArray::fromHex(
      "52494646 642f0000 57415645 666d7420 10000000 01000100 401f0000 401f0000"
      "01000800 64617461 e02e0000");
  const TempFolder disk;
  const auto file = FileAt(disk.Write("tone.wav", header + QByteArray(12'000, '\x80')));
  EXPECT_EQ(WaitFor(file->GetMusicPropertiesAsync()).value_or(IvraMusicProperties()).Duration.count(), 1500);
  EXPECT_EQ(WaitFor(file->GetVideoPropertiesAsync()).Width, 0);
  EXPECT_FALSE(WaitFor(file->GetScaledImageAsThumbnailAsync(30)));
}

TEST(Thumbnails, AreNothingRatherThanAFailure) {
  const TempFolder disk;
  disk.Write("broken.mp4", "rubbish");
  disk.Write("broken.png", EncodePng(picture(50, 50)).left(30));
  for (const char* name : {"broken.mp4", "broken.png", "gone.jpg"})
    EXPECT_FALSE(WaitFor(disk.File(name)->GetScaledImageAsThumbnailAsync(30))) << name;
}

}  // namespace
}  // namespace Ivra::Testing
