#pragma once
#include <QFile>
#include <QProcess>
#include <csignal>

#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// A sound server for this process alone. What it plays is heard by `parec --device=speakers.monitor`.
class SoundServer {
 public:
  SoundServer() {
    qputenv("PULSE_SERVER", "unix:" + _door.toUtf8());
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const char* home : {"HOME", "XDG_RUNTIME_DIR"}) environment.insert(home, _folder.Path().ToString());
    _process.setProcessEnvironment(environment);
    Start();
  }
  ~SoundServer() {
    Kill();
    qunsetenv("PULSE_SERVER");
  }

  void Start() {
    _process.start("pulseaudio", {"-n", "--daemonize=no", "--exit-idle-time=-1",
                                  "--load=module-native-protocol-unix auth-anonymous=1 socket=" + _door,
                                  "--load=module-null-sink sink_name=speakers"});
    WaitUntil([&] { return QFile::exists(_door) && Run("pactl", {"info"}).contains("speakers"); });
  }
  void Kill() {
    _process.kill();
    _process.waitForFinished();
  }

  /// Takes orders, and answers none.
  void FallSilent() { ::kill(static_cast<pid_t>(_process.processId()), SIGSTOP); }

  static QByteArray Run(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    return process.readAll();
  }

 private:
  const TempFolder _folder;
  const QString _door = (_folder / "sound").ToString();
  QProcess _process;
};

}  // namespace Ivra::Testing
