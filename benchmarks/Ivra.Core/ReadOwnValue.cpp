#include <nlohmann/json.hpp>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr char Text[] = R"({"name":"Bikes", "hidden":false, "board":{"zindex":4, "pinned":true},
  "video":{"loop":true, "volume":0.5, "bar":{"visible":true, "color":"#336699", "height":48}}})";

void Ours(benchmark::State& state) {
  MetadataContainer data;
  data.SetJsonObject(QString(Text));
  for (auto _ : state) benchmark::DoNotOptimize(data.GetValue<int>("video.bar.height"));
}
BENCHMARK(Ours)->Repetitions(5);

void KnownNames(benchmark::State& state) {
  const auto data = nlohmann::ordered_json::parse(Text);
  const std::string video = "video", bar = "bar", height = "height";
  for (auto _ : state) benchmark::DoNotOptimize(data[video][bar][height].get<int>());
}
BENCHMARK(KnownNames)->Repetitions(5);

const Promise promise("reading an own value by a dotted key", Ratio("Ours", "KnownNames"), AtMost(3));

}  // namespace
}  // namespace Ivra::Benchmarking
