#pragma once
#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::Sdk {

/// What sort of page an entry of the answer sheet comes from, which says how it is laid out.
enum class QuestionType {
  IMAGE_SLIDER,
  INFO,
  LABEL_SLIDER,
  NUMERIC_SLIDER,
  QUESTION_SINGLE,
  QUESTION_MULTIPLE,
  ORDER,
  VIDEO,
  UNKNOWN,
};

/// One page of a quiz as its answer sheet shows it. A page that asks nothing has no answers.
struct QuizzQuestionAnswerModel {
  QString Question;
  QStringList Answers;
  /// For `INFO` the name of each answer, and for `IMAGE_SLIDER` those of its two ends.
  QStringList AnswersHeaders;
  QuestionType Type = QuestionType::UNKNOWN;
};

/// A plug-in registers it in `Ioc`. Calls may overlap.
class IQuizzExporter {
 public:
  virtual ~IQuizzExporter() = default;

  /// Writes the answer sheet of a quiz as a PDF, with the entries in this order.
  virtual Task<> ExportQuizzAsync(QString title, std::vector<QuizzQuestionAnswerModel> entries, ExportData data) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IQuizzExporter, Sdk::QuestionType, Sdk::QuizzQuestionAnswerModel;
}
