#pragma once
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.UI/Pages/Project/RequestCloseResult.h"
#include "Support/ManualClock.h"

namespace Ivra::UI {
class ProjectExit;
}

namespace Ivra::Testing {

/// Whoever sits at a computer, and is asked.
class Person {
 public:
  virtual ~Person() = default;
  virtual DialogResult Answer(const Question& question) = 0;
  /// Whether to save: "Save", "Don't save", or "Cancel".
  virtual DialogResult AnswerWhenClosing() = 0;
  /// Of a project that has no name, or needs another. Nothing is "Cancel".
  virtual std::optional<QString> NameProject(const QString& proposed) = 0;
};

/// One of several computers in this process. Each has a home, services and timers of its own, and the program runs on
/// it without a window. Only one runs at a time: the one for which `Use` was called last.
class Computer {
 public:
  /// `number` is 1 or more, and another for each. `share` is a folder of universes.
  Computer(size_t number, FilePath home, FilePath share, Person& person);
  Computer(const Computer&) = delete;
  ~Computer();

  /// `now` is counted from the same moment for all of them.
  void Use(Milliseconds now);
  /// Nobody touches it for so long.
  void Rest(Milliseconds time) { _clock.Advance(time); }

  /// The program, up to the board of the work that it recovers, if there is any.
  void Start();
  bool IsRunning() const { return _isRunning; }
  /// The desktop ends the program at once, and lets it keep its work.
  void LogOut();
  void Kill();

  /// The universe "Sales" of the share. Null while that is away.
  std::shared_ptr<IUniverseInfo> Universe() const;

  // Each needs a running program without a board.
  void OpenNew();
  void Open(const std::shared_ptr<IProjectFileInfo>& listed);
  /// With what the file manager or a browser calls the program: a file, or a link.
  void Open(const QString& argument);
  /// Gives the new place of its package.
  FilePath Rename(const std::shared_ptr<IProjectFileInfo>& listed, const QString& name);

  bool HasBoard() const { return _exit != nullptr; }
  /// Null without one.
  std::shared_ptr<Core::UI::Project> Board() const;

  // And each of these a board.
  QStringList Notes() const;
  /// With the contents of all pictures that can be read now.
  QStringList Texts() const;
  void Write(const QString& text);
  void Change(const QString& text, const QString& newText);
  void ShowPicture(const FilePath& file);
  std::function<void(const Task<>& saving)> DuringNextSave;
  // False where it is not done.
  bool Save();
  bool SaveAs();
  bool SaveWithName(const QString& name);
  /// After a change to the universe's files.
  bool Refresh();
  UI::RequestCloseResult Close();

 private:
  class Dialogs;

  AppService& app() const { return *Resolve<AppService>(); }
  void enterBoard();
  bool save(const std::function<Task<>()>& way);
  void end();

  const size_t _number;
  const FilePath _home, _share;
  Person& _person;
  ManualClock _clock;
  bool _isRunning = false;
  std::shared_ptr<UI::ProjectExit> _exit;
};

}  // namespace Ivra::Testing
