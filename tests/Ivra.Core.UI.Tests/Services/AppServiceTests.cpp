#include <gmock/gmock.h>
#include <QMimeData>
#include <fstream>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Core.UI/Services/App/TellMistakes.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStroke.h"
#include "Ivra.Platform/Transfers/TransferJournal.h"
#include "Ivra.Sdk/Items/IPendingInput.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Matchers.h"
#include "Support/Project/ServedProject.h"
#include "Support/SilentDrive.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::IsEmpty;

/// With "waits" in its metadata it is never prepared, until it is told to give up.
struct Sheet final : Sdk::IItemExtension {
  static inline int Waiting = 0;

  Task<> PrepareAsync(ItemProgressInfo progress) override {
    if (!GetItem().Metadata().GetValue("waits", false)) co_return;
    ++Waiting;
    const Subscription leaving([] { --Waiting; });
    co_await Delay(24h, progress.CancellationToken);
  }
};

struct SheetPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Test.SheetPlugin";

  void Initialize(Info& kind) override {
    kind.SetExtension<Sheet>();
    kind.AddIdentifier(ResourceStoreType::File, {"doc", "png", "jpg", "kvurl"});
    kind.AddIdentifier(ResourceStoreType::Directory, {"model"});
    kind.CanImportFromUri = true;
  }
};

/// Somebody is typing "milk" on it.
struct ListView final : QObject, Sdk::IItemInstanceExtensionView, Sdk::IPendingInput {
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) override { Shown = instance; }
  void StorePendingInput(const QString&, Milliseconds) override { Shown.lock()->Data().ChangeValue("text", "milk"); }
  std::weak_ptr<IWorkspaceItemInstance> Shown;
};

struct ListPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Test.ListPlugin";

  void Initialize(Info& kind) override {
    kind.SetExtension<Sdk::IItemExtension, ListView>("qrc:/List.qml");
    kind.AddIdentifier(ResourceStoreType::File, {"list"});
  }
};

struct Renderer final : IRenderService {
  bool Fails = false;
  int Pages = 0;

  Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstancePage>, Sdk::PageRendering how) override {
    ++Pages;
    return RenderCurrentWorkspaceViewAsync({}, how.MaxSize);
  }
  Task<QImage> RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances, std::optional<int> maxSize,
                                               bool = false) override {
    if (Fails) throw Exception("no picture");
    QImage picture(maxSize.value_or(40), 20, QImage::Format_RGB32);
    picture.fill(Qt::red);
    co_return picture;
  }
};

struct Exports final : IExportService {
  std::vector<ExportArgs> Sent;

  void AddExportTarget(std::shared_ptr<IExportTarget>) override {}
  Targets GetExportTargets(const std::shared_ptr<IProject>&) const override { return {}; }
  Task<> ExportContentAsync(QString, std::shared_ptr<IProject>, ExportArgs args, std::stop_token,
                            std::shared_ptr<IExportUIContext>) override {
    co_return Sent.push_back(std::move(args));
  }
};

/// Counts the changes to any disk, and refuses those whose path holds a text.
class DiskWatch {
 public:
  explicit DiskWatch(QString refused = {}) {
    Disk::SetChangeHook([this, refused](Disk::Change, const FilePath& path) {
      ++Changes;
      if (!refused.isEmpty() && path.ToString().contains(refused)) throw Framework::IOException("disk full");
    });
  }
  ~DiskWatch() { Disk::SetChangeHook({}); }

  std::atomic<int> Changes = 0;
};

struct Notices final : INoticeService {
  QStringList Told;
  std::function<void()> Close;
  void Tell(QString message, std::function<void()> onClosed) override {
    Told << message;
    Close = onClosed;
  }
  void TakeBack(const QString& message) override { Told.removeAll(message); }
};

class AppServiceTest : public testing::Test {
 protected:
  AppServiceTest() {
    project.Write("a.doc");
    project.Write("b.doc");
    project.Register<SheetPlugin>();
    Ioc::Instance().RegisterInstance<IRenderService>(renderer);
  }

  AppService& app() const { return project.App(); }

  QStringList board() const {
    QStringList names;
    for (const auto& shown : project->Workspace()) names << shown->Item()->Name();
    return names;
  }

  void workFor(Milliseconds time) {
    app().OnProjectWorkspaceReady();
    clock.Advance(time);
  }

  std::optional<ProjectInfo> crashAndRecover() {
    project.Crash();
    project.Register<SheetPlugin>();
    return WaitFor(app().RecoverLastProjectAsync());
  }

  /// Makes every preparation of the workspace wait, and begins one.
  Task<> prepareForEver() {
    project.Write("_meta.json", R"({"preload": true, "culture": "de-DE"})");
    project.Write("b_meta.json", R"({"waits": true})");
    const Task<> preparation = app().PrepareProjectAsync();
    WaitUntil([] { return Sheet::Waiting > 0; });
    EXPECT_EQ(Res::GetCurrentCulture().language(), QLocale::German) << "Items are prepared in the universe's.";
    return preparation;
  }

  LogRecorder log;
  ManualClock clock;
  TempFolder outside;
  std::shared_ptr<Renderer> renderer = std::make_shared<Renderer>();
  ServedProject project;
};

// Opening and closing.

