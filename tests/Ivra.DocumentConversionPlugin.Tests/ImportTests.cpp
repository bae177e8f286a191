#include <gtest/gtest.h>
#include <QBuffer>
#include <QPainter>
#include <QProcess>
#include <QScopeGuard>
#include <future>

#include "Ivra.DocumentConversionPlugin/Import/OwnProgram.h"
#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"
#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfiumRenderer.h"
#include "Ivra.DocumentConversionPlugin/Pdf/ScratchFolder.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Documents/SlideshowData.h"
#include "Support/LogRecorder.h"
#include "Support/Matchers.h"
#include "Support/SampleDocuments.h"
#include "Support/SilentDrive.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace DocumentConversionPlugin;
using enum PoiActionType;
using Box = Sdk::InteractiveElementData;

/// The page tree is packed, together with 20 MB of nothing.
QByteArray SwollenPdf() {
  const QByteArray packed =
      qCompress("2 0 " + QByteArray("<< /Type /Pages /Count 0 /Kids [] >>").leftJustified(20 << 20)).mid(4);
  QByteArray file = "%PDF-1.5\n1 0 obj\n<< /Type /Catalog /Pages 2 0 R >>\nendobj\n";
  const auto place = [&] { return QByteArray::number(file.size(), 16).rightJustified(8, '0'); };
  // In hexadecimal: free; at byte 9; the first one in object 3; and those two themselves.
  QByteArray entries = "000000000000 010000000900 020000000300 01" + place() + "00 ";
  file += "3 0 obj\n<< /Type /ObjStm /N 1 /First 4 /Filter /FlateDecode /Length " + QByteArray::number(packed.size()) +
          " >>\nstream\n" + packed + "\nendstream\nendobj\n";
  const QByteArray start = QByteArray::number(file.size());
  entries += "01" + place() + "00";
  return file + "4 0 obj\n<< /Type /XRef /Size 5 /W [1 4 1] /Root 1 0 R /Filter /ASCIIHexDecode /Length " +
         QByteArray::number(entries.size() + 1) + " >>\nstream\n" + entries + ">\nendstream\nendobj\nstartxref\n" +
         start + "\n%%EOF\n";
}

/// In 8 KB, two million references to one object.
QByteArray EndlessReferencesPdf() {
  const QByteArray packed = qCompress(QByteArray("\1\x9\0", 3).repeated(2'000'000), 9).mid(4);
  return "%PDF-1.5\n1 0 obj\n<< /Type /Catalog /Pages << /Type /Pages /Count 0 /Kids [] >> >>\nendobj\n"
         "2 0 obj\n<< /Type /XRef /Size 2000000 /W [1 1 1] /Root 1 0 R /Filter /FlateDecode /Length " +
         QByteArray::number(packed.size()) + " >>\nstream\n" + packed + "\nendstream\nendobj\nstartxref\n89\n%%EOF\n";
}

/// The same behind a table, which leads to them by that entry. Object 3 holds their place.
QByteArray HiddenReferencesPdf(const QByteArray& wayOn) {
  QByteArray file = EndlessReferencesPdf();
  const QByteArray place = QByteArray::number(file.size()).rightJustified(10, '0');
  file += "3 0 obj\n89\nendobj\n";
  return file + "xref\n0 2\n0000000000 65535 f obj <<>>\n0000000009 00000 n \n3 1\n" + place +
         " 00000 n \ntrailer\n<< /Root 1 0 R /Size 4 " + wayOn + " >>\nstartxref\n" + QByteArray::number(file.size()) +
         "\n%%EOF\n";
}

struct Import : testing::Test {
  std::shared_ptr<Sdk::IImportSlideshowContext> Open(const QString& name, const QByteArray& bytes) {
    Files.Write(name, bytes);
    return Importer.Open(Files.File(name), Files / "work", {});
  }
  SlideshowData Read(const QString& name, const QByteArray& bytes) { return WaitFor(Open(name, bytes)->ReadAsync()); }
  static QImage Draw(Sdk::IImportSlideshowContext& document, int index) {
    return QImage::fromData(WaitFor(document.RenderSlideAsJpgAsync(index, {}, {})));
  }

  LogRecorder Log;
  TempFolder Files;
  SlideshowImporter Importer;
};

