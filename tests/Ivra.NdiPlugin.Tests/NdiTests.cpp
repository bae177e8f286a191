#include <gmock/gmock.h>
#include <condition_variable>
#include <deque>

#include "Ivra.NdiPlugin/Finder/NDIFinderPlugin.h"
#include "Ivra.NdiPlugin/Finder/NDIFinderViewModel.h"
#include "Ivra.NdiPlugin/Import/NDIImportSourceCollectionPlugin.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerPlugin.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerViewModel.h"
#include "Support/Board/OpenBoard.h"
#include "Support/FakeLiveMedia.h"
#include "Support/LogRecorder.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::NdiPlugin {
namespace {

using namespace Testing;
using testing::ElementsAre;
using Handlers = INdiReception::Handlers;

/// A network of one searcher and one receiver, to which a test sends.
class FakeLibrary final : public INdiLibrary {
 public:
  template <class T>
  class Channel {
   public:
    void Send(T value) {
      const std::scoped_lock hold(_lock);
      _queue.push_back(std::move(value));
      _filled.notify_all();
    }
    std::optional<T> Take() {
      std::unique_lock hold(_lock);
      if (!_filled.wait_for(hold, 5ms, [&] { return !_queue.empty(); })) return std::nullopt;
      T first = std::move(_queue.front());
      _queue.pop_front();
      return first;
    }

   private:
    std::mutex _lock;
    std::condition_variable _filled;
    std::deque<T> _queue;
  };

  Channel<QStringList> Sources;
  Channel<std::function<void(const Handlers&)>> Frames;
  Channel<FindOptions> Searches;
  bool Works = true;
  int Initialized = 0, Destroyed = 0;

  bool Initialize() override { return ++Initialized && Works; }
  bool IsSupportedCpu() override { return false; }
  void Destroy() override { ++Destroyed; }

  std::unique_ptr<INdiSearch> CreateSearch(const FindOptions& options) override {
    struct Search : INdiSearch {
      explicit Search(FakeLibrary& library) : Library(library) {}
      bool WaitForSources(Milliseconds) override { return (Latest = Library.Sources.Take()).has_value(); }
      QStringList CurrentSources() override { return Latest.value_or(QStringList()); }
      FakeLibrary& Library;
      std::optional<QStringList> Latest;
    };
    Searches.Send(options);
    return std::make_unique<Search>(*this);
  }

  std::unique_ptr<INdiReception> CreateReception(const QString&, const QString&) override {
    struct Reception : INdiReception {
      explicit Reception(FakeLibrary& library) : Library(library) {}
      void Capture(Milliseconds, const Handlers& handlers) override {
        if (const auto frame = Library.Frames.Take()) (*frame)(handlers);
      }
      FakeLibrary& Library;
    };
    return std::make_unique<Reception>(*this);
  }

  void SendVideo(QSize size, int stride, double ratio, const QByteArray& bytes) {
    Frames.Send([=](const Handlers& to) { to.OnVideo({size.width(), size.height(), stride, ratio, bytes}); });
  }
};

struct Ndi : testing::Test {
  void Use(std::shared_ptr<INdiLibrary> library) {
    Ioc::Instance().RegisterInstance(std::make_shared<NdiRuntime>(std::move(library)));
  }

  template <class ViewModel>
  static ViewModel& Show(OpenBoard& board, const QString& path, std::shared_ptr<IWorkspaceItemInstance>* shown = {}) {
    board.Project.Register<NDIViewerPlugin>();
    board.Project.Register<NDIFinderPlugin>();
    board.Get();
    const auto instance = board.Project.Show(path);
    WaitUntil([&] { return instance->ExtensionView() != nullptr; });
    board.Rest();
    if (shown) *shown = instance;
    return dynamic_cast<ViewModel&>(*instance->ExtensionView());
  }

