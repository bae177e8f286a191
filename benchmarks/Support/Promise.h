#pragma once
#include <benchmark/benchmark.h>
#include <QString>
#include <functional>
#include <vector>

namespace Ivra::Benchmarking {

/// A number that follows from the benchmarks of this program, once they have run: from the median of each one's
/// repetitions. They go by the names given to `BENCHMARK`, with their argument if they have one: "Open/200".
struct Figure {
  std::function<double()> Value;
  QString Unit;
};

/// Of several measurements in one run. Not a number without any.
double Median(std::vector<double> figures);
/// The one below which that share of them lies.
double Percentile(std::vector<double> figures, double share);

/// Our time for one iteration, divided by the peer's.
Figure Ratio(QString ours, QString peer);
Figure Microseconds(QString benchmark);
/// What the benchmark wrote into `state.counters[counter]`.
Figure Counter(QString benchmark, QString counter, QString unit);

struct Limit {
  double Value;
  bool IsUpper;
};
constexpr Limit AtMost(double value) { return {value, true}; }
constexpr Limit AtLeast(double value) { return {value, false}; }

/// Declared beside its benchmarks: `const Promise promise("reading a setting", Ratio("Ours", "Hash"), AtMost(3));`
struct Promise {
  Promise(QString name, Figure figure, Limit limit);
};

}  // namespace Ivra::Benchmarking
