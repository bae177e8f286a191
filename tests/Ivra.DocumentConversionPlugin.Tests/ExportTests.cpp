#include <gtest/gtest.h>
#include <QPainter>

#include "Ivra.DocumentConversionPlugin/Export/SlideshowExporter.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Support/LogRecorder.h"
#include "Support/Matchers.h"
#include "Support/Project/FakeExportHelper.h"
#include "Support/Project/OpenProject.h"
#include "Support/SampleDocuments.h"

namespace Ivra::Testing {
namespace {

using namespace DocumentConversionPlugin;
using testing::AllOf, testing::ElementsAre;

struct Blank final : Sdk::IItemExtension {
  void Setup(Item&) override {}
};

/// Its instances leave as their own file, with what was done to them.
struct PdfPlugin final : Sdk::IItemExtensionPlugin, Sdk::IExportableItemPlugin {
  static constexpr auto Id = "Test.PdfPlugin";

  void Initialize(Info& kind) override {
    kind.SetExtension<Blank>();
    kind.AddIdentifier(ResourceStoreType::File, {"pdf"});
  }
  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".PDF"; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1; }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override {
    return Exporter.AddAnnotationToPdfAsync(instance->Item()->Resource()->File(), data, instance, helper);
  }

  SlideshowExporter Exporter;
};

struct Export : testing::Test {
  Export() {
    Project.Register<PdfPlugin>();
    Project.Write("a.pdf", Original);
    Project.Write("broken.pdf", "rubbish");
    Project.Write("moved.pdf", Original);
  }

  std::shared_ptr<IItemInstance> Show(const QString& path, JsonObject data = {}) {
    return Project.Show(path, std::move(data))->Instance();
  }
  /// Of a kind that has no PDF of its own.
  std::shared_ptr<IItemInstance> ShowOther(JsonObject data = {}) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    kind->SetExtension<Blank>();
    return Project.Show(Project.MakeItem(kind), std::move(data))->Instance();
  }
  static void Ink(IItemInstance& instance, const QString& page) {
    WaitFor(instance.GetOrCreatePage(page)->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {})));
  }
  ExportData Data() {
    Output = std::make_shared<MemoryStream>();
    return {.Stream = Output, .OnSkipped = [this](const QString& message) { Skipped << message; }};
  }
  std::vector<PdfPage> Pages() { return ReadPdf(Project.Files.Write("out.pdf", Output->Bytes())); }
  QImage Picture(int index) { return DrawPdfPage(Project.Files.Write("out.pdf", Output->Bytes()), index, 100); }
  bool HasInk(int index) {
    const QImage page = Picture(index);
    return Resembles(page.pixelColor(page.width() - 4, page.height() - 4), FakeExportHelper::InkColor);
  }

  const QByteArray Original =
      SamplePdf({{Qt::yellow, LinkEntry("/Dest /End")}, {Qt::cyan, "/Rotate 90"}}, "/Dests << /End [6 0 R /Fit] >>");
  LogRecorder Log;
  OpenProject Project;
  SlideshowExporter Exporter;
  std::shared_ptr<FakeExportHelper> Helper = std::make_shared<FakeExportHelper>();
  std::shared_ptr<MemoryStream> Output;
  QStringList Skipped;
};

TEST_F(Export, AnUntouchedPdfLeavesByteForByte) {
  WaitFor(PdfPlugin().ExportInstanceAsync(Data(), Show("a.pdf"), Helper));
  EXPECT_EQ(Output->Bytes(), Original);
}

