/*
 * Runs a test cloud on its own thread while the object lives, and lets a benchmark run rclone
 * against it as a peer. The constructor returns only when the server is filled and its addresses
 * are known, and the rclone profile is written after that. RunRclone then uses this profile and
 * the server's proxy.
 */
#pragma once
#include <benchmark/benchmark.h>
#include <QProcess>
#include <QThread>
#include <future>

#include "Support/Cloud/TestDrive.h"
#include "Support/TempFolder.h"

namespace Ivra::Benchmarking {

/// A test cloud on a thread of its own, so that it takes no time from the home thread.
class DriveThread {
 public:
  explicit DriveThread(std::function<void(Testing::GraphServer&)> fill) {
    std::promise<std::pair<QString, QString>> addresses;
    _thread.reset(QThread::create([&addresses, fill = std::move(fill)] {
      Testing::GraphServer server;
      server.HasEmptyPages = false;
      server.PageSize = 200;
      // Runs on the server's thread while the constructor waits, so what it captures must be
      // usable from there.
      fill(server);
      addresses.set_value({server.Address(), server.ProxyAddress()});
      QEventLoop().exec();
    }));
    _thread->start();
    std::tie(Address, _proxy) = addresses.get_future().get();
    _profile.Write(
        "rclone.conf",
        "[cloud]\ntype = onedrive\ndrive_id = d1\ndrive_type = business\nchunk_size = 320k\n"
        R"(token = {"access_token":"t","token_type":"Bearer","refresh_token":"r","expiry":"2099-01-01T00:00:00Z"})");
  }
  ~DriveThread() {
    _thread->quit();
    _thread->wait();
  }

  /// Fails the benchmark where the peer does not do its work. "cloud:" is this drive.
  void RunRclone(benchmark::State& state, QStringList arguments) const {
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // Inherited exceptions could lead rclone past the proxy, and so past this server.
    for (const char* name : {"NO_PROXY", "no_proxy"}) environment.remove(name);
    environment.insert("HTTPS_PROXY", _proxy);
    process.setProcessEnvironment(environment);
    process.setStandardOutputFile(QProcess::nullDevice());
    arguments << "--no-check-certificate" << "--config" << (_profile / "rclone.conf").ToString();
    process.start("rclone", arguments);
    // Waits without a time limit, on the calling thread.
    process.waitForFinished(-1);
    if (process.exitCode() != 0) state.SkipWithError("rclone failed.");
  }

  QString Address;

 private:
  QString _proxy;
  Testing::TempFolder _profile;
  std::unique_ptr<QThread> _thread;
};

}  // namespace Ivra::Benchmarking
