/*
 * Measures web pages on the board: opening them, calls from their scripts into the program, what
 * closed pages leave behind, seeking in a large file and moving six pages by touch. WebBoard
 * writes the pages and pictures and opens and closes one page in advance; its show and close wait
 * until a page has loaded or is gone. Scripts tell that they are done, and how long they took,
 * through the page's title, which tookOf waits for. For opening, script calls and moving, a bare
 * view or plain pictures go through the same course, and the promise bounds the ratio.
 */
#include "../../tests/Support/Waiting.h"  // Benchmarks have another of that name, which hides it.

#include <unistd.h>
#include <QBuffer>
#include <QDir>
#include <QElapsedTimer>
#include <QQmlComponent>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"
#include "Ivra.BasePlugin/Web/WebViewModel.h"
#include "Ivra.Common/Web/WebEngine.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Support/Board/ServedBoard.h"
#include "Support/Memory.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using BasePlugin::WebViewModel;
using Testing::WaitUntil;

// The script in countingPage has this number written out, so both must change together, or the
// time for one read comes out wrong.
constexpr int reads = 1000;

/// Calls `read` often, and tells in its title how many milliseconds that took.
QByteArray countingPage(const QByteArray& read) {
  // The calls start 300 ms after the load event, so that the rest of the loading does not slow
  // them. The title stays a dash until the loop is over and then becomes, for example, "took
  // 42.5".
  return "<title>-</title><script>addEventListener('load', () => setTimeout(() => { const start = performance.now();"
         "for (let i = 0; i < 1000; ++i) " +
         read + "; document.title = 'took ' + (performance.now() - start) }, 300))</script>";
}

// Asks a hundred times for everything from an offset to the end, takes the first piece and breaks
// off. The offsets run from 0 to 485,100,000, within the file of 500,000,000 bytes. The script has
// to be a module, because it awaits at its top level. The title's 1 is no time, only the sign that
// it is done.
constexpr auto seekingPage = R"(<title>-</title><script type=module>
    for (let i = 0; i < 100; ++i) {
      const stop = new AbortController()
      const answer = await fetch('film.mp4', {headers: {Range: `bytes=${i * 4900000}-`}, signal: stop.signal})
      await answer.body.getReader().read()
      stop.abort()
    }
    document.title = 'took 1'</script>)";

struct WebBoard {
  WebBoard() {
    Board.Project.Register<BasePlugin::ImagePlugin>();
    Ioc::RegisterDefault<BasePlugin::CookieService>();
    Board.Project.Register<BasePlugin::WebPlugin>();
    // Pages pagea.html to pagef.html and pictures photo0.png to photo5.png, one for each item that
    // moveSix shows.
    for (int i = 0; i < 6; ++i) {
      Board.Project.Write(QString("page%1.html").arg(QChar('a' + i)), "<h1>A page</h1><p>with some text</p>");
      Board.Project.Write(QString("photo%1.png").arg(i), picture());
    }
    Board.Project.Write("reads.html", countingPage("KOVA.getInstanceData('key')"));
    Board.Project.Write("seek.html", seekingPage);
    Common::PrepareWebEngine();
    close(show("pagea.html"));  // The engine's own start is not counted.
  }

  // Returns the item once its page has loaded. An item without a web page, such as a picture,
  // counts as loaded at once, so moveSix can show both kinds with it.
  UI::BoardItem& show(const QString& path, QPointF place = {600, 400}) {
    UI::BoardItem& item = Board.Show(path, {place, {400, 320}});
    WaitUntil([&] {
      const auto page = std::dynamic_pointer_cast<WebViewModel>(item.Instance().ExtensionView());
      return !page || !page->IsLoading();
    });
    return item;
  }
  // The item must be the only one on the board, because the wait ends when no items are left. The
  // board has to rest in between, or the closing would not go on.
  void close(UI::BoardItem& item) {
    item.Instance().RequestClose();
    WaitUntil([&] {
      Board.Rest();
      return Board->AllItems().empty();
    });
  }
  static QByteArray picture() {
    QImage pixels(1000, 800, QImage::Format_RGB32);
    pixels.fill(Qt::darkCyan);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    pixels.save(&buffer, "PNG");
    return bytes;
  }
  /// A view of the engine and nothing else, which answers each prompt.
  std::unique_ptr<QQuickItem> showBare(const FilePath& file) {
    QQmlComponent component(&Board.Hands.Engine());
    // Only a successful load sets isLoaded, so a failed page does not pass for a loaded one. Each
    // prompt is answered with an empty text, so that a script's prompt('') returns without a
    // dialog.
    component.setData(R"(import QtQuick; import QtWebEngine
        WebEngineView { width: 400; height: 320; property bool isLoaded: false; touchHandleDelegate: Item {}
          onLoadingChanged: info => { if (info.status === WebEngineView.LoadSucceededStatus) isLoaded = true }
          onJavaScriptDialogRequested: request => { request.accepted = true; request.dialogAccept("") } })",
                      {});
    std::unique_ptr<QQuickItem> view(qobject_cast<QQuickItem*>(component.create()));
    // This only places the view in the window. The caller owns it, and destroying it closes the
    // page.
    view->setParentItem(Board.Hands.Window().contentItem());
    view->setProperty("url", file.ToUrl());
    WaitUntil([&] { return view->property("isLoaded").toBool(); });
    return view;
  }

  Testing::ServedBoard Board{{1920, 1080}};
};

