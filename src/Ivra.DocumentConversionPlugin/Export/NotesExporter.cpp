#include "Ivra.DocumentConversionPlugin/Export/NotesExporter.h"

#include <QFile>
#include <QTemporaryDir>

#include "Ivra.DocumentConversionPlugin/Engines/SheetEngine.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"
#include "Ivra.Platform/Engines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr Logger logger{"NotesExporter"};

// What spreadsheet programs allow.
constexpr qsizetype LongestCell = 32767;
constexpr qsizetype LongestSheetName = 31;

/// Cut where a cell would not hold it, and without the characters that no XML file may have.
QString cellOf(const QString& text) {
  QString clean;
  clean.reserve(text.size());
  for (const QChar letter : text)
    if ((letter >= u' ' || letter == u'\n' || letter == u'\t') && letter < QChar(0xFFFE)) clean += letter;
  return Framework::Truncate(clean, LongestCell);
}

QString sheetNameOf(const QString& title) {
  QString name = cellOf(title).simplified();
  for (QChar& letter : name)
    if (QStringView(u"[]:*?/\\").contains(letter)) letter = u'-';
  name = Framework::Truncate(name, LongestSheetName);
  while (name.startsWith(u'\'') || name.startsWith(u' ')) name.remove(0, 1);
  while (name.endsWith(u'\'') || name.endsWith(u' ')) name.chop(1);
  if (name.isEmpty()) return "Brainstorming";
  return name.compare(u"History", Qt::CaseInsensitive) == 0 ? name + u'_'
                                                            : name;  // A name that Excel keeps for itself.
}

Sheet sheetOf(const ExportableNotes& notes) {
  Sheet sheet{.Name = sheetNameOf(notes.Title), .Columns = {}};
  for (const NotesAuthor& author : notes.Authors) {
    SheetColumn& column = sheet.Columns.emplace_back();
    column.Header = cellOf(author.Name);
    column.Fill = author.Color;
    for (const QString& note : author.Notes) column.Cells.push_back(cellOf(note));
  }
  return sheet;
}

const ISheetEngine& sheetEngine() try {
  static const auto& engine = *static_cast<const ISheetEngine*>(Platform::LoadEngine("XlsxEngine"));
  return engine;
} catch (const std::runtime_error& failure) {
  logger.Error(QString::fromLocal8Bit(failure.what()));
  throw NotSupportedException(Res::Get("Documents.Export.NoSheets"));
}

QByteArray workbookOf(const ExportableNotes& notes) {
  const ISheetEngine& engine = sheetEngine();
  const QTemporaryDir folder;  // The library writes only to files.
  QFile file(folder.filePath("notes.xlsx"));
  try {
    engine.Write(sheetOf(notes), file.fileName());
  } catch (const std::exception& failure) {
    throw IOException(Res::Format("Documents.Export.CannotWriteSheet", QString::fromUtf8(failure.what())));
  }
  if (!file.open(QFile::ReadOnly)) throw IOException(file.errorString());
  return file.readAll();
}

}  // namespace

Task<> NotesExporter::ExportNotesAsXlsAsync(ExportableNotes notes, ExportData data) {
  std::erase_if(notes.Authors, [](const NotesAuthor& author) { return author.Notes.empty(); });
  if (notes.Authors.empty()) throw InvalidOperationException(Res::Get("Documents.Export.NoNotes"));
  const QByteArray workbook = co_await RunInBackground([notes = std::move(notes)] { return workbookOf(notes); });
  ThrowIfStopped(data.Progress.CancellationToken);
  co_await data.Stream->WriteAsync(workbook);
}

}  // namespace Ivra::DocumentConversionPlugin