TEST_F(AppServiceTest, AProjectIsSavedFoundByItsPathAndOpenedAsItWas) {
  project.Write("_meta.json", R"({"themeColor": "#FFE000", "culture": "fr-FR"})");
  QStringList heard;
  const auto opened = app().ProjectOpened.Subscribe([&] { heard << "opened " + Res::GetCurrentCulture().name(); });
  const auto closed = app().ProjectClosed.Subscribe([&] { heard << "closed"; });
  project.Show("a.doc");
  project->Data().SetValue("customer", "stored");
  EXPECT_NE(Resolve<IUIService>()->CurrentTheme(), Theme::Default());
  EXPECT_TRUE(project.Save("Trip").Thumbnail);
  project.Close();
  EXPECT_THAT(heard, ElementsAre("opened fr_FR", "closed"));
  EXPECT_EQ(Resolve<IUIService>()->CurrentTheme(), Theme::Default());
  EXPECT_EQ(app().LastProject().ProjectUId, "Local//Universe/Trip");

  app().OpenProject(WaitFor(app().TryFindProjectInfoAsync("any//Universe/Trip")).value(),
                    {{"customer", "given"}, {"room", "given"}});
  WaitFor(app().PrepareProjectAsync());
  EXPECT_THAT(board(), ElementsAre("a"));
  EXPECT_EQ(project->Data().GetInternalStore(), JsonObject({{"customer", "stored"}, {"room", "given"}}));
  EXPECT_FALSE(project->ModifiedSinceLastSave());
  EXPECT_TRUE(project->CreatedBy().contains("windows"));
  EXPECT_THAT(log.Troubles(), IsEmpty());
}

TEST_F(AppServiceTest, ClosingEndsARunningPreparationFirst) {
  app().OpenNewProject(project.Universe());
  const auto opened = app().ProjectOpened.Subscribe([] { ADD_FAILURE() << "opened"; });
  const Task<> preparation = prepareForEver();
  WaitFor(app().CloseProjectAsync());
  Settle();
  EXPECT_TRUE(IsCancellation(preparation.Failure()));
  EXPECT_EQ(Res::GetCurrentCulture().language(), QLocale::English);
  EXPECT_EQ(clock.PendingTimers(), 0);
}

TEST_F(AppServiceTest, AProjectThatIsOpenedWhileTheLastOneClosesKeepsItsSession) {
  project.Show("a.doc");
  const auto universe = project.Universe();
  const Task<> closing = app().CloseProjectAsync();
  app().OpenNewProject(universe);
  WaitFor(WhenAll({closing, app().PrepareProjectAsync()}));
  project.Show("b.doc");
  workFor(10s);
  project.Open(crashAndRecover().value());
  EXPECT_THAT(board(), ElementsAre("b"));
}

TEST_F(AppServiceTest, AProjectServiceThatFailsKeepsNoOtherOut) {
  static QStringList heard;
  struct Good final : Sdk::IProjectService {
    void OnProjectEntered(const std::shared_ptr<IProject>&) override { heard << "entered"; }
    void OnProjectExit() override { heard << "exit"; }
  };
  heard.clear();
  const auto declare = [](QString id, std::function<std::shared_ptr<Sdk::IProjectService>()> create) {
    const auto info = std::make_shared<Sdk::ProjectServicePluginInfo>();
    info->Id = id;
    info->CreateService = create;
    Resolve<ProjectService>()->RegisterProjectService(info);
  };
  declare("Bad", []() -> std::shared_ptr<Good> { throw Exception("no"); });
  declare("Good", [] { return std::make_shared<Good>(); });
  project.Open();
  project.Close();
  EXPECT_THAT(heard, ElementsAre("entered", "exit"));
  EXPECT_THAT(log.Troubles(), ElementsAre(Says("Project extension Bad initialization failed")));
}

// Backups and recovery.

TEST_F(AppServiceTest, WorkComesBackAfterACrashAndStillBelongsToItsPackage) {
  project.Show("a.doc");
  const FilePath package = project.Save("Trip").ProjectFile->StorageFile()->Path();
  workFor(10s);
  project.Show("b.doc");
  clock.Advance(8s);
  project.Write("../_settings.json", R"({"kova": {"offline": true}})");

  project.Open(crashAndRecover().value());
  EXPECT_THAT(board(), ElementsAre("a", "b"));
  EXPECT_TRUE(project->ModifiedSinceLastSave());
  EXPECT_EQ(project->LastSavedFileInfo()->StorageFile()->Path(), package);
  EXPECT_TRUE(Resolve<ISettings>()->Get(Settings::Offline));

  project.Close();
  EXPECT_FALSE(crashAndRecover());
}

TEST_F(AppServiceTest, AProjectWithoutAUniverseComesBackToo) {
  for (const auto& source : {std::optional<QString>(), std::optional<QString>("Local/")}) {
    WaitFor(app().Universes()->EnsureSourcesLoadedAsync());
    app().OpenNewProject(source ? app().Universes()->GetSourceByPath(*source)->EmptyUniverse() : nullptr);
    WaitFor(app().PrepareProjectAsync());
    const QString universe = project->UniverseInfo()->UId();
    workFor(10s);
    EXPECT_EQ(project.Open(crashAndRecover().value())->UniverseInfo()->UId(), universe);
    project.Close();
  }
}

TEST_F(AppServiceTest, TheSafeMarkOfOneProjectNeverReachesTheNext) {
  project.Open();
  workFor(9s);
  project.Open();
  project.Show("a.doc");
  clock.Advance(9s);
  EXPECT_FALSE(crashAndRecover());
}

TEST_F(AppServiceTest, AnUnchangedProjectWritesNothingAndKeepsOneTimer) {
  project.Show("a.doc");
  workFor(10s);
  const DiskWatch disk;
  clock.Advance(10min);
  EXPECT_EQ(disk.Changes, 0);
  EXPECT_EQ(clock.PendingTimers(), 1);
}

TEST_F(AppServiceTest, ABackupComesInAPauseAndDisturbsNoWorkThatGoesOn) {
  const auto shown = project.Show("a.doc");
  const auto page = ItemInstance::From(shown->Instance())->GetOrCreatePage("0");
  const std::function<void()> works[] = {
      [&] { shown->Data().ChangeValue("count", shown->Data().GetValue("count", 0) + 1); },
      [&] { WaitFor(page->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {}))); },
  };
  workFor(10s);
  for (const auto& work : works) {
    const DiskWatch disk;
    for (int i = 0; i < 14; ++i) {
      work();
      clock.Advance(500ms);
    }
    EXPECT_EQ(disk.Changes, 0) << "for seven seconds";
    clock.Advance(2s);
    EXPECT_GT(disk.Changes, 0);
    EXPECT_FALSE(project->ModifiedSinceLastAutoBackup());
  }
}

