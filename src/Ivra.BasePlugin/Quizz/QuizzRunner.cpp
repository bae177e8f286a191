#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"

#include <set>

#include "Ivra.BasePlugin/Quizz/Pages/QuizzPages.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzVideoPageViewModel.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"QuizzViewModel"};

/// The page's id or text or, where it has neither, its picture. Earlier versions look for no picture: they would take
/// the page for a removed one if its picture were stored as its text is.
using PageName = std::pair<QString /*text*/, QString /*picture*/>;

struct PageData {
  int PageIndex = -1;
  /// Empty where only the number tells which page it is for.
  PageName Name;
  /// Tells one "What do you see?" from the next. It is no part of the name, as older records lack it.
  QString Picture;
  /// Those of the page's answers or fields, which may have moved since. Older records lack them.
  QStringList Names;
  Json Data;

  static void Fields(auto& field, auto& self) {
    field("PageIndex", self.PageIndex);
    field("PageName", self.Name.first);
    field("PagePicture", self.Name.second);
    field("Picture", self.Picture);
    field("Names", self.Names);
    field("Data", self.Data);
  }
};

struct QuizzPagesData {
  std::vector<PageData> PagesData;
  std::vector<PageData> PagesLeft;

  static void Fields(auto& field, auto& self) {
    field("PagesData", self.PagesData);
    field("PagesLeft", self.PagesLeft);
  }
};

/// By which a stored answer finds its page again, wherever the author has moved that.
PageName nameOf(const AnyQuizzPage& page) {
  const QuizzPageBase& common = BaseOf(page);
  const QString& text = common.Id.isEmpty() ? common.Label : common.Id;
  return {text, text.isEmpty() ? common.Visual : QString()};
}

QString pictureOf(const AnyQuizzPage& page) { return BaseOf(page).Visual + BaseOf(page).SideVisual; }

/// None where two have the same, as five stars that are one picture: then only their places tell them apart.
QStringList answerNamesOf(const AnyQuizzPage& any) {
  QStringList names;
  const auto read = [&]<class Page>(const Page& page) {
    if constexpr (requires { page.Answers; })
      for (const QuizzAnswer& answer : page.Answers) names.append(answer.ExportName());
    else if constexpr (requires { page.Infos; })
      for (const QuizzInfo& info : page.Infos) names.append(info.ValueKey.isEmpty() ? info.Label : info.ValueKey);
  };
  std::visit(read, any);
  return QStringList(names).removeDuplicates() > 0 ? QStringList() : names;
}

/// The record's data as the page's answers stand now. One that was only reworded has kept its place.
JsonArray dataFor(const AnyQuizzPage& page, const PageData& record) {
  const JsonArray data = record.Data.AsArray() ? *record.Data.AsArray() : JsonArray();
  const QStringList& before = record.Names;
  const QStringList now = answerNamesOf(page);
  if (before.isEmpty() || now.isEmpty()) return data;
  JsonArray places, moved;
  for (qsizetype place = 0; place < now.size(); ++place) {
    const bool isReworded = before.size() == now.size() && !before.contains(now[place]) && !now.contains(before[place]);
    const qsizetype former = isReworded ? place : before.indexOf(now[place]);
    places.append(former < 0 ? Json() : Json(former));
    moved.append(data.value(former));
  }
  if (std::holds_alternative<QuizzLabelSliderPage>(page)) return {places.indexOf(data.value(0, -1))};
  return moved + data.mid(before.size());
}

QString recordOf(const QuizzPageViewModelBase& page) {
  const AnyQuizzPage& model = page.GenericModel();
  const PageData record{page.Index(), page.IsGuessed ? PageName() : nameOf(model), pictureOf(model),
                        answerNamesOf(model), page.GetStateData()};
  return Framework::PrintJsonText(ToJson(record, JsonHelper::SerializerSettings));
}

