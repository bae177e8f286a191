/*
 * Compares setting an observable property without subscribers with writing an int into a QHash
 * under a string key. The setter may take at most twice as long.
 */
#include <QHash>

#include "Ivra.Framework/Core/ObservableObject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {

class Gauge : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  IVRA_PROPERTY(int, Level, level)
};

namespace {

void SetUnwatched(benchmark::State& state) {
  Gauge gauge;
  int level = 0;
  // Counting up means that no call repeats the value of the one before.
  for (auto _ : state) benchmark::DoNotOptimize(gauge.SetLevel(++level));
}

void HashWrite(benchmark::State& state) {
  QHash<QString, int> bag;
  const QString name = "Level";
  int level = 0;
  for (auto _ : state) benchmark::DoNotOptimize(bag[name] = ++level);
}

BENCHMARK(SetUnwatched)->Repetitions(3);
BENCHMARK(HashWrite)->Repetitions(3);
const Promise promise("setting a property that nobody watches", Ratio("SetUnwatched", "HashWrite"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking

#include "SetProperty.moc"
