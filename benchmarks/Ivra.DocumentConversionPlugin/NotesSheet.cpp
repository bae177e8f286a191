#include <xlsxwriter.h>
#include <QTemporaryDir>

#include "Ivra.DocumentConversionPlugin/Export/NotesExporter.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int People = 500;
constexpr int NotesEach = 10;

QString noteOf(int person, int note) {
  return QString("Note %1 of person %2, who has a lot to say").arg(note).arg(person);
}

void Export(benchmark::State& state) {
  ExportableNotes notes{.Title = "Ideas"};
  for (int person = 0; person < People; ++person) {
    NotesAuthor& author = notes.Authors.emplace_back(NotesAuthor{QString::number(person), Qt::yellow, {}});
    for (int note = 0; note < NotesEach; ++note) author.Notes.push_back(noteOf(person, note));
  }
  for (auto _ : state)
    WaitFor(DocumentConversionPlugin::NotesExporter().ExportNotesAsXlsAsync(
        notes, {.Stream = std::make_shared<MemoryStream>()}));
}

/// The same cells, by the library alone.
void Library(benchmark::State& state) {
  const QTemporaryDir folder;
  for (auto _ : state) {
    lxw_workbook* const book = workbook_new(qPrintable(folder.filePath("notes.xlsx")));
    lxw_worksheet* const page = workbook_add_worksheet(book, "Ideas");
    for (int person = 0; person < People; ++person) {
      const auto column = lxw_col_t(person + 1);
      worksheet_write_string(page, 1, column, qPrintable(QString::number(person)), nullptr);
      for (int note = 0; note < NotesEach; ++note)
        worksheet_write_string(page, lxw_row_t(note + 2), column, qPrintable(noteOf(person, note)), nullptr);
    }
    workbook_close(book);
  }
}

BENCHMARK(Export)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Library)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise sheet("5,000 notes of 500 people as a spreadsheet, to the library alone", Ratio("Export", "Library"),
                    AtMost(3));

}  // namespace
}  // namespace Ivra::Benchmarking