TEST_F(Export, TheTurnAddsToEachPagesOwnAndInkStaysInPlaceAloneOrMerged) {
  const struct {
    int Turn;
    const char *First, *Second;
  } cases[] = {{0, "top left", "top right"}, {90, "top right", "bottom right"}, {-90, "bottom left", "top left"}};
  for (const auto& c : cases)
    for (const bool isMerged : {false, true}) {
      SCOPED_TRACE(testing::Message() << c.Turn << (isMerged ? " merged" : " alone"));
      const auto instance = Show("a.pdf", {{"orientation", c.Turn}});
      Ink(*instance, "1");
      const size_t pagesBefore = instance->Pages().size();
      PdfPlugin plugin;
      WaitFor(isMerged ? Exporter.ConcatInstancesToPdfAsync({instance, Show("a.pdf")}, {}, Data(), Helper)
                       : plugin.ExportInstanceAsync(Data(), instance, Helper));

      EXPECT_EQ(MarkOf(Picture(0)), c.First);
      EXPECT_EQ(MarkOf(Picture(1)), c.Second);
      EXPECT_FALSE(HasInk(0));
      EXPECT_TRUE(HasInk(1));
      EXPECT_EQ(Helper->LastOverlaySize, c.Turn == 0 ? QSize(800, 1600) : QSize(1600, 800));
      EXPECT_EQ(instance->Pages().size(), pagesBefore);
    }
}

TEST_F(Export, APageGrowsByTheNotesBesideItAndAllElseStaysInPlace) {
  // A quarter is hidden on either side, each with a blue square: the left one reaches into the page.
  const QByteArray square = "<< /Type /Annot /Subtype /Square /F 4 /IC [0 0 1] /C [0 0 1] /Rect ";
  const QByteArray comments =  // Their windows open where the other one lies.
      "<< /Subtype /Popup /Contents (seen) /Rect [300 20 400 80] /Parent << /Rect [150 20 170 40] >> >> "
      "<< /Subtype /Popup /Contents (hidden) /Rect [150 20 170 40] /Parent << /Rect [300 20 400 80] >> >> ";
  const QByteArray page =
      "/CropBox [100 0 300 200] /TrimBox [110 10 290 190] " +
      LinkEntry("/Dest [3 0 R /Fit] >> " + comments + square + "[40 20 110 80] >> " + square + "[300 20 400 80]");
  Project.Write("cropped.pdf", SamplePdf({{Qt::yellow, page}}));
  const auto instance = Show("cropped.pdf");
  Ink(*instance, "0");
  WaitFor(PdfPlugin().ExportInstanceAsync(Data(), instance, Helper));
  const QRectF link = Pages().at(0).Links.at(0).Area;

  Helper->StickingOut = {800, 0, 400, 0};  // Of a page with 1600 pixels.
  for (const bool isMerged : {false, true}) {
    PdfPlugin plugin;
    WaitFor(isMerged ? Exporter.ConcatInstancesToPdfAsync({instance, instance}, {}, Data(), Helper)
                     : plugin.ExportInstanceAsync(Data(), instance, Helper));
    const PdfPage grown = Pages().at(0);
    EXPECT_EQ(grown.Size, QSizeF(350, 200));
    EXPECT_EQ(grown.Links.at(0).Area, link.translated(100, 0));
    EXPECT_TRUE(Output->Bytes().contains("(seen)") && !Output->Bytes().contains("(hidden)"));
    const QImage picture = DrawPdfPage(Project.Files / "out.pdf", 0, 350);
    const struct {
      QPoint Place;
      QColor Expected;
    } spots[] = {{{50, 50}, FakeExportHelper::InkColor},
                 {{50, 190}, Qt::white},
                 {{50, 150}, Qt::blue},
                 {{150, 50}, Qt::black},
                 {{150, 150}, Qt::yellow},
                 {{325, 50}, FakeExportHelper::InkColor},
                 {{325, 150}, Qt::white}};
    for (const auto& [place, expected] : spots)
      EXPECT_TRUE(Resembles(picture.pixelColor(place), expected)) << place.x() << ' ' << place.y();
  }
}

TEST_F(Export, HiddenLayersStayHiddenAndFieldsStayFilledWhenMerged) {
  Project.Write("layers.pdf", SamplePdf({{.HidesMark = true}}));
  Project.Write("form.pdf", SamplePdf({{.Field = Qt::blue}}));
  WaitFor(Exporter.ConcatInstancesToPdfAsync({Show("layers.pdf"), Show("a.pdf"), Show("form.pdf"), Show("layers.pdf")},
                                             {}, Data(), Helper));

  EXPECT_EQ(MarkOf(Picture(0)), "nowhere");
  EXPECT_EQ(MarkOf(Picture(1)), "top left");
  EXPECT_EQ(MarkOf(Picture(4)), "nowhere");
  const FilePath merged = Project.Files / "out.pdf";
  const QImage form = DrawPdfPage(DrawablePdf(merged, Project.Files / "flat.pdf"), 3, 100);
  EXPECT_TRUE(Resembles(form.pixelColor(75, 38), Qt::blue));
}

