#include "Ivra.BasePlugin/Quizz/Pages/QuizzClosingPages.h"

#include "Ivra.BasePlugin/Quizz/Pages/QuizzQuestionPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"

namespace Ivra::BasePlugin {

QVariantList QuizzSummaryPageViewModel::Answers() const {
  QVariantList lines;
  for (const auto& page : Runner().PagesHistory())
    if (const QString answer = page->Summary(); !answer.isEmpty())
      lines.append(QVariant::fromValue(QuizzSummaryLine{page->Label(), answer}));
  return lines;
}

qint64 QuizzScoresResultPageViewModel::GetResultScore() const {
  qint64 score = 0;
  for (const auto& page : Runner().PagesHistory())
    if (const auto* question = dynamic_cast<const QuizzQuestionPageViewModel*>(page.get()))
      for (const QuizzAnswer* answer : question->SelectedAnswers()) score += answer->Score;
  return score;
}

const ScoreResult* QuizzScoresResultPageViewModel::Result() const {
  const ScoreResult* lowest = nullptr;
  for (const qint64 score = GetResultScore();
       const ScoreResult& band : std::get<QuizzScoresResultPage>(GenericModel()).Results)
    if (band.ScoreMax >= score && (!lowest || band.ScoreMax < lowest->ScoreMax)) lowest = &band;
  return lowest;
}

DocumentTileViewModel* QuizzScoresResultPageViewModel::Document() {
  if (const ScoreResult* band = Result(); std::exchange(_documentOwner, band) != band) {
    ReleaseLater(_document);
    _document = band ? TileOf(band->Document) : nullptr;
  }
  return _document.get();
}

QString QuizzScoresResultPageViewModel::SideVisual() const {
  const ScoreResult* band = Result();
  return band && FileOf(band->SideVisual) ? band->SideVisual : QuizzPageViewModelBase::SideVisual();
}

}  // namespace Ivra::BasePlugin
