#include <gtest/gtest.h>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <filesystem>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Support/CleanUp.h"
#include "Support/Main/ForeignLeaks.h"
#include "Support/Waiting.h"

// No test can cut the power, and waiting for the disk would be most of the time that those of the storage take.
extern "C" int fsync(int) { return 0; }
extern "C" int fdatasync(int) { return 0; }

namespace {

QtMessageHandler printMessage = nullptr;

void failOnQmlWarning(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  const bool isFromQml = message.contains(".qml") || QByteArrayView(context.file).endsWith(".qml");
  if (isFromQml && type != QtDebugMsg && type != QtInfoMsg)
    ADD_FAILURE() << "QML warning: " << message.toStdString();
  else
    printMessage(type, context, message);
}

/// Gives each test an empty container and a user's home of its own, with nothing in it.
class FreshStart final : public testing::EmptyTestEventListener {
 public:
  FreshStart() {
    qputenv("HOME", _home.path().toUtf8());
    qputenv("XDG_CONFIG_DIRS", _home.filePath("system").toUtf8());
    for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) qunsetenv(name);
    qputenv("XDG_RUNTIME_DIR", _runtime.path().toUtf8());
    qputenv("LC_ALL", "C.UTF-8");
    // Or Qt 6.8 connects to the desktop's bus before a test can offer one of its own.
    qputenv("QT_NO_XDG_DESKTOP_PORTAL", "1");
    qunsetenv("LANGUAGE");
  }

 private:
  void OnTestEnd(const testing::TestInfo&) override {
    Ivra::Testing::CleanUp(Ivra::Testing::Settle);
    Ivra::Ioc::Instance().Clear();
    Ivra::Res::ResetCurrentCulture();
    Ivra::Testing::CleanUp(Ivra::Testing::Settle);
    std::error_code inUse;                                           // By a process that a test has left.
    std::filesystem::remove_all(_home.path().toStdString(), inUse);  // Qt 6.8 leaves names that aren't UTF-8.
    QDir().mkpath(_home.path());
  }

  QTemporaryDir _home;
  QTemporaryDir _runtime;
};

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  testing::UnitTest::GetInstance()->listeners().Append(new FreshStart);
  printMessage = qInstallMessageHandler(failOnQmlWarning);
#ifdef IVRA_TEST_GUI
  const QGuiApplication application(argc, argv);
#else
  const QCoreApplication application(argc, argv);
#endif
  return RUN_ALL_TESTS();
}
