#include "Ivra.DocumentConversionPlugin/Export/QuizzExporter.h"

#include "Ivra.DocumentConversionPlugin/Export/PdfComposition.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr auto fontFamily = "Liberation Sans";
// In points.
constexpr double titleSize = 20;
constexpr double questionSize = 14;
constexpr double answerSize = 12;
constexpr double gapBelowTitle = 30;
constexpr double gapBetweenQuestions = 15;

TextParagraph answerLine(std::vector<TextRun> runs) { return {.Runs = std::move(runs), .Indent = 12, .GapAbove = 2}; }
TextRun plain(const QString& text) { return {text, answerSize}; }
TextRun bold(const QString& text) { return {text, answerSize, /*IsBold=*/true}; }
/// What is written in another direction than its label stays in one piece.
QString apart(const QString& answer) { return QChar(0x2068) + answer + QChar(0x2069); }

/// What the entry lacks is written as empty.
std::vector<TextParagraph> answerLinesOf(const QuizzQuestionAnswerModel& entry) {
  const QStringList& answers = entry.Answers;
  const QStringList& headers = entry.AnswersHeaders;
  if (answers.isEmpty()) return {};
  std::vector<TextParagraph> lines;
  switch (entry.Type) {
    case QuestionType::IMAGE_SLIDER:
      return {
          answerLine({plain(headers.value(0)), bold(" " + apart(answers[0]) + " "), plain(" " + headers.value(1))})};
    case QuestionType::INFO:
      for (qsizetype index = 0; index < headers.size(); ++index)
        lines.push_back(answerLine({bold(headers[index] + " : "), plain(" " + apart(answers.value(index)))}));
      return lines;
    case QuestionType::ORDER:
      for (qsizetype index = 0; index < answers.size(); ++index)
        lines.push_back(answerLine({plain(QString("%1. ").arg(index + 1) + answers[index])}));
      return lines;
    case QuestionType::QUESTION_MULTIPLE:
      for (const QString& answer : answers) lines.push_back(answerLine({plain(answer)}));
      return lines;
    case QuestionType::LABEL_SLIDER:
    case QuestionType::NUMERIC_SLIDER:
    case QuestionType::QUESTION_SINGLE:
    case QuestionType::VIDEO:
    case QuestionType::UNKNOWN:
      return {answerLine({plain(answers[0])})};
  }
  return {};
}

}  // namespace

Task<> QuizzExporter::ExportQuizzAsync(QString title, std::vector<QuizzQuestionAnswerModel> entries, ExportData data) {
  std::vector<TextParagraph> text{{.Runs = {{title, titleSize, /*IsBold=*/true}}, .Alignment = Qt::AlignHCenter}};
  for (int number = 1; const QuizzQuestionAnswerModel& entry : entries) {
    // A question may be empty, too: a mere picture that nobody has answered.
    const bool isSummary = entry.Type == QuestionType::UNKNOWN && entry.Question.isEmpty() && entry.Answers.isEmpty();
    if (isSummary) continue;
    text.push_back({.Runs = {{QString("%1.\t").arg(number) + entry.Question, questionSize, /*IsBold=*/true}},
                    .GapAbove = number == 1 ? gapBelowTitle : gapBetweenQuestions});
    std::ranges::move(answerLinesOf(entry), std::back_inserter(text));
    ++number;
  }
  PdfComposition pdf;
  co_await pdf.AddTextAsync(std::move(text), fontFamily);
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

}  // namespace Ivra::DocumentConversionPlugin
