#pragma once
#include "Ivra.Sdk/Export/INotesExporter.h"

namespace Ivra::DocumentConversionPlugin {

class NotesExporter final : public INotesExporter {
 public:
  Task<> ExportNotesAsXlsAsync(ExportableNotes notes, ExportData data) override;
};

}  // namespace Ivra::DocumentConversionPlugin
