#pragma once
#include <QColor>
#include <QString>
#include <vector>

// Between the plug-in and its module, as PdfEngines.h says.
namespace Ivra::DocumentConversionPlugin {

struct SheetColumn {
  QString Header;
  QColor Fill;
  std::vector<QString> Cells;
};

/// One sheet. Its texts are what the file format can hold.
struct Sheet {
  QString Name;
  std::vector<SheetColumn> Columns;
};

/// Writes XLSX files, on any number of threads.
class ISheetEngine {
 public:
  /// Fails with a `std::runtime_error`.
  virtual void Write(const Sheet& sheet, const QString& path) const = 0;

 protected:
  ~ISheetEngine() = default;
};

}  // namespace Ivra::DocumentConversionPlugin
