#include "Ivra.BasePlugin/Quizz/QuizzPlugin.h"

#include "Ivra.BasePlugin/Common/Additions.h"
#include "Ivra.BasePlugin/Common/Questions.h"
#include "Ivra.BasePlugin/Quizz/QuizzExtension.h"
#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"
#include "Ivra.BasePlugin/Quizz/QuizzViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Export/IQuizzExporter.h"

namespace Ivra::BasePlugin {
namespace {

/// Nothing for a page that asks nothing.
std::optional<QuestionType> questionTypeOf(const AnyQuizzPage& any) {
  return std::visit(
      []<class Page>(const Page& page) -> std::optional<QuestionType> {
        if constexpr (std::same_as<Page, QuizzQuestionPage>)
          return page.AllowMultiple ? QuestionType::QUESTION_MULTIPLE : QuestionType::QUESTION_SINGLE;
        if constexpr (std::same_as<Page, QuizzImageSliderPage>) return QuestionType::IMAGE_SLIDER;
        if constexpr (std::same_as<Page, QuizzLabelSliderPage>) return QuestionType::LABEL_SLIDER;
        if constexpr (std::same_as<Page, QuizzNumericSliderPage>) return QuestionType::NUMERIC_SLIDER;
        if constexpr (std::same_as<Page, QuizzInfoPage>) return QuestionType::INFO;
        if constexpr (std::same_as<Page, QuizzOrderPage>) return QuestionType::ORDER;
        return std::nullopt;
      },
      any);
}

/// Without the spaces that it begins with, unless there is nothing else.
QString clean(const QString& text) {
  const auto first = std::ranges::find_if(text, [](QChar letter) { return letter != u' '; });
  return text.trimmed().isEmpty() ? text : text.sliced(first - text.begin());
}

QStringList clean(QStringList texts) {
  for (QString& text : texts) text = clean(text);
  return texts;
}

QuizzQuestionAnswerModel entryOf(const QuizzPageViewModelBase& page) {
  return {.Question = clean(page.Label()),
          .Answers = clean(page.GetExportValues()),
          .AnswersHeaders = clean(page.GetExportHeaders()),
          .Type = questionTypeOf(page.GenericModel()).value_or(QuestionType::UNKNOWN)};
}

}  // namespace

void QuizzPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Quiz";
  kind.Icon = "quiz";
  kind.SetExtension<QuizzExtension, QuizzViewModel>("qrc:/Ivra/BasePlugin/Quizz/QuizzView.qml");
  RegisterQuestions(kind);
  kind.AddIdentifier(ResourceStoreType::Directory, {"quizz", "quiz"});
}

Task<> QuizzPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                        std::shared_ptr<IExportHelper>) {
  const auto item = instance->Item();
  co_await item->EnsurePreparedAsync({.CancellationToken = data.Progress.CancellationToken});
  const auto extension = item->Extension<QuizzExtension>();
  if (!extension || !extension->Quizz()) throw InvalidOperationException(item->ErrorDescription());

  TellWhatStays(data, *instance, InkLeaves::Yes);
  const QuizzRunner runner(extension->Quizz(), instance, /*storesAnswers=*/false);
  std::vector<QuizzQuestionAnswerModel> entries;
  for (const auto& page : runner.PagesHistory()) entries.push_back(entryOf(*page));
  const AnyQuizzPage& last = runner.CurrentPage()->GenericModel();
  if (questionTypeOf(last) || std::holds_alternative<QuizzScoresResultPage>(last))
    entries.push_back(entryOf(*runner.CurrentPage()));
  co_await Resolve<IQuizzExporter>()->ExportQuizzAsync(extension->Quizz()->Label, std::move(entries), data);
}

}  // namespace Ivra::BasePlugin
