#include "Round.h"

#include <QDirIterator>

#include "Ivra.Core.UI/Model/Project.h"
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

/// With those of the pictures that it names, in itself or beside it.
Words wordsOf(const FilePath& package) try {
  const ZipUnpacker zip(package);
  const auto* const state = zip.Find("state.json");
  QByteArray text = state ? zip.Read(*state) : QByteArray();
  // Then come all pictures beside it, also those that are on no board.
  if (const qsizetype end = text.indexOf("\"References\""); end > 0) text.truncate(end);
  Words words = wordsIn(text);
  for (const ZipUnpacker::Entry& entry : zip.Entries())
    if (entry.Name.endsWith(".text")) words.merge(wordsIn(zip.Read(entry)));
  for (const FilePath& picture : filesIn(package.Parent() / "imported", "*.text"))
    if (text.contains(picture.Name().toUtf8() + '"')) words.merge(wordsIn(Disk::ReadAll(picture)));
  return words;
} catch (const Exception&) {
  return {};
}

void setDate(const FilePath& path, const QDateTime& date) {
  QFile file(path.ToString());
  if (file.open(QFile::ReadWrite)) file.setFileTime(date, QFile::FileModificationTime);
}

}  // namespace

class Player final : public Person {
 public:
  Player(Round& round, int number, const FilePath& home, const FilePath& share)
      : Game(round), Number(number), Home(home), Share(share), Machine(number, home, share, *this) {}

  DialogResult Answer(const Question& question) override;
  DialogResult AnswerWhenClosing() override {
    IsAskedToSave = true;
    return std::array{DialogResult::Primary, DialogResult::Secondary, DialogResult::None}[Game.any(3)];
  }
  std::optional<QString> NameProject(const QString& proposed) override;

  Words Board() const { return wordsIn(Machine.Texts().join(' ').toUtf8()); }

  Round& Game;
  const int Number;
  const FilePath Home, Share;
  Computer Machine;
  bool IsPluggedIn = true;
  /// All that this one has ever written.
  Words Own;
  /// What was on this board, and was changed there.
  Words Changed;
  /// Of the own words on the board, those that a restart has to bring back.
  Words Kept;
  bool HasUnsavedWork = false;
  int Document = 0;

  // What was answered during the save under way.
  bool IsAsked = false;
  bool IsAskedToSave = false;
  /// What others have saved, and may be replaced.
  Words Given;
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
  if (question.Primary != Res::Get("ProjectPage.Replace.Confirm")) return DialogResult::None;

  Given.clear();
  int packages = 0;
  const FilePath known = Game.onDisk(board->LastSavedFileInfo()->StorageFile()->Path());
  for (const auto& [path, document] : Game._documents) {
    const FilePath package(path);
    const bool isNamed = question.Title.contains("“" + package.Parent().Name() + "”");
    if (document != Document && package != known && !isNamed) continue;
    Given.merge(wordsOf(package));
    packages += Disk::Exists(package);
  }
  // Of several, the list shows one, and hides what may be their own. From a renamed folder, no board can read pictures.
  if (!HasUnsavedWork && packages < 2 && Disk::Exists(known) && without(Board(), Given).empty())
    Game._mistakes.insert("Who has nothing of their own to save is asked to replace what others have saved.");
  Given = without(Given, Own);  // The question was about others.
  if (Game.isOneIn(4)) Game.interrupt(*this);
  if (Game.isOneIn(4)) return Game.isOneIn(2) ? DialogResult::Secondary : DialogResult::None;
  Game.tell(*this, "  agrees to replace " + textOf(Given));
  return DialogResult::Primary;
}

std::optional<QString> Player::NameProject(const QString& proposed) {
  IsAsked = true;
  const QString name = Game.isOneIn(2) ? proposed : QString("Project %1").arg(++Game._lastName);
  Game.tell(*this, "  names it " + name);
  return name;
}

