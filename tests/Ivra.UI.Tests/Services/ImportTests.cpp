#include <QClipboard>
#include <QGuiApplication>

#include "../Pages/Project/ProjectPageTest.h"
#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI/Services/Import/ImportService.h"
#include "Support/CountedFrames.h"
#include "Support/FakeDesktop.h"
#include "Support/FakeLiveMedia.h"
#include "Support/FakePickers.h"
#include "Support/Matchers.h"

namespace Ivra::UI {
namespace {

using namespace Testing;
using testing::ElementsAre;
using Source = std::shared_ptr<Sdk::IImportSource>;

QStringList idsOf(const auto& sources) {
  QStringList ids;
  for (const Source& source : sources) ids << source->TargetId();
  return ids;
}

struct Device final : Sdk::IImportSource {
  explicit Device(QString id) : Id(std::move(id)) {}
  QString TargetId() const override { return Id; }
  QString Icon() const override { return {}; }
  QString Name() const override { return Id; }
  Task<> ImportAsync(std::shared_ptr<ISessionService>) override { co_return; }
  QString Id;
};

struct Streams final : Sdk::IImportSourceCollection, Sdk::IImportStreamableSourceCollection {
  QString TargetId() const override { return "Streams"; }
  QString Icon() const override { return {}; }
  QString Name() const override { return {}; }
  const ObservableCollection<Source>& Sources() override { return WasAsked = true, All; }
  ObservableCollection<Source> All;
  bool WasAsked = false;
};

TEST(ImportService, ListsAPluginsSourcesInTheirMenuAsTheyComeAndGo) {
  ImportService imports;
  const auto first = std::make_shared<Streams>(), second = std::make_shared<Streams>();
  first->All.Add(std::make_shared<Device>("hall"));
  for (const auto& plugin : {first, first, second}) imports.AddImportSourceCollection(plugin);
  EXPECT_THAT(idsOf(imports.GetCaptureCollection()->Sources()), ElementsAre("ApplicationCapture", "WebcamCapture"));
  EXPECT_FALSE(first->WasAsked);

  const auto& listed = imports.GetStreamableSourceCollection()->Sources();
  second->All.AddRange({std::make_shared<Device>("HALL"), std::make_shared<Device>("stage")});
  EXPECT_THAT(idsOf(listed), ElementsAre("hall", "stage"));
  second->All.RemoveAt(0);
  EXPECT_THAT(idsOf(listed), ElementsAre("stage"));
}

/// Before the application starts.
struct FakeDevices {
  FakeDevices() { Ioc::Instance().RegisterInstance<Platform::IScreenCapture>(Screens); }
  std::shared_ptr<FakePickers> Pickers = FakePickers::Install();
  std::shared_ptr<FakeLiveMedia> Cameras = FakeLiveMedia::Install();
  std::shared_ptr<FakeScreenCapture> Screens = std::make_shared<FakeScreenCapture>();
};

class ImportingFrom : protected FakeDevices, public ProjectPageTest {
 protected:
  ImportingFrom() { _app.Open(); }

  Task<> run(const QString& id) {
    const auto imports = Resolve<Sdk::IImportService>();
    std::vector<Source> sources = imports->GetImportSources();
    std::ranges::copy(imports->GetCaptureCollection()->Sources(), std::back_inserter(sources));
    return sources.at(idsOf(sources).indexOf(id))->ImportAsync(nullptr);
  }
  /// The names of what is on the board, once their files have come.
  QStringList board() {
    QStringList names;
    for (const auto& instance : _app.Project->Workspace().Snapshot()) {
      WaitFor(instance->Item()->EnsurePreparedAsync());
      names << instance->Item()->Name();
    }
    return names;
  }
};

TEST_F(ImportingFrom, ThePickerTakesEachFileThatIsThereUnlessTheSettingsForbidIt) {
  WaitFor(run("StoreItem"));
  EXPECT_EQ(Pickers->Asked.value(0), "files ") << "or people miss their Word files, and nobody says why";
  EXPECT_EQ(board(), QStringList());

  const FilePath folder = _app.Project.Folder();
  Pickers->Answer = {folder / "Harbour.png", folder / "Gone.png", folder / "Tower.png"};
  const Task<> import = run("StoreItem");
  _app.Find("The file “" + Pickers->Answer[1].ToString() + "” cannot be found.");
  _app.Key(Qt::Key_Escape);
  WaitFor(import);
  EXPECT_THAT(board(), ElementsAre("Harbour", "Tower"));

  Pickers->Answer = {_app.Project.Write("Plan.docx")};
  WaitFor(run("StoreItem"));
  _app.Find("DOCX can’t be shown. Save as PDF.");

  setWorkspaceSettings(R"({"ui": {"disableImported": true}})");
  EXPECT_THAT(idsOf(Resolve<Sdk::IImportService>()->GetImportSources()), ElementsAre("Clipboard"));
}

TEST_F(ImportingFrom, TheClipboardOrAChosenWindowBecomesAPicture) {
  const QImage pixels = QImage::fromData(picture(Qt::red));
  QGuiApplication::clipboard()->setImage(pixels);
  WaitFor(run("Clipboard"));
  QGuiApplication::clipboard()->clear();

  const Task<> impossible = run("ApplicationCapture");
  EXPECT_THAT(MessageOf(WaitFor(FailureOf(impossible))), Says("allows no pictures"));
  Screens->Pictures = {{"Budget", pixels}, {"Display 1", pixels}};
  const Task<> left = run("ApplicationCapture");
  tap("Cancel");
  WaitFor(left);
  const Task<> chosen = run("ApplicationCapture");
  _app.SavePicture("screens");
  tap("Display 1");
  WaitFor(chosen);
  EXPECT_THAT(board(), ElementsAre("image", "Display 1"));
}

TEST_F(ImportingFrom, ACameraGivesAPhotoOrAFilmAndIsLetGo) {
  const Task<> left = run("WebcamCapture");
  _app.Find("No camera is connected.");
  tap("Cancel");
  WaitFor(left);

  _app.Project.Register<BasePlugin::VideoPlugin>();
  Cameras->Plug({.Video = {{"v1", "Desk", {}}}});
  const auto showFrame = [&] {
    Cameras->Camera.lock()->Show(CountedFrames::Next({161, 90}));
    Settle();
  };
  const Task<> photo = run("WebcamCapture");
  for (int frame = 0; frame < 100; ++frame) showFrame();
  EXPECT_LE(CountedFrames::Alive(), 4) << "frames that have passed are kept";
  _app.SavePicture("camera-import");
  tap("Take a photo");
  WaitFor(photo);
  const Task<> film = run("WebcamCapture");
  showFrame();
  tap("Film");
  showFrame();
  tap("Stop");
  WaitFor(film);

  EXPECT_TRUE(Cameras->Camera.expired());
  ASSERT_EQ(board().size(), 2);
  const auto shown = _app.Project->Workspace().Snapshot();
  EXPECT_NEAR(shown[0]->Item()->InitialAspectRatio, 161.0 / 90, 0.001);
  EXPECT_NEAR(shown[1]->Item()->InitialAspectRatio, 16.0 / 9, 0.02);
  WaitUntil([] {  // The camera's own files have gone.
    return std::ranges::all_of(Disk::List(ApplicationData::TemporaryFolder()), &Disk::Entry::IsFolder);
  });
}

}  // namespace
}  // namespace Ivra::UI
