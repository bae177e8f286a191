#pragma once
#include <QHash>
#include <QStringList>
#include <variant>
#include <vector>

#include "Ivra.Framework/Core/Json/EnumNames.h"

// A quiz as its file describes it: plain values, which nobody changes once they are read. A text that the file lacks is
// null, which some rules tell from an empty one.
namespace Ivra::BasePlugin {

/// The sorts of answers. Each has what the one before it has, and more.
enum class AnswerTypeChoices { answer, imageAnswer, visualAnswer };
constexpr auto NamesOf(AnswerTypeChoices) {
  using enum AnswerTypeChoices;
  return EnumNames<AnswerTypeChoices>(
      {{answer, "answer"}, {imageAnswer, "imageAnswer"}, {visualAnswer, "visualAnswer"}});
}

enum class VideoEndAction { Nothing, GoToNextPage, FadeToNextPage };
constexpr auto NamesOf(VideoEndAction) {
  using enum VideoEndAction;
  return EnumNames<VideoEndAction>(
      {{Nothing, "Nothing"}, {GoToNextPage, "GoToNextPage"}, {FadeToNextPage, "FadeToNextPage"}});
}

struct QuizzSection {
  QString Id;
  QString Name;
  bool operator==(const QuizzSection&) const = default;
};

/// One field of an info page.
struct QuizzInfo {
  QString Id;
  QString Label;
  QString ValueKey;
  bool operator==(const QuizzInfo&) const = default;
};

struct QuizzAnswer {
  AnswerTypeChoices Type = AnswerTypeChoices::answer;
  /// The name of its element. Its type may be one of the richer ones.
  AnswerTypeChoices Element = AnswerTypeChoices::answer;
  QString Id;
  QString NextPageId;
  QString LabelAttribute;
  QString LabelContent;
  int Score = 0;
  /// For an image answer, the file name of its picture.
  QString Visual;
  /// For a visual answer, that of the picture that it shows while it is checked.
  QString VisualChecked;

  bool IsImage() const { return Type != AnswerTypeChoices::answer; }
  QString Label() const { return LabelContent.isEmpty() ? LabelAttribute : LabelContent; }
  /// What the project's data and the answer sheet call it.
  QString ExportName() const;
  bool operator==(const QuizzAnswer&) const = default;
};
using QuizzAnswers = std::vector<QuizzAnswer>;

/// What a result page says to those who have reached at most this score.
struct ScoreResult {
  int ScoreMax = 0;
  QString Title;
  QString SideVisual;
  QString Document;
  QString Content;
  bool operator==(const ScoreResult&) const = default;
};

/// What all kinds of page have. Pictures, films and documents are named by their files in the quiz's folder.
struct QuizzPageBase {
  QString Id;
  /// The page that follows; without it, that is the next one in the file. Or one of the two marks below.
  QString NextPageId;
  QString SectionId;
  QString Label;
  QString Visual;
  QString Link;
  QString LinkVisual;
  QString SideVisual;
  bool LoopSideVisual = false;
  /// Where the answer goes in the project's data.
  QString ValueKey;

  // Set by `Quizz::Connect`.
  int Index = 0;
  bool IsEndPage = false;
  bool HasCloseMarker = false;

  bool operator==(const QuizzPageBase&) const = default;
};

struct QuizzPage : QuizzPageBase {
  bool operator==(const QuizzPage&) const = default;
};
struct QuizzInfoPage : QuizzPageBase {
  std::vector<QuizzInfo> Infos;
  bool operator==(const QuizzInfoPage&) const = default;
};
struct QuizzQuestionPage : QuizzPageBase {
  bool AllowMultiple = false;
  QuizzAnswers Answers;
  bool operator==(const QuizzQuestionPage&) const = default;
};
struct QuizzDocumentPage : QuizzPageBase {
  QString Document;
  bool operator==(const QuizzDocumentPage&) const = default;
};
struct QuizzImageSliderPage : QuizzPageBase {
  QString LeftVisual, LeftLabel, RightVisual, RightLabel;
  QString StepQuantity;
  QString Default;
  bool HideImageDecorations = false;
  bool operator==(const QuizzImageSliderPage&) const = default;
};
struct QuizzNumericSliderPage : QuizzPageBase {
  QString Min, Max, MinLabel, MaxLabel;
  QString Default;
  QString Format;
  QString StepSize, StepName;
  bool operator==(const QuizzNumericSliderPage&) const = default;
};
struct QuizzSummaryPage : QuizzPageBase {
  bool operator==(const QuizzSummaryPage&) const = default;
};
struct QuizzOpenSummaryPage : QuizzPageBase {
  bool operator==(const QuizzOpenSummaryPage&) const = default;
};
struct QuizzOrderPage : QuizzPageBase {
  QString AnswerNumber;
  QuizzAnswers Answers;

  /// How many answers have to be put in order. 1 for what is no whole number.
  int AnswerNumberInt() const;
  bool operator==(const QuizzOrderPage&) const = default;
};
struct QuizzLabelSliderPage : QuizzPageBase {
  QString Default;
  QString Format;
  QString StepName;
  QuizzAnswers Answers;
  bool operator==(const QuizzLabelSliderPage&) const = default;
};
struct QuizzVideoPage : QuizzPageBase {
  QString Content;
  bool DisableSkip = false;
  VideoEndAction EndAction = VideoEndAction::Nothing;
  bool operator==(const QuizzVideoPage&) const = default;
};
struct QuizzScoresResultPage : QuizzPageBase {
  std::vector<ScoreResult> Results;
  bool operator==(const QuizzScoresResultPage&) const = default;
};

using AnyQuizzPage = std::variant<QuizzPage, QuizzInfoPage, QuizzQuestionPage, QuizzDocumentPage, QuizzImageSliderPage,
                                  QuizzNumericSliderPage, QuizzSummaryPage, QuizzOpenSummaryPage, QuizzOrderPage,
                                  QuizzLabelSliderPage, QuizzVideoPage, QuizzScoresResultPage>;

QuizzPageBase& BaseOf(AnyQuizzPage& page);
const QuizzPageBase& BaseOf(const AnyQuizzPage& page);

/// What the answer sheet calls the page's answers.
QStringList GetExportHeaders(const AnyQuizzPage& page);

struct Quizz {
  /// As the page that follows: the quiz ends here.
  static constexpr auto EndId = "@end";
  /// As the page that follows a page or an answer: a button closes the quiz.
  static constexpr auto CloseId = "@close";

  QString Label;
  QString Color;
  QString TextColor;
  std::vector<QuizzSection> Sections;
  std::vector<AnyQuizzPage> Pages;
  /// Whether no way through the quiz can meet a page twice, other than an end page. Then its progress can be told.
  bool IsLinear = false;

  /// Numbers the pages, marks where the quiz ends, and finds out whether it is linear. Called once, after reading.
  void Connect();

  /// Null where there is no such page.
  const AnyQuizzPage* PageAt(int index) const;
  /// The first page of that id, or null.
  const AnyQuizzPage* FindPage(const QString& id) const;

 private:
  bool checkLinearity() const;

  QHash<QString, int> _indexById;
};

}  // namespace Ivra::BasePlugin