TEST_F(AppServiceTest, ABackupOrMarkThatFailsIsLoggedOnceAndTriedAgain) {
  project.Show("a.doc");
  {
    const DiskWatch full("sessions");
    workFor(40s);
  }
  EXPECT_THAT(log.Troubles(), ElementsAre(Says("failed to write current state"), Says("failed to mark")));
  clock.Advance(10s);
  project.Open(crashAndRecover().value());
  EXPECT_THAT(board(), ElementsAre("a"));
}

TEST_F(AppServiceTest, ASavedBoardIsBackedUpAgainWhereItsSaveFoundNoRoomForThat) {
  project.Show("a.doc");
  workFor(10s);
  project.Save();
  {
    const DiskWatch full("state.json");
    project.Save();
  }
  EXPECT_FALSE(project->ModifiedSinceLastSave());
  clock.Advance(10s);
  EXPECT_TRUE(crashAndRecover());
}

TEST_F(AppServiceTest, TellsOnceOfBackupsThatFailAndAtEachOpeningOfWhatIsMissing) {
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  project.Show("a.doc");
  project.Show("b.doc");
  {
    const DiskWatch full("sessions");
    workFor(40s);
  }
  EXPECT_THAT(notices->Told, ElementsAre(Says("not being backed up")));

  const ProjectInfo stored = project.Save();
  Disk::Delete(project.Folder() / "b.doc");
  project.Open(stored);
  EXPECT_THAT(notices->Told, ElementsAre(Says("b cannot be found")));
  project.Close();
  EXPECT_THAT(notices->Told, IsEmpty());
}

TEST_F(AppServiceTest, TellsNoMoreOfWhatWasMissingWhenTheBoardWasSaved) {
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  const QStringList files{"a.doc", "Norvège À Pied, ACME.doc", "c.png", "d.png", "e.png"};
  for (const QString& file : files) project.Write(file);
  project.Open();
  for (const QString& file : files) project.Show(file);
  ProjectInfo stored = project.Save();
  for (const QString& file : files) Disk::Delete(project.Folder() / file);
  project.Open(stored);
  EXPECT_THAT(notices->Told, ElementsAre(Says("a, c, d, e and Norvège À Pied, ACME cannot be found")));
  stored = project.Save();
  project.Open(stored);
  EXPECT_THAT(notices->Told, IsEmpty());

  project.Write("a.doc");
  project.Open(stored);
  EXPECT_THAT(board(), ElementsAre("a"));
  stored = project.Save();
  Disk::Delete(project.Folder() / "a.doc");
  project.Open(stored);
  EXPECT_THAT(notices->Told, ElementsAre(Says("a cannot be found")));
}

TEST_F(AppServiceTest, TellsAfterEachCrashOfWhatIsMissing) {
  project.Show("a.doc");
  project.Show("b.doc");
  workFor(20s);
  Disk::Delete(project.Folder() / "b.doc");
  for (int crash = 0; crash < 2; ++crash) {
    const ProjectInfo recovered = crashAndRecover().value();
    const auto notices = std::make_shared<Notices>();
    Ioc::Instance().RegisterInstance<INoticeService>(notices);
    project.Open(recovered);
    EXPECT_THAT(notices->Told, ElementsAre(Says("b cannot be found")));
    project->Data().SetValue("crash", crash);
    workFor(20s);
  }
}

TEST_F(AppServiceTest, LeadsAnAuthorToTheMistakeAndNobodyElse) {
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  project.Write("a_meta.json", "{\n\"name\": \"A\",\n}");
  project.Write("b_meta.json", "");  // Says nothing, and nothing wrong.
  project.Write("IMG_0412.HEIC");
  project.Write("Pump.STEP");
  project.Write("Scan.tif");
  for (const char* name : {"Letter.odt", "Film.mkv", "Mornings.model/Song.MKV", "Song.m4a"}) project.Write(name);
  for (const char* noMistake : {"Valve.model/Steel.tif", "Valve.model/Read me.docx", "a.docx", "page.html",
                                "page files/logo.svg", "Thumbs.db", "film.srt"})
    project.Write(noMistake);
  for (const char* name : {"/\x83\x4A.png", "/Valve.model/\x83\x4B.png"})  // As a Japanese Windows packs them.
    std::ofstream(project.Folder().ToString().toStdString() + name);
  project.Open();
  EXPECT_THAT(notices->Told, IsEmpty());

  WaitFor(Core::UI::TellMistakesAsync(app().RequireProject()));
  ASSERT_THAT(notices->Told, ElementsAre(Says("a_meta.json” cannot be read: look at line 3, column 1")));
  EXPECT_THAT(notices->Told, ElementsAre(Says("\nIMG_0412.HEIC and Scan.tif can’t be shown. Save as JPEG."
                                              "\nSong.m4a can’t be played. Save as MP3."
                                              "\nFilm.mkv and Mornings.model/Song.MKV can’t be played. Save as MP4."
                                              "\nPump.STEP can’t be shown. Save as OBJ."
                                              "\nLetter.odt can’t be shown. Save as PDF."
                                              "\nFiles with names that can’t be read, and so are not shown: 2.")));
}

TEST_F(AppServiceTest, NamesTheFormatOfAFileThatCannotBeShown) {
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  project.Open();
  const std::pair<std::vector<const char*>, const char*> cases[] = {
      {{"IMG_0412.HEIC"}, "HEIC can’t be shown. Save as JPEG."},
      {{"Pump.stl", "Valve.3MF"}, "STL and 3MF can’t be shown. Save as OBJ."},
      {{"Prices.xlsx", "Minutes.odt"}, "XLSX and ODT can’t be shown. Save as PDF."},
  };
  for (const auto& [names, text] : cases) {
    notices->Told.clear();
    std::vector<std::shared_ptr<IIvraFile>> files;
    for (const char* name : names) files.push_back(FileAt(project.Write(name)));
    app().ImportFiles(files);
    EXPECT_THAT(notices->Told, ElementsAre(Says(text)));
  }
}

