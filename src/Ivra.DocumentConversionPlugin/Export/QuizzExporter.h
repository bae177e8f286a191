#pragma once
#include "Ivra.Sdk/Export/IQuizzExporter.h"

namespace Ivra::DocumentConversionPlugin {

class QuizzExporter final : public IQuizzExporter {
 public:
  Task<> ExportQuizzAsync(QString title, std::vector<QuizzQuestionAnswerModel> entries, ExportData data) override;
};

}  // namespace Ivra::DocumentConversionPlugin
