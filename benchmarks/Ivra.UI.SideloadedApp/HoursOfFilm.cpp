/*
 * Measures how much memory the program gains while moving pictures play on: a looped film in
 * several kinds of item, a camera, a network stream and the photo dialog. Each benchmark builds a
 * Wall, which installs fake devices and opens a project, then shows one thing and hands over to
 * play. That lets the start settle, waits 20 seconds and stores the growth as the counter "more",
 * which the promises look up by benchmark name.
 */
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.NdiPlugin/Runtime/NdiRuntime.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Ivra.UI/FrameWatch.h"
#include "Ivra.UI/Services/Import/CameraCapture.h"
#include "Support/App/PresentedProject.h"
#include "Support/Clips.h"
#include "Support/FakeLiveMedia.h"
#include "Support/Memory.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr QSize fullFrame(1280, 720);
constexpr auto untilTheNext = 33ms;

/// A sender on the network whose frames never end.
struct Studio final : NdiPlugin::INdiLibrary {
  struct Reception final : NdiPlugin::INdiReception {
    void Capture(Milliseconds, const Handlers& handlers) override {
      // The given timeout is ignored. This sleep alone sets the pace of about 30 frames a second;
      // without it, frames would follow as fast as Capture is called.
      QThread::msleep(untilTheNext.count());
      handlers.OnVideo({fullFrame.width(), fullFrame.height(), 4 * fullFrame.width(), 16.0 / 9, Pixels});
    }
    // One buffer of 4 × 1280 × 720 = 3,686,400 bytes serves each frame, so the sender itself adds
    // nothing while it plays.
    const QByteArray Pixels = QByteArray(4 * fullFrame.width() * fullFrame.height(), 'x');
  };

  bool Initialize() override { return true; }
  bool IsSupportedCpu() override { return true; }
  void Destroy() override {}
  std::unique_ptr<NdiPlugin::INdiSearch> CreateSearch(const NdiPlugin::FindOptions&) override { return nullptr; }
  std::unique_ptr<NdiPlugin::INdiReception> CreateReception(const QString&, const QString&) override {
    return std::make_unique<Reception>();
  }
};

/// The whole program, with a camera and a network that send all the time.
class Wall {
 public:
  Wall() {
    // Six seconds that loop, so the 20 measured seconds pass the end of the film at least three
    // times.
    const QByteArray film = Testing::MakeClip("mp4", "-f lavfi -i testsrc2=s=1280x720:r=30:d=6 -preset ultrafast");
    App.Project.Write("_meta.json", R"({"*": {"video": {"loop": true}}})");
    App.Project.Write("Film.mp4", film);
    App.Project.Write("Sphere.panorama/Film.mp4", film);
    App.Project.Write("Desk.videocapture");
    App.Project.Write("Stage.ndi", "Source = STUDIO (Stage)");
    App.Project.Write("Trip.quiz/Film.mp4", film);
    App.Project.Write("Trip.quiz/_questions.xml",
                      "<quizz><pages><page sideVisual='Film.mp4' loopSideVisual='1'/></pages></quizz>");
    App.Open();
    _camera.callOnTimeout([this] {
      QImage frame(fullFrame, QImage::Format_RGB32);
      frame.fill(Qt::darkCyan);
      // While no camera is open, the lock gives null and the frame is dropped.
      if (const auto camera = _devices->Camera.lock()) camera->Show(frame);
    });
    _camera.start(untilTheNext);
  }

 private:
  std::shared_ptr<Testing::FakeLiveMedia> installDevices() {
    Ioc::Instance().RegisterInstance(std::make_shared<NdiPlugin::NdiRuntime>(std::make_shared<Studio>()));
    const auto devices = Testing::FakeLiveMedia::Install();
    devices->Plug({{{"v1", "Desk", {}}}, {}});
    return devices;
  }

  // Declared before App and so built first: the fakes are registered before the program is set up,
  // and they go after it.
  std::shared_ptr<Testing::FakeLiveMedia> _devices = installDevices();
  QTimer _camera;

 public:
  Testing::PresentedProject App{{.Plugins = UI::ProgramPlugins(), .Size = {1920, 1080}}};
};

/// What it takes while it plays on, once its view and the codecs are loaded.
void play(benchmark::State& state) {
  IdleFor(4s);
  const double before = Testing::MegabytesInUse();
  // The benchmarks are registered with one iteration; more would add up their growth in the one
  // counter.
  for (auto _ : state) IdleFor(20s);
  state.counters["more"] = Testing::MegabytesInUse() - before;
}

void Item(benchmark::State& state, const char* path) {
  Wall wall;
  wall.App.ShowAt(path, {{960, 540}, fullFrame});
  play(state);
}

void Dialog(benchmark::State& state) {
  Wall wall;
  // Not awaited, since play has to run while the dialog is open.
  Safe::Forget(UI::CameraCapture::CaptureFileAsync());
  play(state);
  wall.App.Tap("Cancel");
}

BENCHMARK_CAPTURE(Item, film, "Film.mp4")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Item, sphere, "Sphere.panorama")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Item, camera, "Desk.videocapture")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Item, network, "Stage.ndi")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Item, quiz, "Trip.quiz")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(Dialog)->Iterations(1)->Unit(benchmark::kSecond);

Figure more(const char* benchmark) { return Counter(benchmark, "more", "MB"); }
// 30 MB is room for some eight raw frames of 3.7 MB, out of the 600 or so that the camera sends in
// 20 seconds.
const Promise promises[] = {
    {"memory that 20 seconds of a looped film add", more("Item/film"), AtMost(30)},
    {"the same of a 360° film", more("Item/sphere"), AtMost(30)},
    {"of a camera", more("Item/camera"), AtMost(30)},
    {"of a stream from the network", more("Item/network"), AtMost(30)},
    {"of a film in a quiz", more("Item/quiz"), AtMost(30)},
    {"of the dialog that takes a photo", more("Dialog"), AtMost(30)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