TEST_F(AppServiceTest, AnEndThatTheSystemDemandsIsNoCrash) {
  project.Show("a.doc");
  WaitFor(app().KeepWorkAsync());  // Long before the project counts as safe.
  project.Open(crashAndRecover().value());
  EXPECT_THAT(board(), ElementsAre("a"));
}

TEST_F(AppServiceTest, AnEndThatTheSystemDemandsWaitsForNoPackageToBeUnpacked) {
  Framework::ZipWriter package;
  for (const char* name : {"meta.json", "imported/a.doc", "imported/b.doc"})
    package.CreateEntryFromString("{}", name, Framework::CompressionLevel::NoCompression);
  package.Save(outside / "Large.kova");
  app().OpenProject(WaitFor(app().TryReadExternalPackageAsync(outside.File("Large.kova"))));

  std::atomic<int> unpacked = 0;
  SilentMoment disk([&](Disk::Change change, const FilePath& path) {
    return change == Disk::Change::CreateFile && path.Parent().Name() == u"imported" && ++unpacked == 1;
  });
  const Task<> preparation = app().PrepareProjectAsync();
  disk.WaitUntilReached();

  EXPECT_TRUE(app().KeepWorkAsync().IsDone());
  const Task<> stopping = Resolve<ProjectService>()->StopAsync();
  disk.End();
  WaitFor(stopping);
  EXPECT_TRUE(IsCancellation(preparation.Failure()));
  EXPECT_EQ(unpacked, 1);
}

TEST_F(AppServiceTest, TheLastBackupHasWhatPeopleAreTypingAndTheRegularOnesNot) {
  project.Register<ListPlugin>();
  project.Write("shopping.list");
  const auto list = project.Show("shopping.list");
  list->GetOrCreateExtensionView();
  workFor(10s);
  EXPECT_EQ(list->Data().GetValue<QString>("text"), "");
  WaitFor(app().KeepWorkAsync());

  project.Crash();
  project.Register<ListPlugin>();
  project.Open(WaitFor(app().RecoverLastProjectAsync()).value());
  EXPECT_EQ(project->Workspace()[0]->Data().GetValue<QString>("text"), "milk");
}

TEST_F(AppServiceTest, TheNextStartNamesTheImportThatWasInterrupted) {
  const auto never = [](Core::UI::ImportTarget target) -> Task<std::shared_ptr<IIvraFile>> {
    co_await Delay(24h, target.Progress.CancellationToken);
    co_return nullptr;
  };
  project.Show("a.doc");
  const auto film = project->Imported().CreateImportItem("Film.doc", {Logger("Test"), never});
  std::stop_source user;
  const Task<> importing = film->EnsureLoadedAsync({.CancellationToken = user.get_token()});
  WaitFor(app().KeepWorkAsync());
  const ProjectInfo recovered = crashAndRecover().value();

  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  project.Open(recovered);
  EXPECT_THAT(notices->Told, ElementsAre(Says("import of Film was interrupted")));
  const auto startAgain = [&] {
    workFor(10s);
    notices->Told.clear();
    const ProjectInfo again = crashAndRecover().value();
    Ioc::Instance().RegisterInstance<INoticeService>(notices);
    project.Open(again);
  };
  startAgain();
  EXPECT_THAT(notices->Told, ElementsAre(Says("import of Film was interrupted"))) << "Nobody has closed that.";
  notices->Close();
  startAgain();
  EXPECT_THAT(notices->Told, IsEmpty());

  user.request_stop();  // Else the import keeps its project for good.
  WaitFor(FailureOf(importing));
}

TEST_F(AppServiceTest, RecoveredWorkSurvivesALoadingThatIsCancelled) {
  project.Show("a.doc");
  workFor(10s);
  const ProjectInfo recovered = crashAndRecover().value();
  app().OpenProject(recovered);
  const Task<> preparation = prepareForEver();
  project.Close();
  EXPECT_THROW(WaitFor(preparation), OperationCanceledException);

  project.Write("b_meta.json", "{}");
  project.Open(crashAndRecover().value());
  EXPECT_THAT(board(), ElementsAre("a"));
}

// Refreshing.

TEST_F(AppServiceTest, ARefreshShowsNewContentAndKeepsWorkAndFileButNothingOfAKiosksVisitors) {
  for (const bool isKiosk : {false, true}) {
    Resolve<ISettings>()->Set(Settings::Kiosk, isKiosk);
    app().OpenDefaultProject(project.Universe());
    WaitFor(app().PrepareProjectAsync());
    project.Show("a.doc");
    const QString file = project.Save().ProjectFile->UId();
    project.Show("b.doc");
    project.Write("c.doc");

    WaitFor(app().RefreshUniverseAsync());
    WaitFor(app().PrepareProjectAsync());
    project.Show("c.doc");
    EXPECT_EQ(board(), isKiosk ? QStringList{"c"} : QStringList({"a", "b", "c"}));
    EXPECT_EQ(project->IsKioskDefault(), isKiosk);
    EXPECT_EQ(project.Save().ProjectFile->UId() == file, !isKiosk);
  }
}

