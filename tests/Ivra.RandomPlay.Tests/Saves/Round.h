#pragma once
#include <QTemporaryDir>
#include <random>
#include <set>

#include "Computer.h"

namespace Ivra::Testing {

/// All that is ever written, on notes and in pictures: each time another number.
using Words = std::set<int>;

/// What somebody does, or something that happens to the share. The details follow from `Chance` and from what it finds,
/// so that a round can be played again without some of its steps.
struct Step {
  enum Kind {
    // With a computer on which the program does not run.
    Start,
    KillWhileStarting,
    // With a running program that has no board.
    OpenNew,
    OpenListed,
    KillWhileOpening,
    OpenFile,
    OpenLink,
    RenameListed,
    DeleteListed,
    // With a board.
    Write,
    Change,
    ShowPicture,
    Save,
    SaveAs,
    RenameBoard,
    SaveOnFullDisk,
    Refresh,
    Close,
    Rest,
    WorkWhileSaving,
    KillWhileSaving,
    KillWhileClosing,
    KillWhileResting,
    // With any running program.
    LogOut,
    Kill,
    // With the share.
    CopyFile,
    CopyFolder,
    RenameFile,
    RenameFolder,
    Sync,
    SyncInPart,
    PlugOrUnplug,
  };

  Kind What;
  unsigned Who;
  unsigned Chance;
};

class Player;

/// Some people work on the projects of one share, which is empty at first. The last of them has a copy of it, which a
/// sync program keeps.
///
/// What they have the right to find is simple. Whatever somebody has saved is in some package, unless somebody who had
/// it on the board has changed it, or was asked and agreed to replace what others had saved in that project, or has
/// deleted the project. Nobody can agree for the one who has it on the board still: a restart brings it back, or a
/// package has it.
class Round {
 public:
  explicit Round(int people);
  ~Round();

  /// Gives what is lost by now, or nothing.
  QString Play(const Step& step);
  /// What the program has done wrong without a loss.
  const std::set<QString>& Mistakes() const { return _mistakes; }
  const QStringList& Story() const { return _story; }

 private:
  friend Player;

  int any(size_t count) { return static_cast<int>(_chance() % count); }
  bool isOneIn(int count) { return any(count) == 0; }
  template <class Container>
  const auto& oneOf(const Container& all) {
    return *std::next(all.begin(), any(all.size()));
  }
  void tell(const Player& player, const QString& text);

  void use(Player& player);
  static bool canPlay(const Player& player, Step::Kind what);
  void play(Player& player, Step::Kind what);
  void begin(Player& player);
  void openListed(Player& player, Step::Kind what);
  void onOpened(Player& player);
  int write(Player& player);
  void save(Player& player, Step::Kind how = Step::Save);
  void close(Player& player);
  /// One that was killed on the way may have replaced the package.
  void onSaved(Player& player, const Words& board, bool isSaved);
  /// From now on, a restart has to bring the board back.
  void keep(Player& player);
  /// Writes something at any step of the save on the disk. The program may be killed at a later one.
  void workWhileSaving(Player& player);
  void killWhile(Player& player, Step::Kind what, int steps);
  /// Somebody else saves while `player` is being asked.
  void interrupt(Player& player);
  void moveByHand(Player& player, bool isCopied, bool isFolder);
  void sync(int chance);
  void bring(const QString& path, const FilePath& from, const FilePath& to);

  /// With the pictures that the sync program has yet to bring.
  Words savedIn(const FilePath& package) const;
  QString findLoss() const;
  Words waitingFor(const Player& player) const;

  const QTemporaryDir _folder;
  const FilePath _files{_folder.path()}, _share = _files / "share", _copy = _files / "copy";
  std::vector<std::unique_ptr<Player>> _players;
  std::mt19937 _chance;
  Milliseconds _time{0};
  QStringList _story;
  std::set<QString> _mistakes;
  bool _isInterrupted = false;

  int _lastWord = 0, _lastName = 0;
  Words _saved;
  /// By somebody who had them on the board, and has saved that.
  Words _changed;
  /// With those that somebody else, who had them still, has saved again. The sync program may have yet to bring that:
  /// so long, what was saved before the change is rightly in no list.
  Words _everChanged;
  /// Of a board that counts as saved: it has just closed without a question, or given way to its package at a start.
  Words _left;
  /// What both sides had when the sync program last looked at it.
  std::map<QString, QByteArray> _synced;
};

}  // namespace Ivra::Testing
