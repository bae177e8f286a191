#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"

#include "Ivra.BasePlugin/Quizz/Pages/QuizzPages.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzVideoPageViewModel.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"QuizzViewModel"};

struct PageData {
  int PageIndex = -1;
  QString PageName;
  Json Data;

  static void Fields(auto& field, auto& self) {
    field("PageIndex", self.PageIndex);
    field("PageName", self.PageName);
    field("Data", self.Data);
  }
};

struct QuizzPagesData {
  std::vector<PageData> PagesData;

  static void Fields(auto& field, auto& self) { field("PagesData", self.PagesData); }
};

/// By which a stored answer finds its page again, wherever the author has moved that.
const QString& nameOf(const AnyQuizzPage& page) {
  const QuizzPageBase& common = BaseOf(page);
  return common.Id.isEmpty() ? common.Label : common.Id;
}

QString recordOf(const QuizzPageViewModelBase& page) {
  const PageData record{page.Index(), page.IsGuessed ? QString() : nameOf(page.GenericModel()), page.GetStateData()};
  return Framework::PrintJsonText(ToJson(record, JsonHelper::SerializerSettings));
}

}  // namespace

QuizzRunner::QuizzRunner(std::shared_ptr<const Quizz> quizz, std::shared_ptr<IItemInstance> instance,
                         bool storesAnswers)
    : _quizz(std::move(quizz)), _instance(std::move(instance)), _storesAnswers(storesAnswers) {
  if (!resume()) {
    // A run that can't be resumed gives nobody the right to touch what has been answered since.
    if (_instance->Data().HasValue(HistoryKey)) _missingKeys.emplace();
    _currentPage = makePage(_quizz->Pages.front());
    _currentPage->Enter();
    _missingKeys.reset();
  }
  _currentPage->SetCurrent(true);
  save();
}

QuizzRunner::Page QuizzRunner::makePage(const AnyQuizzPage& page) { return MakeQuizzPage(page, *this); }

const AnyQuizzPage* QuizzRunner::nextOf(const QuizzPageViewModelBase& page) const {
  const QString id = page.NextPageId();
  return id.isEmpty() ? _quizz->PageAt(page.Index() + 1) : _quizz->FindPage(id);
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
  next->Enter();
  turnTo(next);
}

void QuizzRunner::GoPrevious() {
  if (!CanGoPrevious()) return;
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

void QuizzRunner::OnAnswered() {
  _currentPage->IsGuessed = false;
  save();
  WaysChanged.Raise();
}

void QuizzRunner::StoreValue(const QString& key, const Json& value, const QString& text) {
  if (!_storesAnswers || key.isEmpty()) return;
  ProjectValue stored(_instance->Project(), key);
  if (_missingKeys) {
    if (!_missingKeys->contains(key.toLower()) && stored.Get<Json>()) return;
    _missingKeys->insert(key.toLower());
  }
  stored.Set(value, text);
}

void QuizzRunner::RemoveValue(const QString& key) {
  if (_storesAnswers && !_missingKeys && !key.isEmpty()) ProjectValue(_instance->Project(), key).Remove();
}

/// The answers come back into the pages. Of the project's data, only what it lacks is written.
bool QuizzRunner::resume() {
  const QString text = _instance->Data().GetValue<QString>(HistoryKey);
  auto record = Framework::TryFromJson<QuizzPagesData>(TryParseJson(text).value_or(Json()));
  if (!record || record->PagesData.empty()) return false;
  std::ranges::rotate(record->PagesData, record->PagesData.begin() + 1);  // Now the current page is the last one.

  std::vector<Page> run;
  for (const PageData& entry : record->PagesData) {
    const auto named = std::ranges::find(_quizz->Pages, entry.PageName, nameOf);
    const bool isGuessed = entry.PageName.isEmpty() || std::ranges::count(_quizz->Pages, entry.PageName, nameOf) > 1;
    if (!isGuessed && named == _quizz->Pages.end()) continue;
    const AnyQuizzPage* page = isGuessed ? _quizz->PageAt(entry.PageIndex) : &*named;
    if (!page) continue;
    run.push_back(makePage(*page));
    run.back()->IsGuessed = isGuessed;
    run.back()->Begin();
    if (const JsonArray* data = entry.Data.AsArray()) run.back()->ResetState(*data);
  }
  if (run.empty()) return false;
  if (!isOneRun(run)) std::ranges::sort(run, {}, [](const Page& page) { return page->Index(); });

  _missingKeys.emplace();
  for (const Page& page : run)
    if (!page->IsGuessed) page->StoreAnswer();
  _missingKeys.reset();
  _currentPage = run.back();
  run.pop_back();
  _history = std::move(run);
  for (const Page& page : _history) _historyRecords.append(recordOf(*page));
  return true;
}

/// Whether these pages, with their answers, lead from the first one to the last. Not so where the quiz was edited
/// since.
bool QuizzRunner::isOneRun(const std::vector<Page>& pages) const {
  if (pages.front()->Index() != 0) return false;
  for (size_t place = 1; place < pages.size(); ++place)
    if (nextOf(*pages[place - 1]) != &pages[place]->GenericModel()) return false;
  return true;
}

void QuizzRunner::save() {
  if (!_storesAnswers) return;
  try {
    const QStringList records = QStringList(recordOf(*_currentPage)) + _historyRecords;
    _instance->Data().ChangeValue(HistoryKey, QString(R"({"PagesData":[)" + records.join(',') + "]}"));
  } catch (const std::exception&) {
    logger.Error("failed to save quizz instance data in memory", std::current_exception());
  }
}

}  // namespace Ivra::BasePlugin
