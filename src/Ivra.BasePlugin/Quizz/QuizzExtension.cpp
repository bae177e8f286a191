#include "Ivra.BasePlugin/Quizz/QuizzExtension.h"

#include "Ivra.BasePlugin/Common/Questions.h"
#include "Ivra.BasePlugin/Quizz/Model/QuizzSerializer.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::BasePlugin {
namespace {

using QuizzSerializer::QuizzException;

/// A page on which everybody would get stuck fails the whole quiz, so that its author hears of it.
void check(const Quizz& quizz) {
  if (quizz.Pages.empty()) throw QuizzException(Res::Get("Quiz.NoPages"));
  for (const AnyQuizzPage& page : quizz.Pages) {
    const auto* question = std::get_if<QuizzQuestionPage>(&page);
    const auto* result = std::get_if<QuizzScoresResultPage>(&page);
    if ((question && question->Answers.empty()) || (result && result->Results.empty()))
      throw QuizzException(Res::Format(question ? "Quiz.NoAnswers" : "Quiz.NoResults", BaseOf(page).Index + 1));
  }
}

std::shared_ptr<const Quizz> import(const QByteArray& xml) {
  Quizz quizz = QuizzSerializer::Deserialize(xml);
  quizz.Connect();
  check(quizz);
  return std::make_shared<const Quizz>(std::move(quizz));
}

}  // namespace

void QuizzExtension::Setup(Item& item) {
  item.CanAnnotate = false;
  item.CanExportAsFile = true;
  item.InitialAspectRatio = 16.0 / 9;
}

Task<> QuizzExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  const auto questions = co_await FindQuestionsAsync(item);
  if (!questions) throw QuizzException(Res::Get("Quiz.NoFile"));
  _background = SideFileOf(*item, Core::DefaultMetadata::Background.Name);
  const QByteArray xml = co_await questions->ReadBytesAsync();
  _quizz = co_await RunInBackground([xml] { return import(xml); });
}

}  // namespace Ivra::BasePlugin
