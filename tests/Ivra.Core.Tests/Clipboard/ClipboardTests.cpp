#include <gtest/gtest.h>
#include <QBuffer>
#include <QImageReader>
#include <QMimeData>

#include "Ivra.Core/Clipboard/ClipboardService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/HttpServer.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

struct FakeClipboard final : Platform::Clipboard {
  const QMimeData* Content() const override { return &Data; }
  bool IsProgramInForeground() const override { return IsInFront; }

  QMimeData Data;
  bool IsInFront = true;
};

/// Its width tells it from the others. Padding after a picture's end does not disturb a reader.
QByteArray Encoded(const char* format, int width, qsizetype paddedTo = 0) {
  QImage image(width, 1, QImage::Format_RGB32);
  image.fill(Qt::red);
  QBuffer buffer;
  image.save(&buffer, format);
  return buffer.data().leftJustified(paddedTo, '\0');
}

class Pasting : public testing::Test {
 protected:
  Pasting() { Ioc::Instance().Register<Framework::HttpClientService>(); }

  /// "name, real format and width" of the file that comes of it.
  QString Paste() const {
    const auto file = WaitFor(service.GetContentAsTempImageFileAsync());
    if (!file) return "nothing";
    QImageReader reader(file->Path().ToString());
    reader.setDecideFormatFromContent(true);
    EXPECT_EQ(file->Path().Parent(), ApplicationData::TemporaryFolder());
    return QString("%1 %2 %3").arg(file->Name(), QString::fromUtf8(reader.format())).arg(reader.size().width());
  }

  bool CanPasteAfterChange() const {
    Q_EMIT clipboard->changed();
    Settle();
    return service.CanPasteAsImage();
  }

  LogRecorder log;
  TempFolder disk;
  std::shared_ptr<FakeClipboard> clipboard = std::make_shared<FakeClipboard>();
  QMimeData& data = clipboard->Data;
  ClipboardService service{clipboard};
};

TEST_F(Pasting, ACopiedPictureFileIsThatVeryFile) {
  QList<QUrl> copied{disk.Write("a.gif").ToUrl(), disk.MakeFolder("folder.png").ToUrl(),
                     QUrl("https://example.org/a.png")};
  data.setUrls(copied);
  EXPECT_FALSE(CanPasteAfterChange());
  EXPECT_EQ(Paste(), "nothing");

  data.setUrls(copied << disk.Write("b.PNG").ToUrl());
  EXPECT_TRUE(CanPasteAfterChange());
  EXPECT_EQ(WaitFor(service.GetContentAsTempImageFileAsync())->Path(), disk / "b.PNG");
}

TEST_F(Pasting, TheClipboardIsOnlyLookedAtFromTheFront) {
  clipboard->IsInFront = false;
  data.setData("image/png", Encoded("png", 1));
  EXPECT_FALSE(CanPasteAfterChange());
  clipboard->IsInFront = true;
  EXPECT_TRUE(CanPasteAfterChange());
}

TEST_F(Pasting, TakesTheBestFormat) {
  const struct {
    const char* Why;
    QMap<QString, QByteArray> Formats;
    const char* Pasted;
  } cases[] = {
      {"a large PNG",
       {{"png", Encoded("png", 1, 600'000)}, {"jpeg", Encoded("jpeg", 2, 250'000)}},
       "clipboard.jpg jpeg 2"},
      {"saves too little",
       {{"png", Encoded("png", 1, 600'000)}, {"jpeg", Encoded("jpeg", 2, 310'000)}},
       "clipboard.png png 1"},
      {"a small PNG", {{"png", Encoded("png", 3, 400'000)}, {"jpeg", Encoded("jpeg", 2)}}, "clipboard.png png 3"},
      {"another format", {{"bmp", Encoded("bmp", 4)}}, "clipboard.jpg jpeg 4"},
  };
  for (const auto& c : cases) {
    data.clear();
    for (const auto& [format, bytes] : c.Formats.asKeyValueRange()) data.setData("image/" + format, bytes);
    EXPECT_EQ(Paste(), c.Pasted) << c.Why;
  }

  data.clear();
  data.setImageData(QImage::fromData(Encoded("png", 5)));
  EXPECT_EQ(Paste(), "clipboard.jpg jpeg 5");
  data.setData("image/png", "rubbish");
  EXPECT_THROW(Paste(), InvalidDataException);
}

TEST_F(Pasting, APictureFromAWebPageComesAsItsOriginalIfThatIsSound) {
  HttpServer server;
  const auto route = [&](const char* path, int status, QByteArray body, const char* type) {
    return server.Route(path, HttpResponse{.Status = status, .Body = body, .Headers = {{"Content-Type", type}}})
        .toString();
  };
  const char* const fallback = "clipboard.png png 1";
  const struct {
    const char* Why;
    QString Address;
    const char* Pasted;
  } cases[] = {
      {"offered under its format", "https://unreachable.invalid/img/Logo.png", "Logo.png png 1"},
      {"downloaded", route("/Photo.php", 200, Encoded("jpeg", 2), "image/jpeg; q=1"), "Photo.jpeg jpeg 2"},
      {"downloaded and converted", route("/Scan.bmp", 200, Encoded("bmp", 3), "image/bmp"), "Scan.jpg jpeg 3"},
      {"a name that climbs", "https://unreachable.invalid/..%5C..%5Cx.png", ".._.._x.png png 1"},
      {"an error status", route("/gone.jpg", 404, Encoded("jpeg", 4), "image/jpeg"), fallback},
      {"a sign-in page", route("/login.jpg", 200, "<html/>", "image/jpeg"), fallback},
      {"a local file", disk.Write("secret.jpg", Encoded("jpeg", 5)).ToUrl().toString(), fallback},
      {"a relative address", "img/a.jpg", fallback},
  };
  data.setData("image/png", Encoded("png", 1));
  for (const auto& c : cases) {
    data.setHtml(
        QString(R"(<p><img alt="a" src="%1"><img src="https://unreachable.invalid/second.png"></p>)").arg(c.Address));
    EXPECT_EQ(Paste(), c.Pasted) << c.Why;
  }
}

}  // namespace
}  // namespace Ivra::Testing
