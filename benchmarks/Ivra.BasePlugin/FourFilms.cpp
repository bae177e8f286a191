/*
 * Compares four rotated, looping films on the program's board with four played by bare libmpv in a
 * Qt Quick window, counting the frames that don't reach the window while one film is dragged.
 * Board and Bare use the same clip, places and movement and share countDropped; they differ in how
 * a shown frame is counted and how the drag is carried out. Holds measures how long opening,
 * seeking and closing a film block the home thread. The first promise limits the difference
 * between the two players, so what the machine itself can't manage isn't held against the board.
 */
#include <mpv/client.h>
#include <mpv/render_gl.h>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>
#include <QQuickFramebufferObject>
#include <QQuickOpenGLUtils>

#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/App/PresentedProject.h"
#include "Support/Clips.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"

namespace Ivra::Benchmarking {
namespace {

constexpr QSize screen(1920, 1080);
constexpr int films = 4;
// Must agree with the rate in the clip below, as the expected number of frames is computed from
// it.
constexpr int framesPerSecond = 30;
constexpr auto watched = 6s;

QByteArray fullHd() {
  // Five seconds are shorter than the six that are watched, so both players must loop the film.
  return Testing::MakeClip("mp4", "-f lavfi -i testsrc2=s=1920x1080:r=30:d=5 -preset ultrafast -g 30 -crf 28");
}

// A grid of two by two, in which each film is tilted a little more. Film 3 is centred at (1400,
// 790) with an angle of 11, as film / 2 is a whole-number division.
UI::Placement placeOf(int film) { return {{500.0 + film % 2 * 900, 290.0 + film / 2 * 500}, {640, 360}, 8.0 + film}; }

/// Drags to and fro meanwhile. `shown` counts the films' frames that reach the window.
void countDropped(benchmark::State& state, const std::atomic<int>& shown, const std::function<void(QPointF)>& drag) {
  QTimer hand;
  int step = 0;
  // Runs on the event loop, and so during the IdleFor calls below. The three seconds before the
  // count let films and drag get going.
  hand.callOnTimeout([&] { drag(placeOf(0).Center + QPointF(100 * std::sin(++step / 10.0), 0)); });
  hand.start(16);
  IdleFor(3s);
  for (auto _ : state) {
    const int before = shown;
    IdleFor(watched);
    // Expected are 4 * 30 * 6 = 720 frames. If 700 were shown, 20 were dropped; a surplus counts
    // as 0.
    state.counters["dropped"] = std::max<double>(0, films * framesPerSecond * watched.count() - (shown - before));
  }
}

/// libmpv in a Qt Quick window, as its manual has it.
class BareFilm final : public QQuickFramebufferObject {
 public:
  BareFilm(const FilePath& file, std::atomic<int>& shown) : _file(file.ToString().toUtf8()), _shown(shown) {}

  // Qt calls this on the rendering thread with its OpenGL context current, which creating the
  // libmpv render context requires. The cast is needed because the renderer later asks the item
  // for updates.
  Renderer* createRenderer() const override { return new Drawing(const_cast<BareFilm&>(*this)); }

 private:
  struct Drawing final : Renderer {
    explicit Drawing(BareFilm& film) : Shown(film._shown) {
      // Options are set before mpv_initialize. With "vo" as libmpv, frames go to the render API
      // instead of a window of the player's own.
      for (const auto& [name, value] : {std::pair("vo", "libmpv"),
                                        {"ao", "null"},
                                        {"loop-file", "inf"},
                                        {"osc", "no"},
                                        {"video-timing-offset", "0"},
                                        {"vd-lavc-dr", "no"},
                                        {"vd-lavc-threads", "4"}})
        mpv_set_option_string(Player, name, value);
      mpv_initialize(Player);
      // Captures nothing, so that it converts to the plain function pointer that libmpv expects.
      const auto findFunction = [](void*, const char* name) {
        return reinterpret_cast<void*>(QOpenGLContext::currentContext()->getProcAddress(name));
      };
      mpv_opengl_init_params openGl{findFunction, nullptr};
      char api[] = MPV_RENDER_API_TYPE_OPENGL;
      mpv_render_param parameters[] = {
          {MPV_RENDER_PARAM_API_TYPE, api}, {MPV_RENDER_PARAM_OPENGL_INIT_PARAMS, &openGl}, {}};
      mpv_render_context_create(&Context, Player, parameters);
      // libmpv may call this from any of its threads, and its API must not be used in there. The
      // update is therefore only queued for the item's own thread. The item must outlive the
      // context, as its bare address is passed.
      mpv_render_context_set_update_callback(
          Context,
          [](void* item) { QMetaObject::invokeMethod(static_cast<BareFilm*>(item), "update", Qt::QueuedConnection); },
          &film);
      // Loaded last: without a render context, the video output would have nothing to draw to.
      const char* load[] = {"loadfile", film._file.constData(), nullptr};
      mpv_command_async(Player, 0, load);
    }
    ~Drawing() override {
      // The render context has to go before its player.
      mpv_render_context_free(Context);
      mpv_terminate_destroy(Player);
    }

