#pragma once
#include "Ivra.Framework/Core/Json/JsonConverters.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::Sdk {

/// More about a row, behind an icon.
struct ProductSheetDetailsInfo {
  QString Title;
  QString Content;
  QString Glyph = Framework::Glyphs::RowDetails;

  bool operator==(const ProductSheetDetailsInfo&) const = default;
  static void Fields(auto& field, auto& self) {
    field("title", self.Title);
    field("content", self.Content);
    field("glyph", self.Glyph);
  }
};

/// One row of a product sheet, ready to be shown.
struct ProductSheetInfo {
  QString Label;
  QString Value;
  /// As the universe's data names it: "#FF8800".
  QString Color = "#FFFFFF";
  std::optional<ProductSheetDetailsInfo> Details;
  bool DisableExport = false;

  bool operator==(const ProductSheetInfo&) const = default;
  static void Fields(auto& field, auto& self) {
    field("label", self.Label);
    field("value", self.Value);
    field("color", self.Color);
    field("details", self.Details);
    field("disableExport", self.DisableExport);
  }
};

/// A plug-in registers it in `Ioc`. Calls may overlap.
class IProductSheetExporter {
 public:
  virtual ~IProductSheetExporter() = default;

  /// Writes the sheet as a PDF, without the rows that are not for export. The subtitle may be empty.
  virtual Task<> ExportProductsheetAsync(QString title, QString subtitle, std::vector<ProductSheetInfo> infos,
                                         ExportData data) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IProductSheetExporter, Sdk::ProductSheetDetailsInfo, Sdk::ProductSheetInfo;
}
