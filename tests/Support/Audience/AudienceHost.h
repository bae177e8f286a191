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
    if (!_process.readLine().startsWith("done")) throw Exception("The audience's host has failed.");
  }

  /// The same, without blocking. Gives when the crowd last acted.
  Task<std::chrono::steady_clock::time_point> StartAsync(const QByteArray& command) {
    _process.write(command + '\n');
    using Time = std::chrono::steady_clock::time_point;
    const TaskSource<Time> done;
    const auto answer = [this, done] {
      done.SetResult(Time(Time::duration(_process.readLine().mid(5).trimmed().toLongLong())));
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