TEST_F(Export, InkLiesAboveFormFields) {
  Project.Write("form.pdf", SamplePdf({{.Field = Qt::blue}}));
  const auto form = Show("form.pdf");
  Ink(*form, "0");
  WaitFor(PdfPlugin().ExportInstanceAsync(Data(), form, Helper));

  EXPECT_TRUE(Resembles(Picture(0).pixelColor(60, 30), Qt::blue));
  EXPECT_EQ(DrawablePdf(Project.Files / "out.pdf", Project.Files / "flat.pdf"), Project.Files / "out.pdf");
  EXPECT_TRUE(HasInk(0));
}

TEST_F(Export, AMergerHasTheCoverThenEachItemKeepsJumpsAndTellsWhatItLeftOut) {
  QImage cover(300, 100, QImage::Format_RGB32);
  cover.fill(Qt::red);
  const auto moved = Show("moved.pdf");
  Disk::Delete(moved->Item()->Resource()->File()->Path());
  WaitFor(Exporter.ConcatInstancesToPdfAsync({Show("broken.pdf"), Show("a.pdf"), ShowOther(), moved}, cover, Data(),
                                             Helper));

  const std::vector<PdfPage> pages = Pages();
  ASSERT_EQ(pages.size(), 4);
  EXPECT_EQ(pages[0].Size, QSizeF(300, 100));
  EXPECT_TRUE(Resembles(Picture(0).pixelColor(50, 15), Qt::red));
  EXPECT_EQ(pages[1].Links.at(0).Target, "2");
  EXPECT_TRUE(Resembles(Picture(3).pixelColor(50, 25), FakeExportHelper::PageColor));
  EXPECT_THAT(Skipped, ElementsAre(AllOf(Says("broken"), Says("damaged")), AllOf(Says("moved"), Says("refresh"))));
}

TEST_F(Export, InAMergerEachDocumentKeepsItsLabelsAndAllElseIsNumbered) {
  const QByteArray noPrefix = "/P 5 0 R";  // Written in an object of its own.
  Project.Write("songs.pdf", SamplePdf({{}, {}}, "/PageLabels << /Nums [0 << /S /D /St 41 " + noPrefix + " >>] >>"));
  Project.Write("damaged.pdf", SamplePdf({{}, {}}, "/PageLabels << /Nums [0] >>"));
  QImage cover(300, 100, QImage::Format_RGB32);
  cover.fill(Qt::red);
  WaitFor(Exporter.ConcatInstancesToPdfAsync({Show("songs.pdf"), Show("a.pdf"), Show("damaged.pdf")}, cover, Data(),
                                             Helper));
  QStringList labels;
  for (const PdfPage& page : Pages()) labels << page.Label;
  EXPECT_THAT(labels, ElementsAre("1", "41", "42", "4", "5", "6", "7"));
}

TEST_F(Export, TheBoardOfAWallKeepsItsPixelsOnPaperOfTheUsualSize) {
  QImage wall(3840, 2160, QImage::Format_RGB32);
  wall.fill(Qt::red);
  WaitFor(Exporter.ConcatInstancesToPdfAsync({}, wall, Data(), Helper));
  EXPECT_EQ(Pages().at(0).Size, QSizeF(1600, 900));
  EXPECT_TRUE(Output->Bytes().contains("/Width 3840"));
}

TEST_F(Export, ProgressMovesWithinADocument) {
  Project.Write("long.pdf", SamplePdf({{Qt::yellow}}) + QByteArray(3 << 20, '\n'));
  std::vector<double> fractions;
  ExportData data = Data();
  data.Progress.Receiver = [&](const QString&, std::optional<double> fraction) { fractions.push_back(*fraction); };
  WaitFor(Exporter.ConcatInstancesToPdfAsync({Show("a.pdf"), Show("long.pdf")}, {}, data, Helper));
  EXPECT_TRUE(std::ranges::is_sorted(fractions));
  EXPECT_GE(std::ranges::count_if(fractions, [](double fraction) { return fraction > 0.5 && fraction < 1; }), 2);
}

