/*
 * Compares reading one setting with looking up each of the four parts of its name in a hash. The
 * promise allows the setting three times the cost of those lookups.
 */
#include "Ivra.Sdk/Settings/Settings.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

// Both read "kova.sync.smallDownloads.nbSecondsBetweenRetry".

void Ours(benchmark::State& state) {
  const Testing::ServedProject services;
  const auto settings = Resolve<ISettings>();
  // Makes sure, outside the timed loop, that the setting has its expected value, so that a fast
  // failure is not taken for a fast read.
  if (settings->Get(Settings::Sync::SmallDownloads::NbSecondsBetweenRetry) != 5)
    state.SkipWithError("It is not there.");
  for (auto _ : state) benchmark::DoNotOptimize(settings->Get(Settings::Sync::SmallDownloads::NbSecondsBetweenRetry));
}
BENCHMARK(Ours)->Repetitions(5);

void HashForEachPart(benchmark::State& state) {
  const QStringList parts{"kova", "sync", "smallDownloads", "nbSecondsBetweenRetry"};
  QHash<QString, int> values;
  for (const QString& part : parts) values.insert(part, 5);
  // One round is four lookups, not one.
  for (auto _ : state)
    for (const QString& part : parts) benchmark::DoNotOptimize(values.value(part));
}
BENCHMARK(HashForEachPart)->Repetitions(5);

const Promise promise("reading a setting", Ratio("Ours", "HashForEachPart"), AtMost(3));

}  // namespace
}  // namespace Ivra::Benchmarking