TEST_F(Import, ADocumentOnASilentShareKeepsNoOtherWaiting) {
  const SilentDrive share;
  const QByteArray pdf = SamplePdf({{}});
  QFile file((share.Path() / "a.pdf").ToString());
  ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(pdf) == pdf.size() && file.flush());
  const auto late = Importer.Open(FileAt(share.Path() / "a.pdf"), Files / "late", {});
  const Task<QByteArray> waiting = late->RenderSlideAsJpgAsync(0, {}, {});
  EXPECT_FALSE(Draw(*Open("b.pdf", pdf), 0).isNull());
  EXPECT_FALSE(waiting.IsDone());
}

TEST_F(Import, OfADocumentOnAnotherDriveNothingStays) {
  const QTemporaryDir stick("/dev/shm/stick-XXXXXX");
  const FilePath file = FilePath(stick.path()) / "a.pdf";
  Disk::WriteSafely(file, SamplePdf({{}}));
  const auto copies = [] { return Disk::List(ApplicationData::TemporaryFolder()).size(); };
  auto document = Importer.Open(FileAt(file), Files / "work", {});
  EXPECT_FALSE(Draw(*document, 0).isNull());
  EXPECT_EQ(copies(), 1u);
  document.reset();
  Settle();
  EXPECT_EQ(copies(), 0u);
  EXPECT_FALSE(Files.Has("work"));
}

TEST_F(Import, PagesKeepWhatTheirDocumentCallsThem) {
  const SlideshowData data = Read("a.pdf", SamplePdf({{}, {}, {}, {}, {}, {}}, R"(/PageLabels << /Nums [
      0 << /S /r /St 3 >> 2 << /P (A-) /S /D >> 4 << /S /A /St 28 >> 5 << /S /R /St 999999999 >>] >>)"));
  QStringList labels;
  for (const auto& slide : data.Slides) labels << slide.Label;
  EXPECT_THAT(labels, testing::ElementsAre("iii", "iv", "A-1", "A-2", "BB", "999999999"));
}

TEST_F(Import, ADocumentWithDamagedLabelsIsShownWithout) {
  for (const char* labels : {"0", "0.0 << /S /D >>", "0 << /S /D /St 9223372036854775807 >>"}) {
    const QByteArray pdf = SamplePdf({{}, {}}, QByteArray("/PageLabels << /Nums [") + labels + "] >>");
    const SlideshowData data = Read("a.pdf", pdf);
    ASSERT_EQ(data.Slides.size(), 2) << labels;
    EXPECT_EQ(data.Slides[1].Label, "") << labels;
  }
}

TEST_F(Import, LinksOfAPdfBecomeHotspots) {
  const struct {
    const char* Link;
    std::optional<PoiActionType> Type;
    const char* Args;
  } cases[] = {
      {"/Dest [6 0 R /Fit]", JumpSpecificSlide, "1"},
      {"/A << /S /GoTo /D /End >>", JumpSpecificSlide, "1"},
      {"/A << /S /URI /URI (https://example.org/a) >>", Hyperlink, "https://example.org/a"},
      {"/A << /S /URI /URI (../b.pdf#3) >>", OpenFile, "../b.pdf#3"},
      {"/A << /S /Launch /F << /UF (film.mp4) >> >>", OpenFile, "film.mp4"},
      {"/A << /S /URI /URI () >>", {}, ""},
      {"/Dest /Unknown", {}, ""},
      {"/A 7", {}, ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Link);
    const SlideshowData data =
        Read("A.PDF", SamplePdf({{.Entries = LinkEntry(c.Link)}, {}}, "/Dests << /End [6 0 R /Fit] >>"));
    ASSERT_EQ(data.Slides.size(), 2);
    ASSERT_EQ(data.Slides[0].Pois.size(), c.Type ? 1 : 0);
    if (!c.Type) continue;
    EXPECT_EQ(data.Slides[0].Pois[0].Type, c.Type);
    EXPECT_EQ(data.Slides[0].Pois[0].Args, c.Args);
  }
}

TEST_F(Import, AllLinksOfAThickManualAreRead) {
  std::vector<SamplePage> pages(2000);
  for (size_t i = 0; i < pages.size(); ++i)
    pages[i].Entries = LinkEntry("/Dest [" + QByteArray::number(3 * (pages.size() - i)) + " 0 R /Fit]");
  const auto slides = Read("a.pdf", SamplePdf(pages)).Slides;
  ASSERT_EQ(slides.size(), pages.size());
  for (size_t i = 0; i < slides.size(); ++i)
    EXPECT_EQ(slides[i].Pois.at(0).Args, QString::number(pages.size() - 1 - i));
}