  LogRecorder Log;
  std::shared_ptr<FakeLiveMedia> Media = FakeLiveMedia::Install();
  std::shared_ptr<FakeLibrary> Library = std::make_shared<FakeLibrary>();
};

TEST_F(Ndi, AViewerShowsPaddedRowsAndSkipsFramesThatLie) {
  Use(Library);
  OpenBoard board;
  board.Project.Write("Stage.ndi", "hidename=maybe\n Source = STUDIO (Camera 1)");
  std::shared_ptr<IWorkspaceItemInstance> instance;
  auto& viewer = Show<NDIViewerViewModel>(board, "Stage.ndi", &instance);
  EXPECT_EQ(viewer.Title(), "Camera 1");
  EXPECT_TRUE(viewer.DisplayTitle());

  const QByteArray red = QByteArray::fromHex("0000ffff"), blue = QByteArray::fromHex("ff0000ff"), padding(4, 'x');
  Library->SendVideo({0, 0}, 0, 1, {});
  Library->SendVideo({2, 2}, 4, 1, red.repeated(4));
  Library->SendVideo({2, 2}, 8, 1, red.repeated(3));
  Library->SendVideo({1, 2}, 8, 0, red + padding + blue);
  WaitUntil([&] { return !viewer.Frames()->Newest().isNull(); });
  const QImage frame = viewer.Frames()->Newest();
  EXPECT_EQ(frame.pixelColor(0, 0), QColor(Qt::red));
  EXPECT_EQ(frame.pixelColor(0, 1), QColor(Qt::blue));
  EXPECT_EQ(instance->AspectRatio(), 0.5);
  EXPECT_EQ(Log.Lines().filter("skip frame").size(), 3);

  Library->SendVideo({2, 1}, 8, 4.0 / 3, red + blue);
  WaitUntil([&] { return instance->AspectRatio() == 4.0 / 3; });
}

TEST_F(Ndi, ThePictureGoesOnWhenTheSpeakersFail) {
  Use(Library);
  const NDIRenderer renderer(*Resolve<NdiRuntime>(), *Media, "A (b)", "receiver");
  int frames = 0;
  const auto watching = renderer.VideoFrameReceived.Subscribe([&](const QImage&, double) { ++frames; });
  Library->Frames.Send([](const Handlers& to) { to.OnAudio({48000, 2, QByteArray(8, 0)}); });
  WaitUntil([&] { return Media->BytesPlayed == 8; });

  Media->Output.lock()->Fail("No device");
  Library->SendVideo({1, 1}, 4, 1, "bgra");
  WaitUntil([&] { return frames == 1; });
  EXPECT_FALSE(renderer.IsAudioEnabled());
}

TEST_F(Ndi, TheLastUserTearsTheRuntimeDown) {
  Use(Library);
  std::optional<NDIFinder> finder(std::in_place, *Resolve<NdiRuntime>(), FindOptions());
  std::optional<NDIRenderer> renderer(std::in_place, *Resolve<NdiRuntime>(), *Media, "A (b)", "receiver");
  finder.reset();
  WaitUntil([&] { return Log.Contains("NdiFinder Stopped"); });
  Settle();
  EXPECT_EQ(Library->Destroyed, 0);
  renderer.reset();
  WaitUntil([&] { return Library->Destroyed == 1; });
  finder.emplace(*Resolve<NdiRuntime>(), FindOptions());
  EXPECT_EQ(Library->Initialized, 2);
}

TEST_F(Ndi, AFailedSetUpStaysFailed) {
  Library->Works = false;
  Use(Library);
  for (int attempt = 0; attempt < 2; ++attempt)
    EXPECT_THAT([] { NDIFinder(*Resolve<NdiRuntime>(), {}); },
                testing::ThrowsMessage<Exception>("CPU incompatible with NDI."));
  EXPECT_EQ(Library->Initialized, 1);
}

TEST_F(Ndi, WithoutTheRuntimeItemsSaySoAndNothingIsOffered) {
  Use(nullptr);
  EXPECT_FALSE(NDIImportSourceCollectionPlugin().IsAvailable());
  OpenBoard board;
  board.Project.Write("Stage.ndi", "source=STUDIO (Camera 1)");
  EXPECT_EQ(Show<NDIViewerViewModel>(board, "Stage.ndi").ErrorMessage(), "Unable to initialize NDI.");
  board.Hands.SavePicture("ndi-missing");
}

TEST(NdiSource, IsUsableOnlyWithAHostAndAStream) {
  EXPECT_TRUE(Source{"STUDIO (Camera (left))"}.IsUsable());
  for (const char* name : {"", "STUDIO", "STUDIO ()", "MY STUDIO (Camera)", "STUDIO(Camera)"})
    EXPECT_FALSE(Source{name}.IsUsable()) << name;
}

TEST_F(Ndi, AFinderListsEachSourceOnceAndTellsTheProject) {
  Use(Library);
  OpenBoard board;
  board.Project.Write("Streams.ndi/_meta.json", R"({"ndi": {"groups": ["a", "b"], "showLocalSources": false}})");
  auto& finder = Show<NDIFinderViewModel>(board, "Streams.ndi");
  Library->Sources.Send({"A (one)", "B (two)"});
  Library->Sources.Send({"B (two)", "C (three)"});
  WaitUntil([&] { return finder.Sources().size() == 3; });
  EXPECT_THAT(board.Project->Data().GetValue<QStringList>("ndi.sources"),
              ElementsAre("A (one)", "B (two)", "C (three)"));

  const FindOptions asked = Library->Searches.Take().value();
  EXPECT_EQ(asked.Groups, (QStringList{"a", "b"}));
  EXPECT_FALSE(asked.ShowLocalSources || asked.ExtraIps);
  Settle();
  board.Hands.SavePicture("ndi-finder");
}

TEST_F(Ndi, AnImportedSourceIsAViewerThatComesBackWithTheProject) {
  Use(Library);
  const ServedProject project;
  project.Register<NDIViewerPlugin>();
  project.Open();
  NDIImportSourceCollectionPlugin streams;
  Library->Sources.Send({"STUDIO (Camera 1)"});
  WaitUntil([&] { return !streams.Sources().IsEmpty(); });
  EXPECT_EQ(streams.Sources()[0]->Name(), "NDI STUDIO (Camera 1)");

  WaitFor(streams.Sources()[0]->ImportAsync(Resolve<ISessionService>()));
  EXPECT_EQ(project.SaveAndReopen()->AllInstances().at(0)->Item()->Id(), "STUDIO (Camera 1)");
}

}  // namespace
}  // namespace Ivra::NdiPlugin
