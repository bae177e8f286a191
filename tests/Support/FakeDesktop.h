#pragma once
#include <QMap>

#include "Ivra.Framework/Core/ServiceList.h"
#include "Ivra.Platform/Drives/IDriveWatcher.h"
#include "Ivra.Platform/Launcher.h"
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"
#include "Ivra.Platform/ScreenSaver.h"

namespace Ivra::Testing {

struct FakeDriveWatcher final : Platform::IDriveWatcher {
  /// The root paths of the drives that are there at the start, by their identifiers.
  QMap<QString, QString> Present;
  /// Once it is started, a test plugs and unplugs through this.
  Listener Report;

  void Start(Listener listener) override {
    Report = std::move(listener);
    for (const auto& [id, root] : Present.asKeyValueRange()) Report.Added(id, root);
    Report.Enumerated(true);
  }
};

struct FakeScreenCapture final : Platform::IScreenCapture {
  /// What can be captured, by its name.
  QMap<QString, QImage> Pictures;

  void FindItems(Answer answer) override {
    std::vector<Platform::GraphicsCaptureItem> items;
    for (const auto& [name, picture] : Pictures.asKeyValueRange())
      items.push_back({name, [picture](const auto& take) { take(picture); }});
    answer(std::move(items));
  }
};

struct FakeLauncher final : Platform::Launcher {
  QList<QUrl> Launched;

  /// As on a bare machine, nothing takes anything.
  bool Refuses = false;

  void Launch(const QUrl& address, std::function<void(bool)> answer) override {
    if (!Refuses) Launched << address;
    answer(!Refuses);
  }
};

struct FakeScreenSaver final : Platform::ScreenSaver {
  std::shared_ptr<const void> Suspend() override { return _holder; }
  bool IsSuspended() const { return _holder.use_count() > 1; }

 private:
  const std::shared_ptr<const void> _holder = std::make_shared<int>();
};

/// Keeps a test off this machine's drives and applications. Each fake is a service under its own class too.
inline void InstallFakeDesktop() {
  using namespace Framework::ServiceList;
  Add<FakeDriveWatcher>();
  Alias<Platform::IDriveWatcher, FakeDriveWatcher>();
  Add<FakeLauncher>();
  Alias<Platform::Launcher, FakeLauncher>();
  Add<FakeScreenSaver>();
  Alias<Platform::ScreenSaver, FakeScreenSaver>();
}

}  // namespace Ivra::Testing