TEST_F(Import, HotspotsAndPicturesFollowAPagesOwnTurnAndCrop) {
  const struct {
    const char* Entries;
    QSize Size;
    Box Link;
    const char* Mark;
  } cases[] = {
      {"", {400, 200}, {200, 0, 200, 100}, "top left"},
      {"/Rotate 90", {200, 400}, {100, 200, 100, 200}, "top right"},
      {"/Rotate -90", {200, 400}, {0, 0, 100, 200}, "bottom left"},
      {"/CropBox [100 50 300 150]", {200, 100}, {100, -50, 200, 100}, "top left"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Entries);
    const auto document = Open("a.pdf", SamplePdf({{.Entries = c.Entries + LinkEntry("/Dest [3 0 R /Fit]")}}));
    const Sdk::SlideshowSlideData page = WaitFor(document->ReadAsync()).Slides.at(0);
    EXPECT_EQ(QSizeF(page.Width, page.Height), c.Size);
    EXPECT_EQ(Box(page.Pois.at(0)), c.Link);

    const QImage picture = Draw(*document, 0);
    EXPECT_EQ(picture.size(), c.Size.scaled(2560, 2560, Qt::KeepAspectRatio));
    EXPECT_EQ(MarkOf(picture), c.Mark);
  }
}

TEST_F(Import, LargePaperHasMorePixelsSoThatOneCanZoomIn) {
  const struct {
    const char* Paper;
    QSize Points;
    int LongerSide;
  } cases[] = {
      {"a slide", {720, 540}, 2560}, {"A3", {842, 1191}, 2560}, {"A2", {1684, 1191}, 3508}, {"A0", {2384, 3370}, 4096}};
  for (const auto& c : cases) {
    const QSize pixels = Draw(*Open("a.pdf", SamplePdf({{.Size = c.Points}})), 0).size();
    EXPECT_EQ(std::max(pixels.width(), pixels.height()), c.LongerSide) << c.Paper;
  }
}

TEST_F(Import, APdfThatOnceHadMorePagesKeepsTheOthers) {
  QByteArray cut = SamplePdf({{Qt::red}, {.Entries = "/Type /Pages /Count 0 /Kids []", .Times = 2}, {Qt::blue}});
  cut.replace("/Count 3", "/Count 2");
  const auto document = Open("cut.pdf", cut);
  EXPECT_EQ(WaitFor(document->ReadAsync()).Slides.size(), 2u);
  const QImage last = Draw(*document, 1);
  EXPECT_TRUE(Resembles(last.pixelColor(last.width() - 9, last.height() - 9), Qt::blue));
}