/// How surely the record is that page's, or 0. Of pages with its name, one with its picture is the most alike, then one
/// with most of its answers, then the only one with exactly them, then the one in its place. A record without a name
/// has only its place.
int likenessOf(const PageData& record, const AnyQuizzPage& page, bool isNameUnique, bool areAnswersUnique) {
  const bool isThere = record.PageIndex == BaseOf(page).Index;
  if (record.Name == PageName()) return isThere;
  if (record.Name != nameOf(page)) return 0;
  const QStringList answers = answerNamesOf(page);
  const auto known = std::ranges::count_if(answers, [&](const QString& each) { return record.Names.contains(each); });
  const bool areMostKnown = 2 * known > std::max(answers.size(), record.Names.size());
  const bool hasOwnAnswers = areAnswersUnique && record.Names == answers;
  const bool isPictured = !record.Picture.isEmpty() && record.Picture == pictureOf(page);
  // One with another picture is another question, unless its answers tell that only the picture was replaced.
  const bool mayBeRepictured = isThere ? known > 0 || answers.isEmpty() : hasOwnAnswers;
  if (!isNameUnique && !isPictured && !record.Picture.isEmpty() && !mayBeRepictured) return 0;
  return 8 * (isNameUnique + isPictured) + 4 * areMostKnown + 2 * hasOwnAnswers + isThere;
}

/// Gives the records the numbers that their pages have now, or -1 where the page was removed. The most alike find each
/// other first, each page once.
void findPages(const Quizz& quizz, std::vector<PageData>& records) {
  std::set<std::tuple<int /*-likeness*/, int /*former*/, int /*now*/>> pairs;
  for (const PageData& record : records) {
    const bool isNameUnique = std::ranges::count(quizz.Pages, record.Name, nameOf) == 1;
    const bool areAnswersUnique = std::ranges::count_if(quizz.Pages, [&](const AnyQuizzPage& each) {
                                    return nameOf(each) == record.Name && answerNamesOf(each) == record.Names;
                                  }) == 1;
    for (const AnyQuizzPage& page : quizz.Pages)
      if (const int likeness = likenessOf(record, page, isNameUnique, areAnswersUnique))
        pairs.insert({-likeness, record.PageIndex, BaseOf(page).Index});
  }
  std::map<int, int> found;  // By the former number, which all rounds of a loop share.
  std::set<int> taken;
  for (const auto& [likeness, former, now] : pairs)
    if (!found.contains(former) && taken.insert(now).second) found[former] = now;
  for (PageData& record : records) record.PageIndex = found.contains(record.PageIndex) ? found[record.PageIndex] : -1;
}

/// The page of that id or, without one, the next in the file.
const AnyQuizzPage* pageAfter(const QuizzPageViewModelBase& page, const Quizz& quizz, const QString& id) {
  return id.isEmpty() ? quizz.PageAt(page.Index() + 1) : quizz.FindPage(id);
}

/// Whether some answer to the question leads there.
bool canLeadTo(const AnyQuizzPage* next, const QuizzPageViewModelBase& page, const Quizz& quizz) {
  const auto* question = std::get_if<QuizzQuestionPage>(&page.GenericModel());
  return question && question->NextPageId.isEmpty() &&
         std::ranges::any_of(question->Answers, [&](const QuizzAnswer& answer) {
           return pageAfter(page, quizz, answer.NextPageId) == next;
         });
}

/// Shows the answers that were given there.
void restore(QuizzPageViewModelBase& page, const PageData& record) {
  page.IsGuessed = record.Name == PageName();
  page.Begin();
  page.ResetState(dataFor(page.GenericModel(), record));
  Q_EMIT page.contentChanged();
}

}  // namespace

