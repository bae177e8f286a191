/*
 * Gives the 3D benchmarks a common board and a way to measure it. The board is set up with a
 * photo, items are shown and waited for, and navigation can be started on them. `Count` then moves
 * fingers over given places and returns the rates of window frames and scenes. Waiting runs an
 * event loop throughout, so timers and drawing go on meanwhile.
 */
#pragma once
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.HelixPlugin3D/Navigation/SceneNavigation.h"
#include "Ivra.HelixPlugin3D/Scenes/SceneView.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/OpenBoard.h"

namespace Ivra::Benchmarking {

inline void IdleFor(Milliseconds time) {
  QEventLoop loop;
  QTimer::singleShot(time, &loop, &QEventLoop::quit);
  loop.exec();
}

/// A board with a photo, and with a hand on each place that is moved to and fro.
struct SceneBoard : Testing::OpenBoard {
  SceneBoard() : OpenBoard({1920, 1080}) {
    Project.Register<BasePlugin::ImagePlugin>();
    QImage photo(900, 600, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    Project.Write("photo.png", EncodePng(photo));
  }

  UI::BoardItem& ShowAt(const QString& path, QPointF center, QSizeF size = {900, 600}) {
    UI::BoardItem& item = Show(path, {center, size});
    // Returns only once the view exists and is initialized, so callers may use it at once.
    while (!item.Content().View() || !item.Content().View()->IsInitialized())
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return item;
  }
  // The item's view must have a "navigation" property that holds a `SceneNavigation`, as the
  // result is used unchecked.
  static void Navigate(const UI::BoardItem& item) {
    item.Instance()
        .ExtensionView()
        ->property("navigation")
        .value<HelixPlugin3D::SceneNavigation*>()
        ->StartNavigationCommand()
        ->Execute();
    IdleFor(100ms);
  }

  /// The frames that the window draws in a second, and those of all scenes, while fingers move on these places.
  std::pair<double, double> Count(const std::vector<QPointF>& places) {
    constexpr auto watched = 4s;
    // A place's index is also its finger's number, for pressing, moving and lifting.
    for (size_t i = 0; i < places.size(); ++i) Hands.Press(static_cast<int>(i), places[i]);
    int step = 0, frames = 0;
    QTimer hand;
    hand.callOnTimeout([&] {
      ++step;
      std::map<int, QPointF> fingers;
      for (size_t i = 0; i < places.size(); ++i)
        fingers[static_cast<int>(i)] = places[i] + QPointF(100 * std::sin(step / 10.0), 20 * std::cos(step / 10.0));
      Hands.Move(fingers);
    });
    hand.start(8);
    // The first second is not counted, so the start of the movement doesn't distort the rates.
    IdleFor(1s);
    QObject counting;
    // A direct connection counts at the swap itself, without waiting for the home thread.
    // `counting` ends the connection when it goes, which is before `frames` does.
    QObject::connect(&Hands.Window(), &QQuickWindow::frameSwapped, &counting, [&] { ++frames; }, Qt::DirectConnection);
    const int before = HelixPlugin3D::SceneView::DrawnFrames();
    IdleFor(watched);
    const double seconds = std::chrono::duration<double>(watched).count();
    const std::pair result(frames / seconds, (HelixPlugin3D::SceneView::DrawnFrames() - before) / seconds);
    hand.stop();
    for (size_t i = 0; i < places.size(); ++i) Hands.Lift(static_cast<int>(i));
    Rest();
    return result;
  }
};

}  // namespace Ivra::Benchmarking
