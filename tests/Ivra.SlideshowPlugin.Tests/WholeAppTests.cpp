#include <QClipboard>
#include <QDirIterator>
#include <QGuiApplication>
#include <QMimeData>

#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfiumRenderer.h"
#include "Ivra.DocumentConversionPlugin/PluginRegistar.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.SlideshowPlugin/PluginRegistar.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Slideshows.h"
#include "Support/App/PresentedProject.h"
#include "Support/Project/SourceFolder.h"

namespace Ivra::Testing {
namespace {

using DocumentConversionPlugin::DrawPdfPage;
using UI::PluginAssembly;

AppOptions withPlugins() {
  return {.Plugins = {.OtherPlugins = {PluginAssembly::Of<BasePlugin::PluginRegistar>("Base"),
                                       PluginAssembly::Of<DocumentConversionPlugin::PluginRegistar>("Conversion"),
                                       PluginAssembly::Of<SlideshowPlugin::PluginRegistar>("Slideshows")}}};
}

UI::BoardItem& show(PresentedProject& app, const QString& path, const UI::Placement& place) {
  UI::BoardItem& item = app.ShowAt(path, place);
  WaitUntil([&] { return item.Content().View() && item.Content().View()->property("isInitialized").toBool(); });
  return item;
}

TEST(WholeApp, InkStuckItemsAndAReportsValuesLeaveInOnePdfAfterReopening) {
  PresentedProject app(withPlugins());
  app.Project.Write("a.pdf", SamplePdf({{Qt::yellow}, {Qt::yellow}}));
  app.Project.Write("photo.jpg", Jpeg(Qt::red));
  app.Project.Write("b.report/template.pptx",
                    SampleDeck({{ShapeXml("Client", {40, 40, 320, 120}, {}, "@@client", R"(sz="7000" b="1")")}}));
  app.Open();
  UI::BoardItem &pdf = show(app, "a.pdf", {{340, 300}, {600, 300}}),
                &report = show(app, "b.report", {{960, 300}, {600, 300}});
  app.Project->Data().SetValue("client", "Ann");
  pdf.Instance().ChangeCurrentPage("1");
  for (const double x : {100, 200, 300}) app.PenTo({x, 375}, 1);
  app.LiftPen();
  show(app, "photo.jpg", {{960, 600}, {320, 160}});  // A place is stored in fractions of what it lies on.
  app.Project->Workspace()[2]->AttachTo(app.Project->Workspace()[0]);
  app.SavePicture("documents");
  const QStringList ids{pdf.Instance().Id(), report.Instance().Id()};

  app.Open(app.Project.Save());
  ItemInstances instances;
  for (const QString& id : ids) instances.push_back(Resolve<ISessionService>()->TryGetItemInstance(id));
  const auto output = std::make_shared<MemoryStream>();
  WaitFor(Resolve<IPdfExporter>()->ConcatInstancesToPdfAsync(instances, {}, {.Stream = output},
                                                             Resolve<UI::ExportHelper>()));

  const FilePath file = app.Project.Write("out.pdf", output->Bytes());
  const auto countOtherThan = [&](QColor ground, int page, QRect area) {
    const QImage picture = DrawPdfPage(file, page, 600).copy(area);
    return std::ranges::count_if(
        std::span(reinterpret_cast<const QRgb*>(picture.constBits()), area.width() * area.height()),
        [&](QRgb pixel) { return !Resembles(pixel, ground); });
  };
  EXPECT_EQ(countOtherThan(Qt::yellow, 0, {0, 160, 600, 140}), 0);
  EXPECT_GT(countOtherThan(Qt::yellow, 1, {60, 215, 200, 20}), 100) << "the ink";
  EXPECT_EQ(countOtherThan(Qt::red, 1, {430, 215, 40, 20}), 0) << "the photo";
  EXPECT_GT(countOtherThan(Qt::white, 2, {60, 60, 240, 180}), 1000) << "the name";
  EXPECT_EQ(countOtherThan(Qt::white, 2, {320, 0, 280, 300}), 0) << "the mark, which is longer";
}

TEST(WholeApp, ASelectorTakesTheStartPagesPlaceAndLeadsToAUniverse) {
  const SourceFolder documents;
  documents.AddUniverses({"Old cars"});
  documents.Write(
      "_universeSelector.pdf",
      SamplePdf({{.Entries = LinkEntry("/A << /S /URI /URI (universes/Old cars/) >>"), .Size = {400, 400}}}));
  RunningApp app(withPlugins());
  app.Find("moreActionsButton");
  EXPECT_FALSE(app.TryFind("Empty project"));
  app.SavePicture("universe-selector");
  EXPECT_FALSE(Resembles(app.Picture().pixelColor(790, 20), Qt::white)) << "The page covers the tabs.";

  WaitUntil([&] {
    app.Tap(QPointF(900, 550));
    return Resolve<AppService>()->CurrentProject() != nullptr;
  });
  app.WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_EQ(Resolve<AppService>()->CurrentProject()->UniverseInfo()->Name(), "Old cars");
}

TEST(WholeApp, ASharedComputerKeepsNothingOfABoard) {
  const FilePath shared = ApplicationData::SharedLocalFolder() / "shared-pc";
  Disk::CreateFolder(shared.Parent());
  Disk::WriteSafely(shared, QByteArray());
  PresentedProject app(withPlugins());
  const auto traces = [] {
    QStringList found;
    QDirIterator files(ApplicationData::Root().ToString(), QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
      QFile file(files.next());
      const QByteArray content = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
      if (file.fileName().contains("Offer") || content.contains("Offer") || content.startsWith("\xFF\xD8"))
        found << file.fileName();
    }
    return found;
  };
  const QByteArray document = SamplePdf({{Qt::yellow}});
  app.Project.Write("Offer.pdf", document);
  for (int visitor = 0; visitor < 2; ++visitor) {
    app.Open();
    show(app, "Offer.pdf", {{340, 300}, {600, 300}});
    const FilePath handedOut = ExportedFiles::Folder() / "run/Offer.pdf";
    Disk::CreateFolder(handedOut.Parent());
    Disk::WriteSafely(handedOut, document);
    ExportedFiles::Keep({handedOut});
    auto copied = std::make_unique<QMimeData>();
    copied->setText("Offer");
    Resolve<Platform::Clipboard>()->SetContent(std::move(copied));
    QGuiApplication::clipboard()->setText("Offer", QClipboard::Selection);
    EXPECT_GE(traces().size(), 3);

    app.Project.Close();
    WaitUntil([&] { return traces().isEmpty(); });
    EXPECT_EQ(Resolve<Platform::Clipboard>()->Content()->text(), "");
    EXPECT_EQ(QGuiApplication::clipboard()->text(QClipboard::Selection), "");
  }
}

TEST(WholeApp, TheSettingsChooseTheRenderer) {
  if (!DocumentConversionPlugin::PdfiumRenderer::IsInstalled()) GTEST_SKIP() << "This LibreOffice has no PDFium.";
  Disk::CreateFolder(ApplicationData::LocalCacheFolder());
  Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                    R"({"syncfusion": {"Pdf": {"Renderer": "Pdfium"}}})");
  PresentedProject app(withPlugins());
  app.Project.Write("a.pdf", SamplePdf({{.Size = {144, 72}}}));

  const auto shown = app.Project.Show("a.pdf");
  const auto first = shown->Item()->Extension<SlideshowExtensionBase>()->Slides().at(0).Image;
  WaitFor(first->HurryAsync());
  EXPECT_EQ(first->Size(), QSize(600, 300));
}

}  // namespace
}  // namespace Ivra::Testing
