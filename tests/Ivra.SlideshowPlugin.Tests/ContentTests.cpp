#include "Ivra.Core.UI/Storage/UniverseSelectorFactory.h"
#include "Ivra.DocumentConversionPlugin/Export/SlideshowExporter.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Slideshows.h"
#include "Support/Project/FakeExportHelper.h"
#include "Support/Project/OpenProject.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

using Slides::SlideImageState;

struct Content : testing::Test {
  Content() {
    RegisterImporter();
    RegisterKinds(Project);
  }

  /// Without a picture, which for a deck would start LibreOffice.
  std::vector<Slides::Slide> SlidesOf(const QString& path) {
    const auto slideshow = Project.Find(path)->Extension<SlideshowExtensionBase>();
    WaitFor(slideshow->EnsureSlidesAsync());
    return slideshow->Slides();
  }

  LogRecorder Log;
  OpenProject Project;
};

TEST_F(Content, AFolderStringsPicturesAndDocumentsTogetherAndOneBadPictureFailsAlone) {
  Project.Write("tour.slideshow/1.jpg", "no picture");
  Project.Write("tour.slideshow/2.pdf", SamplePdf({{.Entries = LinkEntry("/Dest [6 0 R /Fit]")}, {}}));
  Project.Write("tour.slideshow/3.txt");
  Project.Write("tour.slideshow/4.jpg", Jpeg(Qt::red));
  Project.Write("tour.slideshow/_pois.json",
                R"({"Slides": [{"Index": 1, "Width": 8, "Height": 4, "Pois": [{"Title": "Go"}]}]})");
  const auto item = Project.Show("tour.slideshow")->Item();
  WaitFor(item->EnsureExtensionFullyPreparedAsync());

  const auto slides = SlidesOf("tour.slideshow");
  ASSERT_EQ(slides.size(), 4);
  EXPECT_EQ(item->State(), ItemState::Prepared);
  EXPECT_TRUE(item->VisibleContent().empty());
  EXPECT_EQ(slides[0].Image->State(), SlideImageState::Error);
  EXPECT_EQ(slides[1].Pois.at(0).TargetSlideIndex, 2);
  EXPECT_EQ(slides[3].Image->State(), SlideImageState::Ready);
  EXPECT_EQ(slides[3].Pois.at(0).Title, "Go");
  EXPECT_EQ(slides[3].Size(), QSizeF(8, 4));
}

TEST_F(Content, APdfBesideADeckIsShownInItsPlaceExceptInAReport) {
  const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
  qputenv("PATH", "/nowhere");
  for (const char* path :
       {"Deck.pptx", "other.pptx", "a.report/template.pptx", "a.report/Template2.pptx", "a.report/notes.pptx"})
    Project.Write(path, SampleDeck({{}}));
  for (const char* path : {"Deck.pdf", "Other.pdf", "a.report/template.pdf"})
    Project.Write(path, SamplePdf({{}, {}, {}}));

  EXPECT_EQ(SlidesOf("Deck.pptx").size(), 3);
  EXPECT_EQ(SlidesOf("other.pptx").size(), 1);
  EXPECT_EQ(SlidesOf("a.report").size(), 2);
  QStringList listed;
  for (const auto& item : Project.Find("Deck.pptx")->Parent()->VisibleContent()) listed << item->Id();
  EXPECT_THAT(listed, testing::UnorderedElementsAre("a.report", "deck.pptx", "other.pptx", "other.pdf"));
  Settle();
}

TEST_F(Content, ALockedDocumentSaysSo) {
  Project.Write("a.pdf", LockedPdf());
  EXPECT_THAT(Project.Show("a.pdf")->ErrorDescription(), Says("password"));
  Settle();
}

TEST_F(Content, ADocumentThatWasMovedSaysWhatHelps) {
  const FilePath document = Project.Write("a.pdf", SamplePdf({{}}));
  Project.Initialize();
  QFile::remove(document.ToString());
  EXPECT_EQ(Project.Show("a.pdf")->ErrorDescription(), Res::Get("Item.FileIsGone"));
  Settle();
}

TEST_F(Content, AMistakeInTheHotspotsNamesTheirFile) {
  Project.Write("tour.slideshow/1.jpg", Jpeg(Qt::red));
  Project.Write("tour.slideshow/_pois.json", R"({"Slides": [{"Index": 1,, }]})");
  EXPECT_THAT(Project.Show("tour.slideshow")->ErrorDescription(), Says("“_pois.json”"));
}