void LocalPage(benchmark::State& state) {
  WebBoard web;
  for (auto _ : state) {
    UI::BoardItem& item = web.show("pageb.html");
    // Closing is left out of the time, here as in BarePage.
    state.PauseTiming();
    web.close(item);
    state.ResumeTiming();
  }
}
void BarePage(benchmark::State& state) {
  WebBoard web;
  const FilePath file = web.Board.Project.Folder() / "pageb.html";
  for (auto _ : state) {
    auto view = web.showBare(file);
    state.PauseTiming();
    view.reset();
    state.ResumeTiming();
  }
}
// Pages load in the engine's own processes, so the time that passes counts, not the processor time
// of this thread.
BENCHMARK(LocalPage)->Iterations(15)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(BarePage)->Iterations(15)->Unit(benchmark::kMillisecond)->UseRealTime();
const Promise opening("a local page opens, against a bare view", Ratio("LocalPage", "BarePage"), AtMost(1.3));

double tookOf(const QQuickItem& view) {
  WaitUntil([&] { return view.property("title").toString().startsWith("took"); });
  return view.property("title").toString().section(' ', 1).toDouble();
}

// Finds the engine's view among the item's descendants. The reference is valid only while the item
// keeps that view.
const QQuickItem& pageOf(UI::BoardItem& item) {
  for (const QQuickItem* part : Framework::UI::FindChildrenImplementing<QQuickItem>(&item))
    if (Framework::UI::IsWebPage(*part)) return *part;
  throw Exception("There is no page.");
}

void Reads(benchmark::State& state) {
  WebBoard web;
  // Written beside the project's folder, not into it.
  const FilePath bare = web.Board.Project.Write("../bare.html", countingPage("prompt('')"));
  for (auto _ : state) {
    UI::BoardItem& item = web.show("reads.html");
    const double ours = tookOf(pageOf(item));
    // The temporary pointer lives until the end of the statement, so the bare view exists while
    // tookOf waits for its title.
    state.counters["ratio"] = ours / tookOf(*web.showBare(bare));
    state.counters["ms"] = ours / reads;
  }
}
BENCHMARK(Reads)->Iterations(1)->Unit(benchmark::kMillisecond);
const Promise bridge("1,000 reads through the bridge, against bare prompts", Counter("Reads", "ratio", "x"),
                     AtMost(1.5));

