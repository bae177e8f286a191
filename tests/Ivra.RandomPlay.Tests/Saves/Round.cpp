#include "Round.h"

#include <QDirIterator>
#include <QElapsedTimer>
#include <QScopeGuard>
#include <QThread>

#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Support/Sabotage.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

QString textOf(int word) { return QString("~%1~").arg(word); }

QString textOf(const Words& words) {
  QStringList texts;
  for (const int word : words) texts << textOf(word);
  return texts.isEmpty() ? "nothing" : texts.join(' ');
}

Words wordsIn(const QByteArray& text) {
  Words words;
  static const QRegularExpression form("~(\\d+)~");
  for (auto each = form.globalMatch(QString::fromUtf8(text)); each.hasNext();)
    words.insert(each.next().captured(1).toInt());
  return words;
}

Words without(Words words, const Words& others) {
  std::erase_if(words, [&](int word) { return others.contains(word); });
  return words;
}

QString nameOf(const FilePath& package) { return package.Parent().Name() + '/' + package.Name(); }

std::vector<FilePath> filesIn(const FilePath& folder, const QString& pattern) {
  std::vector<FilePath> found;
  const auto all = QDir::Files | QDir::Hidden;
  for (QDirIterator walk(folder.ToString(), {pattern}, all, QDirIterator::Subdirectories); walk.hasNext();)
    found.emplace_back(walk.next());
  std::ranges::sort(found, {}, &FilePath::ToString);
  return found;
}

/// Up to where all pictures beside it come, also those that are on no board.
QByteArray boardIn(const ZipUnpacker& package) {
  const auto* const state = package.Find("state.json");
  QByteArray text = state ? package.Read(*state) : QByteArray();
  if (const qsizetype end = text.indexOf("\"References\""); end > 0) text.truncate(end);
  return text;
}

/// With those of the pictures that it names, in itself or beside it.
Words wordsOf(const FilePath& package, const FilePath& synced = {}) try {
  const ZipUnpacker zip(package);
  const QByteArray text = boardIn(zip);
  Words words = wordsIn(text);
  for (const ZipUnpacker::Entry& entry : zip.Entries())
    if (entry.Name.endsWith(".text")) words.merge(wordsIn(zip.Read(entry)));
  for (const FilePath& folder : {package.Parent(), synced})
    for (const FilePath& picture : folder.IsEmpty() ? std::vector<FilePath>() : filesIn(folder / "imported", "*.text"))
      if (text.contains(picture.Name().toUtf8() + '"')) words.merge(wordsIn(Disk::ReadAll(picture)));
  return words;
} catch (const Exception&) {
  return {};
}

/// What was written first on it, which nobody changes: so the versions of one board know each other. 0 without any.
int boardOf(const Words& notes) { return notes.empty() ? 0 : *notes.begin(); }

int boardOf(const FilePath& package) try {
  return boardOf(wordsIn(boardIn(ZipUnpacker(package))));
} catch (const Exception&) {
  return 0;
}

void setDate(const FilePath& path, const QDateTime& date) {
  QFile file(path.ToString());
  if (file.open(QFile::ReadWrite)) file.setFileTime(date, QFile::FileModificationTime);
}

}  // namespace

class Player final : public Person {
 public:
  Player(Round& round, int number, const FilePath& home, const FilePath& share, const FilePath& files)
      : Game(round), Number(number), Home(home), Share(share), Files(files), Machine(number, home, share, *this) {}

  DialogResult Answer(const Question& question) override;
  DialogResult AnswerWhenClosing() override {
    IsAskedToSave = true;
    return std::array{DialogResult::Primary, DialogResult::Secondary, DialogResult::None}[Game.any(3)];
  }
  std::optional<QString> NameProject(const QString& proposed) override;

