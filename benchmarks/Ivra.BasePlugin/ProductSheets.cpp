/*
 * Times the first opening of a product sheet whose data file also holds 10 or 10,000 other
 * records. All sheets find their rows in one CSV file; one sheet is opened untimed, then fifteen
 * others are timed one by one and their median is reported. The promise divides the two sizes'
 * times, so the machine's own speed matters little.
 */
#include "Ivra.BasePlugin/ProductSheet/ProductSheetPlugin.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetViewModel.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int sheets = 15;

/// Each sheet is opened for the first time.
void OpenSheet(benchmark::State& state) {
  Testing::OpenBoard board({1920, 1080});
  board.Project.Register<BasePlugin::ProductSheetPlugin>();
  QByteArray rows = "Id;Country;Nights";
  for (int i = 0; i < state.range(); ++i) rows += "\nJourney " + QByteArray::number(i) + ";Norway;7";
  // Sixteen sheets, 0 to 15: the last is for the untimed opening, the others are timed.
  for (int i = 0; i <= sheets; ++i) {
    // The sheets' rows follow the journeys, so a search from the top has to pass all of those
    // first.
    rows += "\nSheet " + QByteArray::number(i) + ";Norway;7";
    board.Project.Write(QString("Sheet %1.productsheet/_meta.json").arg(i),
                        R"({"productsheet": {"DataSource": "data.{name}", "DescriptionSource": "rows"}})");
  }
  board.Project.Write("_data.csv", rows);
  board.Project.Write("_meta.json", R"({"rows": [{"valuekey": "Country"}, {"valuekey": "Nights"}]})");
  const auto open = [&](int sheet) {
    UI::BoardItem& item = board.Show(QString("Sheet %1.productsheet").arg(sheet), {{960, 540}, {1050, 600}});
    // The cast throws if the item has another kind of view. The two infos are Country and Nights;
    // without this check, a sheet that found no row would count as a quick opening.
    const auto& model = dynamic_cast<BasePlugin::ProductSheetViewModel&>(*item.Instance().ExtensionView());
    if (model.Infos().Count() != 2) state.SkipWithError("The sheet has no rows.");
  };
  // What only the first sheet has to load or set up is done here, outside the timing.
  open(sheets);
  for (auto _ : state) {
    std::vector<double> times;
    for (int i = 0; i < sheets; ++i) {
      const auto start = Stopwatch::now();
      open(i);
      times.push_back(std::chrono::duration<double>(Stopwatch::now() - start).count());
    }
    state.SetIterationTime(Median(times));
  }
  // The container is shared by the whole process, and the run with the other argument registers
  // its services anew.
  Ioc::Instance().Clear();
}
BENCHMARK(OpenSheet)->Arg(10)->Arg(10'000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

const Promise opening("a product sheet opens beside 10,000 records, against 10",
                      Ratio("OpenSheet/10000", "OpenSheet/10"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