TEST_F(AppServiceTest, OnlyWhatNoPackageHoldsIsUnsavedAfterARefresh) {
  const struct {
    const char* Why;
    bool IsSaved, IsPackageGone, HasChanged, IsUnsaved;
  } cases[] = {
      {"never touched", false, false, false, false},
      {"never saved", false, false, true, true},
      {"saved", true, false, true, false},
      {"saved, and deleted since", true, true, true, true},
  };
  for (const auto& c : cases) {
    project.Open();
    if (c.HasChanged) project.Show("a.doc");
    if (c.IsSaved) {
      const FilePath package = project.Save().ProjectFile->StorageFile()->Path();
      if (c.IsPackageGone) Disk::Delete(package);
    }
    for (int times = 0; times < 2; ++times) {
      WaitFor(app().RefreshUniverseAsync());
      WaitFor(app().PrepareProjectAsync());
      EXPECT_EQ(project->ModifiedSinceLastSave(), c.IsUnsaved) << c.Why;
      EXPECT_EQ(project->IsCrashed(), c.IsUnsaved) << c.Why;
    }
  }
}

TEST_F(AppServiceTest, ARefreshThatCannotSucceedLeavesTheBoardOpen) {
  project.Show("a.doc");
  const auto open = project.Get();
  {
    const DiskWatch full("sessions");
    EXPECT_THROW(WaitFor(app().RefreshUniverseAsync()), Exception);
  }
  Disk::Delete(project.Folder());
  EXPECT_THROW(WaitFor(app().RefreshUniverseAsync()), Exception);
  EXPECT_EQ(app().CurrentProject(), open);
  EXPECT_THAT(board(), ElementsAre("a"));
}

// Saving.

TEST_F(AppServiceTest, SavingIntoAnotherSourceTakesTheUniverseAlongOrChangesNothing) {
  project.Show("a.doc");
  const auto first = project.Save("Trip").ProjectFile;
  Resolve<FakeDriveWatcher>()->Report.Added("usb", outside.Path().ToString());
  Settle();
  const ProjectSaveOptions onDrive{.Name = "Copy",
                                   .Destination = app().Universes()->GetSourceByPath("RemovableDevice/usb")};
  {
    const DiskWatch full("_projects/Copy");
    EXPECT_THROW(WaitFor(app().SaveCurrentProjectAsync({}, onDrive)), Exception);
  }
  EXPECT_EQ(project->Name(), "Trip");
  EXPECT_EQ(project->LastSavedFileInfo(), first);
  EXPECT_EQ(project->UniverseInfo()->UId(), "Local//Universe");

  renderer->Fails = true;
  WaitFor(app().SaveCurrentProjectAsync({}, onDrive));
  EXPECT_EQ(project->UniverseInfo()->UId(), "RemovableDevice/usb/Universe");
  EXPECT_TRUE(outside.Has("Kovalis/Universe/a.doc"));
  EXPECT_TRUE(outside.Has("Kovalis/Universe/_projects/Copy/Copy.kova"));
}

