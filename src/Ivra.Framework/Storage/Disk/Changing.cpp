#include <fcntl.h>
#include <unistd.h>

#include <QDir>
#include <QStandardPaths>
#include <QUuid>
#include <cstdio>
#include <filesystem>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Internal/System.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"

namespace Ivra::Framework::Disk {
namespace {

constexpr Logger logger{"Disk"};

/// How much is copied between two looks at the stop token.
constexpr qint64 copyStep = 16 << 20;

QString randomName() { return QUuid::createUuid().toString(QUuid::Id128).left(12); }

/// Of the name itself, also where that is a link.
std::optional<struct stat> linkFacts(const QByteArray& path) {
  struct stat facts{};
  return lstat(path.constData(), &facts) == 0 ? std::optional(facts) : std::nullopt;
}

/// For what is of no use any more: whether it goes does not decide the outcome.
void discard(const FilePath& path) noexcept {
  try {
    Delete(path);
  } catch (...) {
    logger.Warn("Could not clear away " + path.ToString(), std::current_exception());
  }
}

/// A free name beside the target, for building what will take its place. What is left under it goes.
class Scratch {
 public:
  explicit Scratch(const FilePath& target)
      : _made{ScratchPathIn(target.Parent()), target}, _outer(std::exchange(CurrentlyMade, &_made)) {}
  Scratch(const Scratch&) = delete;
  ~Scratch() {
    CurrentlyMade = _outer;
    discard(_made.Scratch);
    if (_lock >= 0) close(_lock);
  }

  const FilePath& Path() const { return _made.Scratch; }
  void BeginFolder() { _lock = CreateScratchFolder(Path()); }

