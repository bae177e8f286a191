/*
 * Compares our OBJ reader with Assimp on a file of 500,000 triangles, and records how much memory
 * ours needs at its highest. The file is written once and shared. Memory figures come from Linux's
 * `/proc`, so they cover the whole process.
 */
#include <QFile>
#include <assimp/Importer.hpp>

#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadObj.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Terrain.h"

namespace Ivra::Benchmarking {
namespace {

/// With 500,000 triangles, about 50 MB long.
const FilePath& model() {
  static const Testing::TempFolder files;
  static const FilePath file = files.Write("terrain.obj", MakeTerrain(500));
  return file;
}

double memory(const char* which) {
  QFile status("/proc/self/status");
  status.open(QFile::ReadOnly);
  const QByteArray text = status.readAll();
  // Takes the first number after the label, which is in kB: "VmRSS: 123456 kB" gives 123.456.
  return text.mid(text.indexOf(which) + qstrlen(which)).trimmed().split(' ').first().toDouble() / 1000;
}

/// The most that the process has held since `Start`, beyond what it held then.
class Peak {
 public:
  Peak() {
    QFile reset("/proc/self/clear_refs");
    // Writing 5 sets the kernel's high-water mark back to what is held now. Without it, a higher
    // peak from earlier work would be counted.
    if (reset.open(QFile::WriteOnly)) reset.write("5");
    _start = memory("VmRSS:");
  }
  double Megabytes() const { return memory("VmHWM:") - _start; }

 private:
  double _start = 0;
};

void Ours(benchmark::State& state) {
  state.counters["size"] = static_cast<double>(QFile(model().ToString()).size()) / 1e6;
  for (auto _ : state) {
    const Peak peak;
    QFile file(model().ToString());
    file.open(QFile::ReadOnly);
    const HelixPlugin3D::ObjFile read = HelixPlugin3D::ReadObj(file);
    // Three indices for each of the 500,000 triangles.
    if (read.Parts.at(0).Geometry->TriangleIndices.size() != 1'500'000) state.SkipWithError("Triangles are missing.");
    // Read while `read` is still alive, so the finished model is part of the peak.
    state.counters["peak"] = peak.Megabytes();
  }
}

void Assimp(benchmark::State& state) {
  for (auto _ : state) {
    ::Assimp::Importer importer;
    // Flags of 0 ask for no post-processing, so only the reading is timed.
    if (!importer.ReadFile(model().ToString().toStdString(), 0)) state.SkipWithError("Assimp reads nothing.");
  }
}

BENCHMARK(Ours)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Assimp)->Iterations(3)->Unit(benchmark::kMillisecond);

const Promise promises[] = {
    {"reading an OBJ of 500,000 triangles, against Assimp", Ratio("Ours", "Assimp"), AtMost(0.333)},
    {"the most memory that this takes", Counter("Ours", "peak", "MB"), AtMost(120)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