  Words Notes() const { return wordsIn(Machine.Notes().join(' ').toUtf8()); }
  Words Board() const { return wordsIn(Machine.Texts().join(' ').toUtf8()); }
  std::vector<FilePath> Packages() const {
    std::vector<FilePath> found = filesIn(Files / "Sales/_projects", "*.kova");
    std::erase_if(found, [](const FilePath& each) { return each.ToString().contains("/.~"); });  // Left half written.
    return found;
  }
  QByteArray Saved() const {
    QByteArray all;
    for (const FilePath& each : Packages()) all += Disk::ReadAll(each);
    return all;
  }
  /// Where the open project was saved, whatever way leads there. Empty before.
  FilePath Package() const {
    const auto open = Machine.Board();
    const auto file = open ? open->LastSavedFileInfo() : nullptr;
    return file ? OnDisk(file->StorageFile()->Path()) : FilePath();
  }
  FilePath OnDisk(const FilePath& path) const {
    const auto relative = path.RelativeTo(Share);
    return relative ? Files / *relative : path;
  }

  Round& Game;
  const int Number;
  /// `Share` leads to `Files` while this one is at work.
  const FilePath Home, Share, Files;
  Computer Machine;
  bool IsPluggedIn = true;
  /// All that this one has ever written.
  Words Own;
  /// What was on this board, and was changed there.
  Words Changed;
  /// Of the own words on the board, those that a restart has to bring back.
  Words Kept;
  bool HasUnsavedWork = false;
  /// Until its first save.
  bool IsNew = false;

  QByteArray SavedBefore;
  // What was answered during the save under way.
  bool IsAsked = false;
  bool IsAskedToSave = false;
  /// The packages of this board that may be replaced, as they were.
  std::map<FilePath, std::pair<QByteArray, Words>> Given;
  bool OpensLatest = false;
  bool LetsWorkWait = false;
};

DialogResult Player::Answer(const Question& question) {
  const auto board = Machine.Board();
  const auto isAbout = [&](const char* title) {
    return question.Title == Res::Get(title) || (board && question.Title == Res::Format(title, board->Name()));
  };
  Game.tell(*this, question.IsFailure ? "  is told: " + question.Text : "  is asked: " + question.Title);
  if (question.IsFailure) return DialogResult::None;
  IsAsked = true;
  if (isAbout("ProjectPage.LostUniverse.Title")) {
    LetsWorkWait = true;
    return DialogResult::Primary;
  }
  if (isAbout("ProjectPage.Latest.Title")) {
    OpensLatest = Game.isOneIn(2);
    return OpensLatest ? DialogResult::Primary : DialogResult::None;
  }
  if (question.Primary == Res::Get("SetupLoading.SetAside.Open")) return DialogResult::Primary;
  if (question.Text == Res::Get("ProjectPage.Renamed.Text"))
    return Game.isOneIn(4) ? DialogResult::Secondary : DialogResult::Primary;
  if (question.Primary != Res::Get("ProjectPage.Replace.Confirm")) return DialogResult::None;

  Given.clear();
  Words others;
  for (const FilePath& each : Packages()) {
    if (boardOf(each) != boardOf(Notes())) continue;
    Given[each] = {Disk::ReadAll(each), Game.savedIn(each)};
    others.merge(Game.savedIn(each));
  }
  // Of several, somebody may have renamed theirs and copied it. From a renamed folder, no board can read pictures.
  if (!HasUnsavedWork && Given.size() < 2 && Disk::Exists(Package()) && without(Board(), others).empty())
    Game._mistakes.insert("Who has nothing of their own to save is asked to replace what others have saved.");
  if (Game.isOneIn(4)) Game.interrupt(*this);
  if (Game.isOneIn(4)) return Game.isOneIn(2) ? DialogResult::Secondary : DialogResult::None;
  Game.tell(*this, "  agrees to replace " + textOf(without(others, Own)));
  return DialogResult::Primary;
}

std::optional<QString> Player::NameProject(const QString& proposed) {
  IsAsked = true;
  const QString name = Game.isOneIn(2) ? proposed : QString("Project %1").arg(++Game._lastName);
  Game.tell(*this, "  names it " + name);
  return name;
}