TEST_F(AppServiceTest, RecoveredWorkIsNotSavedWhereItsShareIsYetToBeMounted) {
  const struct {
    const char* Why;
    bool HasUniverse, WasSaved;
  } cases[] = {{"its universe was there", true, false},
               {"it was saved there", false, true},
               {"the folder is merely new", false, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    const FilePath place = outside.MakeFolder(c.Why), mounted = outside / "mounted";
    const QString id = WaitFor(app().Universes()->AddCustomLocalSourceAsync(place))->UId();
    const auto share = [&] { return app().Universes()->GetSourceByPath(id); };
    const auto save = [&] { WaitFor(app().SaveCurrentProjectAsync({}, ProjectSaveOptions{"Plan", share()})); };
    app().OpenNewProject(c.HasUniverse ? WaitFor(share()->CreateUniverseAsync("Fair")) : share()->EmptyUniverse());
    WaitFor(app().PrepareProjectAsync());
    if (c.WasSaved) save();
    workFor(10s);
    project->MarkModified();
    clock.Advance(10s);
    Disk::Move(place, mounted, Disk::IfTaken::Fail);
    outside.MakeFolder(c.Why);

    project.Open(crashAndRecover().value());
    if (c.HasUniverse || c.WasSaved) {
      EXPECT_THROW(save(), FileNotFoundException);
      Disk::Delete(place);
      Disk::Move(mounted, place, Disk::IfTaken::Fail);
    }
    save();
    EXPECT_TRUE(Disk::Exists(place / "_emptyUniverse/_projects/Plan"));
    Disk::Delete(mounted);
  }
}

TEST_F(AppServiceTest, TheFirstSaveMakesTheDocumentsFolderAndOfSeveralStoresTheLowestCounts) {
  Disk::Delete(project.Folder().Parent().Parent());
  WaitFor(app().Universes()->EnsureSourcesLoadedAsync());
  const auto documents = app().Universes()->GetSourceByPath("Local/");
  EXPECT_THAT(WaitFor(documents->GetUniversesAsync()), IsEmpty());
  app().OpenNewProject();
  WaitFor(app().PrepareProjectAsync());

  WaitFor(app().SaveCurrentProjectAsync({}, ProjectSaveOptions{.Name = "Plain", .Destination = documents}));
  EXPECT_TRUE(Disk::Exists(project.Folder() / "../_emptyUniverse/_projects/Plain/Plain.kova"));
  WaitFor(app().SaveCurrentProjectAsync({}, ProjectSaveOptions{"Mine", documents, ProjectStore(2 | 4)}));
  EXPECT_EQ(project->LastSavedFileInfo()->Store(), ProjectStore::Local);
}

TEST_F(AppServiceTest, AProjectOfNoUniverseIsFoundAlsoWhereItsSourceTakesNothing) {
  const auto documents = project.Universe()->Source();
  app().OpenNewProject();
  WaitFor(app().PrepareProjectAsync());
  WaitFor(app().SaveCurrentProjectAsync(ProjectStore::Universe,
                                        ProjectSaveOptions{"Plan", documents, ProjectStore::Local}));

  QStringList found;
  for (const auto& universe : WaitFor(documents->GetUniversesAsync()))
    for (const auto& file : WaitFor(universe->GetProjectFilesAsync())) found << file->Name();
  EXPECT_THAT(found, ElementsAre("Plan"));
  project.Close();
}

TEST_F(AppServiceTest, TheOpenProjectFollowsARenameThatOverlapsASave) {
  project.Show("a.doc");
  project.Save("Old");
  project.Show("b.doc");
  const Task<ProjectInfo> renaming = app().RenameProjectAsync(project.Get(), "New");
  WaitFor(app().SaveCurrentProjectAsync(ProjectStore::Universe));
  WaitFor(renaming);

  const auto files = WaitFor(project.Universe()->GetProjectFilesAsync());
  ASSERT_EQ(files.size(), 1);
  EXPECT_EQ(project.Open(WaitFor(files[0]->GetProjectAsync()))->Name(), "New");
  EXPECT_THAT(board(), ElementsAre("a", "b"));
}

// The board.

TEST_F(AppServiceTest, AClosedItemIsInTheHistoryAtOnceAndDrawnWhenSomebodyLooks) {
  const auto closing = app().CloseItemInstanceAsync(project.Show("a.doc"));
  ASSERT_EQ(project->History().Count(), 1);
  WaitFor(closing);
  EXPECT_EQ(renderer->Pages, 0) << "a web page would be asked for once more";
  EXPECT_EQ(WaitFor(app().GetItemInstanceThumbnailAsync(project->History()[0]))->Size(), QSize(200, 20));
}

TEST_F(AppServiceTest, OnlyTheLatestOfTheHistoryKeepTheirPictures) {
  const auto& history = project->History();
  for (int closed = 0; closed < 202; ++closed) {
    WaitFor(app().CloseItemInstanceAsync(project.Show("a.doc")));
    EXPECT_TRUE(WaitFor(app().GetItemInstanceThumbnailAsync(history[0])));
  }
  ASSERT_EQ(history.Count(), 202);
  EXPECT_FALSE(history[199]->Thumbnail().isEmpty());
  EXPECT_TRUE(history[200]->Thumbnail().isEmpty());
  EXPECT_TRUE(WaitFor(app().GetItemInstanceThumbnailAsync(history[200])));
}

TEST_F(AppServiceTest, ClosingDrawsNoItemThatMayNeverLoad) {
  const auto shown = project->CreateWorkspaceInstance(project.Find("a.doc"));
  shown->Instance()->GetOrCreatePage("0")->Data().SetValue("zoom", 2);
  ItemInstance::From(shown->Instance())->SetThumbnail("from before");
  WaitFor(app().CloseItemInstanceAsync(shown));
  EXPECT_EQ(project->History().Count(), 1);
  EXPECT_EQ(renderer->Pages, 0);
  EXPECT_EQ(shown->Instance()->Thumbnail(), "from before");
}

TEST_F(AppServiceTest, TellsOfFavouritesAndClearsAllButOne) {
  const auto a = project.Show("a.doc"), b = project.Show("b.doc");
  QStringList heard;
  Subscriptions listening;
  for (const auto& shown : {a, b})
    listening += shown->CloseRequested.Subscribe([&heard, shown] { heard << "close " + shown->Id(); });

  WaitFor(app().AddItemInstanceToFavoritesAsync(a));
  EXPECT_EQ(app().RequireProject()->Favorites().Count(), 1);
  app().RemoveItemInstanceFromFavorites(a->Instance());
  EXPECT_TRUE(app().RequireProject()->Favorites().IsEmpty());
  app().ClearWorkspace(a);
  Settle();
  EXPECT_THAT(heard, ElementsAre("close " + b->Id()));
}

TEST_F(AppServiceTest, WhatIsPastedIsTheFirstSortOfContentThatThePackageHasAndTheRestIsTold) {
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  const QUrl document = outside.Write("Notes.doc", "x").ToUrl(), strange = outside.Write("x.xyz").ToUrl();
  const QUrl folder = outside.MakeFolder("Folder").ToUrl();
  const struct {
    const char* Why;
    QList<QUrl> Urls;
    bool HasPicture;
    QString Text;
    QStringList Extensions;
    QString Told = {};
  } cases[] = {
      {"files before all", {folder, strange, document}, true, "https://a.org/", {".doc"}, "Folder and x.xyz cannot go"},
      {"only a folder", {folder}, false, "https://a.org/", {}, "Folder cannot go"},
      {"only an unknown kind", {strange}, false, {}, {}, "x.xyz cannot go"},
      {"a file that is gone", {document, QUrl("file:///gone.doc")}, false, {}, {".doc"}, "gone.doc cannot go"},
      {"only a picture that is gone", {QUrl("file:///gone.png")}, false, {}, {}, "gone.png cannot go"},
      {"a file on a share that is closed", {QUrl("smb://nas/a/b.doc")}, false, {}, {}, "b.doc cannot go"},
      {"a picture before its address", {QUrl("https://a.org/")}, true, {}, {".jpg"}},
      {"a picture that links to a program", {QUrl("meet://a.org/join")}, true, {}, {".jpg"}},
      {"a link", {QUrl("https://a.org/")}, false, {}, {".kvurl"}},
      {"an address as text", {}, false, " https://a.org/\n", {".kvurl"}},
      {"an address as people write it", {}, false, "www.example.com", {".kvurl"}},
      {"words", {}, false, "note: buy milk", {}, "nothing here"},
      {"a word that could be a scheme", {}, false, "todo:milk", {}, "nothing here"},
      {"an address among words", {}, false, "https://a.org/ is down", {}, "nothing here"},
      {"two addresses", {}, false, "https://a.org/\nhttps://b.org/", {}, "nothing here"},
      {"a person's address", {QUrl("mailto:ada@a.org")}, false, {}, {}, "nothing here"},
      {"nothing at all", {}, false, {}, {}, "nothing here"},
  };
  for (const auto& c : cases) {
    project.Open();
    QMimeData package;
    package.setUrls(c.Urls);
    package.setText(c.Text);
    if (c.HasPicture) package.setImageData(WaitFor(renderer->RenderCurrentWorkspaceViewAsync({}, {})));
    WaitFor(app().ImportDataPackageAsync(&package));

    QStringList extensions;
    for (const auto& shown : project->Workspace()) extensions << ExtensionOf(shown->Item()->Id());
    EXPECT_EQ(extensions, c.Extensions) << c.Why;
    const QString told = std::exchange(notices->Told, {}).join('\n');
    EXPECT_TRUE(c.Told.isEmpty() ? told.isEmpty() : told.contains(c.Told)) << c.Why << ": " << told.toStdString();
  }

  WaitFor(app().ImportDataPackageAsync(nullptr));
  ASSERT_EQ(notices->Told.size(), 1);
  struct : QMimeData {
    ManualClock* Clock = nullptr;
    QStringList formats() const override { return Clock->Advance(5s), QStringList(); }
  } hangs;
  hangs.Clock = &clock;
  WaitFor(app().ImportDataPackageAsync(&hangs));
  EXPECT_THAT(notices->Told, ElementsAre(Says("doesn’t answer")));
  QMimeData link;
  link.setText("https://a.org/");
  WaitFor(app().ImportDataPackageAsync(&link));
  EXPECT_THAT(notices->Told, IsEmpty()) << "it would seem to speak of the link";
}

TEST_F(AppServiceTest, ACaptureAndAnImportAreThereAfterReopening) {
  app().Capture(project.Show("a.doc"));
  app().ImportStoreItem(FileAt(outside.Write("Notes.doc", "x")));
  for (const auto& shown : project->Workspace().Snapshot()) WaitFor(shown->PrepareAsync());
  project.SaveAndReopen();
  EXPECT_THAT(board(), ElementsAre("a", Says("a_"), "Notes"));
  EXPECT_THAT(log.Troubles(), IsEmpty());

  app().Capture(project->Workspace()[2]);
  EXPECT_THAT(board().back(), Says("Notes_")) << "the import's file is called notes.doc by now";
}

TEST_F(AppServiceTest, OpensDocumentsAndPagesWithTheSystemButNothingThatRuns) {
  const auto base = FileAt(outside.Write("show/page.html"));
  const QString pdf = outside.Write("Price list.pdf", "%PDF-1.4").ToUrl().toString();
  const QString script = outside.Write("show/install.sh").ToUrl().toString();
  outside.Write("show/innocent.txt", "#!/bin/sh\n");
  outside.Write("show/photo", "\177ELF");
  outside.Write("show/start.desktop");
  QFile::link((outside / "show/start.desktop").ToString(), (outside / "show/linked.pdf").ToString());
  QFile::setPermissions((outside / "Price list.pdf").ToString(), QFile::ReadOwner | QFile::ExeOwner);  // As on a stick.

  const std::pair<QString, QString> cases[] = {
      {"https://a.org/x?y=1", "https://a.org/x?y=1"},
      {"www.a.org", "https://www.a.org"},
      {"mailto:ada@a.org", "mailto:ada@a.org"},
      {"../Price list.pdf", pdf},
      {pdf, pdf},
      {"missing.pdf", ""},
      {"install.sh", ""},
      {script, ""},
      {script + "#.pdf", ""},
      {"innocent.txt", ""},
      {"photo", ""},
      {"start.desktop", ""},
      {"linked.pdf", ""},
      {"smb://host/share/x.desktop", ""},
      {"--help", ""},
  };
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  for (const auto& [url, expected] : cases) {
    WaitFor(OpenNativeUrl(url, base));
    EXPECT_EQ(std::exchange(Resolve<FakeLauncher>()->Launched, {}).value(0).toString(), expected) << url.toStdString();
    EXPECT_EQ(std::exchange(notices->Told, {}).isEmpty(), !expected.isEmpty()) << url.toStdString();
  }
  Resolve<FakeLauncher>()->Refuses = true;
  WaitFor(OpenNativeUrl("https://a.org/x?key=1", base));
  WaitFor(OpenNativeStoreItem(base));
  EXPECT_THAT(notices->Told,
              ElementsAre("No application could open “a.org”.", "No application could open “page.html”."));
}

TEST_F(AppServiceTest, AnItemForAnExternalViewerStaysOffTheBoard) {
  project.Write("_meta.json", R"({"*": {"table": {"viewer": "extern"}}})");
  const FilePath linked = project.Write("files/linked.doc");
  project.Write("link.kvlnk", "url = files/linked.doc");
  for (const char* id : {"a.doc", "linked.doc"}) EXPECT_EQ(app().ShowItem(project.Find(id)), nullptr);
  Settle();
  EXPECT_THAT(Resolve<FakeLauncher>()->Launched,
              testing::UnorderedElementsAre((project.Folder() / "a.doc").ToUrl(), linked.ToUrl()));
}

TEST_F(AppServiceTest, KnowsAPackageOfARenamedUniverseByItsPlace) {
  project.Show("a.doc");
  const FilePath package = project.Save("Trip").ProjectFile->StorageFile()->Path();
  project.Close();
  const FilePath renamed = project.Folder().Parent() / "Renamed";
  Disk::Move(project.Folder(), renamed, Disk::IfTaken::Fail);

  const auto file = FileAt(renamed / *package.RelativeTo(project.Folder()));
  const ProjectInfo found = WaitFor(app().TryReadExternalPackageAsync(file));
  EXPECT_EQ(found.Universe->Name(), "Renamed");
  EXPECT_FALSE(found.ProjectFile->IsExternal());
}

TEST_F(AppServiceTest, OpensACopyBesideAProjectWithItsPicturesAndSavesItApart) {
  project.Show("a.doc");
  const TempFolder outside;
  outside.Write("Pier.doc", "the pier");
  WaitFor(project->Imported().CreateFileImportItem(outside.File("Pier.doc"))->EnsureLoadedAsync());
  const FilePath package = project.Save("Monday").ProjectFile->StorageFile()->Path();
  project.Close();
  const QByteArray original = Disk::ReadAll(package);
  for (const char* name : {"Mon.kova", "Monday (conflicted copy).kova"})  // With the original's date.
    Disk::Copy(package, package.Parent() / name, Disk::IfTaken::Fail);

  app().OpenProject(WaitFor(app().TryReadExternalPackageAsync(FileAt(package.Parent() / "Mon.kova"))));
  for (const bool isRecovered : {false, true}) {
    WaitFor(app().PrepareProjectAsync());
    ASSERT_EQ(app().CurrentProject()->ImportedItems().Count(), 1);
    EXPECT_TRUE(app().CurrentProject()->NeedSaveAs()) << "Or it would stand for the original.";
    if (!isRecovered) WaitFor(app().RefreshUniverseAsync());
  }
  WaitFor(app().SaveCurrentProjectAsync(ProjectStore::Universe, {{.Name = "Tuesday"}}));
  const auto copy = app().CurrentProject()->LastSavedFileInfo()->StorageFile()->Path();
  EXPECT_TRUE(Disk::Exists(copy.Parent() / "imported/Pier.doc"));
  EXPECT_TRUE(Disk::Exists(package.Parent() / "imported/Pier.doc"));
  EXPECT_EQ(Disk::ReadAll(package), original);
  const auto listed = WaitFor(project.Universe()->GetProjectFileAsync("Monday"));
  EXPECT_EQ(listed->StorageFile()->Path(), package);
}

// Sharing and housekeeping.

TEST_F(AppServiceTest, SharesTheBoardWithItsPictureAndTheFavouritesWithout) {
  const auto exports = std::make_shared<Exports>();
  Ioc::Instance().RegisterInstance<IExportService>(exports);
  WaitFor(app().AddItemInstanceToFavoritesAsync(project.Show("a.doc")));
  const ProjectInfo saved = project.Save("Trip: May/June");

  WaitFor(app().ShareAsync("target", {}, {.IncludeWorkspaceCapture = true}));
  WaitFor(Resolve<ISessionService>()->ShareFavoritesAsync("target"));
  WaitFor(Resolve<ISessionService>()->ShowComposeMailAsync({}, {}, "There is no mail target.", {}, {}));
  WaitFor(app().ExportProjectFileAsync(saved, "target"));
  ASSERT_EQ(exports->Sent.size(), 3);
  EXPECT_EQ(exports->Sent[0].WorkspaceCapture.size(), QSize(40, 20)) << "the board's own";
  EXPECT_EQ(exports->Sent[0].ConcatInPdf, true);
  EXPECT_TRUE(exports->Sent[1].WorkspaceCapture.isNull());
  EXPECT_EQ(exports->Sent[1].ItemInstances, project->Favorites().Snapshot());
  EXPECT_EQ(WaitFor(app().TryReadExternalPackageAsync(exports->Sent[2].Files.at(0)->AsFile())).Name, "Trip: May/June");
  EXPECT_EQ(exports->Sent[2].Title, "Trip: May/June") << "its file has other signs";
}

TEST_F(AppServiceTest, ClearingTheCacheSparesTheSessionAndWhatIsBeingSent) {
  project.Show("a.doc");
  const auto beingShared =
      WaitFor(Resolve<AppStorageService>()->CreateTempExportProjectFileAsync(project.Save().ProjectFile));
  workFor(10s);
  const FilePath temporary = ApplicationData::TemporaryFolder();
  Disk::CreateFolder(temporary / "share");
  for (const char* name : {"pasted.jpg", "share/old.zip", "share/uploading.zip"})
    Disk::WriteSafely(temporary / name, "x");
  const Platform::TransferJournal uploads("IvraUploadDefaultGroup");
  uploads.Put({.Url = QUrl("https://a.org/"), .File = temporary / "share/uploading.zip"});

  WaitFor(app().ClearCacheAsync());
  EXPECT_FALSE(Disk::Exists(temporary / "pasted.jpg"));
  EXPECT_FALSE(Disk::Exists(temporary / "share/old.zip"));
  EXPECT_TRUE(Disk::Exists(temporary / "share/uploading.zip"));
  EXPECT_TRUE(Disk::Exists(beingShared->StorageFile()->Path()));
  EXPECT_TRUE(crashAndRecover());
}

TEST_F(AppServiceTest, TheTutorialIsShownUntilItHasBeenCompleted) {
  EXPECT_TRUE(app().DisplayTutorial());
  app().OnTutorialCompleted();
  project.Crash();
  EXPECT_FALSE(app().DisplayTutorial());
}

TEST_F(AppServiceTest, AUniversesPresetsHoldUntilTheUserChangesTheSetting) {
  const auto settings = Resolve<ISettings>();
  settings->Set(Settings::Workspace::EnableTape, true);
  settings->Set(Settings::Workspace::Presenter::Position, SideBarSide::Right);
  project.Write("_meta.json", R"({"board": {"disableTape": true}, "menu": {"position": "Left"}})");
  project.Open();
  const auto state = [&session = Resolve<ISessionService>()->Settings()] {
    return std::pair(session.EnableTape(), session.PresenterPosition().value());
  };
  EXPECT_EQ(state(), std::pair(false, SideBarSide::Left));
  settings->Set(Settings::Workspace::EnableTape, true);
  EXPECT_EQ(state(), std::pair(true, SideBarSide::Left));
  settings->Set(Settings::Workspace::Presenter::Position, SideBarSide::Right);
  EXPECT_EQ(state(), std::pair(true, SideBarSide::Right));
  project.Open();
  EXPECT_EQ(state(), std::pair(false, SideBarSide::Left));

  settings->Set(Settings::Workspace::EnableTape, false);
  project.Write("_meta.json", "{}");
  project.Open();
  EXPECT_EQ(state(), std::pair(false, SideBarSide::Right)) << "Without presets the settings hold.";
}

}  // namespace
}  // namespace Ivra::Testing
