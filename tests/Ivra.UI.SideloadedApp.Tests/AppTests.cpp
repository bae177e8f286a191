#include "Ivra.UI/Setup/App.h"

#include <QQuickWindow>

#include "Ivra.UI/Services/Shell/UIService.h"
#include "Support/Main/ForeignLeaks.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

TEST(App, StartsSurvivesAFailingEventAndEndsWithItsWindow) {
  const TempFolder profile;
  qputenv("XDG_DATA_HOME", profile.Path().ToString().toUtf8());
  qputenv("XDG_CACHE_HOME", profile.MakeFolder("cache").ToString().toUtf8());
  qputenv("XDG_RUNTIME_DIR", profile.Path().ToString().toUtf8());
  int argc = 1;
  char name[] = "kova";
  char* argv[] = {name, nullptr};
  UI::App app(argc, argv);
  const auto misbehave = [&](auto&) {
    QTimer::singleShot(0, &app, [] { throw Exception("Nobody catches this."); });
    QTimer::singleShot(0, &app, [] { Resolve<UI::UIService>()->Window()->close(); });
  };

  EXPECT_EQ(app.Run({.OtherPlugins = {{"Unruly plugins", misbehave}}}), 0);

  const QString log = profile.Tree().filter(QRegularExpression(R"(^Kova/LocalCache/logs/kova\d{8}\.log=)")).value(0);
  qsizetype place = 0;
  for (const char* line : {"🎵 Start me up! 🎵 Kova 1.", "start me up ended in 00:00:", "Navigate to TutorialPage",
                           "First page is on the screen", "Register other plugins",
                           "[FTL] Setup > UnHandledException: Ivra.Framework.Exception: Nobody catches this."}) {
    place = log.indexOf(line, place);
    ASSERT_GE(place, 0) << line << " is missing or out of order in\n" << log;
  }
}

}  // namespace
}  // namespace Ivra::Testing
