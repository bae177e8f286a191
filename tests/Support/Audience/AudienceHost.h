#pragma once
#include <QCoreApplication>
#include <QProcess>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Testing {

/// The stand-in for the audience service in a process of its own, so that its work does not count as ours. Its commands
/// stand in Host/Main.cpp.
class AudienceHost {
 public:
  AudienceHost() {
    _process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    _process.start(QCoreApplication::applicationDirPath() + "/../AudienceHost", QStringList());
    Address = QUrl(readLine());
  }
  ~AudienceHost() {
    _process.closeWriteChannel();
    _process.waitForFinished();
  }

  /// Runs the event loop until it is done.
  void Do(const QByteArray& command) {
    _process.write(command + '\n');
    QEventLoop loop;
    QObject::connect(&_process, &QProcess::readyRead, &loop, &QEventLoop::quit);
    QObject::connect(&_process, &QProcess::finished, &loop, &QEventLoop::quit);
    loop.exec();
    if (_process.readLine() != "done\n") throw Exception("The audience's host has failed.");
  }

  /// The same, without waiting.
  Task<> StartAsync(const QByteArray& command) {
    _process.write(command + '\n');
    const TaskSource<> done;
    const auto answer = [this, done] {
      _process.readLine();
      done.SetResult();
    };
    QObject::connect(&_process, &QProcess::readyRead, &_process, answer, Qt::SingleShotConnection);
    return done.GetTask();
  }

  QUrl Address;

 private:
  QByteArray readLine() {
    while (!_process.canReadLine() && _process.waitForReadyRead()) {
    }
    return _process.readLine().trimmed();
  }

  QProcess _process;
};

}  // namespace Ivra::Testing
