#pragma once
#include <QSet>
#include <map>

#include "Ivra.BasePlugin/Quizz/Model/Quizz.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"
#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::BasePlugin {

/// One run through a quiz: which page is current, which ones led to it, and what was answered there. All this is kept
/// in the instance's data, so that the quiz resumes where it stopped. It needs no view.
class QuizzRunner {
 public:
  using Page = std::shared_ptr<QuizzPageViewModelBase>;

  /// Instance data: the pages of the run as
  /// `{"PagesData":[{"PageIndex":2,"PageName":"where","Names":[…],"Data":[…]},…]}`, the current one first and then the
  /// others in the order of the run. `PagesLeft` has those that "previous" has left, the next one last.
  static constexpr auto HistoryKey = "PagesHistory";

  /// Resumes the run that the instance has stored, or begins on the first page. The quiz has pages.
  /// Without `storesAnswers`, nothing is written: neither there nor in the project.
  QuizzRunner(std::shared_ptr<const Quizz> quizz, std::shared_ptr<IItemInstance> instance, bool storesAnswers);
  QuizzRunner(const QuizzRunner&) = delete;

  const Quizz& Model() const { return *_quizz; }
  const Core::Item& Item() const { return *_instance->Item(); }

  /// Never null.
  const Page& CurrentPage() const { return _currentPage; }
  /// The pages that led to the current one, from the first on.
  const std::vector<Page>& PagesHistory() const { return _history; }
  /// The one that `GoNext` would turn to, or null.
  const AnyQuizzPage* NextPage() const { return nextOf(*_currentPage); }
  /// That page, made ahead of time for a view to get ready. Null where there is none.
  Page PrepareNextPage();

  bool CanGoNext() const { return _currentPage->CanGoNext() && NextPage(); }
  bool CanGoPrevious() const { return !_history.empty(); }
  /// Whether people may leave the current page. A film that can't be skipped keeps them until it is over.
  bool CanSkip() const;
  // Both do nothing where they can't.
  void GoNext();
  void GoPrevious();
  /// The film of the current page has played to its end, or can't be played. Turns the page if the film is to do so.
  void OnFilmOver(bool hasFailed);

  /// Raised when another page has become current.
  Event<> CurrentPageChanged;
  /// Raised when the ways on from the current page may have changed: by an answer, or by the end of a film.
  Event<> WaysChanged;

  // For the pages.

  /// The value in the project's data; nothing for an empty key.
  template <class T>
  std::optional<T> ReadValue(const QString& key) const {
    return valueAt(key).Get<T>();
  }
  /// Stores an answer in the project's data, with the text that reports show for it.
  void StoreValue(const QString& key, const Json& value, const QString& text = {});
  /// What somebody has typed: a kiosk forgets it with the quiz.
  void StoreText(const QString& key, const QString& text);
  void RemoveValue(const QString& key);
  /// Without a key, only the instance keeps the answer.
  void OnAnswered(const QString& valueKey);

 private:
  /// What was chosen stays in a kiosk, too: a report or a form may follow it, and it names nobody.
  ProjectValue valueAt(const QString& key) const {
    return ProjectValue(_instance->Project(), key, ProjectValue::Lasts::WithProject);
  }
  Page makePage(const AnyQuizzPage& page);
  const AnyQuizzPage* nextOf(const QuizzPageViewModelBase& page) const;
  void goNext();
  bool takeUp(QuizzPageViewModelBase& next);
  void turnTo(Page page);
  bool resume();
  void save();

  const std::shared_ptr<const Quizz> _quizz;
  const std::shared_ptr<IItemInstance> _instance;
  const bool _storesAnswers;
  std::map<QString, ProjectValue> _typed;  // By their keys.
  Page _currentPage;
  Page _preparedPage;
  std::vector<Page> _history;
  /// What is stored for each of them. Nobody answers there, so a tap need not write them all anew.
  QStringList _historyRecords;
  QStringList _leftRecords;
  bool _isFilmOver = false;
  /// The pages whose films have failed in a row, by index.
  QSet<int> _failedFilms;
  /// While a project is opened: the keys that the project lacked before. Only these may be written.
  std::optional<QSet<QString>> _missingKeys;
};

}  // namespace Ivra::BasePlugin