TEST_F(Content, PagesAreRenderedTurnedUnlessSomethingLiesOnThem) {
  Project.Write("a.pdf", SamplePdf({{.Entries = LinkEntry("/Dest [3 0 R /Fit]")}}));
  Project.Write("b.slideshow/1.jpg", Jpeg(Qt::red));
  Project.Write("b.slideshow/_pois.json", R"({"Slides": [{"TextBoxes": [{}]}]})");
  const auto turned = Project.Show("a.pdf", {{"orientation", 90}})->Instance();
  SlideshowFilePlugin plugin;

  EXPECT_TRUE(plugin.CanRender({turned, "0"}));
  EXPECT_FALSE(plugin.CanRender({turned, "slideSelector:0"}));
  EXPECT_FALSE(plugin.CanRender({Project.Show("b.slideshow")->Instance(), "0"}));
  EXPECT_EQ(plugin.GetInstanceAspectRatio({turned, "0"}), 0.5);
  EXPECT_EQ(MarkOf(WaitFor(WaitFor(plugin.RenderAsync({turned, "0"}, {}))->GetSoftwareBitmapAsync())), "top right");
}

TEST_F(Content, APdfLeavesAsItselfAndAFolderOrAFormerEditionAsPictures) {
  Ioc::Instance().Register<ISlideshowFileExporter, DocumentConversionPlugin::SlideshowExporter>();
  Project.Write("a.pdf", SamplePdf({{}}));
  for (const char* path : {"b.slideshow/1.jpg", "b.slideshow/2.jpg"}) Project.Write(path, Jpeg(Qt::red));
  const auto exportedFrom = [&](const std::shared_ptr<IItemInstance>& instance) {
    const auto stream = std::make_shared<MemoryStream>();
    WaitFor(
        SlideshowFilePlugin().ExportInstanceAsync({.Stream = stream}, instance, std::make_shared<FakeExportHelper>()));
    return stream->Bytes();
  };
  const auto exported = [&](const QString& path) {
    return exportedFrom(Project->CreateWorkspaceInstance(Project.Find(path), {}, {})->Instance());
  };
  const auto pagesIn = [&](const QByteArray& pdf) {
    return DocumentConversionPlugin::ReadPdf(Project.Files.Write("out.pdf", pdf)).size();
  };

  EXPECT_EQ(exported("a.pdf"), SamplePdf({{}}));
  EXPECT_EQ(pagesIn(exported("b.slideshow")), 2);

  const auto shown = Project.Show("a.pdf")->Instance();
  EXPECT_EQ(exportedFrom(shown), SamplePdf({{}}));
  Project.Write("a.pdf", SamplePdf({{}, {}}));
  EXPECT_EQ(pagesIn(exportedFrom(shown)), 1);
}

struct Cars final : Sdk::ISourceViewModel, Sdk::ISourceUniverseActionViewModel, std::enable_shared_from_this<Cars> {
  int Opened = 0;

  QString UniverseName() const override { return "Old cars"; }
  void Open() override { ++Opened; }
  Theme SourceTheme() const override { return Theme::Default(); }
  std::vector<std::shared_ptr<ISourceUniverseActionViewModel>> UniverseEntries() const override {
    return {std::const_pointer_cast<Cars>(shared_from_this())};
  }
};

TEST_F(Content, TheLinksOfASelectorOpenUniverses) {
  Resolve<ResourceService>()->RegisterUniverseSelectorInfo(Sdk::DescribePlugin<SlideshowUniverseSelectorPlugin>());
  WindowDriver hands({800, 400});
  const std::pair<QByteArray, int> cases[] = {{"/A << /S /URI /URI (universes%2Fold%20CARS/) >>", 1},
                                              {"/A << /S /URI /URI (Old cars.pdf) >>", 0},
                                              {"/Dest [3 0 R /Fit]", 0}};
  for (int number = 0; const auto& [link, opened] : cases) {
    const auto source = std::make_shared<Cars>();
    const FilePath file =
        Project.Files.Write(QString("%1.pdf").arg(++number), SamplePdf({{.Entries = LinkEntry(link)}}));
    const auto selector = Core::UI::UniverseSelectorFactory::CreateUniverseSelector(
        *Resolve<ResourceService>(), source, std::make_shared<Resource>(ResourceType::Metadata, FileAt(file)));
    WaitFor(selector->EnsureInitializedAsync());
    const auto view = selector->GetExtensionView();
    hands.ShowView(view.Address, {{"viewModel", QVariant::fromValue(view.ViewModel.get())}});
    WaitUntil([&] { return !hands.TryFind("progressPanel"); });

    EXPECT_EQ(MarkOf(hands.Picture()), "top left");
    hands.Tap({200, 300});
    hands.Tap({600, 100});
    Settle();
    EXPECT_EQ(source->Opened, opened) << link.toStdString();
    hands.ShowQml("Item {}");
  }
}

}  // namespace
}  // namespace Ivra::Testing
