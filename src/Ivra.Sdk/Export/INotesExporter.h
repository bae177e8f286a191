#pragma once
#include <QColor>

#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::Sdk {

/// Somebody in an audience, and what they wrote.
struct NotesAuthor {
  QString Name;
  QColor Color;
  std::vector<QString> Notes;
};

struct ExportableNotes {
  /// May be any text, or none.
  QString Title;
  /// In the order of their first notes.
  std::vector<NotesAuthor> Authors;
};

/// A plug-in registers it in `Ioc`. Calls may overlap.
class INotesExporter {
 public:
  virtual ~INotesExporter() = default;

  /// Writes an XLSX workbook with a column for each author. Fails where there is no note.
  virtual Task<> ExportNotesAsXlsAsync(ExportableNotes notes, ExportData data) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ExportableNotes, Sdk::INotesExporter, Sdk::NotesAuthor;
}