Round::Round(int people) {
  for (int number = 1; number <= people; ++number) {
    const FilePath home = _files / QString("homes/%1").arg(number);
    Disk::CreateFolder(home);
    const FilePath share = _files / (number == 2 ? "mounted" : "Team");
    const FilePath files = number == people ? _copy : _share, note = files / "Sales/note.text";
    Disk::CreateFolder(note.Parent());
    Disk::WriteSafely(note, "");
    _players.push_back(std::make_unique<Player>(*this, number, home, share, files));
  }
}

Round::~Round() = default;

QString Round::Play(const Step& step) {
  Player& player = *_players[step.Who % _players.size()];
  _chance.seed(step.Chance);
  _left.clear();
  if (!canPlay(player, step.What)) return {};
  use(player);
  play(player, step.What);
  return findLoss();
}

void Round::tell(const Player& player, const QString& text) { _story << QString("%1 %2").arg(player.Number).arg(text); }

bool Round::canPlay(const Player& player, Step::Kind what) {
  const bool isRunning = player.Machine.IsRunning(), hasBoard = player.Machine.HasBoard();
  if (what <= Step::KillWhileStarting) return !isRunning;
  if (what <= Step::DeleteListed) return isRunning && !hasBoard;
  if (what <= Step::KillWhileResting) return hasBoard;
  return isRunning || what > Step::Kill;
}

/// Time has passed for all of them, and only this one's computer has the share where it can be seen.
void Round::use(Player& player) {
  _time += Milliseconds(1000 + any(2000));
  Settle();
  for (const auto& each : _players) QFile::remove(each->Share.ToString());
  if (player.IsPluggedIn) QFile::link(player.Files.ToString(), player.Share.ToString());
  player.Machine.Use(_time);
}

void Round::play(Player& player, Step::Kind what) {
  Computer& machine = player.Machine;
  switch (what) {
    case Step::Start:
      tell(player, "starts the program");
      machine.Start();
      return onOpened(player);
    case Step::OpenNew:
      return begin(player);
    case Step::OpenListed:
    case Step::RenameListed:
    case Step::DeleteListed:
      return openListed(player, what);
    case Step::OpenFile: {
      const auto packages = player.Packages();
      if (packages.empty() || !player.IsPluggedIn) return;
      const FilePath& chosen = oneOf(packages);
      tell(player, "opens the file " + nameOf(chosen));
      player.Changed.clear();
      machine.Open((player.Share / *chosen.RelativeTo(player.Files)).ToString());
      return onOpened(player);
    }
    case Step::OpenLink: {
      const auto universe = machine.Universe();
      if (!universe) return;
      tell(player, "opens the day's board by a link");
      player.Changed.clear();
      machine.Open("kova://openorcreateproject?path=" + QUrl::toPercentEncoding(universe->UId() + "/Today"));
      return onOpened(player);
    }
    case Step::Write: {
      const int word = write(player);
      tell(player, "writes " + textOf(word));
      return machine.Write(textOf(word));
    }
    case Step::Change: {
      Words board = player.Notes();
      board.erase(boardOf(board));
      if (board.empty()) return;
      const int old = oneOf(board), word = write(player);
      tell(player, QString("changes %1 to %2").arg(textOf(old), textOf(word)));
      player.Changed.insert(old);
      player.Kept.erase(old);
      return machine.Change(textOf(old), textOf(word));
    }
    case Step::ShowPicture: {
      const int word = write(player);
      // Of two pictures with one name, a sync program would rename one, and the board would show the other.
      const char* name = player.Files == _share ? "photo" : "sketch";
      const FilePath picture = _files / QString("pictures/%1/%2.text").arg(word).arg(name);
      Disk::CreateFolder(picture.Parent());
      Disk::WriteSafely(picture, textOf(word).toUtf8());
      tell(player, "adds the picture " + textOf(word));
      return machine.ShowPicture(picture);
    }
    case Step::Save:
    case Step::SaveAs:
    case Step::RenameBoard:
      return save(player, what);
    case Step::Refresh:
      tell(player, "refreshes the universe");
      return machine.Refresh() ? keep(player) : void();
    case Step::Close:
      return close(player);
    case Step::Rest:
      tell(player, "rests");
      machine.Rest(12s);
      return keep(player);
    case Step::SaveOnFullDisk: {
      tell(player, "has no room on any disk, and");
      const Sabotage sabotage(Mishap::FullDisk, any(20));
      save(player);
      if (sabotage.HasStruck()) player.Kept.clear();  // The session may be out of date, and does not count then.
      return;
    }
    case Step::WorkWhileSaving:
      return workWhileSaving(player);
    case Step::KillWhileStarting:
      return killWhile(player, Step::Start, 40);
    case Step::KillWhileOpening:
      return killWhile(player, Step::OpenListed, 20);
    case Step::KillWhileSaving:
      return killWhile(player, std::array{Step::Save, Step::SaveAs, Step::RenameBoard, Step::Refresh}[any(4)], 60);
    case Step::KillWhileClosing:
      return killWhile(player, Step::Close, 60);
    case Step::KillWhileResting:
      return killWhile(player, Step::Rest, 12);
    case Step::LogOut:
      tell(player, "logs out");
      if (machine.HasBoard()) keep(player);
      return machine.LogOut();
    case Step::Kill:
      tell(player, "is killed");
      return machine.Kill();
    case Step::CopyFile:
    case Step::CopyFolder:
    case Step::RenameFile:
    case Step::RenameFolder:
      return moveByHand(player, what <= Step::CopyFolder, what == Step::CopyFolder || what == Step::RenameFolder);
    case Step::Sync:
      return sync(100);
    case Step::SyncInPart:
      return sync(20 + any(70));
    case Step::PlugOrUnplug:
      player.IsPluggedIn = !player.IsPluggedIn;
      return tell(player, player.IsPluggedIn ? "has the share again" : "loses the share");
  }
}