 private:
  InTheMaking _made;
  const InTheMaking* _outer;
  int _lock = -1;
};

/// Gives the error number, or 0.
int tryRename(const FilePath& from, const FilePath& to, unsigned flags = 0) {
  Announce(Change::Rename, to);
  return renameat2(AT_FDCWD, Native(from).constData(), AT_FDCWD, Native(to).constData(), flags) == 0 ? 0 : errno;
}

bool isUnknownFlag(int error) { return error == EINVAL || error == ENOSYS || error == EOPNOTSUPP; }

int tryRenameToFreeName(const FilePath& from, const FilePath& to) {
  const int error = tryRename(from, to, RENAME_NOREPLACE);
  if (!isUnknownFlag(error)) return error;
  return linkFacts(Native(to)) ? EEXIST : tryRename(from, to);
}

/// For drives that cannot swap two names. The old item stays in sight, in case the program ends between the steps.
int tryReplaceInSteps(const FilePath& from, const FilePath& to) {
  const FilePath aside = to.Parent().Child(to.Name().left(60) + ".old-" + randomName());
  if (const int error = tryRename(to, aside)) return error;
  try {
    if (const int error = tryRename(from, to)) Fail("replace", to, error);
  } catch (...) {
    tryRename(aside, to);
    throw;
  }
  discard(aside);
  return 0;
}

/// Puts `from` in the place of `to` on the same drive. Gives the error number, or 0.
int tryPut(const FilePath& from, const FilePath& to, bool replace) {
  const auto old = linkFacts(Native(to));
  if (!replace || !old) return replace ? tryRename(from, to) : tryRenameToFreeName(from, to);
  const auto incoming = linkFacts(Native(from));
  if (!incoming) return ENOENT;
  if (!S_ISDIR(old->st_mode) && !S_ISDIR(incoming->st_mode)) return tryRename(from, to);

  const int error = tryRename(from, to, RENAME_EXCHANGE);
  if (isUnknownFlag(error)) return tryReplaceInSteps(from, to);
  if (error) return error;
  const Scratch bin(from);  // Out of sight first: half a folder must not be found under the source's name.
  try {
    if (tryRename(from, bin.Path()) != 0) discard(from);
  } catch (...) {
    discard(from);
  }
  return 0;
}

void put(const FilePath& from, const FilePath& to, bool replace) {
  if (const int error = tryPut(from, to, replace)) Fail("write", to, error);
}

/// Makes the folder's list of names survive a power cut, where the drive can.
void flushFolder(const FilePath& folder) {
  const int descriptor = open(Native(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

/// Whether `path`, which need not exist, is the item or lies inside it, by whatever links.
bool isWithin(FilePath path, const Entry& item) {
  while (!path.IsEmpty() && !Exists(path)) path = path.Parent();
  for (path = Canonical(path); !path.IsEmpty(); path = path.Parent())
    if (const auto step = Stat(path); step && step->Identity == item.Identity) return true;
  return false;
}

/// Refuses what would destroy the source, or more than was asked for.
void checkTarget(const char* verb, const Entry& source, const FilePath& to, IfTaken ifTaken) {
  const auto refuse = [&](const char* how) {
    throw InvalidOperationException(QString("Cannot %1 \"%2\" %3.").arg(verb, source.Path.ToString(), how));
  };
  if (to.IsResource()) Fail("write", to, EROFS);
  const std::optional<Entry> old = Stat(to);
  if (old && (ifTaken == IfTaken::Fail || (old->IsFolder && !source.IsFolder))) Fail(verb, to, EEXIST);
  if (old && old->Identity == source.Identity) refuse("onto itself");
  if (source.IsFolder && isWithin(to, source)) refuse("into itself");
  if (old && old->IsFolder && isWithin(source.Path, *old)) refuse("over a folder that holds it");
}

Entry require(const char* verb, const FilePath& path) {
  std::optional<Entry> entry = Stat(path);
  if (!entry) Fail(verb, path, ENOENT);
  return *std::move(entry);
}

/// A listing leaves out what it cannot name or look at. A copy must not: its source may be deleted next.
void checkAllIsListed(const FilePath& folder) {
  if (folder.IsResource()) return;
  for (const QByteArray& name : RawNames(folder)) {
    const FilePath path = folder.Child(QString::fromUtf8(name));
    if (path.Name().toUtf8() != name) Fail("copy", path, EILSEQ);
    if (!linkFacts(Native(path)) && errno != ENOENT) Fail("copy", path);
  }
}

/// One run of copying a file or a folder.
class Copier {
 public:
  Copier(Entry source, std::stop_token token, CopyProgress progress)
      : _source(std::move(source)), _token(std::move(token)), _progress(std::move(progress)) {
    _total = _source.Size;
    if (!_source.IsFolder) return;
    checkAllIsListed(_source.Path);
    _content = ListDeep(_source.Path, _token);
    for (const Entry& entry : _content) {
      if (entry.IsFolder) checkAllIsListed(entry.Path);
      _total += entry.Size;
    }
  }

  void CopyWhole(const FilePath& to, bool replace, bool flush) { copyWhole(_source, to, replace, flush); }

  void MergeInto(const FilePath& to) {
    for (const Entry& entry : _content) {
      const FilePath target = Resolve(to, *entry.Path.RelativeTo(_source.Path));
      if (entry.IsFolder) {
        CreateFolder(target);
      } else {
        checkTarget("copy", entry, target, IfTaken::Replace);
        copyWhole(entry, target, true, Exists(target));
      }
    }
  }

 private:
  void copyWhole(const Entry& item, const FilePath& to, bool replace, bool flush) {
    Scratch scratch(to);
    if (!Exists(to.Parent())) Fail("write", to, ENOENT);
    if (item.IsFolder) scratch.BeginFolder();
    const auto locked = copyOne(item, scratch.Path(), flush);  // Until it has its name, or a sweep could take it.
    if (item.IsFolder)
      for (const Entry& entry : _content)
        copyOne(entry, scratch.Path().Child(*entry.Path.RelativeTo(item.Path)), flush);
    ThrowIfStopped(_token);
    put(scratch.Path(), to, replace);
  }

  /// Gives the copy of a file while it is open.
  std::unique_ptr<OpenFile> copyOne(const Entry& item, const FilePath& to, bool flush) {
    ThrowIfStopped(_token);
    if (item.IsFolder) return CreateFolder(to), nullptr;
    if (_progress.BeforeFile) _progress.BeforeFile(item);
    const OpenFile source(item.Path, OpenFile::Mode::Read);
    auto target = std::make_unique<OpenFile>(to, OpenFile::Mode::CreateNew);
    for (qint64 offset = 0, size = source.Size(); offset < size;) {
      const qint64 copied = target->CopyRange(source, offset, std::min(copyStep, size - offset));
      if (copied == 0) break;
      offset += copied;
      _copied += copied;
      if (_progress.OnBytes) _progress.OnBytes(_copied, std::max(_copied, _total));
      ThrowIfStopped(_token);
    }
    target->SetModified(item.ModifiedMs);
    if (flush) target->Flush();
    return target;
  }

  Entry _source;
  std::stop_token _token;
  CopyProgress _progress;
  std::vector<Entry> _content;
  qint64 _copied = 0;
  qint64 _total = 0;
};

/// Goes by the system's spelling, since not every name survives the way through a `QString`.
void deleteAt(const QByteArray& native, const FilePath& path) {
  const auto facts = linkFacts(native);
  if (!facts && (errno == ENOENT || errno == ENOTDIR)) return;
  if (facts && S_ISDIR(facts->st_mode)) {
    std::error_code error;
    std::vector<std::string> names;
    for (std::filesystem::directory_iterator at(native.toStdString(), error), end; at != end; at.increment(error))
      names.push_back(at->path().filename());
    for (const std::string& name : names)
      deleteAt(native + '/' + name.c_str(), path.Child(QString::fromStdString(name)));
  }
  Announce(Change::Delete, path);
  if (std::remove(native.constData()) != 0 && errno != ENOENT) Fail("delete", path);
}

}  // namespace

void CreateFolder(const FilePath& folder) {
  const auto isThere = [&] { return Stat(folder).value_or(Entry()).IsFolder; };
  if (isThere()) return;
  if (folder.IsResource()) Fail("create", folder, EROFS);
  if (!folder.Parent().IsEmpty()) CreateFolder(folder.Parent());
  Announce(Change::CreateFolder, folder);
  if (mkdir(Native(folder).constData(), 0777) == 0) return;
  if (const int error = errno; !isThere()) Fail("create", folder, error);
}

void WriteSafely(const FilePath& file, QByteArrayView contents) {
  WriteSafely(file, [&](OpenFile& opened) { opened.WriteAt(0, contents); });
}

void WriteSafely(const FilePath& file, const std::function<void(OpenFile&)>& write) {
  const std::optional<Entry> old = Stat(file);
  if (old && old->IsFolder) Fail("write", file, EISDIR);
  if (old && old->IsReadOnly) Fail("write", file, EACCES);
  if (!old && !file.Parent().IsEmpty() && !Exists(file.Parent())) Fail("write", file, ENOENT);
  const FilePath target = old ? Canonical(file) : file;  // A link stays one.

  const Scratch scratch(target);
  OpenFile opened(scratch.Path(), OpenFile::Mode::CreateNew);
  if (const auto facts = linkFacts(Native(target)); facts && S_ISREG(facts->st_mode))
    chmod(Native(scratch.Path()).constData(), facts->st_mode & 0777);
  write(opened);
  opened.Flush();
  if (const int error = tryRename(scratch.Path(), target)) Fail("write", target, error);
  flushFolder(target.Parent());
}

void Flush(const FilePath& path) {
  const std::optional<Entry> entry = Stat(path);
  if (!entry || path.IsResource()) return;
  entry->IsFolder ? flushFolder(path) : OpenFile(path, OpenFile::Mode::Read).Flush();
}

void CreateNewFolder(const FilePath& folder, IfTaken ifTaken) {
  const std::optional<Entry> old = Stat(folder);
  if (old && (ifTaken != IfTaken::Replace || !old->IsFolder)) Fail("create", folder, EEXIST);
  if (old) {
    const Scratch scratch(folder);
    CreateFolder(scratch.Path());
    return put(scratch.Path(), folder, true);
  }
  Announce(Change::CreateFolder, folder);
  if (mkdir(Native(folder).constData(), 0777) != 0) Fail("create", folder);
}

void WriteNew(const FilePath& file, const std::function<void(OpenFile&)>& write) {
  if (Exists(file)) Fail("write", file, EEXIST);
  const Scratch scratch(file);
  OpenFile opened(scratch.Path(), OpenFile::Mode::CreateNew);
  write(opened);
  put(scratch.Path(), file, false);
}

void Copy(const FilePath& from, const FilePath& to, IfTaken ifTaken, const std::stop_token& token,
          const CopyProgress& progress) {
  const Entry source = require("copy", from);
  checkTarget("copy", source, to, ifTaken);
  const std::optional<Entry> old = Stat(to);
  Copier copier(source, token, progress);
  if (old && source.IsFolder && ifTaken == IfTaken::Merge) {
    CreateFolder(to);
    copier.MergeInto(to);
  } else {
    copier.CopyWhole(to, ifTaken != IfTaken::Fail, old.has_value());
  }
}

void Move(const FilePath& from, const FilePath& to, IfTaken ifTaken, const std::stop_token& token) {
  // Most go to a free name on the same drive. The system says if it is otherwise, and then we look.
  if (ifTaken == IfTaken::Fail && !from.IsResource() && !to.IsResource() && tryRename(from, to, RENAME_NOREPLACE) == 0)
    return;
  const Entry source = require("move", from);
  if (from.IsResource()) Fail("move", from, EROFS);
  if (IsSamePlace(from, to)) {
    if (const int error = from.Name() == to.Name() ? 0 : tryRename(from, to)) Fail("rename", from, error);
    return;
  }
  const bool replace = ifTaken == IfTaken::Replace;
  checkTarget("move", source, to, replace ? IfTaken::Replace : IfTaken::Fail);
  const int error = tryPut(from, to, replace);
  if (error == 0) return;
  if (error != EXDEV) Fail("move", error == EEXIST ? to : from, error);
  Copier(source, token, {}).CopyWhole(to, replace, true);
  flushFolder(to.Parent());
  Delete(from);
}

bool IsSamePlace(const FilePath& a, const FilePath& b) {
  const auto identityOf = [](const FilePath& path) {
    const std::optional<Entry> entry = Stat(path);
    return entry ? std::optional(entry->Identity) : std::nullopt;
  };
  if (a.Name().compare(b.Name(), Qt::CaseInsensitive) != 0) return false;
  const auto first = linkFacts(Native(a));
  const auto second = linkFacts(Native(b));
  return first && second && first->st_ino == second->st_ino && identityOf(a.Parent()) == identityOf(b.Parent());
}

void Delete(const FilePath& path) {
  if (path.IsResource()) Fail("delete", path, EROFS);
  deleteAt(Native(path), path);
}

void DeleteEmptyFolder(const FilePath& folder) {
  Announce(Change::Delete, folder);
  if (rmdir(Native(folder).constData()) != 0 && errno != ENOENT) Fail("delete", folder);
}

void Recycle(const FilePath& path) {
  if (linkFacts(Native(path))) {
    Announce(Change::Delete, path);
    QDir().mkpath(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));  // Where the bin is made.
    if (QFile::moveToTrash(path.ToString())) return;
  }
  Delete(path);
}

}  // namespace Ivra::Framework::Disk
