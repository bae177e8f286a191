#pragma once
#include "Ivra.Sdk/Export/IGuestbookExporter.h"

namespace Ivra::DocumentConversionPlugin {

class GuestbookExporter final : public IGuestbookExporter {
 public:
  Task<> ExportGuestbookToPdfAsync(QStringList pages, std::shared_ptr<Framework::IIvraFile> background, ExportData data,
                                   Compose compose) override;
};

}  // namespace Ivra::DocumentConversionPlugin