// Opening

void Round::begin(Player& player) {
  if (!player.Machine.Universe()) return;
  tell(player, "begins a project");
  player.Changed.clear();
  player.Machine.OpenNew();
  onOpened(player);
}

void Round::openListed(Player& player, Step::Kind what) {
  const auto universe = player.Machine.Universe();
  if (!universe) return;
  const auto listed = WaitFor(universe->GetProjectFilesAsync());
  if (listed.empty()) return begin(player);
  const auto& chosen = oneOf(listed);
  const FilePath package = player.OnDisk(chosen->StorageFile()->Path());
  Words hidden;
  for (const FilePath& each : player.Packages()) hidden.merge(wordsOf(each));
  for (const auto& each : listed) hidden = without(hidden, wordsOf(player.OnDisk(each->StorageFile()->Path())));
  if (std::ranges::any_of(without(hidden, _everChanged), [&](int word) { return _saved.contains(word); }))
    _mistakes.insert("What was saved is in no list.");
  if (what == Step::OpenListed) {
    tell(player, "opens from the list " + nameOf(package));
    player.Changed.clear();
    player.Machine.Open(chosen);
    onOpened(player);
  } else if (what == Step::RenameListed) {
    const QString name = QString("Project %1").arg(++_lastName);
    tell(player, QString("renames in the list %1 to %2").arg(nameOf(package), name));
    player.Machine.Rename(chosen, name);
  } else {
    tell(player, "deletes from the list " + nameOf(package));
    _saved = without(_saved, savedIn(package));
    player.Kept = without(player.Kept, savedIn(package));
    WaitFor(chosen->DeleteAsync());
  }
}

void Round::onOpened(Player& player) {
  const auto board = player.Machine.Board();
  if (!board) return;
  const FilePath package = player.Package();
  player.IsNew = package.IsEmpty();
  player.HasUnsavedWork = board->IsCrashed();
  tell(player, QString("  has %1 with %2").arg(player.IsNew ? "a new board" : nameOf(package), textOf(player.Board())));
  if (!board->IsCrashed()) {  // The former one is whole in its package, unless it waits for a share.
    if (!player.LetsWorkWait) _left = player.Kept;
    player.Kept.clear();
  }
  if (player.IsPluggedIn && !without(player.Kept, player.Board()).empty())
    _mistakes.insert("A recovered board lacks what was on it.");
  if (player.IsNew && !board->IsCrashed()) play(player, Step::Write);
}

