/*
 * Measures a product catalogue: how long its CSV file takes to prepare, and how soon a changed
 * choice shows its results. The generated data gives each of two marks the same twenty products
 * whatever the catalogue's size, so that a small and a large one have equally much to show and
 * differ only in what must be searched. Both benchmarks report the median of fifteen rounds, and
 * promises compare the sizes.
 */
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.CatalogPlugin/CatalogFiltersPlugin.h"
#include "Ivra.CatalogPlugin/FilterPane/ChoicesFilterViewModel.h"
#include "Ivra.CatalogPlugin/FilterPane/TextFilterViewModel.h"
#include "Ivra.CatalogPlugin/Map/TileService.h"
#include "Ivra.CatalogPlugin/Results/CatalogViewModel.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

using namespace CatalogPlugin;

constexpr int rounds = 15;
constexpr int results = 20;

/// 12 columns of all types. In the first, 20 products have the value "a", and 20 others "b".
QByteArray catalogOf(int products) {
  QByteArray csv = "id;single;price;surface;multiple;floor;combo;date;int;text;orientation;level;state\n\n";
  for (int i = 0; i < products; ++i) {
    // Spreads the values without chance, so each run has the same data: product 3 with a count of
    // 12 gives 23757 % 12 = 9, hence "v9". The product fits into an int up to about 271,000
    // products.
    const auto pick = [i](int count) { return QByteArray::number(i * 7919 % count); };
    const QByteArray mark = i < results ? "a" : i < 2 * results ? "b" : "rest";
    // The month is 1 to 9, so the zero before it always makes two digits.
    csv += QByteArray::number(i) + ';' + mark + ';' + pick(900000) + ";" + pick(200) + ";v" + pick(12) + ';' + pick(9) +
           ";k" + pick(40) + ";2026-0" + QByteArray::number(1 + i % 9) + "-11;" + pick(50) + ";Street " + pick(500) +
           ";o" + pick(4) + ";l" + pick(6) + ";s" + pick(3) + '\n';
  }
  return csv;
}

class CatalogBoard : public Testing::OpenBoard {
 public:
  explicit CatalogBoard(int products) : OpenBoard({1280, 800}) {
    Ioc::RegisterDefault<TileService>();
    Project.Register<CatalogFiltersPlugin>();
    Project.Register<BasePlugin::ImagePlugin>();
    for (int i = 0; i < products; ++i) Project.Write(QString("A.search/%1.png").arg(i), "no picture");
    Project.Write("A.search/_catalog.csv", catalogOf(products));
    Project.Open();
  }
  ~CatalogBoard() override { Ioc::Instance().Clear(); }  // For the next.
};

void PrepareCsv(benchmark::State& state) {
  CatalogBoard board(static_cast<int>(state.range()));
  const auto item = board.Project.Find("A.search");
  for (auto _ : state) {
    std::vector<double> times, holds;
    for (int i = 0; i < rounds; ++i) {
      const auto extension = item->Extension<CatalogExtension>();
      // Made anew in each round, so that it tells the longest hold of this preparation alone.
      const HomeThreadWatch watch;
      QElapsedTimer time;
      time.start();
      WaitFor(extension->PrepareAsync({}));
      // The benchmark wants seconds: 2,500,000 nanoseconds become 0.0025.
      times.push_back(static_cast<double>(time.nsecsElapsed()) / 1e9);
      holds.push_back(watch.LongestHoldInMs());
    }
    state.SetIterationTime(Median(times));
    state.counters["hold"] = Median(holds);
  }
}
BENCHMARK(PrepareCsv)->Arg(1000)->Arg(10000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

/// From a choice to the frame that shows what it finds, with all filters in use.
void ChangeChoice(benchmark::State& state) {
  CatalogBoard board(static_cast<int>(state.range()));
  auto& catalog =
      dynamic_cast<CatalogViewModel&>(*board.Show("A.search", {{640, 400}, {1000, 500}}).Instance().ExtensionView());
  WaitUntil([&] { return !catalog.IsLoading(); });
  const auto& filters = *catalog.property("filtersFlatten").value<Framework::UI::ViewModelListModel*>();
  // Filter 0 is left for the marks. The others are put to work but should exclude nothing: every
  // product's text begins with "Street", and all values of a multiple choice are taken. The count
  // of results at the end would show if they did exclude some.
  for (int i = 1; i < filters.Count(); ++i) {
    if (auto* text = dynamic_cast<TextFilterViewModel*>(filters.Get(i))) text->Edit("street");
    auto* choices = dynamic_cast<ChoicesFilterViewModel*>(filters.Get(i));
    if (choices && choices->property("isMultiple").toBool())
      for (int value = 0; value < choices->Values().size(); ++value) choices->Toggle(value);
  }
  auto& marks = dynamic_cast<ChoicesFilterViewModel&>(*filters.Get(0));
  marks.Toggle(0);
  board.Rest();
  FrameWatch watch(board.Hands.Window());
  for (auto _ : state) {
    std::vector<double> times;
    // Beginning with 1, the rounds choose "b" and "a" in turn, so each one changes the choice made
    // before.
    for (int i = 1; i <= rounds; ++i) {
      const auto first = catalog.Results()->Rows()[0];
      times.push_back(watch
                          .Draw([&] {
                            marks.Toggle(i % 2);
                            // No product has both marks, so the first row is sure to differ once
                            // the new results are there.
                            WaitUntil([&] { return catalog.Results()->Rows()[0] != first; });
                          })
                          .Whole);
      board.Rest();
    }
    // Fewer or more results would make the times of the two sizes incomparable.
    if (catalog.Results()->ResultsCount() != results) state.SkipWithError("There are other results.");
    state.SetIterationTime(Median(times));
  }
}
BENCHMARK(ChangeChoice)->Arg(100)->Arg(10000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// Ten times the products may take twelve times as long, so the work must grow hardly faster than
// the file.
const Promise loading("a CSV catalogue of 10,000 products beside one of 1,000",
                      Ratio("PrepareCsv/10000", "PrepareCsv/1000"), AtMost(12));
// About one frame at 60 frames a second.
const Promise hold("the home thread's longest hold meanwhile", Counter("PrepareCsv/10000", "hold", "ms"), AtMost(16));
const Promise choosing("a changed choice among 10,000 products beside 100",
                       Ratio("ChangeChoice/10000", "ChangeChoice/100"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