TEST_F(Export, ThinColouredLinesStayAsTheyAreAndPhotosStaySmall) {
  QImage drawing(400, 200, QImage::Format_RGB32);
  drawing.fill(Qt::white);
  for (int x = 0; x < drawing.width(); ++x) drawing.setPixelColor(x, 100, Qt::red);
  WaitFor(Exporter.ConcatInstancesToPdfAsync({}, drawing, Data(), Helper));
  const QImage page = DrawPdfPage(Project.Files.Write("out.pdf", Output->Bytes()), 0, drawing.width());
  EXPECT_EQ(page.pixelColor(200, 100), QColor(Qt::red));

  QImage photo(800, 600, QImage::Format_RGB32);
  for (int y = 0; y < photo.height(); ++y)
    for (int x = 0; x < photo.width(); ++x) photo.setPixel(x, y, qRgb(x * y % 40 + x / 4, x * 7 % 31 + y / 3, 90));
  WaitFor(Exporter.ConcatInstancesToPdfAsync({}, photo, Data(), Helper));
  EXPECT_LT(Output->Size(), photo.sizeInBytes() / 5);
}

TEST_F(Export, ASlideThatCannotBeDrawnIsToldAndWithoutAnyItFails) {
  const auto deck = ShowOther();
  Helper->Fails = [](const InstancePage& page) { return page.Id == u"1"; };
  WaitFor(Exporter.ExportSlidesToPdfAsync(deck, 3, Data(), Helper));
  EXPECT_EQ(Pages().size(), 2);
  EXPECT_THAT(Skipped, ElementsAre(Says("Page 2")));
  EXPECT_FALSE(deck->FindPage("2"));

  Helper->Fails = [](const InstancePage&) { return true; };
  EXPECT_ANY_THROW(WaitFor(Exporter.ExportSlidesToPdfAsync(deck, 3, Data(), Helper)));
  EXPECT_ANY_THROW(WaitFor(Exporter.ExportSlidesToPdfAsync(deck, 0, Data(), Helper)));
  EXPECT_ANY_THROW(WaitFor(Exporter.ConcatInstancesToPdfAsync({Show("broken.pdf")}, {}, Data(), Helper)));
  EXPECT_EQ(Output->Size(), 0);
}

TEST_F(Export, CancellingEndsItWithoutAFile) {
  std::stop_source stop;
  ExportData data = Data();
  data.Progress.CancellationToken = stop.get_token();
  Helper->Fails = [&](const InstancePage&) { return stop.request_stop(), false; };

  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(Exporter.ExportSlidesToPdfAsync(ShowOther(), 3, data, Helper)))));
  EXPECT_EQ(Output->Size(), 0);
}

TEST_F(Export, AWebPageHasAButtonToItsAddress) {
  WaitFor(Exporter.ExportWebUriAsync(ShowOther(), QUrl("https://ada:secret@example.org/a b"), Data(), Helper, 800));

  const PdfPage page = Pages().at(0);
  EXPECT_EQ(page.Size, QSizeF(600, 300));
  EXPECT_EQ(page.Links.at(0).Target, "https://example.org/a%20b");
  EXPECT_EQ(page.Links.at(0).Area, QRectF(200, 115, 200, 70));
}

TEST_F(Export, EachPageOfALocalWebItemGetsItsOwnPictureAndTheInstanceStaysWhereItIs) {
  const auto web = ShowOther({{"web", JsonObject{{"pages", JsonArray{"a", "b", "c"}}, {"currentPage", "b"}}}});
  QStringList drawn;
  Helper->Fails = [&](const InstancePage& page) { return drawn << page.Id, page.Id == u"c"; };

  WaitFor(Exporter.ExportLocalWebAsync(web, Data(), Helper));
  EXPECT_EQ(drawn, (QStringList{"a", "b", "c"}));
  EXPECT_EQ(Pages().size(), 2);
  EXPECT_THAT(Skipped, ElementsAre(Says("Page 3")));
  EXPECT_EQ(web->Data().GetValue<QString>("web.currentPage"), "b");
}

}  // namespace
}  // namespace Ivra::Testing
