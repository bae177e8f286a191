// Three people work at random on the projects of one share, each on a computer of their own, and none has a window:
//   build/tests/bin/RandomSaves [ROUNDS] [SEED]        tells all of it where that is one round
// Each round begins with an empty share. Where somebody loses what they had saved, or had on their board when the
// program died, it tells the shortest way there that it finds, and fails. The round's seed repeats it.
#include <QDirIterator>
#include <QTemporaryDir>
#include <random>

#include "Computer.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Support/LogRecorder.h"
#include "Support/Sabotage.h"
#include "Support/Waiting.h"

// No round can cut the power, and waiting for the disk would be most of its time.
extern "C" int fsync(int) { return 0; }
extern "C" int fdatasync(int) { return 0; }

namespace Ivra::Testing {
namespace {

/// All that is ever written: each time another number, which then says who has written it, and when.
using Words = std::set<int>;

QString textOf(int word) { return QString("~%1~").arg(word); }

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

enum class Kind {
  Start,
  OpenNew,
  OpenListed,
  OpenFile,
  Write,
  Change,
  Save,
  Close,
  Rest,
  LogOut,
  Kill,
  KillWhileSaving,
  KillWhileResting,
  CopyFile,
  CopyFolder,
  RenameFile,
  RenameFolder,
  Conflict,
  HideCopy,
  UnplugOrPlugIn,
  Count,
};

/// What it does in detail follows from `Chance` and from what it finds, so that a round can be played again without
/// some of its steps.
struct Step {
  Kind What;
  int Who;
  unsigned Chance;
};

class Round;

struct Player final : Person {
  Player(Round& round, int number, const FilePath& home, const FilePath& share)
      : Game(round), Number(number), Machine(number, home, share, *this) {}

  DialogResult Answer(const Question& question) override;
  DialogResult AnswerWhenClosing() override;
  std::optional<QString> NameProject(const QString& proposed) override;

  Round& Game;
  const int Number;
  Computer Machine;
  bool IsPluggedIn = true;
  /// All that this one has ever written.
  Words Own;
  /// All that has been on the board since it was opened: what is missing there now was changed with knowledge.
  Words Seen;
  /// Of the own words on the board, those that the next start has to bring back.
  Words Kept;
  /// Which of the `Round`'s documents is on the board.
  int Document = 0;
  /// Words of others that may be replaced by the save under way.
  Words Given;
  bool LetsWorkWait = false;
};

/// What is to be found is simple. Whatever somebody has saved is in some package, unless somebody has had it on the
/// board and changed it, or was asked and agreed to replace what others have saved in that project. Nobody can agree to
/// that for the one who still has it on the board: a restart brings that back, or it is in some package.
class Round {
 public:
  explicit Round(int players) {
    QDir().mkpath((_files / "disk/Sales").ToString());
    QFile note((_files / "disk/Sales/note.text").ToString());
    if (!note.open(QFile::WriteOnly)) throw IOException("No note.");
    for (int i = 0; i < players; ++i) {
      const FilePath home = _files / QString("homes/%1").arg(i + 1);
      QDir().mkpath(home.ToString());
      _players.push_back(std::make_unique<Player>(*this, i + 1, home, share()));
    }
  }

  /// What is lost after it, or nothing.
  QString Play(const Step& step) {
    Player& player = *_players[step.Who % _players.size()];
    _chance.seed(step.Chance);
    if (!canBePlayed(player, step.What)) return {};
    use(player);
    play(player, step.What);
    return findLoss();
  }

  const QStringList& Story() const { return _story; }

 private:
  friend Player;

  // Chance

  int any(size_t count) { return static_cast<int>(_chance() % count); }
  bool isOneIn(int count) { return any(count) == 0; }
  template <class Container>
  const auto& oneOf(const Container& all) {
    return *std::next(all.begin(), any(all.size()));
  }

  // Places