int Round::write(Player& player) {
  player.Own.insert(++_lastWord);
  player.HasUnsavedWork = true;
  return _lastWord;
}

// Saving and closing

void Round::save(Player& player, Step::Kind how) {
  const Words board = player.Board();
  const auto project = player.Machine.Board();
  player.SavedBefore = player.Saved();
  player.Given.clear();
  player.IsAsked = player.OpensLatest = false;
  const QString name = QString("Project %1").arg(how == Step::RenameBoard ? ++_lastName : 0);
  tell(player, how == Step::SaveAs ? "saves under another name"
               : how == Step::Save ? "saves"
                                   : "renames it to " + name);
  const bool isDone = how == Step::SaveAs ? player.Machine.SaveAs()
                      : how == Step::Save ? player.Machine.Save()
                                          : player.Machine.SaveWithName(name);
  const bool isSaved = isDone && !player.OpensLatest;
  tell(player, isSaved ? "  has saved" : "  has not saved");
  if (player.OpensLatest) return onOpened(player);
  onSaved(player, board, isSaved);
  if (player.Machine.Board() != project)
    player.Kept.clear();  // It has opened anew, and is whole in its package.
  else if (isSaved)
    keep(player);
}

void Round::onSaved(Player& player, const Words& board, bool isSaved) {
  _changed.merge(Words(player.Changed));
  _everChanged.merge(Words(player.Changed));
  for (const auto& [path, former] : player.Given)  // The question was about others.
    if (!Disk::Exists(path) || Disk::ReadAll(path) != former.first)
      _saved = without(_saved, without(without(former.second, player.Own), board));
  if (!isSaved) return;
  player.HasUnsavedWork = false;
  if (player.Saved() !=
      player.SavedBefore) {  // Else there was nothing to save, and others may have replaced it already.
    _changed = without(_changed, board);
    _saved.insert(board.begin(), board.end());
  }
  const FilePath package = player.Package();
  const bool isFirst = std::exchange(player.IsNew, false) && !player.IsAsked;
  // A sync program may have brought its pictures alone by now: nobody can know of that board yet.
  const auto isOther = [](const FilePath& each) { return each.Parent().Name() == "Today"; };
  if (isFirst && package.Parent().Name().startsWith("Today (") && package.Name() == "Today.kova" &&
      std::ranges::any_of(player.Packages(), isOther))
    _mistakes.insert("The day's board is there twice, and nobody was asked.");
}

void Round::close(Player& player) {
  const Words board = player.Board();
  player.SavedBefore = player.Saved();
  player.Given.clear();
  player.IsAsked = player.IsAskedToSave = player.OpensLatest = player.LetsWorkWait = false;
  tell(player, "closes the board");
  const UI::RequestCloseResult result = player.Machine.Close();
  const bool isSaved = result == UI::RequestCloseResult::Saved;
  if (isSaved) tell(player, "  has saved");
  if (isSaved || result == UI::RequestCloseResult::SaveFailed) onSaved(player, board, isSaved);
  if (!UI::HasClosed(result) || player.LetsWorkWait) return;
  if (!player.IsAskedToSave && player.IsPluggedIn) _left = player.Kept;
  player.Kept.clear();
}

void Round::keep(Player& player) {
  player.Kept = player.Board();
  std::erase_if(player.Kept, [&](int word) { return !player.Own.contains(word); });
}

