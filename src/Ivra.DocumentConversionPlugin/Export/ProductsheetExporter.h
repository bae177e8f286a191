#pragma once
#include "Ivra.Sdk/Export/IProductSheetExporter.h"

namespace Ivra::DocumentConversionPlugin {

class ProductsheetExporter final : public IProductSheetExporter {
 public:
  Task<> ExportProductsheetAsync(QString title, QString subtitle, std::vector<ProductSheetInfo> infos,
                                 ExportData data) override;
};

}  // namespace Ivra::DocumentConversionPlugin