  FilePath share() const { return _files / "Team"; }
  FilePath projects() const { return _files / "disk/Sales/_projects"; }
  /// Where it lies on the disk of the share, whatever way leads there.
  FilePath onDisk(const FilePath& path) const {
    const auto relative = path.RelativeTo(share());
    return relative ? _files / ("disk/" + *relative) : path;
  }
  std::vector<FilePath> packagesIn(const FilePath& folder) const {
    std::vector<FilePath> found;
    for (QDirIterator walk(folder.ToString(), {"*.kova"}, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         walk.hasNext();)
      found.emplace_back(walk.next());
    std::ranges::sort(found, {}, &FilePath::ToString);
    return found;
  }
  static Words read(const FilePath& package) {
    try {
      const ZipUnpacker zip(package);
      const auto* const state = zip.Find("state.json");
      return state ? wordsIn(zip.Read(*state)) : Words();
    } catch (const Exception&) {
      return {};
    }
  }

  int documentOf(const FilePath& package) {
    const auto [place, isNew] = _documents.try_emplace(package.ToString(), _lastDocument + 1);
    if (isNew) ++_lastDocument;
    return place->second;
  }
  void moveDocuments(const FilePath& from, const FilePath& to) {
    for (const auto& [path, document] : std::map(_documents)) {
      if (path != from.ToString() && !path.startsWith(from.ToString() + '/')) continue;
      _documents.erase(path);
      _documents[to.ToString() + path.mid(from.ToString().size())] = document;
    }
  }

  // The steps

  void use(Player& player) {
    _time += Milliseconds(1000 + any(2000));
    Settle();
    QFile::remove(share().ToString());
    if (player.IsPluggedIn) QFile::link((_files / "disk").ToString(), share().ToString());
    player.Machine.Use(_time);
  }

  bool canBePlayed(const Player& player, Kind what) {
    using enum Kind;
    const bool isRunning = player.Machine.IsRunning(), hasBoard = player.Machine.HasBoard();
    if (what == Start) return !isRunning;
    if (what == OpenNew || what == OpenListed || what == OpenFile) return isRunning && !hasBoard;
    if (what == LogOut || what == Kill) return isRunning;
    if (what <= Rest || what == KillWhileSaving || what == KillWhileResting) return hasBoard;
    return true;
  }

  void tell(const Player& player, const QString& text) { _story << QString("%1 %2").arg(player.Number).arg(text); }
  void tellAll(const QString& text) { _story << text; }

  void play(Player& player, Kind what) {
    using enum Kind;
    Computer& machine = player.Machine;
    switch (what) {
      case Start:
        tell(player, "starts the program");
        machine.Start();
        return onOpened(player, player.Seen);
      case OpenNew:
        return begin(player);
      case OpenListed: {
        const auto universe = machine.Universe();
        if (!universe) return;
        const auto listed = WaitFor(universe->GetProjectFilesAsync());
        if (listed.empty()) return begin(player);
        const auto& chosen = oneOf(listed);
        tell(player, "opens from the list " + nameOf(chosen->StorageFile()->Path()));
        machine.Open(chosen);
        return onOpened(player);
      }
      case OpenFile: {
        const auto packages = packagesIn(projects());
        if (packages.empty() || !player.IsPluggedIn) return;
        const FilePath& chosen = oneOf(packages);
        tell(player, "opens the file " + nameOf(chosen));
        machine.Open((share() / *chosen.RelativeTo(_files / "disk")).ToString());
        return onOpened(player);
      }
      case Write: {
        const int word = write(player);
        tell(player, "writes " + textOf(word));
        return machine.Write(textOf(word));
      }
      case Change: {
        const Words board = boardOf(player);
        if (board.empty()) return;
        const int old = oneOf(board), word = write(player);
        tell(player, QString("changes %1 to %2").arg(textOf(old), textOf(word)));
        player.Kept.erase(old);
        return machine.Change(textOf(old), textOf(word));
      }
      case Save:
        return save(player);
      case Close:
        return close(player);
      case Rest:
        tell(player, "rests");
        machine.Rest(12s);
        return keep(player);
      case LogOut:
        tell(player, "logs out");
        machine.LogOut();
        return;
      case Kill:
        tell(player, "is killed");
        return machine.Kill();
      case KillWhileSaving:
        return killWhile(player, "saving", 60, [&] { save(player); });
      case KillWhileResting:
        return killWhile(player, "resting", 12, [&] { machine.Rest(12s); });
      case CopyFile:
      case RenameFile:
      case CopyFolder:
      case RenameFolder:
        return moveByHand(what == CopyFile || what == CopyFolder, what == CopyFolder || what == RenameFolder);
      case Conflict:
        return makeConflict();
      case HideCopy:
        return hideOrShowCopy();
      case UnplugOrPlugIn:
        player.IsPluggedIn = !player.IsPluggedIn;
        return tell(player, player.IsPluggedIn ? "has the share again" : "loses the share");
      case Count:
        return;
    }
  }

  void begin(Player& player) {
    if (!player.Machine.Universe()) return;
    tell(player, "begins a project");
    player.Machine.OpenNew();
    onOpened(player);
  }

  static QString nameOf(const FilePath& package) { return package.Parent().Name() + '/' + package.Name(); }

  int write(Player& player) {
    player.Own.insert(++_lastWord);
    player.Seen.insert(_lastWord);
    return _lastWord;
  }

  static Words boardOf(const Player& player) { return wordsIn(player.Machine.Texts().join(' ').toUtf8()); }

  void onOpened(Player& player, Words seen = {}) {
    const auto board = player.Machine.Board();
    if (!board) return;
    player.Seen = boardOf(player);
    const auto file = board->LastSavedFileInfo();
    player.Document = file ? documentOf(onDisk(file->StorageFile()->Path())) : ++_lastDocument;
    QStringList words;
    for (const int word : player.Seen) words << textOf(word);
    tell(player,
         QString("  has %1: %2").arg(file ? nameOf(file->StorageFile()->Path()) : "a new board", words.join(' ')));
    player.Seen.merge(seen);
  }

  /// A restart has to bring its board back from now on.
  void keep(Player& player) {
    player.Kept = boardOf(player);
    std::erase_if(player.Kept, [&](int word) { return !player.Own.contains(word); });
  }

  void save(Player& player) {
    const Words board = boardOf(player);
    std::map<FilePath, QByteArray> before;
    for (const FilePath& each : packagesIn(projects())) before[each] = Disk::ReadAll(each);
    player.Given.clear();
    tell(player, "saves");
    const bool isSaved = player.Machine.Save();
    tell(player, isSaved ? "  has saved" : "  has not saved");
    onSaved(player, board, isSaved);
    if (!player.Given.empty())
      for (const auto& [path, bytes] : before)
        if (Disk::Exists(path) && Disk::ReadAll(path) != bytes) _replaced[path] = bytes;
    if (isSaved) keep(player);
  }

  /// One that was killed on the way may have replaced the package.
  void onSaved(Player& player, const Words& board, bool isSaved) {
    _changed.merge(without(player.Seen, board));
    _saved = without(_saved, without(player.Given, board));
    if (!isSaved) return;
    _changed = without(_changed, board);
    _saved.insert(board.begin(), board.end());
    if (const auto project = player.Machine.Board(); project && project->LastSavedFileInfo())
      player.Document = documentOf(onDisk(project->LastSavedFileInfo()->StorageFile()->Path()));
  }

  void close(Player& player) {
    const Words board = boardOf(player);
    player.Given.clear();
    player.LetsWorkWait = false;
    tell(player, "closes the board");
    const UI::RequestCloseResult result = player.Machine.Close();
    if (result == UI::RequestCloseResult::Saved) tell(player, "  has saved");
    if (result == UI::RequestCloseResult::Saved || result == UI::RequestCloseResult::SaveFailed)
      onSaved(player, board, result == UI::RequestCloseResult::Saved);
    if (!UI::HasClosed(result) || player.LetsWorkWait) return;
    player.Kept.clear();
    player.Seen.clear();
  }

  void killWhile(Player& player, const QString& doing, int steps, const std::function<void()>& work) {
    const Words kept = player.Kept;
    const Sabotage sabotage(Mishap::Kill, any(steps));
    tell(player, "is about to be killed while " + doing);
    work();
    if (sabotage.HasStruck()) player.Kept = kept;
    player.Machine.Kill();
    tell(player, "  is killed");
  }

  void moveByHand(bool isCopied, bool isFolder) {
    const auto packages = packagesIn(projects());
    if (packages.empty()) return;
    const FilePath package = oneOf(packages), from = isFolder ? package.Parent() : package;
    const QString name = QString(isCopied ? "Copy %1" : "Name %1").arg(++_lastName);
    const FilePath to = from.Parent() / (isFolder ? name : name + ".kova");
    tellAll(QString("Somebody %1 %2 to %3").arg(isCopied ? "copies" : "renames", nameOf(from), nameOf(to)));
    if (!isCopied) {
      QFile::rename(from.ToString(), to.ToString());
      return moveDocuments(from, to);
    }
    const bool keepsDates = isOneIn(2);
    Disk::Copy(from, to, Disk::IfTaken::Fail);
    for (const FilePath& each : isFolder ? packagesIn(to) : std::vector{to}) {
      _documents.erase(each.ToString());
      documentOf(each);
      if (keepsDates) setDate(each, Disk::Stat(isFolder ? from / each.Name() : from)->Modified());
    }
  }

  static void setDate(const FilePath& path, const QDateTime& date) {
    QFile file(path.ToString());
    if (file.open(QFile::ReadWrite)) file.setFileTime(date, QFile::FileModificationTime);
  }

  /// Two have saved at the same time, and the folder's sync program lets the one win whom the other has replaced.
  void makeConflict() {
    std::erase_if(_replaced, [](const auto& each) { return !Disk::Exists(each.first); });
    if (_replaced.empty()) return;
    const auto [path, bytes] = oneOf(_replaced);
    _replaced.erase(path);
    const FilePath copy =
        path.Parent() / (path.Name().chopped(5) + QString(" (conflicted copy %1).kova").arg(++_lastName));
    tellAll(QString("The sync program keeps %1 as %2, and brings back what was there before")
                .arg(nameOf(path), copy.Name()));
    const int document = documentOf(path);
    QFile::rename(path.ToString(), copy.ToString());
    Disk::WriteSafely(path, bytes);
    _documents[copy.ToString()] = document;
    _copies.push_back(copy);
  }

  /// It is on its way to other computers.
  void hideOrShowCopy() {
    if (_copies.empty()) return;
    const FilePath copy = oneOf(_copies), hidden = _files / ("hidden/" + copy.Name());
    QDir().mkpath(hidden.Parent().ToString());
    if (QFile::rename(copy.ToString(), hidden.ToString()))
      tellAll("The sync program takes " + nameOf(copy) + " away for a while");
    else if (QFile::rename(hidden.ToString(), copy.ToString()))
      tellAll("The sync program brings " + nameOf(copy) + " back");
  }

  // The right to find

  QString findLoss() {
    Settle();
    Words packed;
    for (const char* place : {"disk", "hidden", "homes"})
      for (const FilePath& each : packagesIn(_files / place)) packed.merge(read(each));
    QStringList losses;
    for (const int word : without(without(_saved, _changed), packed))
      losses << textOf(word) + " was saved, and is in no package";
    for (const auto& player : _players)
      for (const int word : without(without(without(player->Kept, _changed), packed), waitingFor(*player)))
        losses << QString("%1 was on the board of %2, and a restart does not bring it back")
                      .arg(textOf(word))
                      .arg(player->Number);
    return losses.join('\n');
  }

  /// In the sessions of that computer.
  Words waitingFor(const Player& player) const {
    Words words;
    const FilePath home = _files / QString("homes/%1").arg(player.Number);
    for (QDirIterator walk(home.ToString(), {"state.json"}, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         walk.hasNext();)
      words.merge(wordsIn(Disk::ReadAll(FilePath(walk.next()))));
    return words;
  }

  const QTemporaryDir _folder;
  const FilePath _files{_folder.path()};
  std::vector<std::unique_ptr<Player>> _players;
  std::mt19937 _chance;
  Milliseconds _time{0};
  QStringList _story;

  int _lastWord = 0, _lastDocument = 0, _lastName = 0;
  /// Each package belongs to one. A copy made by hand is another; the other version of a conflict is not.
  std::map<QString, int> _documents;
  Words _saved, _changed;
  /// What the last save has replaced that its user was asked about.
  std::map<FilePath, QByteArray> _replaced;
  std::vector<FilePath> _copies;
};

DialogResult Player::Answer(const Question& question) {
  const bool asksToReplace =
      Machine.Board() && question.Title == Res::Format("ProjectPage.Replace.Title", Machine.Board()->Name());
  Game.tell(*this,
            QString("  is %1: %2")
                .arg(question.IsFailure ? "told" : "asked", question.IsFailure ? question.Text : question.Title));
  if (question.Title == Res::Get("ProjectPage.LostUniverse.Title")) LetsWorkWait = true;
  if (question.Primary == Res::Get("SetupLoading.SetAside.Open") || LetsWorkWait) return DialogResult::Primary;
  if (!asksToReplace) return DialogResult::None;
  if (Game.isOneIn(3)) return Game.isOneIn(2) ? DialogResult::Secondary : DialogResult::None;
  for (const auto& [path, document] : Game._documents)
    if (document == Document) Given.merge(Round::read(FilePath(path)));
  Given = without(Given, Own);  // It was asked about what others have saved.
  Game.tell(*this, "  agrees");
  return DialogResult::Primary;
}

DialogResult Player::AnswerWhenClosing() {
  return std::array{DialogResult::Primary, DialogResult::Secondary, DialogResult::None}[Game.any(3)];
}

std::optional<QString> Player::NameProject(const QString& proposed) {
  const QString name = Game.isOneIn(2) ? proposed : QString("Project %1").arg(++Game._lastName);
  Game.tell(*this, "  names it " + name);
  return name;
}

std::vector<Step> draw(unsigned seed) {
  std::mt19937 chance(seed);
  using enum Kind;
  static const std::vector<std::pair<Kind, int>> weights{{Start, 8},
                                                         {OpenNew, 2},
                                                         {OpenListed, 8},
                                                         {OpenFile, 3},
                                                         {Write, 10},
                                                         {Change, 5},
                                                         {Save, 12},
                                                         {Close, 4},
                                                         {Rest, 4},
                                                         {LogOut, 2},
                                                         {Kill, 2},
                                                         {KillWhileSaving, 2},
                                                         {KillWhileResting, 1},
                                                         {CopyFile, 1},
                                                         {CopyFolder, 1},
                                                         {RenameFile, 1},
                                                         {RenameFolder, 1},
                                                         {Conflict, 2},
                                                         {HideCopy, 1},
                                                         {UnplugOrPlugIn, 1}};
  std::vector<Kind> kinds;
  for (const auto& [kind, weight] : weights) kinds.insert(kinds.end(), weight, kind);
  std::vector<Step> steps;
  for (int i = 0; i < 100; ++i)
    steps.push_back({kinds[chance() % kinds.size()], static_cast<int>(chance() % 3), static_cast<unsigned>(chance())});
  return steps;
}

struct Outcome {
  QString Loss;
  QStringList Story;
  size_t Length = 0;
};

Outcome play(const std::vector<Step>& steps) {
  const LogRecorder silent;
  Round round(3);
  for (size_t i = 0; i < steps.size(); ++i)
    if (const QString loss = round.Play(steps[i]); !loss.isEmpty()) return {loss, round.Story(), i + 1};
  return {{}, round.Story(), steps.size()};
}

/// Leaves out whatever the loss does not need.
Outcome shorten(std::vector<Step> steps, Outcome outcome) {
  steps.resize(outcome.Length);
  for (size_t part = steps.size() / 2; part > 0; part /= 2) {
    for (size_t first = 0; first + part <= steps.size();) {
      std::vector<Step> fewer = steps;
      fewer.erase(fewer.begin() + first, fewer.begin() + first + part);
      const Outcome again = play(fewer);
      if (again.Loss.isEmpty()) {
        first += part;
      } else {
        outcome = again;
        steps = std::move(fewer);
        steps.resize(outcome.Length);
      }
    }
  }
  return outcome;
}

}  // namespace
}  // namespace Ivra::Testing

int main(int argc, char** argv) {
  using namespace Ivra::Testing;
  const QCoreApplication application(argc, argv);
  for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) qunsetenv(name);
  const int rounds = application.arguments().value(1, "1000").toInt();
  const unsigned first = application.arguments().value(2, QString::number(std::random_device()())).toUInt();
  for (unsigned seed = first; seed < first + rounds; ++seed) {
    const auto steps = draw(seed);
    Outcome outcome = play(steps);
    if (rounds == 1) std::printf("%s\n\n", qPrintable(outcome.Story.join('\n')));
    if (outcome.Loss.isEmpty()) continue;
    outcome = shorten(steps, outcome);
    std::printf("Seed %u\n%s\n%s\n", seed, qPrintable(outcome.Story.join('\n')), qPrintable(outcome.Loss));
    return EXIT_FAILURE;
  }
  std::printf("Nobody has lost anything in %d rounds from seed %u\n", rounds, first);
}