QuizzRunner::QuizzRunner(std::shared_ptr<const Quizz> quizz, std::shared_ptr<IItemInstance> instance,
                         bool storesAnswers)
    : _quizz(std::move(quizz)), _instance(std::move(instance)), _storesAnswers(storesAnswers) {
  if (!resume()) {
    // A run that can't be resumed gives nobody the right to touch what has been answered since. It is kept until
    // somebody answers or turns the page: the author may have put another quiz there by mistake.
    const bool isNew = !_instance->Data().HasValue(HistoryKey);
    if (!isNew) _missingKeys.emplace();
    _currentPage = makePage(_quizz->Pages.front());
    _currentPage->Enter();
    _missingKeys.reset();
    if (isNew) save();
  }
  _currentPage->SetCurrent(true);
}

QuizzRunner::Page QuizzRunner::makePage(const AnyQuizzPage& page) { return MakeQuizzPage(page, *this); }

const AnyQuizzPage* QuizzRunner::nextOf(const QuizzPageViewModelBase& page) const {
  return pageAfter(page, *_quizz, page.NextPageId());
}

QuizzRunner::Page QuizzRunner::PrepareNextPage() {
  const AnyQuizzPage* next = NextPage();
  if (!next)
    _preparedPage = nullptr;
  else if (!_preparedPage || &_preparedPage->GenericModel() != next)
    _preparedPage = makePage(*next);
  return _preparedPage;
}

bool QuizzRunner::CanSkip() const {
  const auto* video = dynamic_cast<const QuizzVideoPageViewModel*>(_currentPage.get());
  return !video || !video->Model().DisableSkip || _isFilmOver || !video->HasContent();
}

void QuizzRunner::GoNext() {
  _failedFilms.clear();
  goNext();
}

void QuizzRunner::OnFilmOver(bool hasFailed) {
  const auto* video = std::get_if<QuizzVideoPage>(&_currentPage->GenericModel());
  if (!video) return;
  if (!hasFailed) _failedFilms.clear();
  if (hasFailed) _failedFilms.insert(video->Index);
  const AnyQuizzPage* next = NextPage();
  // Films that all fail and lead to one another would go round for ever.
  const bool isCircle = next && _failedFilms.contains(BaseOf(*next).Index);
  if (video->EndAction != VideoEndAction::Nothing && next && !isCircle) return goNext();
  _isFilmOver = true;
  WaysChanged.Raise();
}

void QuizzRunner::goNext() {
  if (!CanGoNext()) return;
  const Page next = PrepareNextPage();
  _preparedPage = nullptr;
  _history.push_back(_currentPage);
  _historyRecords.append(recordOf(*_currentPage));
  if (!takeUp(*next)) next->Enter();
  turnTo(next);
}

/// Whether "previous" had left that page: then it has its answers again. Another answer's way ends those beyond. Where
/// the author has changed the way, they wait for their pages.
bool QuizzRunner::takeUp(QuizzPageViewModelBase& next) {
  for (qsizetype place = _leftRecords.size() - 1; place >= 0; --place) {
    const auto record = Framework::FromJson<PageData>(ParseJson(_leftRecords[place]));
    if (record.PageIndex == next.Index()) {
      _leftRecords.removeAt(place);
      restore(next, record);
      return true;
    }
    const bool isNearest = place == _leftRecords.size() - 1;
    if (isNearest && canLeadTo(_quizz->PageAt(record.PageIndex), *_history.back(), *_quizz)) {
      _leftRecords.clear();
      return false;
    }
  }
  return false;
}

void QuizzRunner::GoPrevious() {
  if (!CanGoPrevious()) return;
  _leftRecords.append(recordOf(*_currentPage));
  const Page previous = _history.back();
  _history.pop_back();
  _historyRecords.removeLast();
  turnTo(previous);
}

void QuizzRunner::turnTo(Page page) {
  _isFilmOver = false;
  _currentPage->SetCurrent(false);
  _currentPage = std::move(page);
  _currentPage->SetCurrent(true);
  save();
  CurrentPageChanged.Raise();
}

void QuizzRunner::OnAnswered(const QString& valueKey) {
  _currentPage->IsGuessed = false;
  if (_storesAnswers && valueKey.isEmpty()) _instance->Data().ChangeValue(ItemDataKeys::HoldsWork, true);
  save();
  WaysChanged.Raise();
}

