// Ten fingers and two pens play at random on a board with an item of every kind, in the whole program, and somebody
// types there:
//   tools/display build/tests/bin/RandomPlay [SECONDS] [SEED]
// It prints its seed, and once a minute its memory. A warning of QML ends it, as does whatever the sanitizers find.
#include <malloc.h>
#include <QGuiApplication>
#include <QInputMethod>
#include <QTemporaryDir>
#include <clocale>
#include <filesystem>
#include <random>

#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Support/App/SampledProgram.h"
#include "Support/Main/ForeignLeaks.h"
#include "Support/Memory.h"

namespace Ivra::Testing {
namespace {

QtMessageHandler printMessage = nullptr;

void endOnQmlWarning(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  const bool isFromQml = message.contains(".qml") || QByteArrayView(context.file).endsWith(".qml");
  printMessage(isFromQml && type != QtDebugMsg && type != QtInfoMsg ? QtFatalMsg : type, context, message);
}

class RandomPlay {
 public:
  explicit RandomPlay(unsigned seed) : _random(seed) {
    _app.Project.Write("Form.html", R"(<textarea style="position:fixed;inset:0 0 30%"></textarea>
      <button style="position:fixed;inset:70% 0 0">Send</button>)");
  }

  void Play(Milliseconds duration) {
    QElapsedTimer time, sinceReport;
    time.start(), sinceReport.start();
    while (Milliseconds(time.elapsed()) < duration) {
      if (_steps++ % 400 == 0) setTheTable();
      step();
      if (sinceReport.elapsed() < 60'000) continue;
      sinceReport.restart();
      std::printf("%lld min: %d steps, %.0f MB\n", time.elapsed() / 60'000, _steps, ResidentMegabytes());
      std::fflush(stdout);
    }
    // LibreOffice may be at a deck, with others in line. Who still waits for it at the end would count as a leak.
    for (const auto& item : _shown) WaitFor(item->EnsurePreparedAsync());
    Settle();
  }

 private:
  /// From 0 up to that number, without it.
  int any(int count) { return std::uniform_int_distribution(0, count - 1)(_random); }
  bool isOneIn(int count) { return any(count) == 0; }
  QPointF anywhere() { return anywhereIn({0, 0, 1920, 1080}); }
  QPointF anywhereIn(const QRectF& place) {
    return place.topLeft() + QPointF(place.width() * any(1000) / 1000, place.height() * any(1000) / 1000);
  }
  QPointF near(QPointF point) {
    return {std::clamp(point.x() + any(121) - 60, 0.0, 1919.0), std::clamp(point.y() + any(121) - 60, 0.0, 1079.0)};
  }

  /// Whoever has left the project comes back to it, and what was closed is shown again.
  void setTheTable() {
    const auto page = _app.Page<UI::ProjectPageViewModel>();
    if (!page || !_app.Project.App().CurrentProject()) {
      liftAll();
      _app.Open();
    }
    std::set<QString> shown;
    for (const auto& instance : _app.Project->Workspace().Snapshot())
      shown.insert(instance->Item()->ExtensionInfo().Name);
    for (const auto& kind : Resolve<ResourceService>()->TypeExtensionsInfos())
      if (!shown.contains(kind->Name))
        if (const auto item = _app.SampleOf(*kind)) {
          _shown.insert(item);
          _app.Project.App().ShowNewItemInstance(item, {{.RelativePosition = {any(100) / 100.0, any(100) / 100.0}}});
        }
    const auto workspace = _app.Project->Workspace().Snapshot();
    for (size_t i = 0; i + 80 < workspace.size(); ++i) workspace[i]->RequestClose();
  }

  void step() {
    if (isOneIn(4)) return type();
    if (isOneIn(4)) return usePen(any(2));
    const int finger = any(10);
    if (!_fingers.contains(finger)) {
      _fingers[finger] = anywhere();
      _app.Press(finger, _fingers[finger]);
    } else if (isOneIn(8)) {
      _app.Lift(finger);
      _fingers.erase(finger);
    } else {
      for (auto& [each, point] : _fingers) point = near(point);
      _app.Move(_fingers);
    }
  }
  void usePen(int number) {
    const WindowDriver::Pen pen{.Number = number, .IsEraser = false};
    if (_pens.contains(number) && isOneIn(12)) {
      _app.LiftPen(pen);
      _pens.erase(number);
    } else {
      _pens[number] = _pens.contains(number) ? near(_pens[number]) : anywhere();
      _app.PenTo(pen, _pens[number]);
    }
  }
  /// On the keyboard on the screen. Its own key closes it, and so does a neighbour's tap, or whoever turns elsewhere.
  void type() {
    const QRectF keyboard = QGuiApplication::inputMethod()->keyboardRectangle();
    if (isOneIn(8)) return _app.Tap(anywhere());
    if (keyboard.isEmpty() || isOneIn(8)) return turnToFieldOrPage();
    _app.Tap(isOneIn(4) ? _app.CentreOf("closeKeyboard") : anywhereIn(keyboard));
  }
  void turnToFieldOrPage() {
    const auto isPage = [](const QQuickItem* item) { return Framework::UI::IsWebPage(*item); };
    const auto isField = [](const QQuickItem* item) {
      return item->flags().testFlag(QQuickItem::ItemAcceptsInputMethod);
    };
    std::vector<QQuickItem*> places = FindChildrenImplementing<QQuickItem>(_app.Window().contentItem());
    const bool wantsPage = isOneIn(2);
    std::erase_if(places, [&](const QQuickItem* item) {
      return !item->isVisible() || !(wantsPage ? isPage(item) : isField(item));
    });
    if (places.empty()) return;
    const QQuickItem& place = *places[any(static_cast<int>(places.size()))];
    if (auto* item = FindParent<UI::BoardItem>(&place)) item->BringToFront();
    _app.Tap(place.mapToScene(anywhereIn(place.boundingRect())));
  }
  void liftAll() {
    for (const auto& finger : std::exchange(_fingers, {})) _app.Lift(finger.first);
    for (const auto& pen : std::exchange(_pens, {})) _app.LiftPen({.Number = pen.first});
  }

  std::mt19937 _random;
  SampledProgram _app;
  std::set<std::shared_ptr<Core::Item>> _shown;
  std::map<int, QPointF> _fingers, _pens;
  int _steps = 0;
};

}  // namespace
}  // namespace Ivra::Testing

int main(int argc, char** argv) {
  using namespace Ivra::Testing;
  mallopt(M_ARENA_MAX, 2);  // As in the program, or the memory would be twice as much.
  const QTemporaryDir home;
  qputenv("HOME", home.path().toUtf8());
  for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) qunsetenv(name);
  printMessage = qInstallMessageHandler(endOnQmlWarning);
  const QGuiApplication application(argc, argv);
  std::setlocale(LC_NUMERIC, "C");  // As there, too: mpv refuses any other.
  const int seconds = application.arguments().value(1, "60").toInt();
  const unsigned seed = application.arguments().value(2, QString::number(std::random_device()())).toUInt();
  std::printf("Seed %u\n", seed);
  std::fflush(stdout);
  RandomPlay(seed).Play(std::chrono::seconds(seconds));
}
