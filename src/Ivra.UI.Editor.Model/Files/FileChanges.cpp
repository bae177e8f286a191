#include "Ivra.UI.Editor.Model/Files/FileChanges.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Files/Internal/PendingRenames.h"
#include "Ivra.UI.Editor.Model/Files/Internal/Rearrangement.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

namespace Ivra::UI::Editor {
namespace {

constexpr Logger logger{"FileChanges"};

void FlushAll(const FilePath& path) {
  const std::optional<Disk::Entry> entry = Disk::Stat(path);
  if (entry && entry->IsFolder)
    for (const Disk::Entry& below : Disk::ListDeep(path)) Disk::Flush(below.Path);
  Disk::Flush(path);
}

/// Renaming frees no names that differ only in letter case: many drives take them for one.
class TakenNames {
 public:
  void CheckAndTrack(const FileStep& step) {
    if (!step.Replaced.IsEmpty()) return;
    const QString from = step.From.Name().toCaseFolded(), to = step.To.Name().toCaseFolded();
    if (!RecycleBin::Holds(step.From)) namesIn(step.From.Parent()).erase(from);
    if (!RecycleBin::Holds(step.To) && !namesIn(step.To.Parent()).insert(to).second)
      throw AlreadyExistsException(Res::Format("Editor.NameTaken", step.To.Name()));
  }

 private:
  std::set<QString>& namesIn(const FilePath& folder) {
    const auto [found, isNew] = _names.try_emplace(folder);
    if (isNew)
      for (const QString& name : Disk::Names(folder)) found->second.insert(name.toCaseFolded());
    return found->second;
  }

