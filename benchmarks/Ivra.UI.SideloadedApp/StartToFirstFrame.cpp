/*
 * Starts whole programs as separate processes and judges them from outside: by the time until
 * their first page or a green spot shows, by private memory, processor time and drawn frames.
 * Program owns one such process, its log folder and the clock that runs from its start; measure
 * turns the waited seconds into benchmark time. The programs share one profile, so a Program
 * empties the logs before its start and removes the local data at its end. Several figures are
 * ratios to a program with an empty window, so that they depend less on the machine.
 */
#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QPainter>
#include <QProcess>
#include <QRandomGenerator>
#include <QScreen>
#include <QThread>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Support/Project/ServedProject.h"
#include "Support/Project/SourceFolder.h"
#include "Support/Promise.h"
#include "Support/SampleDocuments.h"
#include "Support/TempFolder.h"

namespace Ivra::Benchmarking {
namespace {

// Relative to the folder of the benchmark's own executable, which Program puts in front.
constexpr auto kova = "../kova", emptyWindow = "EmptyWindow";

// A file that cannot be opened reads as empty, so a log that does not exist yet just means that
// nothing has been said.
QByteArray contentsOf(const QString& path) {
  QFile file(path);
  return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

/// A program from its start, on this benchmark's profile and display. It is killed with this object.
class Program {
 public:
  explicit Program(const QString& name, const QStringList& arguments = {}) {
    ApplicationDataContainer().SetValue("app.firstRun", false);  // The promises are not about the tutorial.
    // Said reads all files in this folder. A line left by an earlier run would end the wait for
    // the first page at once.
    _logs.removeRecursively();
    // QProcess creates errors.txt but not its folder, so the folder has to be there again before
    // the start.
    _logs.mkpath(_logs.path());
    _process.setStandardErrorFile(_logs.filePath("errors.txt"));
    // Started just before the process, so that the time to create the process counts too.
    _sinceStart.start();
    _process.start(QCoreApplication::applicationDirPath() + "/" + name, arguments);
    _process.waitForStarted();
  }
  ~Program() {
    _process.kill();
    // The wait comes before the removal, because a process that still runs could write into the
    // folder again.
    _process.waitForFinished();
    QDir(ApplicationData::LocalFolder().ToString()).removeRecursively();  // Else the next start recovers its work.
  }

  /// Since the start; not a number if it never happens.
  double SecondsUntil(const std::function<bool()>& condition) const {
    // Looks every half millisecond or so, for up to 20 seconds. The condition is tested before the
    // deadline, so one that is met late in the last round still counts.
    for (const QDeadlineTimer patience(20'000); !condition(); QThread::usleep(500))
      if (patience.hasExpired()) return NAN;
    return static_cast<double>(_sinceStart.nsecsElapsed()) / 1e9;
  }
  /// Both programs tell of their frame in a file of the same folder: ours in its log, the peer on its error output.
  double SecondsUntilFirstPage() const {
    return SecondsUntil([this] { return Said().contains("on the screen"); });
  }
  /// What is waited for is the only green thing in the middle of the screen.
  double SecondsUntilGreen(QPoint place = {944, 500}) const {
    return SecondsUntil([place] {
      // Comes on top of the half millisecond in SecondsUntil, so that grabbing the screen takes
      // less processor time from the program that is measured.
      QThread::msleep(2);
      // A square of 32 pixels; 944 + 16 = 960 is the middle of a screen 1920 wide. Window 0 stands
      // for the whole screen, as the window belongs to another process.
      const QImage middle = QGuiApplication::primaryScreen()->grabWindow(0, place.x(), place.y(), 32, 32).toImage();
      // Smooth scaling to a single pixel averages the square, so a few stray green pixels do not
      // decide.
      const QColor mean = middle.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixelColor(0, 0);
      // The margin of 40 keeps out white and greys, whose channels are equal: white would need 255
      // > 295. Pure green passes with 255 > 40.
      return mean.green() > mean.red() + 40 && mean.green() > mean.blue() + 40;
    });
  }

  QByteArray Said() const {
    QByteArray all;
    for (const QString& name : _logs.entryList({"*"}, QDir::Files)) all += contentsOf(_logs.filePath(name));
    return all;
  }
  // Linux describes a running process in these files. Once it is gone they cannot be opened, and
  // the result is empty.
  QByteArray Proc(const char* file) const {
    return contentsOf(QString("/proc/%1/%2").arg(_process.processId()).arg(file));
  }
  double PrivateMegabytes() const {
    // Cuts the number out of a line such as "RssAnon: 123456 kB", which gives 123.456. Later lines
    // also end in kB, hence the cut at the first one. Anonymous memory leaves out mapped files,
    // such as the code of libraries.
    return QString::fromLatin1(Proc("status")).section("RssAnon:", 1).section("kB", 0, 0).toDouble() / 1000;
  }
  double ProcessorSeconds() const {
    clockid_t clock{};
    timespec used{};
    // Both calls return 0 on success. The clock adds up the time of all threads of that process,
    // so it can run faster than real time; 2 s and 500,000,000 ns give 2.5.
    if (clock_getcpuclockid(static_cast<pid_t>(_process.processId()), &clock) || clock_gettime(clock, &used))
      return NAN;
    return static_cast<double>(used.tv_sec) + static_cast<double>(used.tv_nsec) / 1e9;
  }

 private:
  QDir _logs{(ApplicationData::LocalCacheFolder() / "logs").ToString()};
  QProcess _process;
  QElapsedTimer _sinceStart;
};

// The callback starts a program and returns the seconds it took. These become the iteration's
// time, which the report uses where the benchmark is registered with UseManualTime. Not a number,
// from a wait that ran out, ends the benchmark with an error instead of a false time.
void measure(benchmark::State& state, const std::function<double()>& seconds) {
  while (state.KeepRunning()) {
    const double taken = seconds();
    if (std::isnan(taken)) return state.SkipWithError("It never showed.");
    state.SetIterationTime(taken);
  }
}

void Kova(benchmark::State& state) {
  // The temporary Program lives until its seconds have been returned, so killing it and cleaning
  // up are not in the time.
  measure(state, [] { return Program(kova).SecondsUntilFirstPage(); });
}
void WithoutClouds(benchmark::State& state) {
  measure(state, [] { return Program("WithoutClouds").SecondsUntilFirstPage(); });
}
void EmptyWindow(benchmark::State& state) {
  measure(state, [] { return Program(emptyWindow).SecondsUntilFirstPage(); });
}

void Deck(benchmark::State& state) {
  QImage photo(120, 68, QImage::Format_RGB32);
  // Noise makes a picture that a JPEG cannot shrink to almost nothing, and the fixed seed makes it
  // the same in each run. A pixel has four bytes, so 120 × 68 of them take 8,160 random numbers.
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(photo.bits()), photo.sizeInBytes() / 4);
  // Scaled to 1920 × 1080 this spans about 800 to 1120 across and 318 to 762 down, so on a page
  // that fills such a screen it covers the square that SecondsUntilGreen looks at.
  QPainter(&photo).fillRect(50, 20, 20, 28, Qt::green);
  const QByteArray jpeg =
      EncodeJpeg(photo.scaled(1920, 1080, Qt::IgnoreAspectRatio, Qt::SmoothTransformation), {}, 0.6);
  const Testing::TempFolder folder;
  const FilePath deck = folder.Write(
      "deck.pdf", Testing::SamplePdf(std::vector<Testing::SamplePage>(200, {.Size = {960, 540}, .Photo = jpeg})));
  measure(state, [&] { return Program(kova, {deck.ToString()}).SecondsUntilGreen(); });
}

/// A sheet that 10,000 strokes of 20 points cover.
QString saveInkedBoard() {
  std::vector<Ink::InkStroke> strokes;
  // 125 strokes in a row and 80 rows, 8 units apart: stroke 130 is in column 5 of row 1 and starts
  // at (40, 8).
  for (int i = 0; i < 10'000; ++i) {
    std::vector<Ink::InkPoint> points;
    // The number of points ends the loop, not t, which reaches 7.6: a little more than one wave,
    // and nearly the 8 units to the next stroke.
    for (float t = 0; points.size() < 20; t += 0.4f)
      points.push_back({static_cast<float>(i % 125 * 8) + t, static_cast<float>(i / 125 * 8) + 3 * std::sin(t), 0.5f});
    strokes.emplace_back(std::move(points), Ink::InkDrawingAttributes{.Color = Qt::green, .Size = {4, 4}});
  }
  using UI::Items::BlanksheetPlugin;
  const Testing::ServedProject project;
  project.Register<BlanksheetPlugin>();
  const auto sheet = project.App().ShowNewItemInstance(
      project->GetOrCreatePluginItem<UI::Items::BlanksheetExtension>(BlanksheetPlugin::Horizontal.ExtensionId), {},
      {{"board", JsonObject{{"position", "0.5x0.5:1350x900:0.7:0"}}}});
  // The page has to exist with its ink before the sheet can change to it, and both come before the
  // saving.
  ItemInstance::From(sheet->Instance())
      ->GetOrCreatePage("written", MakeShared<InkAnnotation>(Ink::WriteInkText(strokes)), {});
  sheet->ChangeCurrentPage("written");
  // Callers use this path after the project object is gone, so the saved file has to outlive it.
  return project.Save().ProjectFile->StorageFile()->Path().ToString();
}

// Saves the board on the first call and gives the same file to later benchmarks and repetitions.
// Nothing here makes it again if the file is deleted in between.
const QString& inkedBoard() {
  static const QString package = saveInkedBoard();
  return package;
}

void InkedBoard(benchmark::State& state) {
  const QString& package = inkedBoard();
  measure(state, [&] { return Program(kova, {package}).SecondsUntilGreen(); });
}

/// Documents of 500 universes with green pictures, in 100 areas of 500 points each. They show on a map, or as tiles.
class Universes {
 public:
  // The documents and areas are the same for both values; only the mode in _settings.json differs.
  // So a difference between two runs is that of the map and the tiles.
  explicit Universes(bool onMap) {
    QByteArray areas;
    for (int i = 0; i < 100; ++i) {
      QStringList outline;
      for (int point = 0; point < 500; ++point) {
        // The radius runs from 40 to 46, which makes the outline jagged. Centres lie 100 apart, so
        // neighbours do not touch; area 37 has its centre at (750, 350).
        const double turn = 2 * M_PI * point / 500, radius = 40 + point % 7;
        outline
            << QString("%1,%2").arg(50 + i % 10 * 100 + radius * cos(turn)).arg(50 + i / 10 * 100 + radius * sin(turn));
      }
      const QByteArray code = QByteArray::number(i);
      areas +=
          (i ? ", " : "") + (R"({"code": ")" + code + R"(", "path": "M)" + outline.join(" L").toLatin1() + " Z\"}");
      // Five universes for each of the 100 areas make the 500, in folders such as "37 4/".
      for (int j = 0; j < 5; ++j) {
        const QString folder = QString("%1 %2/").arg(i).arg(j);
        // The key "area" is the one that _meta.json names, and its value is the code of an area
        // there. Change them together, or the universes lose their places on the map.
        _documents.Write(folder + "_data.json", R"({"area": ")" + code + "\"}");
        _documents.Write(folder + "_preview.jpg", _picture);
      }
    }
    _documents.Write("_meta.json", R"({"universes": {"display": {"areas": {"key": "area", "areaContainer":
        {"boundingBoxWidth": 1000, "boundingBoxHeight": 1000, "areas": [)" +
                                       areas + "]}}}}}");
    _documents.Write("_settings.json",
                     QByteArray(R"({"kova": {"start": {"ui": {"mode": ")") + (onMap ? "Map" : "Default") + "\"}}}}");
  }
  ~Universes() { QDir(_documents.Path.ToString()).removeRecursively(); }

 private:
  static QByteArray green() {
    QImage pixels(140, 140, QImage::Format_RGB32);
    pixels.fill(Qt::green);
    return EncodeJpeg(pixels, {}, 0.6);
  }

  const Testing::SourceFolder _documents;
  const QByteArray _picture = green();
};

/// Until the first universe shows: beside the map, or below the tile of the empty project.
void FirstUniverse(benchmark::State& state) {
  const Universes universes(state.range());
  // The view decides where to look, since the first green picture appears in a different place in
  // each.
  measure(state, [&] { return Program(kova).SecondsUntilGreen(state.range() ? QPoint(1110, 290) : QPoint(420, 500)); });
}

void UniversesFootprint(benchmark::State& state) {
  const Universes universes(state.range());
  const Program program(kova);
  // Waited for without using the time. The six seconds after it let the loading settle before
  // memory is read.
  program.SecondsUntilFirstPage();
  QThread::sleep(6);
  while (state.KeepRunning()) state.counters["memory"] = program.PrivateMegabytes();
}

/// Of the board at rest, against the empty window.
void InkedFootprint(benchmark::State& state) {
  // Each call ends its program before it returns, so the two sides of the division below do not
  // run at the same time and disturb each other.
  const auto atRest = [](const char* name, const QStringList& arguments) {
    const Program program(name, arguments);
    QThread::sleep(8);
    return program.PrivateMegabytes();
  };
  while (state.KeepRunning()) state.counters["memory"] = atRest(kova, {inkedBoard()}) / atRest(emptyWindow, {});
}

/// Once the late plug-ins have come.
void Footprint(benchmark::State& state) {
  // The look is taken while the program still runs, because its files in /proc vanish with it.
  const auto settled = [](const char* name, const auto& look) {
    const Program program(name);
    program.SecondsUntilFirstPage();
    QThread::sleep(2);
    return look(program);
  };
  while (state.KeepRunning())
    state.counters["memory"] =
        settled(kova,
                [&](const Program& ours) {
                  // The list of mapped files is read once and kept in the lambda, so all names are
                  // sought in the same snapshot.
                  const auto isLoaded = [maps = ours.Proc("maps")](const char* name) { return maps.contains(name); };
                  const auto engines = {"WebEngine", "libmpv",  "libavformat", "Qt6Pdf",
                                        "pdfium",    "libqpdf", "tesseract"};
                  // Counts the names that occur: a mapped libmpv alone gives 1, which already
                  // breaks the promise of none.
                  state.counters["engines"] = static_cast<double>(std::ranges::count_if(engines, isLoaded));
                  return ours.PrivateMegabytes();
                }) /
        settled(emptyWindow, std::mem_fn(&Program::PrivateMegabytes));
}

/// Its argument: 0 for the start page, 1 for a board.
void LeftAlone(benchmark::State& state) {
  constexpr int seconds = 10;
  const QStringList arguments = state.range() ? QStringList(inkedBoard()) : QStringList();
  // A child takes over the environment at its start, so this is set just before and removed right
  // after; otherwise later programs would log their frames too. The lines arrive in the logs that
  // Said reads.
  qputenv("QT_LOGGING_RULES", "qt.scenegraph.time.renderloop=true");
  const Program program(kova, arguments);
  qunsetenv("QT_LOGGING_RULES");
  const auto frames = [&] { return static_cast<double>(program.Said().count("frame rendered")); };
  QThread::sleep(12);
  // A program that shows itself has drawn at least one frame by now. Zero means that the log lines
  // are missing, and without this check the promise of no frames would hold for the wrong reason.
  if (frames() == 0) return state.SkipWithError("Frames cannot be counted.");
  while (state.KeepRunning()) {
    const double framesBefore = frames(), timeBefore = program.ProcessorSeconds();
    QThread::sleep(seconds);
    state.counters["frames"] = frames() - framesBefore;
    // Share of one core in percent: 0.05 s of processor time in 10 s is 0.5, just the limit that
    // is promised.
    state.counters["load"] = (program.ProcessorSeconds() - timeBefore) / seconds * 100;
  }
}

// One iteration is one fresh process, and the repetitions give several starts to compare. The
// promises below find the results by these function names, with the argument after a slash.
BENCHMARK(Kova)->UseManualTime()->Iterations(1)->Repetitions(12)->Unit(benchmark::kMillisecond);
BENCHMARK(WithoutClouds)->UseManualTime()->Iterations(1)->Repetitions(12)->Unit(benchmark::kMillisecond);
BENCHMARK(EmptyWindow)->UseManualTime()->Iterations(1)->Repetitions(12)->Unit(benchmark::kMillisecond);
BENCHMARK(Footprint)->Iterations(1);
BENCHMARK(Deck)->UseManualTime()->Iterations(1)->Repetitions(9)->Unit(benchmark::kMillisecond);
BENCHMARK(InkedBoard)->UseManualTime()->Iterations(1)->Repetitions(9)->Unit(benchmark::kMillisecond);
BENCHMARK(InkedFootprint)->Iterations(1)->Repetitions(3);
BENCHMARK(LeftAlone)->Arg(0)->Arg(1)->Iterations(1);  // Before the universes, which clear the saved board away.
BENCHMARK(FirstUniverse)->Arg(1)->Arg(0)->UseManualTime()->Iterations(1)->Repetitions(5)->Unit(benchmark::kMillisecond);
BENCHMARK(UniversesFootprint)->Arg(1)->Arg(0)->Iterations(1);

// Both runs hold the same documents, so the difference is what the map itself takes: 180 MB
// against 155 MB would be 25.
const Figure mapMemory{[] {
                         return Counter("UniversesFootprint/1", "memory", "MB").Value() -
                                Counter("UniversesFootprint/0", "memory", "MB").Value();
                       },
                       "MB"};

const Promise promises[] = {
    {"from process start to the first page's frame", Ratio("Kova", "EmptyWindow"), AtMost(1.25)},
    {"the same, beside a program without clouds", Ratio("Kova", "WithoutClouds"), AtMost(1.05)},
    {"the start page's private memory", Counter("Footprint", "memory", "×"), AtMost(1.4)},
    {"engines loaded on the start page", Counter("Footprint", "engines", ""), AtMost(0)},
    {"from process start to a new PDF's first page", Ratio("Deck", "EmptyWindow"), AtMost(1.7)},
    {"from process start to a saved board's 10,000 strokes", Ratio("InkedBoard", "EmptyWindow"), AtMost(1.9)},
    {"that board's private memory at rest", Counter("InkedFootprint", "memory", "×"), AtMost(2.1)},
    {"from process start to the first of 500 universes beside their map, to that among plain tiles",
     Ratio("FirstUniverse/1", "FirstUniverse/0"), AtMost(2)},
    {"what the map adds to the private memory", mapMemory, AtMost(30)},
    {"frames of a start page that is left alone", Counter("LeftAlone/0", "frames", ""), AtMost(0)},
    {"its share of a core", Counter("LeftAlone/0", "load", "%"), AtMost(0.5)},
    {"frames of a board that is left alone", Counter("LeftAlone/1", "frames", ""), AtMost(0)},
    {"its share of a core", Counter("LeftAlone/1", "load", "%"), AtMost(0.5)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