void Round::workWhileSaving(Player& player) {
  enum Phase { Before, During, After };
  std::atomic<Phase> phase = Before;
  std::atomic_int stepsLeft = any(24);
  const bool isKilled = isOneIn(2);
  const int fatal = isKilled ? any(24) : std::numeric_limits<int>::max();
  const QScopeGuard end([] { Disk::SetChangeHook({}); });
  Disk::SetChangeHook([&, home = QThread::currentThread()](Disk::Change, const FilePath&) {
    if (phase == During) return;
    const int left = stepsLeft--;
    Phase before = Before;
    if (left == 0 && QThread::currentThread() != home && phase.compare_exchange_strong(before, During))
      phase.wait(During);
    else if (phase == After && left <= 0)
      throw DiskFullException("Struck.");
  });

  Words kept = player.Kept;
  player.Machine.DuringNextSave = [&](const Task<>& saving) {
    WaitUntil([&] { return saving.IsDone() || phase == During; });
    if (phase == During && player.Machine.Board()) {
      const int word = write(player);
      tell(player, "  writes " + textOf(word) + " meanwhile");
      player.Machine.Write(textOf(word));
      const Task<> backup = Resolve<AppStorageService>()->WriteCurrentProjectStateAsync(player.Machine.Board());
      QElapsedTimer time;
      time.start();
      WaitUntil([&] { return backup.IsDone() || time.elapsed() > 60; });  // The save may be at the session just now.
      const bool isBackedUp = backup.IsDone() && !backup.Failure() && player.Notes().contains(word);
      if (isBackedUp && !kept.empty()) kept.insert(word);
    }
    stepsLeft = fatal;
    phase = After;
    phase.notify_all();
  };
  const bool wasInterrupted = std::exchange(_isInterrupted, true);
  save(player);
  _isInterrupted = wasInterrupted;
  if (const auto board = player.Machine.Board()) player.HasUnsavedWork |= board->ModifiedSinceLastSave();
  if (!isKilled) return;
  if (stepsLeft < 0 && !player.Kept.empty()) player.Kept = kept;
  player.Machine.Kill();
  tell(player, "  is killed");
}

void Round::killWhile(Player& player, Step::Kind what, int steps) {
  const Words kept = player.Kept;
  const Sabotage sabotage(Mishap::Kill, any(steps));
  tell(player, "is about to be killed, and");
  try {
    play(player, what);
  } catch (const Exception&) {  // As good as dead.
  }
  if (sabotage.HasStruck() && !player.Kept.empty()) player.Kept = kept;
  player.Machine.Kill();
  tell(player, "  is killed");
}

void Round::interrupt(Player& player) {
  std::vector<Player*> others;
  for (const auto& each : _players)
    if (each.get() != &player && each->Machine.HasBoard() && each->IsPluggedIn) others.push_back(each.get());
  if (others.empty() || std::exchange(_isInterrupted, true)) return;
  Player& other = *oneOf(others);
  tell(other, "meanwhile:");
  use(other);
  play(other, Step::Write);
  save(other);
  sync(100);
  use(player);
  _isInterrupted = false;
}

// The share

void Round::moveByHand(Player& player, bool isCopied, bool isFolder) {
  const auto packages = player.Packages();
  if (packages.empty()) return;
  const FilePath package = oneOf(packages), from = isFolder ? package.Parent() : package;
  const QString name = QString(isCopied ? "Copy %1" : "Name %1").arg(++_lastName);
  const FilePath to = from.Parent() / (isFolder ? name : name + ".kova");
  _story << QString("Somebody %1 %2 to %3").arg(isCopied ? "copies" : "renames", nameOf(from), nameOf(to));
  if (!isCopied) {
    QFile::rename(from.ToString(), to.ToString());
    return;
  }

  const auto universe = player.Machine.IsRunning() ? player.Machine.Universe() : nullptr;
  const auto findListed = [&] {
    const auto file = universe ? WaitFor(universe->GetProjectFileAsync(package.Parent().Name())) : nullptr;
    return file ? player.OnDisk(file->StorageFile()->Path()) : FilePath();
  };
  const FilePath listed = findListed();
  const bool keepsDates = isOneIn(2);
  Disk::Copy(from, to, Disk::IfTaken::Fail);
  for (const FilePath& each : isFolder ? filesIn(to, "*.kova") : std::vector{to})
    if (keepsDates) setDate(each, Disk::Stat(isFolder ? from / each.Name() : from)->Modified());
  const bool hasItsName = !listed.Name().startsWith("Name") && !listed.Name().startsWith("Copy");
  if (hasItsName && findListed() != listed) _mistakes.insert("The list opens a copy in place of its original.");
}