/// The engine's processes that draw pages for this program.
int pageProcesses() {
  // One pass notes each process's parent and collects the renderers; only then can their ancestors
  // be followed. A process that ends meanwhile reads as empty and gets the parent 0.
  QMap<int, int> parents;
  QList<int> found;
  for (const QString& id : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
    const auto read = [&](const char* name) {
      QFile file("/proc/" + id + '/' + name);
      return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    const QByteArray stat = read("stat");
    // A process name may contain spaces and brackets, so the fields are split after the last
    // bracket. From "12 (a b) S 7" remains "S 7", whose second field, 7, is the parent.
    parents[id.toInt()] = stat.mid(stat.lastIndexOf(')') + 2).split(' ').value(1).toInt();
    if (read("cmdline").contains("--type=renderer")) found.append(id.toInt());
  }
  // Renderers need not be direct children, so this climbs until it meets this program or the top.
  // An unknown process has the parent 0, which ends the climb too.
  return static_cast<int>(std::ranges::count_if(found, [&](int process) {
    while (process > 1 && process != getpid()) process = parents.value(process);
    return process == getpid();
  }));
}

void FiftyPages(benchmark::State& state) {
  WebBoard web;
  const double before = Testing::ResidentMegabytes();
  for (auto _ : state)
    for (int i = 0; i < 50; ++i) web.close(web.show("pagec.html"));
  state.counters["more"] = Testing::ResidentMegabytes() - before;
  // Processes may end somewhat later than their pages, so they get up to five seconds; those that
  // are left then are counted.
  QElapsedTimer ending;
  ending.start();
  while (pageProcesses() > 0 && ending.elapsed() < 5000) QCoreApplication::processEvents(QEventLoop::AllEvents, 50);
  state.counters["processes"] = pageProcesses();
}
BENCHMARK(FiftyPages)->Iterations(1)->Unit(benchmark::kMillisecond);
const Promise leftovers("memory after 50 pages were opened and closed", Counter("FiftyPages", "more", "MB"),
                        AtMost(50));

const Promise processes("page processes that 50 closed pages leave", Counter("FiftyPages", "processes", ""), AtMost(0));

/// The page asks for pieces all over the file, as a film's time line does.
void SeekInFilm(benchmark::State& state) {
  WebBoard web;
  QFile film(web.Board.Project.Write("film.mp4").ToString());
  // The file is only stretched to its length. It needs no film inside, as the script just reads
  // bytes.
  if (!film.open(QIODevice::ReadWrite) || !film.resize(500'000'000)) return state.SkipWithError("no film");
  for (auto _ : state) {
    const double before = Testing::ResidentMegabytes();
    UI::BoardItem& item = web.show("seek.html");
    tookOf(pageOf(item));
    state.counters["more"] = Testing::ResidentMegabytes() - before;
  }
}
BENCHMARK(SeekInFilm)->Iterations(1)->Unit(benchmark::kMillisecond);
// The first request alone covers the whole file, so an answer gathered in memory would go far
// beyond the limit.
const Promise seeking("memory while a page seeks in a film of 500 MB", Counter("SeekInFilm", "more", "MB"), AtMost(50));

/// Ten fingers move six items; each iteration is one frame.
void moveSix(benchmark::State& state, const QString& pattern) {
  WebBoard web;
  std::map<int, QPointF> fingers;
  for (int i = 0; i < 6; ++i) {
    const QPointF place(300 + i % 3 * 600, 280 + i / 3 * 480);
    web.show(pattern.arg(pattern.startsWith("page") ? QString(QChar('a' + i)) : QString::number(i)), place);
    // Fingers 0 to 5 hold one item each, left of its centre, and 6 to 9 hold the first four items
    // on the right as well. So four items have two fingers and two have one.
    fingers[i] = place + QPointF(-60, 0);
    if (i < 4) fingers[6 + i] = place + QPointF(60, 0);
  }
  for (const auto& [finger, place] : fingers) web.Board.Hands.Press(finger, place);
  int step = 0;
  for (auto _ : state) {
    ++step;
    // A circle with a radius of 40 pixels, once round in about 50 frames. The offset is added to
    // the places where the fingers went down, so rounding does not build up.
    const QPointF offset(40 * std::sin(step / 8.0), 40 * std::cos(step / 8.0));
    std::map<int, QPointF> moved;
    for (const auto& [finger, place] : fingers) moved[finger] = place + offset;
    web.Board.Hands.Move(moved);
    // Draws the window and waits for the picture, so that the frame's cost falls into this
    // iteration.
    web.Board.Hands.Window().grabWindow();
  }
  for (const auto& [finger, place] : fingers) web.Board.Hands.Lift(finger);
}
void SixPages(benchmark::State& state) { moveSix(state, "page%1.html"); }
void SixPictures(benchmark::State& state) { moveSix(state, "photo%1.png"); }
BENCHMARK(SixPages)->Iterations(150)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(SixPictures)->Iterations(150)->Unit(benchmark::kMillisecond)->UseRealTime();
const Promise moving("a frame while ten fingers move six pages, against pictures", Ratio("SixPages", "SixPictures"),
                     AtMost(1.25));

}  // namespace
}  // namespace Ivra::Benchmarking
