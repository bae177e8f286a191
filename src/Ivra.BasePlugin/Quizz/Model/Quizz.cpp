#include "Ivra.BasePlugin/Quizz/Model/Quizz.h"

#include <QSet>

namespace Ivra::BasePlugin {
namespace {

/// The first that the file has; else an empty text.
QString firstOf(std::initializer_list<QString> texts) {
  for (const QString& text : texts)
    if (!text.isNull()) return text;
  return "";
}

QString nameOf(const QString& id, const QString& label) { return id.isEmpty() ? firstOf({label}) : id; }

}  // namespace

QString QuizzAnswer::ExportName() const {
  if (!Id.isEmpty()) return Id;
  return IsImage() && Label().isEmpty() ? Visual : Label();
}

int QuizzOrderPage::AnswerNumberInt() const {
  bool isNumber = false;
  const int number = AnswerNumber.toInt(&isNumber);
  return isNumber ? number : 1;
}

QuizzPageBase& BaseOf(AnyQuizzPage& page) {
  return std::visit([](QuizzPageBase& base) -> QuizzPageBase& { return base; }, page);
}
const QuizzPageBase& BaseOf(const AnyQuizzPage& page) {
  return std::visit([](const QuizzPageBase& base) -> const QuizzPageBase& { return base; }, page);
}

QStringList GetExportHeaders(const AnyQuizzPage& page) {
  return std::visit(
      []<class Page>(const Page& p) -> QStringList {
        if constexpr (std::same_as<Page, QuizzInfoPage>) {
          QStringList names;
          for (const QuizzInfo& info : p.Infos) names.append(nameOf(info.Id, info.Label));
          return names;
        } else if constexpr (std::same_as<Page, QuizzImageSliderPage>) {
          return {firstOf({p.LeftLabel, p.LeftVisual}), firstOf({p.RightLabel, p.RightVisual})};
        } else if constexpr (std::same_as<Page, QuizzQuestionPage> || std::same_as<Page, QuizzNumericSliderPage> ||
                             std::same_as<Page, QuizzLabelSliderPage>) {
          return {nameOf(p.Id, p.Label)};
        } else {
          return {};
        }
      },
      page);
}

const AnyQuizzPage* Quizz::PageAt(int index) const {
  return index >= 0 && index < std::ssize(Pages) ? &Pages[index] : nullptr;
}

const AnyQuizzPage* Quizz::FindPage(const QString& id) const { return PageAt(_indexById.value(id, -1)); }

void Quizz::Connect() {
  _indexById.clear();
  for (int index = 0; AnyQuizzPage & any : Pages) {
    QuizzPageBase& page = BaseOf(any);
    if (!_indexById.contains(page.Id)) _indexById[page.Id] = index;
    page.Index = index++;
    page.HasCloseMarker = page.NextPageId == CloseId;
    page.IsEndPage = !page.HasCloseMarker && (page.NextPageId == EndId || index == std::ssize(Pages));
  }
  IsLinear = !Pages.empty() && checkLinearity();
}

/// Goes every way from the first page, and gives up at the first page that it meets again.
bool Quizz::checkLinearity() const {
  QSet<int> visited;
  std::vector<const AnyQuizzPage*> ahead{&Pages.front()};
  const auto linkedFrom = [this](const QString& id) { return id.isEmpty() ? nullptr : FindPage(id); };
  while (!ahead.empty()) {
    const AnyQuizzPage& any = *ahead.back();
    ahead.pop_back();
    const QuizzPageBase& page = BaseOf(any);
    if (page.IsEndPage) continue;
    if (visited.contains(page.Index)) return false;
    visited.insert(page.Index);

    const AnyQuizzPage* next = linkedFrom(page.NextPageId);
    if (!next) next = PageAt(page.Index + 1);
    if (!next) continue;
    const auto* question = std::get_if<QuizzQuestionPage>(&any);
    bool goesOn = !question;
    if (question) {
      for (const QuizzAnswer& answer : question->Answers) {
        if (const AnyQuizzPage* own = linkedFrom(answer.NextPageId))
          ahead.push_back(own);
        else
          goesOn = true;
      }
    }
    if (goesOn) ahead.push_back(next);
  }
  return true;
}

}  // namespace Ivra::BasePlugin