Round::Round(int people) {
  const FilePath note = _files / "disk/Sales/note.text";
  Disk::CreateFolder(note.Parent());
  Disk::WriteSafely(note, "");
  for (int number = 1; number <= people; ++number) {
    const FilePath home = _files / QString("homes/%1").arg(number);
    Disk::CreateFolder(home);
    // Two have the share in the same place.
    const FilePath share = _files / (number < 3 ? "Team" : "mounted");
    _players.push_back(std::make_unique<Player>(*this, number, home, share));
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
  if (player.IsPluggedIn) QFile::link((_files / "disk").ToString(), player.Share.ToString());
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
      const auto packages = filesIn(projects(), "*.kova");
      if (packages.empty() || !player.IsPluggedIn) return;
      const FilePath& chosen = oneOf(packages);
      tell(player, "opens the file " + nameOf(chosen));
      player.Changed.clear();
      machine.Open((player.Share / *chosen.RelativeTo(_files / "disk")).ToString());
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
      const Words board = wordsIn(machine.Notes().join(' ').toUtf8());
      if (board.empty()) return;
      const int old = oneOf(board), word = write(player);
      tell(player, QString("changes %1 to %2").arg(textOf(old), textOf(word)));
      player.Changed.insert(old);
      player.Kept.erase(old);
      return machine.Change(textOf(old), textOf(word));
    }
    case Step::ShowPicture: {
      const int word = write(player);
      const FilePath picture = _files / QString("pictures/%1/photo.text").arg(word);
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
    case Step::BringConflict:
      return bringConflict();
    case Step::HideOrShowCopy:
      return hideOrShowCopy();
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
  const FilePath package = onDisk(chosen->StorageFile()->Path());
  if (what == Step::OpenListed) {
    tell(player, "opens from the list " + nameOf(package));
    player.Changed.clear();
    player.Machine.Open(chosen);
    onOpened(player);
  } else if (what == Step::RenameListed) {
    const QString name = QString("Project %1").arg(++_lastName);
    tell(player, QString("renames in the list %1 to %2").arg(nameOf(package), name));
    const FilePath renamed = onDisk(player.Machine.Rename(chosen, name));
    moveDocuments(package, package.Parent() / renamed.Name());
    moveDocuments(package.Parent(), renamed.Parent());
  } else {
    tell(player, "deletes from the list " + nameOf(package));
    for (const FilePath& each : filesIn(package.Parent(), "*.kova*")) {
      _saved = without(_saved, wordsOf(each));
      player.Kept = without(player.Kept, wordsOf(each));
    }
    WaitFor(chosen->DeleteAsync());
  }
}

void Round::onOpened(Player& player) {
  const auto board = player.Machine.Board();
  if (!board) return;
  const auto file = board->LastSavedFileInfo();
  player.Document = file ? documentOf(onDisk(file->StorageFile()->Path())) : ++_lastDocument;
  player.HasUnsavedWork = board->IsCrashed();
  if (!board->IsCrashed()) _left = std::exchange(player.Kept, {});  // It is whole in its package.
  tell(player, QString("  has %1 with %2")
                   .arg(file ? nameOf(file->StorageFile()->Path()) : "a new board", textOf(player.Board())));
}

int Round::write(Player& player) {
  player.Own.insert(++_lastWord);
  player.HasUnsavedWork = true;
  return _lastWord;
}

// Saving and closing

void Round::save(Player& player, Step::Kind how) {
  const Words board = player.Board();
  const auto fileOf = [&] {
    const auto open = player.Machine.Board();
    const auto file = open ? open->LastSavedFileInfo() : nullptr;
    return file ? onDisk(file->StorageFile()->Path()) : FilePath();
  };
  const auto project = player.Machine.Board();
  const FilePath former = fileOf();
  std::map<FilePath, QByteArray> before;
  for (const FilePath& each : filesIn(projects(), "*.kova")) before[each] = Disk::ReadAll(each);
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
  if (!former.IsEmpty() && !Disk::Exists(former) && Disk::Exists(fileOf())) moveDocuments(former, fileOf());
  if (player.OpensLatest) return onOpened(player);
  onSaved(player, board, isSaved);
  if (!player.Given.empty())
    for (const auto& [path, bytes] : before)
      if (Disk::Exists(path) && Disk::ReadAll(path) != bytes) _replaced[path] = bytes;
  if (player.Machine.Board() != project)
    player.Kept.clear();  // It has opened anew, and is whole in its package.
  else if (isSaved)
    keep(player);
}

void Round::onSaved(Player& player, const Words& board, bool isSaved) {
  _changed.merge(Words(player.Changed));
  _saved = without(_saved, without(player.Given, board));
  if (!isSaved) return;
  _changed = without(_changed, board);
  _saved.insert(board.begin(), board.end());
  player.HasUnsavedWork = false;
  const auto project = player.Machine.Board();
  if (!project || !project->LastSavedFileInfo()) return;
  const FilePath package = onDisk(project->LastSavedFileInfo()->StorageFile()->Path());
  if (const auto known = _documents.find(package.ToString()); known != _documents.end()) {
    known->second = player.Document;
    return;
  }
  player.Document = documentOf(package);
  if (!player.IsAsked && package.Parent().Name().startsWith("Today (") && package.Name() == "Today.kova")
    _mistakes.insert("The day's board is there twice, and nobody was asked.");
}

void Round::close(Player& player) {
  const Words board = player.Board();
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
  use(player);
  _isInterrupted = false;
}

// The share

void Round::moveByHand(Player& player, bool isCopied, bool isFolder) {
  const auto packages = filesIn(projects(), "*.kova");
  if (packages.empty()) return;
  const FilePath package = oneOf(packages), from = isFolder ? package.Parent() : package;
  const QString name = QString(isCopied ? "Copy %1" : "Name %1").arg(++_lastName);
  const FilePath to = from.Parent() / (isFolder ? name : name + ".kova");
  _story << QString("Somebody %1 %2 to %3").arg(isCopied ? "copies" : "renames", nameOf(from), nameOf(to));
  if (!isCopied) {
    QFile::rename(from.ToString(), to.ToString());
    return moveDocuments(from, to);
  }

  const auto universe = player.Machine.IsRunning() ? player.Machine.Universe() : nullptr;
  const auto findListed = [&] {
    const auto file = universe ? WaitFor(universe->GetProjectFileAsync(package.Parent().Name())) : nullptr;
    return file ? onDisk(file->StorageFile()->Path()) : FilePath();
  };
  const FilePath listed = findListed();
  const bool keepsDates = isOneIn(2);
  Disk::Copy(from, to, Disk::IfTaken::Fail);
  for (const FilePath& each : isFolder ? filesIn(to, "*.kova") : std::vector{to}) {
    documentOf(each);
    if (keepsDates) setDate(each, Disk::Stat(isFolder ? from / each.Name() : from)->Modified());
  }
  const bool hasItsName = !listed.Name().startsWith("Name") && !listed.Name().startsWith("Copy");
  if (hasItsName && findListed() != listed) _mistakes.insert("The list opens a copy in place of its original.");
}

/// Two have saved at the same time, and the folder's sync program lets the one win whom the other has replaced.
void Round::bringConflict() {
  std::erase_if(_replaced, [](const auto& each) { return !Disk::Exists(each.first); });
  if (_replaced.empty()) return;
  const auto [path, bytes] = oneOf(_replaced);
  _replaced.erase(path);
  const QString name = path.Name().chopped(5) + QString(" (conflicted copy %1).kova").arg(++_lastName);
  const FilePath copy = path.Parent() / name;
  _story << QString("The sync program calls %1 “%2”, and brings back what was there before").arg(nameOf(path), name);
  const int document = documentOf(path);
  QFile::rename(path.ToString(), copy.ToString());
  Disk::WriteSafely(path, bytes);
  _documents[copy.ToString()] = document;
  _copies.push_back(copy);
}

/// It is on its way to other computers.
void Round::hideOrShowCopy() {
  if (_copies.empty()) return;
  const FilePath copy = oneOf(_copies), hidden(copy.ToString() + ".part");
  if (QFile::rename(copy.ToString(), hidden.ToString()))
    _story << "The sync program takes " + nameOf(copy) + " away for a while";
  else if (QFile::rename(hidden.ToString(), copy.ToString()))
    _story << "The sync program brings " + nameOf(copy) + " back";
}

FilePath Round::onDisk(const FilePath& path) const {
  for (const auto& each : _players)
    if (const auto relative = path.RelativeTo(each->Share)) return _files / ("disk/" + *relative);
  return path;
}

int Round::documentOf(const FilePath& package) {
  // A rename that was cut short has left it under its new name.
  const auto former = std::ranges::find_if(_documents, [&](const auto& each) {
    return FilePath(each.first).Parent() == package.Parent() && !Disk::Exists(FilePath(each.first));
  });
  const int document = former == _documents.end() ? _lastDocument + 1 : former->second;
  const auto place = _documents.try_emplace(package.ToString(), document).first;
  _lastDocument = std::max(_lastDocument, place->second);
  return place->second;
}

void Round::moveDocuments(const FilePath& from, const FilePath& to) {
  for (const auto& [path, document] : std::map(_documents)) {
    if (path != from.ToString() && !path.startsWith(from.ToString() + '/')) continue;
    _documents.erase(path);
    _documents[to.ToString() + path.mid(from.ToString().size())] = document;
  }
}

// What everybody has the right to find

QString Round::findLoss() const {
  Settle();
  Words packed, pictures;
  for (const char* place : {"disk", "homes"}) {
    for (const FilePath& each : filesIn(_files / place, "*.kova*")) packed.merge(wordsOf(each));
    for (const FilePath& each : filesIn(_files / place, "*.text")) pictures.merge(wordsIn(Disk::ReadAll(each)));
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