    void render() override {
      // Only a new film frame counts. A redraw caused by the drag alone doesn't raise the number.
      if (mpv_render_context_update(Context) & MPV_RENDER_UPDATE_FRAME) ++Shown;
      const QOpenGLFramebufferObject& buffer = *framebufferObject();
      mpv_opengl_fbo target{static_cast<int>(buffer.handle()), buffer.width(), buffer.height(), 0};
      // Without this, libmpv may wait for the frame's due time and hold up the rendering thread,
      // which all four films share.
      int blocks = 0;
      mpv_render_param parameters[] = {
          {MPV_RENDER_PARAM_OPENGL_FBO, &target}, {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &blocks}, {}};
      mpv_render_context_render(Context, parameters);
      // libmpv leaves OpenGL state changed that Qt Quick relies on for the rest of the scene.
      QQuickOpenGLUtils::resetOpenGLState();
    }

    std::atomic<int>& Shown;
    // Created before the constructor's body runs, which already sets options on it.
    mpv_handle* Player = mpv_create();
    mpv_render_context* Context = nullptr;
  };

  QByteArray _file;
  std::atomic<int>& _shown;
};

void Bare(benchmark::State& state) {
  const Testing::TempFolder files;
  const FilePath file = files.Write("film.mp4", fullHd());
  std::atomic<int> shown = 0;
  // A deque also suits items that can be neither copied nor moved, and references to them stay
  // valid as it grows.
  std::deque<BareFilm> views;  // They outlive the window, whose renderers call them.
  Testing::WindowDriver driver(screen);
  for (int i = 0; i < films; ++i) {
    BareFilm& view = views.emplace_back(file, shown);
    view.setParentItem(driver.Window().contentItem());
    view.setSize(placeOf(i).Size);
    // The position is the upper left corner, so half the size is taken off: film 0 goes to (180,
    // 110). Items turn around their centre, which therefore stays in place.
    view.setPosition(placeOf(i).Center - view.boundingRect().center());
    view.setRotation(placeOf(i).Angle);
  }
  countDropped(state, shown, [&](QPointF to) { views[0].setPosition(to - views[0].boundingRect().center()); });
}

/// The program itself: its window lets the home thread work while a frame is drawn.
struct FilmBoard : Testing::PresentedProject {
  FilmBoard() : PresentedProject({.Size = screen}) {
    Project.Register<BasePlugin::VideoPlugin>();
    Project.Write("film.mp4", fullHd());
    Project.Write("film_meta.json", R"({"video": {"loop": true}})");
    Open();
  }

  // The instance must be that of a film, as the result of the cast is used unchecked.
  static Media::MediaControlViewModel& ControlOf(const IWorkspaceItemInstance& film) {
    return *qobject_cast<BasePlugin::AudioVideoViewModel*>(film.ExtensionView().get())->Control();
  }
};

void Board(benchmark::State& state) {
  std::atomic<int> shown = 0;
  FilmBoard board;
  // Destroyed before the board, which ends the connections while window and films still exist.
  const QObject counting;
  for (int i = 0; i < films; ++i) {
    auto& control = FilmBoard::ControlOf(board.ShowAt("film.mp4", placeOf(i)).Instance());
    const auto count = [&, last = qint64()]() mutable {
      // The key changes with the image, so one shown for several window frames counts once. If two
      // arrive between window frames, only the later one counts and the other is dropped.
      const qint64 newest = control.Frames()->Newest().cacheKey();
      if (std::exchange(last, newest) != newest) ++shown;
    };
    // Emitted on the GUI thread just before the scene is handed to rendering, so the newest image
    // at that moment is the one this frame can show.
    QObject::connect(&board.Window(), &QQuickWindow::afterAnimating, &counting, count);
  }
  IdleFor(6s);  // The buttons of new items stay for five.
  board.Press(0, placeOf(0).Center);
  countDropped(state, shown, [&](QPointF to) { board.Move(0, to); });
}

/// The film is the second of its kind: the views' QML is loaded by then.
void Holds(benchmark::State& state) {
  FilmBoard board;
  board.ShowAt("film.mp4", placeOf(0));
  IdleFor(2s);
  const auto measure = [&](const char* what, const std::function<void()>& act) {
    // Begins before the action and ends a second later, so that work the action leaves behind is
    // included.
    const HomeThreadWatch watch;
    act();
    IdleFor(1s);
    state.counters[what] = watch.LongestHoldInMs();
  };
  for (auto _ : state) {
    std::shared_ptr<Core::UI::WorkspaceItemInstance> film;
    measure("open", [&] { film = board.Project.Show("film.mp4"); });
    measure("seek", [&] { FilmBoard::ControlOf(*film).Playback().Seek(3500ms); });
    // Gives up the local pointer as well, so that it doesn't keep the film alive beyond the
    // measurement.
    measure("close", [&] { board.Project->RemoveFromWorkspace(std::exchange(film, {})); });
  }
}

BENCHMARK(Board)->Iterations(1)->Repetitions(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Bare)->Iterations(1)->Repetitions(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Holds)->Iterations(1)->Unit(benchmark::kMillisecond);

const Figure ours = Counter("Board", "dropped", "frames"), bare = Counter("Bare", "dropped", "frames");
// The difference is computed in a function, when the value is asked for, and not while these
// constants are set up. Unlike a ratio, it also works if bare libmpv drops nothing.
const Promise promises[] = {
    {"frames that four films drop, beyond bare libmpv's",
     {[] { return ours.Value() - bare.Value(); }, "frames"},
     AtMost(0)},
    {"opening a film holds the home thread", Counter("Holds", "open", "ms"), AtMost(50)},
    {"seeking in a film holds the home thread", Counter("Holds", "seek", "ms"), AtMost(50)},
    {"closing a film holds the home thread", Counter("Holds", "close", "ms"), AtMost(50)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
