#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Slideshows.h"
#include "Support/Board/OpenBoard.h"
#include "Support/ManualClock.h"
#include "Support/Project/OpenProject.h"
#include "Support/Project/ServedProject.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

using Slides::SlideImageState;
using testing::ElementsAre, testing::IsEmpty, testing::UnorderedElementsAre;

struct FakeImporter final : Sdk::ISlideshowFileImporter,
                            Sdk::IImportSlideshowContext,
                            std::enable_shared_from_this<FakeImporter> {
  QStringList Calls;
  std::function<Task<>(const QString& call)> Before = [](const QString&) { return CompletedTask(); };

  Task<> Note(QString call) {
    Calls << call;
    return Before(call);
  }
  std::shared_ptr<IImportSlideshowContext> Open(std::shared_ptr<IIvraFile>, FilePath, Sdk::Urgency) override {
    const std::shared_ptr<IImportSlideshowContext> import(this, [self = shared_from_this()](auto*) {});
    Imports.push_back(import);
    return import;
  }
  Task<> FetchAsync() override { return CompletedTask(); }
  Task<SlideshowData> ReadAsync() override {
    co_await Note("read");
    co_return SlideshowData{std::vector<Sdk::SlideshowSlideData>(PageCount)};
  }
  Task<QByteArray> RenderSlideAsJpgAsync(int index, std::optional<int>, Sdk::Urgency urgency) override {
    Urgencies.push_back(urgency);
    co_await Note(QString("draw %1").arg(index));
    co_return Jpeg(Qt::red);
  }
  Task<QImage> SketchSlideAsync(int index, int, Sdk::Urgency) override {
    co_await Note(QString("sketch %1").arg(index));
    co_return Sketch;
  }
  Task<> OnFullyPreparedAsync() override { co_return; }

  size_t PageCount = 2;
  QImage Sketch;
  std::vector<Sdk::Urgency> Urgencies;  // Of all pages, as they are asked for.
  std::vector<std::weak_ptr<IImportSlideshowContext>> Imports;
};

struct Cache : testing::Test {
  Cache() {
    Ioc::Instance().RegisterInstance<Sdk::ISlideshowFileImporter>(Importer);
    Files.Write("a.pdf");
  }

  Task<SlideshowService::Imported> ImportAsync() { return Service->ImportSlideshowFileAsync(Files.File("a.pdf")); }
  /// Opens it with all its pictures, lets go of it, and gives what that asked of the importer.
  QStringList Use() {
    Importer->Calls.clear();
    const auto imported = WaitFor(ImportAsync());
    for (const auto& slide : *imported) WaitFor(slide.Image->EnsureInitializedAsync());
    Settle();
    return Importer->Calls;
  }
  FilePath Folder() { return WaitFor(SlideshowService::CacheFolderOfAsync(Files.File("a.pdf"))); }

  LogRecorder Log;
  TempFolder Files;
  std::shared_ptr<FakeImporter> Importer = std::make_shared<FakeImporter>();
  std::shared_ptr<SlideshowService> Service = std::make_shared<SlideshowService>();
};

TEST_F(Cache, ADocumentIsReadAndDrawnOnceUntilItChangesOrTheCacheIsCleared) {
  const auto everything = UnorderedElementsAre("read", "sketch 0", "draw 0", "draw 1");
  EXPECT_THAT(Use(), everything);
  EXPECT_THAT(Use(), IsEmpty());

  Disk::OpenFile(Files / "a.pdf", Disk::OpenFile::Mode::Update).SetModified(1614852000000);
  EXPECT_THAT(Use(), everything);
  EXPECT_TRUE(Folder().Name().endsWith("_1614852000000"));
  Files.Write("a.pdf", "the next edition, out of a ZIP that gives all files one date");
  Disk::OpenFile(Files / "a.pdf", Disk::OpenFile::Mode::Update).SetModified(1614852000000);
  EXPECT_THAT(Use(), everything);
  WaitFor(Service->ClearCacheAsync({}));
  EXPECT_THAT(Use(), everything);
}

TEST_F(Cache, ASketchOfTheFirstPageIsShownUntilItsPictureIsThere) {
  Importer->Sketch = QImage(8, 8, QImage::Format_RGB32);
  const TaskSource<> picture;
  Importer->Before = [picture](const QString& call) { return call == u"draw 0" ? picture.GetTask() : CompletedTask(); };
  const auto imported = WaitFor(ImportAsync());
  const auto first = (*imported)[0].Image;

  WaitFor(first->HurryToSketchAsync());
  EXPECT_EQ(first->State(), SlideImageState::Sketched);
  EXPECT_EQ(first->Source(), PictureSource(Importer->Sketch));
  picture.SetResult();
  WaitFor(first->HurryAsync());
  EXPECT_EQ(first->Source(), PictureSource(first->Info()->StorageFile()));
}

