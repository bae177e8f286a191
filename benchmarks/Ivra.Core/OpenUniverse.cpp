#include <malloc.h>
#include <QEventLoop>
#include <QTemporaryDir>

#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int FilesInAFolder = 20;  // Two of them are side files.
constexpr int KindCount = 40;       // About as many as the program has.

void registerKinds() {
  if (Ioc::Instance().IsRegistered<ResourceService>()) return;
  Ioc::Instance().Register<ResourceService>();
  for (int i = 0; i <= KindCount; ++i) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    kind->Id = i == 0 ? Sdk::CoreItemExtensionInfos::Folder : QString("Kind%1").arg(i);
    kind->SetExtension<Sdk::IItemExtension>();
    kind->AddIdentifier(ResourceStoreType::File, {QString("k%1").arg(i), QString("kind%1").arg(i)});
    kind->AddIdentifier(ResourceStoreType::Directory, {QString("set%1").arg(i)});
    Resolve<ResourceService>()->RegisterItemExtension(kind);
  }
}

FilePath universeOf(qint64 fileCount) {
  static const QTemporaryDir scratch;
  const FilePath root = FilePath(scratch.path()) / QString::number(fileCount);
  if (Disk::Exists(root)) return root;
  const QByteArray settings =
      R"({"name": "Spring", "subname": "2024", "themeColor": "#0A64D8", "video": {"loop": true}})";
  for (int i = 0; i < fileCount / FilesInAFolder; ++i) {
    const FilePath chapter = root / QString("%1 Chapter").arg(i / 20);
    const FilePath folder = i % 20 == 0 ? chapter : chapter / QString("Section %1").arg(i % 20);
    Disk::CreateFolder(folder);
    const auto write = [&](const QString& name, const QByteArray& contents) {
      QFile file((folder / name).ToString());
      if (!file.open(QFile::WriteOnly) || file.write(contents) < 0) throw IOException(file.errorString());
    };
    write("_meta.json", settings);
    write("7 - Product sheet_meta.json", settings);
    for (int n = 2; n < FilesInAFolder; ++n)
      write(QString("%1 - Product sheet.k%2").arg(n).arg(1 + (i + n) % KindCount), {});
  }
  return root;
}

std::shared_ptr<ItemUniverseSource> open(const FilePath& root) {
  const auto source = std::make_shared<ItemUniverseSource>("Show", FolderAt(root));
  QEventLoop loop;
  const Task<> opening = source->EnsureInitializedAsync();
  opening.WhenDone([&] { loop.quit(); });
  loop.exec();
  opening.Result();
  return source;
}

void Open(benchmark::State& state) {
  registerKinds();
  const FilePath root = universeOf(state.range());
  std::vector<double> holds;
  for (auto _ : state) {
    const HomeThreadWatch watch;
    auto source = open(root);
    holds.push_back(watch.LongestHoldInMs());
    state.PauseTiming();
    source.reset();
    state.ResumeTiming();
  }
  state.counters["hold"] = std::ranges::max(holds);
}

/// One folder of pictures with a side file each, all named alike.
void OpenNamed(benchmark::State& state, const char* word) {
  registerKinds();
  const QTemporaryDir scratch;
  const FilePath root = FilePath(scratch.path()) / "Show";
  Disk::CreateFolder(root);
  for (int i = 0; i < 2'000; ++i)
    for (const char* ending : {".k1", "_meta.json"}) {
      QFile file((root / QString("%1 %2%3").arg(word).arg(i).arg(ending)).ToString());
      if (!file.open(QFile::WriteOnly) || file.write("{}") < 0) throw IOException(file.errorString());
    }
  for (auto _ : state) benchmark::DoNotOptimize(open(root));
}

void ListAndParse(benchmark::State& state) {
  const FilePath root = universeOf(state.range());
  for (auto _ : state)
    for (const Disk::Entry& entry : Disk::ListDeep(root))
      if (entry.Path.ToString().endsWith(u"_meta.json")) benchmark::DoNotOptimize(ParseJson(Disk::ReadAll(entry.Path)));
}

/// All that the open universe holds, texts included, for each item.
void Memory(benchmark::State& state) {
  registerKinds();
  const FilePath root = universeOf(10'000);
  const auto heap = [] { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd); };
  for (auto _ : state) {
    const double before = heap();
    const auto source = open(root);
    const double taken = heap() - before;
    state.counters["bytes"] = taken / static_cast<double>(source->RootItem()->AllContentItems().size());
  }
}

BENCHMARK(Open)->Arg(10'000)->Arg(20'000)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK_CAPTURE(OpenNamed, Latin, "Quay")->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK_CAPTURE(OpenNamed, Cyrillic, "Причал")->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(ListAndParse)->Arg(10'000)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(Memory)->Iterations(1);

const Promise speed("opening a universe of 10,000 files", Ratio("Open/10000", "ListAndParse/10000"), AtMost(3));
const Promise growth("opening a universe of twice the files", Ratio("Open/20000", "Open/10000"), AtMost(2.2));
const Promise letters("opening pictures with Cyrillic names", Ratio("OpenNamed/Cyrillic", "OpenNamed/Latin"),
                      AtMost(1.5));
const Promise hold("the longest hold while a universe opens", Counter("Open/10000", "hold", "ms"), AtMost(8));
const Promise memory("an item of an open universe", Counter("Memory", "bytes", "bytes"), AtMost(2048));

}  // namespace
}  // namespace Ivra::Benchmarking
