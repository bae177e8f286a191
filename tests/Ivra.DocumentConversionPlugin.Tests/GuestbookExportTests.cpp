#include <gmock/gmock.h>

#include "Ivra.DocumentConversionPlugin/Export/GuestbookExporter.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace DocumentConversionPlugin;
using testing::ElementsAre;

struct GuestbookExport : testing::Test {
  /// Paints each double page in the colour that its texts name.
  static GuestbookSpread Compose(const QImage& background, const QString& left, const QString& right) {
    if (left == u"fail") throw Exception("Out of ink.");
    GuestbookSpread spread{background, left == u"torn"};
    if (!(left + right).isEmpty()) spread.Picture.fill(QColor(left + right));
    return spread;
  }
  void Export(const QStringList& pages) {
    QImage book(300, 200, QImage::Format_RGB32);
    book.fill(Qt::white);
    const auto output = std::make_shared<MemoryStream>();
    WaitFor(GuestbookExporter().ExportGuestbookToPdfAsync(
        pages, FileAt(Files.Write("book.png", EncodePng(book))),
        {.Stream = output, .OnSkipped = [this](const QString& message) { Skipped << message; }}, Compose));
    File = Files.Write("book.pdf", output->Bytes());
  }
  std::vector<std::string> Colors() const {
    std::vector<std::string> colors;
    for (int page = 0; page < std::ssize(ReadPdf(File)); ++page) {
      const QColor color = DrawPdfPage(File, page, 30).pixelColor(10, 10);
      colors.push_back(color.red() > 200 && color.green() > 200 ? "white" : color.red() > 200 ? "red" : "blue");
    }
    return colors;
  }

  LogRecorder Log;
  TempFolder Files;
  FilePath File;
  QStringList Skipped;
};

TEST_F(GuestbookExport, WritesAPageForEachTwoInTheirOrder) {
  Export({"re", "d", "blue", "", "", "", "red"});
  EXPECT_THAT(Colors(), ElementsAre("red", "blue", "white", "red"));
  EXPECT_EQ(ReadPdf(File)[0].Size, QSizeF(300, 200));
  EXPECT_TRUE(Skipped.isEmpty());
}

TEST_F(GuestbookExport, TellsOfEachPageThatIsMissingOrDamagedAndFailsWithoutAny) {
  Export({"red", "", "fail", "", "torn", "", "blue", ""});
  EXPECT_EQ(ReadPdf(File).size(), 3);
  EXPECT_EQ(Skipped, QStringList({"Double page 2 was left out. Out of ink.",
                                  "Double page 3 is damaged: only a part of it could be exported."}));
  EXPECT_THROW(Export({"fail", "", "fail"}), Exception);
}

}  // namespace
}  // namespace Ivra::Testing
