#include "Ivra.UI/Setup/App.h"

#include <private/qguiapplication_p.h>
#include <qpa/qwindowsysteminterface.h>
#include <sys/stat.h>
#include <QProcess>
#include <QQuickWindow>
#include <QSemaphore>

#include "Ivra.DocumentConversionPlugin/Export/NotesExporter.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.UI/Services/Shell/UIService.h"
#include "Support/Main/ForeignLeaks.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

class AppTest : public testing::Test {
 protected:
  AppTest() {
    qputenv("XDG_DATA_HOME", Profile.Path().ToString().toUtf8());
    qputenv("XDG_CACHE_HOME", Profile.MakeFolder("cache").ToString().toUtf8());
    qputenv("XDG_RUNTIME_DIR", Profile.Path().ToString().toUtf8());
  }
  /// `work` begins with the event loop. Gives the exit code.
  int RunWith(std::function<void()> work) {
    const auto begin = [this, work](auto&) { QTimer::singleShot(0, &*App, work); };
    return App->Run({.OtherPlugins = {{"Unruly plugins", begin}}});
  }

  QByteArray DriversCache() const { return (Profile.Path() / "cache/mesa_shader_cache/index").ToString().toUtf8(); }

  const TempFolder Profile;
  int Count = 1;
  char Name[5] = "kova";
  char* Arguments[2] = {Name, nullptr};
  std::optional<UI::App> App{std::in_place, Count, Arguments};
};

TEST_F(AppTest, StartsSurvivesAFailingEventAndEndsWithItsWindow) {
  const auto misbehave = [&] {
    QTimer::singleShot(0, &*App, [] { Resolve<UI::UIService>()->Window()->close(); });
    throw Exception("Nobody catches this.");
  };
  EXPECT_EQ(RunWith(misbehave), 0);

  const QString log = Profile.Tree().filter(QRegularExpression(R"(^Kova/LocalCache/logs/kova\d{8}\.log=)")).value(0);
  qsizetype place = 0;
  for (const char* line : {"🎵 Start me up! 🎵 Kova 1.", "start me up ended in 00:00:", "Navigate to TutorialPage",
                           "First page is on the screen", "Register other plugins",
                           "[FTL] Setup > UnHandledException: Ivra.Framework.Exception: Nobody catches this."}) {
    place = log.indexOf(line, place);
    ASSERT_GE(place, 0) << line << " is missing or out of order in\n" << log;
  }
}

TEST_F(AppTest, AsksNobodyWhenTheDesktopEnds) {
  struct Unsaved final : QObject {
    bool IsAsked = false;
    bool eventFilter(QObject*, QEvent* event) override {
      if (event->type() != QEvent::Close) return false;
      event->ignore();
      return IsAsked = true;
    }
  } work;
  const auto logOut = [&] {
    Resolve<UI::UIService>()->Window()->installEventFilter(&work);
    QGuiApplicationPrivate::instance()->commitData();
    QWindowSystemInterface::handleApplicationTermination<QWindowSystemInterface::SynchronousDelivery>();
    if (work.IsAsked) QCoreApplication::exit(EXIT_FAILURE);
  };
  EXPECT_EQ(RunWith(logOut), 0);
  EXPECT_FALSE(work.IsAsked);
}

TEST_F(AppTest, EndsWhileAShareIsSilent) {
  QSemaphore share;
  const auto read = [&] {
    Safe::Forget(ReadDisk(FilePath("/dev/shm"), [&] { share.acquire(); }));
    Resolve<UI::UIService>()->Window()->close();
  };
  EXPECT_EQ(RunWith(read), 0);
  App.reset();
  EXPECT_TRUE(Framework::HasJobs());
  share.release();
  while (Framework::HasJobs()) QThread::msleep(1);
}

TEST_F(AppTest, HasItsRoomOnTheDiskForWhatTheDriverMaps) {
  EXPECT_EQ(RunWith([] { Resolve<UI::UIService>()->Window()->close(); }), 0);
  struct stat index{};
  ASSERT_EQ(stat(DriversCache().constData(), &index), 0);
  EXPECT_GE(index.st_blocks * 512, index.st_size);
}

TEST_F(AppTest, LetsTheDriverMapNothingOnAFullDisk) {
  Framework::Disk::PretendFreeSpace(0);
  EXPECT_EQ(RunWith([] { Resolve<UI::UIService>()->Window()->close(); }), 0);
  EXPECT_FALSE(QFile::exists(DriversCache()));
}

TEST(App, ExportsWorkbooksThatOthersReadWhereNumbersHaveAComma) {
  const TempFolder files;
  // Few machines have another locale than their user's.
  ASSERT_EQ(QProcess::execute("localedef", {"-i", "de_DE", "-f", "UTF-8", (files / "de_DE.UTF-8").ToString()}), 0);
  qputenv("LOCPATH", files.Path().ToString().toUtf8());
  qputenv("LC_ALL", "de_DE.UTF-8");
  int count = 1;
  char name[] = "kova";
  char* arguments[] = {name, nullptr};
  const UI::App app(count, arguments);

  const auto output = std::make_shared<MemoryStream>();
  WaitFor(DocumentConversionPlugin::NotesExporter().ExportNotesAsXlsAsync({"Ideas", {{"Ada", Qt::red, {"One"}}}},
                                                                          {.Stream = output}));
  const QString workbook = files.Write("notes.xlsx", output->Bytes()).ToString();
  EXPECT_EQ(QProcess::execute("/usr/bin/python3",
                              {"-c", "import openpyxl, sys; openpyxl.load_workbook(sys.argv[1])", workbook}),
            0);
}

}  // namespace
}  // namespace Ivra::Testing