void QuizzRunner::StoreValue(const QString& key, const Json& value, const QString& text) {
  if (!_storesAnswers || key.isEmpty()) return;
  ProjectValue stored = valueAt(key);
  if (_missingKeys) {
    if (!_missingKeys->contains(key.toLower()) && stored.Get<Json>()) return;
    _missingKeys->insert(key.toLower());
  }
  stored.Set(value, text);
}

void QuizzRunner::StoreText(const QString& key, const QString& text) {
  _typed.try_emplace(key, _instance->Project(), key);
  StoreValue(key, text);
}

void QuizzRunner::RemoveValue(const QString& key) {
  if (_storesAnswers && !_missingKeys && !key.isEmpty()) valueAt(key).Remove();
}

/// The answers come back into the pages. A kiosk's project has forgotten some, and gets what it lacks. Any other lacks
/// only what was removed there, as for the next pupil.
bool QuizzRunner::resume() {
  const QString text = _instance->Data().GetValue<QString>(HistoryKey);
  auto record = Framework::TryFromJson<QuizzPagesData>(TryParseJson(text).value_or(Json()));
  if (!record || record->PagesData.empty()) return false;
  std::vector<PageData>& way = record->PagesData;
  std::ranges::rotate(way, way.begin() + 1);  // Now the current page is the last one, and those beyond follow.
  const size_t reached = way.size();
  way.insert(way.end(), record->PagesLeft.rbegin(), record->PagesLeft.rend());
  const bool wasInOrder = std::ranges::adjacent_find(way, std::greater_equal(), &PageData::PageIndex) == way.end();
  findPages(*_quizz, way);

  std::vector<Page> run;
  for (size_t place = 0; place < way.size(); ++place) {
    if (way[place].PageIndex < 0) continue;
    run.push_back(makePage(*_quizz->PageAt(way[place].PageIndex)));
    restore(*run.back(), way[place]);
    if (place < reached || !_currentPage) _currentPage = run.back();  // Where it was removed, the nearest one.
  }
  if (run.empty()) return false;

  if (const auto settings = TryResolve<ISettings>(); settings && settings->Get(Settings::Kiosk)) {
    _missingKeys.emplace();
    for (const Page& page : run)
      if (!page->IsGuessed) page->StoreAnswer();
    _missingKeys.reset();
  }

  const auto isGap = [this](const Page& page, const Page& next) {
    return !page->CanGoNext() || nextOf(*page) != &next->GenericModel();
  };
  if (wasInOrder && std::ranges::adjacent_find(run, isGap) != run.end()) {  // No change unless the quiz was edited.
    std::ranges::sort(run, {}, [](const Page& page) { return page->Index(); });
    // Whoever has answered, and doesn't look back, goes on through what else they have answered.
    if (record->PagesLeft.empty() && !_currentPage->Summary().isEmpty()) {
      const auto last = std::adjacent_find(std::ranges::find(run, _currentPage), run.end(), isGap);
      _currentPage = last == run.end() ? run.back() : *last;
    }
  }
  for (; run.back() != _currentPage; run.pop_back()) _leftRecords.append(recordOf(*run.back()));
  run.pop_back();
  _history = std::move(run);
  for (const Page& page : _history) _historyRecords.append(recordOf(*page));
  return true;
}

void QuizzRunner::save() {
  if (!_storesAnswers) return;
  try {
    const QStringList records = QStringList(recordOf(*_currentPage)) + _historyRecords;
    const QString left = _leftRecords.isEmpty() ? "" : R"(,"PagesLeft":[)" + _leftRecords.join(',') + ']';
    _instance->Data().ChangeValue(HistoryKey, QString(R"({"PagesData":[)" + records.join(',') + ']' + left + '}'));
  } catch (const std::exception&) {
    logger.Error("failed to save quizz instance data in memory", std::current_exception());
  }
}

}  // namespace Ivra::BasePlugin
