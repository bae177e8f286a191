#include <QPainter>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/App/SampledProgram.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using UI::Placement;

QByteArray picture(QSizeF size) {
  QImage pixels(size.toSize(), QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  colors.setColorAt(0, Qt::darkCyan);
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return EncodePng(pixels);
}

/// A board that is full, but for the photo that a finger drags over it.
class Table : public Testing::SampledProgram {
 public:
  Table() {
    Project.Write("_meta.json", R"({"*": {"video": {"autoplay": false}}})");
    Project.Write("Photo.png", picture(photo.Size));
  }

  void LayEveryKind() {
    Open();
    int number = 0;
    for (const auto& kind : Resolve<ResourceService>()->TypeExtensionsInfos()) {
      const QPointF place(0.1 + 0.1 * (number % 9), 0.2 + 0.1 * (number / 9));
      if (const auto item = SampleOf(*kind)) Project.App().ShowNewItemInstance(item, {{.RelativePosition = place}});
      ++number;
    }
  }
  void LayPictures(const std::vector<Placement>& places) {
    const auto nameOf = [](size_t number) { return QString("Picture %1.png").arg(number); };
    for (size_t i = 0; i < places.size(); ++i) Project.Write(nameOf(i), picture(places[i].Size));
    Open();
    for (size_t i = 0; i < places.size(); ++i) ShowAt(nameOf(i), places[i]);
  }

  /// Drags a photo over all that lies there, once that is at rest.
  double SecondsPerFrameOfADrag() {
    const auto fingerAt = [](int frame) { return photo.Center + QPointF(0, 5 * frame); };
    rest();  // Items that get ready later would lie above the photo, and be dragged in its place.
    ShowAt("Photo.png", photo);
    Press(0, fingerAt(-20));
    Move(0, fingerAt(0));
    rest();
    const double seconds = MedianFrame(Window(), [&](int frame) { Move(0, fingerAt(frame)); }).Whole;
    Lift(0);
    return seconds;
  }
  /// Of all but the photo, which came last.
  std::vector<Placement> Places() const {
    std::vector<Placement> places;
    for (const UI::BoardItem* item : Board().Canvas().Items()) places.push_back(item->Geometry());
    places.pop_back();
    return places;
  }

 private:
  static constexpr Placement photo{{960, 400}, {480, 320}};

  /// Until nothing has been drawn for two seconds. What doesn't rest within half a minute shows in the figures.
  void rest() {
    IdleFor(6s);  // The buttons of new items stay for five.
    const auto isPreparing = [](const auto& shown) { return shown->State() < ItemInstanceState::Prepared; };
    FrameWatch watch(Window());
    bool isResting = false;
    for (int waits = 0; waits < 12 && !isResting; ++waits) {
      watch.Count = 0;
      IdleFor(2s);
      isResting = watch.Count == 0 && std::ranges::none_of(Project->Workspace(), isPreparing);
    }
  }
};

void Drag(benchmark::State& state) {
  Table table;
  std::vector<double> ratios;
  for (auto _ : state) {
    table.LayEveryKind();
    const double amongKinds = table.SecondsPerFrameOfADrag();
    const std::vector<Placement> places = table.Places();
    table.LayPictures(places);
    ratios.push_back(amongKinds / table.SecondsPerFrameOfADrag());
    state.counters["items"] = static_cast<double>(places.size());
  }
  state.counters["ratio"] = Median(ratios);
}

BENCHMARK(Drag)->Iterations(3)->Unit(benchmark::kMillisecond);
const Promise drag("a frame of a drag among one resting item of every kind, against pictures of their sizes",
                   Counter("Drag", "ratio", "×"), AtMost(1.25));

}  // namespace
}  // namespace Ivra::Benchmarking