/// Each file has that chance in a hundred: it may have to wait, and come after what was saved later.
void Round::sync(int chance) {
  _story << (chance == 100 ? "The sync program catches up" : "The sync program brings some files");
  std::set<QString> paths;
  for (const FilePath& folder : {_share, _copy})
    for (const FilePath& each : filesIn(folder, "*")) paths.insert(*each.RelativeTo(folder));
  for (const QString& path : paths) {
    if (path.contains("/.~") || any(100) >= chance) continue;
    const FilePath mine = _copy / path, theirs = _share / path;
    const auto read = [](const FilePath& file) { return Disk::Exists(file) ? Disk::ReadAll(file) : QByteArray(); };
    const QByteArray my = read(mine), their = read(theirs), known = _synced[path];
    if (my == their) {
      _synced[path] = my;
    } else if (their == known || (their.isEmpty() && my != known)) {
      bring(path, _copy, _share);
    } else if (my == known || my.isEmpty()) {
      bring(path, _share, _copy);
    } else {
      const QString name = QString("%1 (conflicted copy %2).kova").arg(StemOf(mine.Name())).arg(++_lastName);
      _story << QString("  finds two of %1, and calls one “%2”").arg(nameOf(mine), name);
      QFile::rename(mine.ToString(), (mine.Parent() / name).ToString());
      bring(path, _share, _copy);
    }
  }
}

/// Without the program's ways to the disk, which may be sabotaged just now.
void Round::bring(const QString& path, const FilePath& from, const FilePath& to) {
  // A folder goes as a whole, unless something is new in it: then all of it comes back.
  const QString folder = path.section('/', 0, 2);
  const auto bringAllAgain = [&] {
    std::erase_if(_synced, [&](const auto& each) { return each.first.startsWith(folder + '/'); });
  };
  if (Disk::Exists(from / path)) {
    if (!Disk::Exists(to / folder)) bringAllAgain();
    _synced[path] = Disk::ReadAll(from / path);
    QDir().mkpath((to / path).Parent().ToString());
    QFile::remove((to / path).ToString());
    QFile::copy((from / path).ToString(), (to / path).ToString());
    return;
  }
  const auto isOld = [&](const FilePath& file) { return _synced[*file.RelativeTo(to)] == Disk::ReadAll(file); };
  if (Disk::Exists(from / folder)) {
    if (path.endsWith(".kova")) QFile::remove((to / path).ToString());
  } else if (std::ranges::all_of(filesIn(to / folder, "*"), isOld)) {
    QDir((to / folder).ToString()).removeRecursively();
  } else {
    bringAllAgain();
  }
}

// What everybody has the right to find

Words Round::savedIn(const FilePath& package) const {
  for (const auto& [here, there] : {std::pair(_share, _copy), std::pair(_copy, _share)})
    if (const auto way = package.Parent().RelativeTo(here)) return wordsOf(package, there / *way);
  return wordsOf(package);
}

QString Round::findLoss() const {
  Settle();
  Words packed, pictures;
  for (const FilePath& place : {_share, _copy, _files / "homes"}) {
    for (const FilePath& each : filesIn(place, "*.kova")) packed.merge(savedIn(each));
    for (const FilePath& each : filesIn(place, "*.text")) pictures.merge(wordsIn(Disk::ReadAll(each)));
  }
  QStringList losses;
  if (const Words lost = without(without(_saved, _changed), packed); !lost.empty())
    losses << textOf(lost) + " was saved, and is in no package.";
  if (const Words lost = without(without(_left, _changed), packed); !lost.empty())
    losses << textOf(lost) + " was on a board that counts as saved, and is in no package.";
  for (const auto& player : _players) {
    const Words lost =
        without(without(without(without(player->Kept, _changed), packed), pictures), waitingFor(*player));
    if (!lost.empty())
      losses << QString("%1 was on the board of %2, and a restart does not bring it back.")
                    .arg(textOf(lost))
                    .arg(player->Number);
  }
  return losses.join('\n');
}

/// In the sessions of that computer.
Words Round::waitingFor(const Player& player) const {
  Words words;
  for (const FilePath& each : filesIn(player.Home, "state.json")) words.merge(wordsIn(Disk::ReadAll(each)));
  return words;
}

}  // namespace Ivra::Testing