  std::map<FilePath, std::set<QString>> _names;
};

/// Says what went wrong in the user's words and with the names that the user knows, which may not be the file's yet.
/// `newName` is what it shall be called afterwards.
auto Plainly(const QString& name, const QString& newName, const auto& work) {
  const auto say = [&](const char* key) { return Res::Format(key, name); };
  try {
    return work();
  } catch (const FileNotFoundException&) {
    throw FileNotFoundException(say("Editor.Gone"));
  } catch (const UnauthorizedAccessException&) {
    throw UnauthorizedAccessException(say("Editor.ReadOnly"));
  } catch (const DiskFullException&) {
    throw DiskFullException(say("Editor.DiskFull"));
  } catch (const AlreadyExistsException&) {
    throw AlreadyExistsException(Res::Format("Editor.NameTaken", newName));
  } catch (const IOException&) {
    throw IOException(Res::Format("Editor.CannotChange", name, MessageOf(std::current_exception())));
  }
}

auto Plainly(const QString& name, const auto& work) { return Plainly(name, name, work); }

/// In the bin, files have other names than the user knows.
QString OldNameOf(const FileStep& step) { return (RecycleBin::Holds(step.From) ? step.To : step.From).Name(); }
QString NewNameOf(const FileStep& step) { return (RecycleBin::Holds(step.To) ? step.From : step.To).Name(); }

void Perform(const FileStep& step) {
  Plainly(OldNameOf(step), NewNameOf(step), [&] {
    Disk::Move(step.From, step.To, step.Replaced.IsEmpty() ? Disk::IfTaken::Fail : Disk::IfTaken::Replace);
  });
}

/// Only by renames: a disk that is full must not stand in the way.
void TakeBack(const FileStep& step) {
  if (step.Replaced.IsEmpty())
    Disk::Move(step.To, step.From, Disk::IfTaken::Fail);
  else
    Disk::Move(step.Replaced, step.To, Disk::IfTaken::Replace);
}

/// Another item or any other file, which side files would not tell from this one.
bool HasNamesake(const FolderNames& names, const FileGroup& item) {
  const QString stem = Framework::FoldedName(item.Stem + '.'), own = Framework::FoldedName(item.Name());
  auto each = names.lower_bound(stem);
  if (each != names.end() && each->first == own) ++each;
  return each != names.end() && each->first.startsWith(stem);
}

}  // namespace

FileChanges::~FileChanges() {
  if (_keepsBinned) return;
  RecycleBin::Clear(_binned);
  RecycleBin::DeleteIfEmpty(_bin);
}

FilePath FileChanges::newPlace(const QString& name) {
  return _binned.emplace_back(Plainly(_bin.Parent().Name(), [&] { return RecycleBin::NewPlace(_bin, name); }));
}

FilePath FileChanges::MakeCopy(const FilePath& source, const QString& name, const std::stop_token& token,
                               const Disk::CopyProgress& progress) {
  const FilePath copy = newPlace(name);
  return Plainly(source.Name(), [&] {
    Disk::Copy(source, copy, Disk::IfTaken::Fail, token, progress);
    FlushAll(copy);
    return copy;
  });
}

FilePath FileChanges::MakeFile(const QString& name, QByteArrayView contents) {
  const FilePath file = newPlace(name);
  return Plainly(name, [&] {
    Disk::WriteNew(file, [&](Disk::OpenFile& opened) {
      opened.WriteAt(0, contents);
      opened.Flush();
    });
    return file;
  });
}

FilePath FileChanges::MakeFolder(const QString& name) {
  const FilePath folder = newPlace(name);
  return Plainly(name, [&] {
    Disk::CreateNewFolder(folder, Disk::IfTaken::Fail);
    return folder;
  });
}

FilePath FileChanges::Adopt(const FilePath& placeInBin) {
  _binned.push_back(placeInBin);
  FlushAll(placeInBin);
  return placeInBin;
}

void FileChanges::RenameMade(const FilePath& made, const QString& name) {
  Disk::Move(made, _binned.emplace_back(made.Parent().Child(name)), Disk::IfTaken::Fail);
}

void FileChanges::Remove(const FilePath& path) { Rename(path, newPlace(path.Name())); }

const FolderNames& FileChanges::namesIn(const FilePath& folder) {
  const auto [found, isNew] = _names.try_emplace(folder);
  if (isNew)
    for (const QString& name : Plainly(folder.Name(), [&] { return Disk::Names(folder); }))
      found->second.emplace(Framework::FoldedName(name), name);
  return found->second;
}

void FileChanges::takeNew(FileGroup& group) {
  if (!group.TakesNew) return;
  for (const QString& name : SideFilesIn(namesIn(group.Folder), group.Stem, _sideFileEndings))
    if (!group.SideFiles.contains(name, Qt::CaseInsensitive)) group.SideFiles.append(name);
}

void FileChanges::Remove(FileGroup group) {
  takeNew(group);
  group.IsAlone = !HasNamesake(namesIn(group.Folder), group);
  for (const QString& name : group.AllNames()) Remove(group.Folder.Child(name));
  _deleted.push_back(group);
}

void FileChanges::Replace(const FilePath& file, QByteArrayView contents) {
  const FilePath target = Disk::Canonical(file);  // A link stays one.
  if (const auto entry = Disk::Stat(target); entry && entry->IsReadOnly)
    throw UnauthorizedAccessException(Res::Format("Editor.ReadOnly", file.Name()));
  const FilePath made = MakeFile(file.Name(), contents);
  QFile::setPermissions(made.ToString(), QFile::permissions(target.ToString()));
  _steps.push_back({made, target, MakeCopy(target, target.Name()), FileMark::Of(made)});
}

std::vector<FileGroup> FileChanges::Arrange(const FilePath& folder, std::vector<Arranged> groups) {
  for (Arranged& each : groups) takeNew(each.Group);
  Rearrangement names(folder, namesIn(folder), groups, _sideFileEndings);
  const auto stays = [&](const Arranged& each) { return each.Group.Folder == folder && each.Group.Stem == each.Stem; };
  std::vector<FileGroup> arranged;
  for (const Arranged& each : groups)
    if (stays(each)) names.Keep(each.Group);
  for (const Arranged& each : groups)
    arranged.push_back(stays(each) ? each.Group : names.Assign(each.Group, each.Stem));
  for (FileStep& step : names.Steps()) {
    if (RecycleBin::Holds(step.From)) step.New = FileMark::Of(step.From);
    _steps.push_back(std::move(step));
  }
  return arranged;
}

FileJournal FileChanges::Commit() {
  run(_steps, /*isUndo=*/false);
  _keepsBinned = true;
  return {std::move(_steps), std::move(_binned), std::move(_deleted)};
}

/// As an editor has numbered it since, or else as a new folder that is planned. An icon or a setting alone gets none.
FilePath FileChanges::placeToday(const FilePath& path) {
  const auto [known, isNew] = _today.try_emplace(path, path);
  FilePath& today = known->second;
  if (!isNew || !path.IsInside(_bin.Parent()) || Disk::Exists(path)) return today;
  const FilePath parent = placeToday(path.Parent());
  today = parent.Child(path.Name());
  // The undone action has renamed it, or a folder above it.
  if (_renamed.contains(path) || (_deleted.empty() && !Disk::Exists(parent))) return today;
  const std::vector<Disk::Entry> present = Disk::Exists(parent) ? Disk::List(parent) : std::vector<Disk::Entry>();
  using enum Tools::Number;
  // "01 Hall" becomes "1 - 01 Hall" beside another Hall, and else "1 - Hall". "2024 Fair" keeps its year.
  const QString whole = path.Name();
  for (const QStringView name :
       {QStringView(whole), Tools::WithoutNumber(whole, Position), Tools::WithoutNumber(whole, Order)}) {
    const auto isIt = [&](const Disk::Entry& entry) {
      return Framework::IsSameName(Tools::WithoutNumber(entry.Path.Name(), Position), name);
    };
    if (std::ranges::count_if(present, isIt) == 1) return today = std::ranges::find_if(present, isIt)->Path;
  }
  if (_deleted.empty()) throw FileNotFoundException(Res::Format("Editor.Gone", path.Name()));
  Rename(MakeFolder(path.Name()), today);
  return today;
}

/// Leads the steps to where other authors have put the folders since, and side files to where their item is.
void FileChanges::findToday(std::vector<FileStep>& steps, const FilePath& owner) {
  for (const FileStep& step : steps)
    if (!RecycleBin::Holds(step.From) && !RecycleBin::Holds(step.To)) _renamed.insert({step.From, step.To});
  const FilePath ownerToday = placeToday(owner);
  for (FileStep& step : steps)
    for (FilePath* const path : {&step.From, &step.To}) {
      if (RecycleBin::Holds(*path)) continue;
      if (ownerToday != owner && path->Parent() == owner.Parent())
        *path = ownerToday.Parent().Child(ownerToday.Stem() + StoreNames::EndingOf(path->Name(), owner.Stem()));
      else
        *path = placeToday(path->Parent()).Child(path->Name());
    }
}

std::vector<FilePath> FileChanges::Undo(const FilePath& bin, FileJournal journal, const QStringList& sideFileEndings,
                                        const FilePath& owner) {
  FileChanges changes(bin);
  changes.newPlace({});  // Whatever was new goes back into the bin, which may be gone.
  changes._deleted = std::move(journal.Deleted);
  changes.findToday(journal.Steps, owner);
  std::vector<FilePath> renamed;
  size_t file = 0;
  for (FileGroup& item : changes._deleted) {
    item.Folder = journal.Steps[file].From.Parent();
    static const FolderNames none;
    const FolderNames& present = Disk::Exists(item.Folder) ? changes.namesIn(item.Folder) : none;
    const auto isTaken = [&](const QString& name) { return present.contains(Framework::FoldedName(name)); };
    // "Sales.png" and another author's new "Sales.pdf" would share their side files.
    if ((item.IsAlone && HasNamesake(present, item)) || std::ranges::any_of(item.AllNames(), isTaken)) {
      Rearrangement names(item.Folder, present, {}, sideFileEndings);
      for (const FileGroup& other : changes._deleted)
        if (&other != &item) names.Keep(other);
      item = names.Assign(item, item.Stem);
      renamed.push_back(item.Folder.Child(item.Name()));
    }
    for (const QString& name : item.AllNames()) journal.Steps[file++].From = item.Folder.Child(name);
  }
  std::vector<FileStep> steps = std::move(changes._steps);
  /// What will have that path after the steps so far.
  const auto whereNow = [&steps](FilePath path) {
    for (const FileStep& step : steps | std::views::reverse)
      if (step.Replaced.IsEmpty() && path.IsWithin(step.To))
        path = path == step.To ? step.From : step.From / *path.RelativeTo(step.To);
    return path;
  };
  std::set<FilePath> known;
  for (const FileStep& step : journal.Steps) known.insert(step.To);
  FilePath folder, folderNow;
  for (const FileStep& step : journal.Steps | std::views::reverse) {
    if (step.Replaced.IsEmpty()) {
      steps.push_back({step.To, step.From, {}, step.New});
      if (RecycleBin::Holds(step.To)) continue;
      // What others have written for the item since goes back with it. Into the bin, it would be lost.
      if (folder != step.To.Parent()) folderNow = whereNow(folder = step.To.Parent());
      const QString stem = step.To.Stem();
      for (const QString& name : SideFilesIn(changes.namesIn(folderNow), stem, sideFileEndings)) {
        const QString former = step.From.Stem() + StoreNames::EndingOf(name, stem);
        if (!known.insert(folder.Child(name)).second) continue;
        if (RecycleBin::Holds(step.From)) throw InvalidOperationException(Res::Format("Editor.ChangedOutside", name));
        steps.push_back({folder.Child(name), step.From.Parent().Child(former), {}, {}});
      }
    } else {
      const FilePath old = changes.MakeCopy(step.Replaced, step.To.Name()),
                     current = changes.MakeCopy(whereNow(step.To), step.To.Name());
      step.New->Check(current, step.To);
      steps.push_back({old, step.To, current, {}});
    }
  }
  changes.run(steps, /*isUndo=*/true);
  RecycleBin::Clear(journal.Binned);
  return renamed;
}

bool FileChanges::FinishInterrupted(const FilePath& bin, const QStringList& sideFileEndings) {
  try {
    return PendingRenames::Finish(bin, sideFileEndings);
  } catch (const std::exception&) {
    logger.Error("could not finish the renames of " + bin.ToString(), std::current_exception());
    return false;
  }
}

void FileChanges::run(const std::vector<FileStep>& steps, bool isUndo) {
  size_t done = 0;
  QStringList stuck;
  TakenNames names;
  std::exception_ptr failure;
  PendingRenames pending(_bin, steps);
  try {
    for (const FileStep& step : steps) {
      logger.Debug("Rename '" + step.From.ToString() + "' to '" + step.To.ToString() + "'");
      if (isUndo) names.CheckAndTrack(step);
      Perform(step);
      pending.CountStep();
      ++done;
      if (isUndo && step.New) step.New->Check(step.To, step.From);
    }
  } catch (const std::exception&) {
    failure = std::current_exception();
  }

  if (failure) {
    for (const FileStep& step : steps | std::views::take(done) | std::views::reverse) {
      try {
        TakeBack(step);
      } catch (const std::exception&) {
        logger.Error("could not take back " + step.To.ToString(), std::current_exception());
        stuck.prepend(NewNameOf(step));
      }
    }
    if (stuck.isEmpty()) std::rethrow_exception(failure);
    _keepsBinned = true;  // What is stuck may lie there.
    throw HalfDoneException(Res::Format("Editor.HalfDone", MessageOf(failure), stuck.join(", ")));
  }

  std::set<FilePath> folders;
  for (const FileStep& step : steps)
    for (const FilePath& path : {step.From, step.To})
      if (!RecycleBin::Holds(path)) folders.insert(path.Parent());
  for (const FilePath& folder : folders) Disk::Flush(folder);
}

}  // namespace Ivra::UI::Editor