TEST_F(Cache, ADocumentNeedsNoMoreThanTheSketchToBeShown) {
  Importer->Sketch = QImage(8, 8, QImage::Format_RGB32);
  Importer->Sketch.fill(Qt::red);
  const TaskSource<> picture;
  Importer->Before = [picture](const QString& call) { return call == u"draw 0" ? picture.GetTask() : CompletedTask(); };
  OpenProject project;
  RegisterKinds(project);
  project.Write("a.pdf");

  const auto item = project.Find("a.pdf");
  WaitFor(project->CreateWorkspaceInstance(item, {}, {})->PrepareAsync());
  EXPECT_EQ(item->State(), ItemState::Prepared);
  ASSERT_TRUE(item->Preview());
  EXPECT_EQ(item->Preview()->Size(), Importer->Sketch.size());
  picture.SetResult();
  Settle();
}

TEST_F(Cache, ATileIsMadeFromTheFirstPage) {
  OpenProject project;
  RegisterKinds(project);
  project.Write("a.pdf");
  WaitFor(project.Find("a.pdf")->EnsurePreviewLoadedAsync());
  EXPECT_TRUE(project.Find("a.pdf")->Preview());
  EXPECT_THAT(Importer->Calls, UnorderedElementsAre("read", "draw 0"));
}

TEST_F(Cache, WhatIsPutOnTheBoardComesBeforeThePreviewsOfOthers) {
  const TaskSource<> turn;
  Importer->Before = [turn](const QString&) { return turn.GetTask(); };
  OpenProject project;
  RegisterKinds(project);
  project.Write("a.pdf");
  project.Write("b.pdf");
  std::vector<Task<>> all{project.Find("a.pdf")->EnsurePreviewLoadedAsync(),
                          project.Find("b.pdf")->EnsurePreviewLoadedAsync()};
  Settle();
  ASSERT_EQ(Importer->Urgencies.size(), 2u);
  EXPECT_EQ(*Importer->Urgencies[0] + *Importer->Urgencies[1], 0) << "a later tile would pass what is on the board";

  std::vector<std::shared_ptr<IWorkspaceItemInstance>> shown;
  const auto firstIsNextAfterShowing = [&](const char* name) {
    shown.push_back(project->CreateWorkspaceInstance(project.Find(name), {}, {}));
    all.push_back(shown.back()->PrepareAsync());
    Settle();
    return *Importer->Urgencies[0] > *Importer->Urgencies[1];
  };
  EXPECT_NE(firstIsNextAfterShowing("a.pdf"), firstIsNextAfterShowing("b.pdf"));
  turn.SetResult();
  WaitFor(WhenAll(all));
}

TEST_F(Cache, WhatADocumentsFirstPageNeededGoesAsSoonAsThatIsDrawn) {
  const auto imported = WaitFor(ImportAsync());
  WaitFor((*imported)[0].Image->EnsureInitializedAsync());
  Settle();
  ASSERT_EQ(Importer->Imports.size(), 1u);
  EXPECT_TRUE(Importer->Imports[0].expired());
}

TEST_F(Cache, PagesThatFlyPastAreNotDrawn) {
  const TaskSource<> turn;
  Importer->PageCount = 300;
  Importer->Before = [turn](const QString& call) {
    return call.startsWith("draw") && call != u"draw 0" ? turn.GetTask() : CompletedTask();
  };
  OpenBoard board;
  RegisterKinds(board.Project);
  board.Project.Write("a.pdf");
  UI::BoardItem& bundle = board.Show("a.pdf", {{500, 400}, {600, 300}});
  WaitFor(WorkspaceItemInstance::From(bundle.Instance().shared_from_this())->PrepareAsync());
  ActionOf(bundle.Instance(), "slides")->Invoke();
  const QPointF middle = board.Hands.CentreOf("pageBar");
  board.Hands.Drag(middle, middle + QPointF(0, 200));
  WaitUntil([&] { return !Importer->Calls.filter(QRegularExpression("^draw 2..$")).isEmpty(); });
  EXPECT_LT(Importer->Calls.size(), 10) << "All others would wait for these.";
  turn.SetResult();
  Settle();
}

TEST_F(Cache, ThoseWhoAskTogetherShareOneImport) {
  const auto first = ImportAsync(), second = ImportAsync();
  EXPECT_EQ(WaitFor(first), WaitFor(second));
  EXPECT_EQ(Importer->Calls.count("read"), 1);
}

TEST_F(Cache, WhatIsDamagedOrOutdatedIsMadeAnewAndStraysAreSkipped) {
  Use();
  const QStringList everything{"sketch 0", "read", "draw 0", "draw 1"};
  const struct {
    const char* File;
    QByteArray Bytes;
    QStringList Calls;
  } cases[] = {
      {"meta.json", R"({"Slides": [{"Wid)", everything},    {"meta.json", R"({"Slides": []})", everything},
      {"meta.json", R"({"Slides": [{}, {}]})", everything},  // Of a version that drew differently.
      {"1.jpg", Jpeg(Qt::red).chopped(100), {"draw 1"}},    {"copy of 1.jpg", "x", {}},
  };
  for (const auto& c : cases) {
    Disk::WriteSafely(Folder() / c.File, c.Bytes);
    EXPECT_THAT(Use(), testing::UnorderedElementsAreArray(c.Calls)) << c.File;
  }
}