TEST_F(Import, SaysWhatIsWrongWithADocument) {
  const QByteArray deck = SampleDeck({{}});
  const struct {
    const char* Name;
    QByteArray Bytes;
    const char* Said;
  } cases[] = {
      {"locked.pdf", LockedPdf(), "password"},
      {"rubbish.pdf", "no document at all", "damaged"},
      {"empty.pdf", {}, "damaged"},
      {"locked.pptx", "\xD0\xCF\x11\xE0 and so on", "password"},
      {"endless.pdf", SamplePdf({{.Times = 99'000}}), "fill the memory"},
      {"swollen.pdf", SwollenPdf(), "fill the memory"},
      {"references.pdf", EndlessReferencesPdf(), "fill the memory"},
      {"behind a table.pdf", HiddenReferencesPdf("/Prev 89"), "fill the memory"},
      {"by a reference.pdf", HiddenReferencesPdf("/XRefStm 3 0 R"), "fill the memory"},
      {"cut.pptx", deck.left(deck.size() / 2), "damaged"},
      {"malformed.pptx", SampleDeck({{"<p:sp>"}}), "damaged"},
      {"bottomless.pptx", SampleDeck({{QString("<p:grpSp>").repeated(9000) + QString("</p:grpSp>").repeated(9000)}}),
       "damaged"},
  };
  for (const auto& c : cases)
    EXPECT_THAT(MessageOf(WaitFor(FailureOf(Open(c.Name, c.Bytes)->ReadAsync()))), Says(c.Said)) << c.Name;
  EXPECT_ANY_THROW(Draw(*Open("a.pdf", SamplePdf({{}})), 1));
}

TEST_F(Import, PdfiumDrawsAt300DpiOnWhiteUpToALimit) {
  if (!PdfiumRenderer::IsInstalled()) GTEST_SKIP() << "This LibreOffice has no PDFium.";
  const FilePath file = Files.Write("a.pdf", SamplePdf({{.Size = {595, 841}}, {.Size = {14400, 720}}}));

  const QImage page = PdfiumRenderer::RenderPageBitmap(file, 0, 96);
  EXPECT_EQ(page.size(), QSize(2479, 3504));
  EXPECT_EQ(MarkOf(page), "top left");
  EXPECT_EQ(page.pixelColor(2000, 3000), Qt::white);
  EXPECT_EQ(PdfiumRenderer::RenderPageBitmap(file, 1, 300).width(), 8192);
  EXPECT_ANY_THROW(PdfiumRenderer::RenderPageBitmap(file, 2, 300));
}

TEST_F(Import, WhatWasFilledIntoAFormIsDrawnByBothRenderers) {
  // One field comes with its appearance, the other leaves that to the reader.
  const QByteArray plain = SamplePdf({{.Field = Qt::blue}});
  QByteArray bare = plain;
  bare.replace("/AP <<", "/MK <<")
      .replace("/Fields",
               "/DR << /Font << /Helv << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> >> "
               "/DA (/Helv 60 Tf 0 0 1 rg) /NeedAppearances true /Fields");
  bare.replace("(Ada)", "(MMM)");
  const QByteArray ticked = SamplePdf({{.Field = Qt::blue, .IsTicked = true}});
  for (const QByteArray& form : {plain, bare, ticked}) {
    const FilePath file = Files.Write("form.pdf", form);
    const FilePath drawable = DrawablePdf(file, Files / "new/flat.pdf");
    const auto hasBlue = [](const QImage& page) {
      for (int y = page.height() / 2; y < page.height(); ++y)
        for (int x = page.width() / 2; x < page.width(); ++x)
          if (Resembles(page.pixelColor(x, y), Qt::blue)) return true;
      return false;
    };
    EXPECT_TRUE(hasBlue(Draw(*Open("form.pdf", form), 0)));
    if (PdfiumRenderer::IsInstalled()) EXPECT_TRUE(hasBlue(PdfiumRenderer::RenderPageBitmap(drawable, 0, 96)));
  }
  const FilePath noForm = Files.Write("plain.pdf", SamplePdf({{}}));
  EXPECT_EQ(DrawablePdf(noForm, Files / "flat.pdf"), noForm);
  EXPECT_ANY_THROW(DrawablePdf(Files / "gone.pdf", Files / "flat.pdf")) << "It would lose its entries.";
}

TEST(DrawingQueue, ThePageThatSomebodyWaitsForGoesFirst) {
  const auto queue = std::make_shared<DrawingQueue>();
  QByteArray order;
  const auto draw = [&](char name, Sdk::Urgency urgency) {
    const auto note = [&, name] {
      order += name;
      return QImage();
    };
    return queue->DrawAsync(note, urgency);
  };
  const auto urgency = std::make_shared<quint64>(0);
  std::ignore = draw('a', {});
  const auto last = draw('b', {});
  std::ignore = draw('c', urgency);
  *urgency = 1;

  WaitFor(last);
  EXPECT_EQ(order, "acb");
}

TEST(DrawingQueue, LongPagesLetOthersPassAndTilesLeaveRoomForWhatPeopleOpen) {
  const auto queue = std::make_shared<DrawingQueue>();
  std::promise<void> end;
  const std::shared_future<void> ended = end.get_future();
  const TaskSource<QImage> plan;
  int passed = 0;
  const auto here = [&] { return ended.wait(), QImage(); };
  const auto elsewhere = [&] { return ++passed, plan.GetTask(); };
  std::vector<Task<QImage>> tiles;
  for (int i = 0; i < 6; ++i) tiles.push_back(queue->DrawAsync(here, {}, elsewhere));
  WaitUntil([&] { return passed == 1; });
  for (int i = 0; i < 4; ++i)
    WaitFor(queue->DrawAsync(here, std::make_shared<quint64>(1), [] { return TaskFromResult(QImage()); }));

  end.set_value();
  plan.SetResult(QImage());
  WaitFor(WhenAll(tiles));
}

TEST(DrawingQueue, TheProgramsEndWaitsForNoPage) {
  const auto queue = std::make_shared<DrawingQueue>();
  std::promise<void> end;
  std::atomic_bool hasBegun = false;
  const auto page = queue->DrawAsync([&] { return hasBegun = true, end.get_future().wait(), QImage(); }, {});
  WaitUntil([&] { return hasBegun.load(); });
  EXPECT_TRUE(QThreadPool::globalInstance()->waitForDone(5000)) << "Qt waits for this pool.";
  end.set_value();
  WaitFor(page);
}

TEST(ScratchFolder, WhatAnEarlierRunHasLeftGoesAtTheNextStart) {
  const FilePath left = ApplicationData::TemporaryFolder() / "pdf-0123";
  Disk::CreateFolder(left / "document");
  WaitUntil([&] {
    ScratchFolder::SweepLater();
    Settle();
    return !Disk::Exists(left);
  });
}

TEST_F(Import, APageIsTheSameFromAProcessOfItsOwn) {
  const FilePath file = Files.Write("a.pdf", SamplePdf({{}, {.Color = Qt::blue, .Size = {1684, 1191}}}));
  const QImage page = WaitFor(DrawPdfPageElsewhereAsync(file, 1, 500, 600));
  EXPECT_EQ(page, DrawPdfPage(file, 1, 500, 600));
  EXPECT_ANY_THROW(WaitFor(DrawPdfPageElsewhereAsync(file, 2, 500, 600)));
}

TEST_F(Import, ASketchHasOnlyAsManyPixelsAsAreAskedFor) {
  const auto document = Open("a.pdf", SamplePdf({{.Color = Qt::blue}}));
  const QImage sketch = WaitFor(document->SketchSlideAsync(0, 100, {}));
  EXPECT_EQ(sketch.size(), QSize(100, 50));
  EXPECT_TRUE(Resembles(sketch.pixelColor(50, 25), Qt::blue));
}

/// Run by the next test, in a process of its own.
TEST(OwnProgram, DISABLED_Runs) {
  const FilePath folder(qEnvironmentVariable("OWN_PROGRAM_FOLDER"));
  const auto lock = Disk::ProcessLock::TryTake(folder / "lock");
  const QString starter = "sh -c 'touch \"$0\"; sleep 60' \"$0\" & wait";
  WaitFor(RunOwnProgramAsync("sh", {"-c", starter, (folder / "started").ToString()}, 1min, {}, lock));
}

TEST(OwnProgram, EndsWithAllThatItHasStartedWhenThisOneIsKilled) {
  const TempFolder folder;
  QProcess program;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("OWN_PROGRAM_FOLDER", folder.Path().ToString());
  program.setProcessEnvironment(environment);
  program.start(QCoreApplication::applicationFilePath(),
                {"--gtest_filter=OwnProgram.DISABLED_Runs", "--gtest_also_run_disabled_tests"});
  WaitUntil([&] { return folder.Has("started"); });
  program.kill();
  program.waitForFinished();
  WaitUntil([&] { return Disk::ProcessLock::TryTake(folder / "lock").has_value(); });
}

TEST_F(Import, LinkedShapesOfADeckBecomeHotspots) {
  const QString relations = RelationXml("web", "hyperlink", "https://example.org", true) +
                            RelationXml("file", "hyperlink", "b.pdf", true) + RelationXml("two", "slide", "slide2.xml");
  const auto shape = [](const QString& link) { return ShapeXml("Button", {10, 20, 30, 40}, link); };
  const QString toSecond = shape(R"(r:id="two" action="ppaction://hlinksldjump")");
  const struct {
    QString Shapes;
    std::optional<PoiActionType> Type;
    const char* Args;
  } cases[] = {
      {shape(R"(r:id="web")"), Hyperlink, "https://example.org"},
      {shape(R"(r:id="file" action="ppaction://hlinkfile")"), OpenFile, "b.pdf"},
      {shape(R"(action="ppaction://hlinkshowjump?jump=previousslide")"), JumpPreviousSlide, ""},
      {shape(R"(action="ppaction://hlinkshowjump?jump=endshow")"), JumpLastSlide, ""},
      {toSecond, JumpSpecificSlide, "1"},
      {"<mc:AlternateContent><mc:Choice/><mc:Fallback>" + toSecond + "</mc:Fallback></mc:AlternateContent>",
       ZoomSpecificSlide, "1"},
      {shape(R"(action="ppaction://hlinkshowjump?jump=lastslideviewed")"), {}, ""},
      {shape(R"(action="ppaction://macro?name=Run")"), {}, ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Shapes.toStdString());
    const auto pois = Read("a.pptx", SampleDeck({{c.Shapes, relations}, {}})).Slides.at(0).Pois;
    ASSERT_EQ(pois.size(), c.Type ? 1 : 0);
    if (!c.Type) continue;
    EXPECT_EQ(pois[0].Type, c.Type);
    EXPECT_EQ(pois[0].Args, c.Args);
    EXPECT_EQ(Box(pois[0]), (Box{10, 20, 30, 40}));
  }
}

TEST_F(Import, ATextBoxMovesWithItsGroupButKeepsTheIdOfItsOwnNumbers) {
  const QString group = "<p:grpSp><p:grpSpPr><a:xfrm>" + PlaceXml({100, 50, 200, 100}) +
                        PlaceXml({0, 0, 100, 100}, true) + "</a:xfrm></p:grpSpPr>" +
                        ShapeXml("Name", {10.5, 20, 30, 40}, {}, "@name", R"(b="1" i="1")") + "</p:grpSp>";
  const auto boxes = Read("a.ppsx", SampleDeck({{group + ShapeXml("Prose", {}, {}, "@ home")}})).Slides.at(0).TextBoxes;

  ASSERT_EQ(boxes.size(), 1);
  EXPECT_EQ(Box(boxes[0]), (Box{121, 70, 60, 40}));
  EXPECT_EQ(boxes[0].Id, "Name_" + Framework::Hash("10.5203040256"));
  EXPECT_EQ(boxes[0].CommaId, "Name_" + Framework::Hash("10,5203040256"));
  EXPECT_EQ(boxes[0].FontColor, "ff0000ff");
  EXPECT_EQ(boxes[0].FontSize, 20);
  EXPECT_EQ(boxes[0].FontWeight.Weight, 700);
  EXPECT_EQ(boxes[0].FontStyle, Sdk::FontStyle::Italic);
}

TEST_F(Import, ATextBoxTakesWhatItDoesNotSayFromItsTemplate) {
  const auto placeholder = [](const QString& body) {
    return R"(<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr>)"
           "<p:spPr/><p:txBody>" +
           body + "</p:txBody></p:sp>";
  };
  const SampleTemplate base{
      .Layout = placeholder(R"(<a:bodyPr/><a:lstStyle><a:lvl1pPr><a:defRPr sz="3600"/></a:lvl1pPr></a:lstStyle>)"),
      .Master = placeholder(R"(<a:bodyPr anchor="b"/>)"),
      .TextStyles = R"(<p:txStyles><p:titleStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="4400" b="1"><a:solidFill>)"
                    R"(<a:srgbClr val="FF0000"/></a:solidFill></a:defRPr></a:lvl1pPr></p:titleStyle></p:txStyles>)"};
  const auto slide = [&](const QString& paragraph, const QString& run) {
    return SampleSlide{placeholder("<a:bodyPr/><a:p>" + paragraph + "<a:r>" + run + "<a:t>@title</a:t></a:r></a:p>")};
  };
  const auto slides =
      Read("a.pptx", SampleDeck({slide("", ""), slide(R"(<a:pPr algn="r"/>)", R"(<a:rPr sz="1200" b="0"/>)")}, base))
          .Slides;

  const Sdk::InteractiveTextBoxData plain = slides.at(0).TextBoxes.at(0), own = slides.at(1).TextBoxes.at(0);
  EXPECT_EQ(plain.FontSize, 36);
  EXPECT_EQ(plain.FontColor, "ffff0000");
  EXPECT_EQ(plain.FontWeight.Weight, 700);
  EXPECT_EQ(plain.HorizontalAlignment, Sdk::HorizontalTextAlignment::Center);
  EXPECT_EQ(plain.VerticalAlignement, Sdk::VerticalTextAlignment::Bottom);
  EXPECT_EQ(own.FontSize, 12);
  EXPECT_EQ(own.FontColor, "ffff0000");
  EXPECT_EQ(own.FontWeight.Weight, 400);
  EXPECT_EQ(own.HorizontalAlignment, Sdk::HorizontalTextAlignment::Right);
}

TEST_F(Import, TheDeckThatSomebodyWaitsForIsConvertedNext) {
  // Stands in for LibreOffice. The first deck takes until all wait, and each of the others until the last is drawn.
  const FilePath program = Files.Write("bin/soffice",
                                       "#!/bin/sh\nuntil rm \"$MADE.go\" 2>/dev/null; do sleep 0.01; done\n"
                                       "cp \"$MADE\" \"$7/deck.pdf\"\n");
  QFile::setPermissions(program.ToString(), QFile::ReadOwner | QFile::ExeOwner);
  const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
  qputenv("PATH", program.Parent().ToString().toLocal8Bit() + ':' + qgetenv("PATH"));
  qputenv("MADE", Files.Write("made.pdf", SamplePdf({{}})).ToString().toLocal8Bit());

  QByteArray order;
  std::vector<Task<>> all;
  const auto draw = [&](char name, int slides, Sdk::Urgency urgency) {
    const QString file = QString(QLatin1Char(name)) + ".pptx";
    Files.Write(file, SampleDeck(std::vector<SampleSlide>(size_t(slides))));
    const auto deck = Importer.Open(Files.File(file), Files / QString(QLatin1Char(name)), urgency);
    all.push_back(InvokeAsync([&, name, deck, urgency]() -> Task<> {
      const std::exception_ptr failure = co_await FailureOf(deck->RenderSlideAsJpgAsync(0, {}, urgency));
      order += failure ? '!' : name;
      Files.Write("made.pdf.go");
    }));
  };
  const auto urgency = std::make_shared<quint64>(0);
  draw('a', 2, {});  // It fails: there is only one page.
  Settle();
  draw('b', 1, {});
  draw('c', 1, urgency);
  Settle();
  *urgency = 1;
  Files.Write("made.pdf.go");
  WaitFor(WhenAll(all));
  EXPECT_EQ(order, "!cb");
}

TEST_F(Import, LibreOfficeGetsManyLargePhotosMadeSmaller) {
  const FilePath program =
      Files.Write("bin/soffice", "#!/bin/sh\ncp \"$8\" \"$MADE.pptx\"\ncp \"$MADE\" \"$7/deck.pdf\"\n");
  QFile::setPermissions(program.ToString(), QFile::ReadOwner | QFile::ExeOwner);
  const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
  qputenv("PATH", program.Parent().ToString().toLocal8Bit() + ':' + qgetenv("PATH"));
  qputenv("MADE", Files.Write("made.pdf", SamplePdf({{}})).ToString().toLocal8Bit());

  const FilePath path = Files.Write("a.pptx", SampleDeck({{}}));
  ZipWriter deck(path);
  for (const auto& [name, width] : {std::pair("ppt/media/camera.JPG", 5120), {"ppt/media/small.jpeg", 300}})
    deck.CreateEntryFromBytes(EncodeJpeg(QImage(width, 100, QImage::Format_RGB32)), name,
                              CompressionLevel::NoCompression);
  QImage turned(5120, 100, QImage::Format_RGB32);
  turned.fill(Qt::blue);
  QPainter(&turned).fillRect(0, 0, 2560, 50, Qt::red);
  for (char tag = 2; tag <= 8; ++tag) {
    QByteArray exif =
        QByteArray::fromHex("FFE10022 457869660000 4D4D002A00000008 0001 0112000300000001 00000000 00000000");
    exif[29] = tag;
    deck.CreateEntryFromBytes(EncodeJpeg(turned).insert(2, exif), QString("ppt/media/turned%1.jpg").arg(int(tag)),
                              CompressionLevel::NoCompression);
  }
  deck.CreateEntryFromBytes(QByteArray(64 << 20, '\0'), "ppt/media/damaged.jpg", CompressionLevel::Fastest);
  deck.Save(path);
  Draw(*Importer.Open(Files.File("a.pptx"), Files / "work", {}), 0);

  const ZipUnpacker given(Files / "made.pdf.pptx");
  const auto photo = [&](const QString& name) { return QImage::fromData(given.Read(*given.Find(name))); };
  EXPECT_EQ(photo("ppt/media/camera.JPG").size(), QSize(2560, 50));
  EXPECT_EQ(photo("ppt/media/small.jpeg").size(), QSize(300, 100));
  for (int tag = 2; tag <= 8; ++tag) {  // LibreOffice doesn't heed it.
    const QImage image = photo(QString("ppt/media/turned%1.jpg").arg(tag));
    ASSERT_EQ(image.size(), QSize(2560, 50)) << tag;
    EXPECT_TRUE(Resembles(image.pixelColor(100, 10), Qt::red)) << tag;
  }
}

TEST_F(Import, ADeckIsDrawnWithItsHiddenSlidesButWithoutMarksAndLinkedPictures) {
  QImage secret(8, 8, QImage::Format_RGB32);
  secret.fill(Qt::blue);
  const QString linked = R"(<p:pic><p:nvPicPr><p:cNvPr id="3" name="P"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill>)"
                         R"(<a:blip r:link="secret"/><a:stretch/></p:blipFill><p:spPr><a:xfrm>)" +
                         PlaceXml({0, 0, 400, 200}) + R"(</a:xfrm><a:prstGeom prst="rect"/></p:spPr></p:pic>)";
  const QString address = Files.Write("secret.jpg", EncodeJpeg(secret)).ToUrl().toString();
  const auto deck = Open("a.pptx", SampleDeck({{ShapeXml("Prose", {0, 0, 400, 200}, {}, "Plain text", R"(sz="6000")")},
                                               {ShapeXml("Box", {0, 0, 400, 200}, {}, "@marked", R"(sz="6000")")},
                                               {.Color = Qt::blue, .IsHidden = true},
                                               {linked, RelationXml("secret", "image", address, true)}}));
  const auto hasBlue = [&](int index) {
    const QImage page = Draw(*deck, index).scaledToWidth(200);
    for (int y = 0; y < page.height(); ++y)
      for (int x = 0; x < page.width(); ++x)
        if (Resembles(page.pixelColor(x, y), Qt::blue)) return true;
    return false;
  };

  EXPECT_TRUE(hasBlue(0));
  EXPECT_FALSE(hasBlue(1));
  EXPECT_TRUE(hasBlue(2));
  EXPECT_FALSE(hasBlue(3));
  WaitFor(deck->OnFullyPreparedAsync());
  EXPECT_FALSE(Files.Has("work/source"));
}

TEST_F(Import, TheFormulasOfADeckAreDrawn) {
  const QString formula =
      R"(<p:sp><p:nvSpPr><p:cNvPr id="2" name="F"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm>)" +
      PlaceXml({0, 0, 400, 200}) +
      R"(</a:xfrm><a:prstGeom prst="rect"/></p:spPr><p:txBody><a:bodyPr/><a:p>)"
      R"(<a14:m xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main">)"
      R"(<m:oMath xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"><m:r><m:t>a=2</m:t></m:r></m:oMath>)"
      "</a14:m></a:p></p:txBody></p:sp>";
  const QImage page = Draw(*Open("a.pptx", SampleDeck({{formula}})), 0).convertToFormat(QImage::Format_Grayscale8);
  const uchar* const pixels = page.constBits();
  EXPECT_TRUE(std::any_of(pixels, pixels + page.sizeInBytes(), [](uchar grey) { return grey < 60; }));
}

TEST_F(Import, ADeckIsDrawnWhileThatOfAProgramThatHasEndedIsStillOnItsWay) {
  SlideshowImporter next;
  const auto former = Open("a.pptx", SampleDeck({{}}));
  Files.Write("b.pptx", SampleDeck({{}, {}}));
  const auto deck = next.Open(Files.File("b.pptx"), Files / "next", {});
  const auto drawing = former->RenderSlideAsJpgAsync(0, {}, {});
  EXPECT_FALSE(Draw(*deck, 1).isNull());
  EXPECT_FALSE(WaitFor(drawing).isEmpty());
}

TEST_F(Import, WithoutLibreOfficeADeckIsReadAndItsPicturesSayWhy) {
  const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
  qputenv("PATH", "/nowhere");
  const auto deck = Open("a.pptx", SampleDeck({{}}));

  EXPECT_EQ(WaitFor(deck->ReadAsync()).Slides.at(0).Width, 400);
  EXPECT_THAT(MessageOf(WaitFor(FailureOf(deck->RenderSlideAsJpgAsync(0, {}, {})))), Says("needs LibreOffice"));
}

}  // namespace
}  // namespace Ivra::Testing
