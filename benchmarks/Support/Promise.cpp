/*
 * Gathers the runs of a benchmark program and judges its promises by them. A Promise only
 * registers itself when it is constructed, and its figure is a function, since the runs it needs
 * do not exist yet. Collector files the runs by name as they are reported, and reportVerdicts
 * evaluates the figures at the end.
 */
#include "Support/Promise.h"

#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <algorithm>
#include <clocale>
#include <cmath>
#include <map>

#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::Benchmarking {
namespace {

using Run = benchmark::BenchmarkReporter::Run;

struct Promised {
  QString Name;
  Figure Measured;
  Limit Allowed;
};

std::vector<Promised>& promises() {
  // A local static is built at first use, so promises in other files can register before this
  // file's globals exist.
  static std::vector<Promised> all;
  return all;
}

std::map<QString, std::vector<Run>> runsOf;

/// The median, so that no single run decides.
double medianOf(const QString& name, const std::function<double(const Run&)>& figure) {
  std::vector<double> figures;
  // A name without runs gives an empty list, and so NAN.
  std::ranges::transform(runsOf[name], std::back_inserter(figures), figure);
  return Median(std::move(figures));
}

double secondsOf(const QString& name) {
  // The accumulated time covers all iterations: 3 s over 10 of them are 0.3 s. With UseManualTime
  // it is the time the benchmark set.
  return medianOf(name, [](const Run& run) { return run.real_accumulated_time / static_cast<double>(run.iterations); });
}

class Collector final : public benchmark::ConsoleReporter {
 public:
  Collector() : ConsoleReporter(OO_None) {}

  void ReportRuns(const std::vector<Run>& runs) override {
    ConsoleReporter::ReportRuns(runs);
    for (const Run& run : runs) {
      // Repetitions also report aggregates such as the mean, which would distort the median here.
      if (run.run_type != Run::RT_Iteration || run.error_occurred) continue;
      QString name = QString::fromStdString(run.run_name.function_name);
      // "Browsing" with the argument 5000 becomes "Browsing/5000". Settings such as the iterations
      // stay out of the name.
      if (!run.run_name.args.empty()) name += '/' + QString::fromStdString(run.run_name.args);
      runsOf[name].push_back(run);
    }
  }
};

QString verdictOf(const Promised& promise) {
  const auto& [name, figure, limit] = promise;
  const double value = figure.Value();
  // A comparison with NAN is false, so a promise without a figure is short.
  const bool holds = limit.IsUpper ? value <= limit.Value : value >= limit.Value;
  return QString("%1 %2 %3 %4\n")
      .arg(name.leftJustified(72), QString("%1 %2").arg(value, 0, 'f', 2).arg(figure.Unit).leftJustified(14),
           QString("%1 %2 %3")
               .arg(limit.IsUpper ? "at most" : "at least")
               .arg(limit.Value)
               .arg(figure.Unit)
               .leftJustified(20),
           holds ? "holds" : "short");
}

/// Into the file in which tools/bench gathers them, or else to the terminal.
void reportVerdicts() {
  QFile report(qEnvironmentVariable("IVRA_PROMISES", "/dev/stdout"));
  // The report has its own handle, so what is still buffered must go out first.
  std::fflush(stdout);
  if (!report.open(QIODevice::Append)) return;
  for (const Promised& promise : promises()) report.write(verdictOf(promise).toUtf8());
}

}  // namespace

double Median(std::vector<double> figures) {
  if (figures.empty()) return NAN;
  std::ranges::sort(figures);
  // Of five figures both indices are 2; of four they are 1 and 2, which are averaged.
  return (figures[(figures.size() - 1) / 2] + figures[figures.size() / 2]) / 2;
}

double Percentile(std::vector<double> figures, double share) {
  std::ranges::sort(figures);
  // Needs at least one figure and a share below 1: 0.95 of 200 figures gives index 190.
  return figures[static_cast<size_t>(share * static_cast<double>(figures.size()))];
}

Figure Ratio(QString ours, QString peer) {
  return {[=] { return secondsOf(ours) / secondsOf(peer); }, "×"};
}

Figure Microseconds(QString benchmark) {
  return {[=] { return secondsOf(benchmark) * 1e6; }, "µs"};
}

Figure Counter(QString benchmark, QString counter, QString unit) {
  const auto read = [name = counter.toStdString()](const Run& run) {
    const auto found = run.counters.find(name);
    return found != run.counters.end() ? found->second.value : NAN;
  };
  return {[=] { return medianOf(benchmark, read); }, std::move(unit)};
}

Promise::Promise(QString name, Figure figure, Limit limit) {
  promises().push_back({std::move(name), std::move(figure), limit});
}

}  // namespace Ivra::Benchmarking

int main(int argc, char** argv) {
  using namespace Ivra::Benchmarking;
  const QTemporaryDir home;  // No benchmark touches the developer's own profile.
  qputenv("HOME", home.path().toUtf8());
  // Without these variables the folders follow from HOME, set above.
  for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) qunsetenv(name);
  benchmark::Initialize(&argc, argv);
  const QGuiApplication application(argc, argv);
  // Has to follow the application, whose constructor takes the locale from the environment.
  std::setlocale(LC_NUMERIC, "C");  // As in the program: mpv refuses any other.
  Collector collector;
  benchmark::RunSpecifiedBenchmarks(&collector);
  reportVerdicts();
  // Ends the services while the application object still exists.
  Ivra::Ioc::Instance().Clear();
}
