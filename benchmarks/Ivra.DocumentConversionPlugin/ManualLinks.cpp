#include <sys/resource.h>
#include <QProcess>

#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int pages = 4000;
constexpr int linksEach = 12;

/// Each link is an object of its own, as most programs write them.
QByteArray manual() {
  QByteArray file = "%PDF-1.4\n", places, kids;
  int count = 0;
  const auto add = [&](const QByteArray& object) {
    places += QByteArray::number(file.size()).rightJustified(10, '0') + " 00000 n \n";
    file += QByteArray::number(++count) + " 0 obj\n" + object + "\nendobj\n";
  };
  add("<< /Type /Catalog /Pages " + QByteArray::number(2 + pages * (1 + linksEach)) + " 0 R >>");
  for (int page = 0; page < pages; ++page) {
    QByteArray links;
    for (int link = 0; link < linksEach; ++link) {
      add("<< /Type /Annot /Subtype /Link /Rect [0 0 99 9] /A << /S /URI /URI (https://example.org) >> >>");
      links += QByteArray::number(count) + " 0 R ";
    }
    add("<< /Type /Page /MediaBox [0 0 595 842] /Annots [" + links + "] >>");
    kids += QByteArray::number(count) + " 0 R ";
  }
  add("<< /Type /Pages /Count " + QByteArray::number(pages) + " /Kids [" + kids + "] >>");
  const QByteArray size = QByteArray::number(count + 1), start = QByteArray::number(file.size());
  return file + "xref\n0 " + size + "\n0000000000 65535 f \n" + places + "trailer\n<< /Root 1 0 R /Size " + size +
         " >>\nstartxref\n" + start + "\n%%EOF\n";
}

/// Of the processor, in the program or in what it has run.
double secondsOf(int who) {
  rusage usage{};
  getrusage(who, &usage);
  const auto seconds = [](timeval time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
  return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

void measure(benchmark::State& state, int who, const std::function<bool(const FilePath&)>& read) {
  const Testing::TempFolder folder;
  const FilePath file = folder.Write("a.pdf", manual());
  for (auto _ : state) {
    const double start = secondsOf(who);
    if (!read(file)) state.SkipWithError("Not all links were read.");
    state.SetIterationTime(secondsOf(who) - start);
  }
}

void Read(benchmark::State& state) {
  measure(state, RUSAGE_SELF, [](const FilePath& file) {
    return DocumentConversionPlugin::ReadPdf(file).at(pages - 1).Links.size() == linksEach;
  });
}

void Pdfinfo(benchmark::State& state) {
  measure(state, RUSAGE_CHILDREN, [](const FilePath& file) {
    QProcess program;
    program.start("pdfinfo", {"-url", file.ToString()});
    return program.waitForFinished(-1) && program.readAll().count("https:") == pages * linksEach;
  });
}

BENCHMARK(Read)->Iterations(1)->Repetitions(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Pdfinfo)->Iterations(1)->Repetitions(5)->UseManualTime()->Unit(benchmark::kMillisecond);

const Promise manualLinks("4,000 pages with 48,000 links, in processor time, to pdfinfo", Ratio("Read", "Pdfinfo"),
                          AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