TEST_F(Cache, FailuresAreNotKept) {
  const auto failAt = [&](QString failing) {
    Importer->Before = [failing](const QString& call) {
      return call == failing ? RunInBackground([] { throw Exception("No."); }) : CompletedTask();
    };
  };
  failAt("read");
  EXPECT_ANY_THROW(Use());
  Settle();
  failAt("draw 1");
  EXPECT_THAT(Use(), UnorderedElementsAre("read", "sketch 0", "draw 0", "draw 1"));
  failAt("nothing");
  EXPECT_THAT(Use(), ElementsAre("draw 1"));
}

TEST_F(Cache, AReadingThatTakesTooLongFailsAndLeavesNothing) {
  ManualClock clock;
  const TaskSource<> never;
  Importer->Before = [never](const QString& call) { return call == u"read" ? never.GetTask() : CompletedTask(); };
  const auto import = ImportAsync();
  Settle();
  clock.Advance(30s);

  EXPECT_THAT(MessageOf(WaitFor(FailureOf(import))), Says("too long"));
  never.SetResult();
  Settle();
  EXPECT_FALSE(Disk::Exists(Folder() / "meta.json"));
}

TEST_F(Cache, PagesThatNobodyOpensForAMonthGo) {
  ManualClock clock(QDateTime::currentDateTime());
  const auto open = [&](const char* name) {
    Files.Write(name);
    return WaitFor(Service->ImportSlideshowFileAsync(Files.File(name)));
  };
  const auto alwaysOpen = open("b.pdf");
  const FilePath itsFolder = WaitFor(SlideshowService::CacheFolderOfAsync(Files.File("b.pdf")));
  Use();
  const auto pass = [&](std::chrono::days time) {
    clock.Advance(time);
    open("c.pdf");
    clock.Advance(5min);
    Settle();
  };

  pass(std::chrono::days(20));
  EXPECT_THAT(Use(), IsEmpty());
  pass(std::chrono::days(20));
  EXPECT_THAT(Use(), IsEmpty()) << "It was used in between.";
  pass(std::chrono::days(31));
  EXPECT_FALSE(Disk::Exists(Folder()));
  EXPECT_TRUE(Disk::Exists(itsFolder / "meta.json"));
}

TEST_F(Cache, OnAFullDiskPagesGoSoonAfterTheirDocument) {
  ManualClock clock(QDateTime::currentDateTime());
  const QScopeGuard truth([] { Disk::PretendFreeSpace({}); });
  Disk::PretendFreeSpace(500'000'000);
  Files.Write("b.pdf");
  const auto open = WaitFor(Service->ImportSlideshowFileAsync(Files.File("b.pdf")));
  Use();
  clock.Advance(5min);
  Settle();
  EXPECT_FALSE(Disk::Exists(Folder()));
  EXPECT_TRUE(Disk::Exists(WaitFor(SlideshowService::CacheFolderOfAsync(Files.File("b.pdf"))) / "meta.json"));
}

TEST_F(Cache, ADocumentThatAProjectBringsAlongIsKnownByItsContent) {
  const QByteArray manual(5 << 20, 'm'), leaflet(1 << 20, 'l');
  const struct {
    const char* Why;
    QByteArray Content;
    bool IsNew;
  } cases[] = {
      {"the first", manual, true},
      {"the same at another place", manual, false},
      {"longer", manual + 'm', true},
      {"with another end", manual.chopped(1) + 'n', true},
      {"with another middle", QByteArray(manual).replace(2 << 20, 1 << 20, QByteArray(1 << 20, 'n')), true},
      {"a small one", leaflet, true},
      {"with another letter in its middle", QByteArray(leaflet).replace(1 << 19, 1, "m"), true},
  };
  for (const auto& c : cases) {
    Importer->Calls.clear();
    Files.Write(c.Why, c.Content);
    WaitFor(Service->ImportSlideshowFileAsync(Files.File(c.Why), {}, "a.pdf"));
    Settle();
    EXPECT_EQ(!Importer->Calls.isEmpty(), c.IsNew) << c.Why;
  }
}

TEST_F(Cache, ADocumentThatAProjectBringsAlongIsDrawnOnceWhereverItLies) {
  ServedProject project;
  RegisterKinds(project);
  project.Get();
  Resolve<ISessionService>()->ImportStream(std::make_shared<MemoryStream>("deck"), "deck.pptx");
  WaitFor(project->Workspace()[0]->PrepareAsync());
  Settle();
  const FilePath before = project->Imported().Items()[0]->Resource()->File()->Path();
  project.SaveAndReopen();

  Importer->Calls.clear();
  const auto item = project->Imported().Items()[0];
  WaitFor(item->EnsurePreparedAsync());
  Settle();
  EXPECT_EQ(item->State(), ItemState::Prepared);
  EXPECT_NE(item->Resource()->File()->Path(), before);
  EXPECT_THAT(Importer->Calls, IsEmpty());
}

}  // namespace
}  // namespace Ivra::Testing
