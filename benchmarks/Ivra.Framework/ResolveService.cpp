/*
 * Compares resolving a service from the container with finding a shared pointer in a QHash by its
 * string key. The container may take at most three times as long.
 */
#include <QHash>

#include "Ivra.Framework/Core/Ioc.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

struct Service {};

void ResolveFromContainer(benchmark::State& state) {
  Ioc::Instance().Register<Service>();
  for (auto _ : state) benchmark::DoNotOptimize(Resolve<Service>());
}

/// The same job by hand: a shared service, found by its name.
void HashLookUp(benchmark::State& state) {
  QHash<QString, std::shared_ptr<Service>> services;
  for (int i = 0; i < 30; ++i) services.insert("Service" + QString::number(i), std::make_shared<Service>());
  // Built before the loop, so what is timed is hashing the name and copying the shared pointer.
  const QString name = "Service7";
  for (auto _ : state) benchmark::DoNotOptimize(services.value(name));
}

BENCHMARK(ResolveFromContainer)->Repetitions(3);
BENCHMARK(HashLookUp)->Repetitions(3);
const Promise promise("resolving a service", Ratio("ResolveFromContainer", "HashLookUp"), AtMost(3));

}  // namespace
}  // namespace Ivra::Benchmarking
