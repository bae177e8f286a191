#include <fcntl.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <QDir>
#include <QScopeGuard>
#include <filesystem>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Internal/System.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Framework::Disk {
namespace {

constexpr Logger logger{"Disk"};

qint64 toMs(const statx_timestamp& time) { return time.tv_sec * 1000 + time.tv_nsec / 1'000'000; }

/// `name` leads from the open folder to `path`. Where it gives nothing, `errno` says why.
std::optional<Entry> statAt(int folder, const QByteArray& name, const FilePath& path) {
  struct statx facts{};
  if (statx(folder, name.constData(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0) return std::nullopt;
  const bool isFolder = S_ISDIR(facts.stx_mode);
  if (!isFolder && !S_ISREG(facts.stx_mode)) {
    errno = ENOENT;
    return std::nullopt;
  }
  return Entry{.Path = path,
               .IsFolder = isFolder,
               .IsReadOnly = (facts.stx_mode & (S_IWUSR | S_IWGRP | S_IWOTH)) == 0,
               .Size = isFolder ? 0 : static_cast<qint64>(facts.stx_size),
               .CreatedMs = toMs(facts.stx_mask & STATX_BTIME ? facts.stx_btime : facts.stx_mtime),
               .ModifiedMs = toMs(facts.stx_mtime),
               .Identity = {makedev(facts.stx_dev_major, facts.stx_dev_minor), facts.stx_ino}};
}

std::optional<Entry> statResource(const FilePath& path) {
  const QFileInfo facts(path.ToString());
  if (!facts.exists()) return std::nullopt;
  const qint64 time = facts.lastModified().toMSecsSinceEpoch();
  return Entry{path, facts.isDir(), true, facts.size(), time, time, {0, qHash(path)}};
}

QStringList namesIn(const FilePath& folder) {
  if (folder.IsResource()) return QDir(folder.ToString()).entryList();
  QStringList names;
  for (const QByteArray& name : RawNames(folder))
    if (!name.startsWith(ScratchPrefix)) names.append(QString::fromUtf8(name));
  return names;
}

FilePath spelledChild(const FilePath& folder, const QString& name) {
  if (Exists(folder.Child(name))) return folder.Child(name);
  const std::optional<Entry> holder = Stat(folder);
  // They are sorted, so that the same one of "A" and "a" is found every time.
  const QStringList names = holder && holder->IsFolder ? Names(folder) : QStringList();
  const auto found = FindByName(names, name);
  return folder.Child(found == names.cend() ? name : *found);
}

/// Whether it is a link to one of the folders on its own path.
bool leadsBack(const Entry& entry) {
  if (!entry.IsFolder || !QFileInfo(entry.Path.ToString()).isSymbolicLink()) return false;
  for (FilePath above = entry.Path.Parent(); !above.IsEmpty(); above = above.Parent())
    if (const auto folder = Stat(above); folder && folder->Identity == entry.Identity) return true;
  return false;
}

void listDeep(const FilePath& folder, const std::stop_token& token, std::vector<Entry>& entries) {
  ThrowIfStopped(token);
  for (const Entry& entry : List(folder)) {
    entries.push_back(entry);
    if (entry.IsFolder) listDeep(entry.Path, token, entries);
  }
}

}  // namespace

std::optional<Entry> Stat(const FilePath& path) {
  if (path.IsResource()) return statResource(path);
  std::optional<Entry> entry = statAt(AT_FDCWD, Native(path), path);
  const bool isAbsent = errno == ENOENT || errno == ENOTDIR || errno == ELOOP || errno == ENAMETOOLONG;
  if (!entry && !isAbsent) Fail("look at", path);
  return entry;
}

std::vector<Entry> List(const FilePath& folder) {
  QStringList names = namesIn(folder);
  std::sort(names.begin(), names.end(), SortsBefore);
  const int descriptor = open(Native(folder).constData(), O_PATH | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0 && !(folder.IsResource() && Exists(folder))) Fail("list", folder);
  const QScopeGuard closing([&] { descriptor >= 0 && close(descriptor); });

  std::vector<Entry> entries;
  entries.reserve(names.size());
  for (const QString& name : names) {
    const FilePath path = folder.Child(name);
    auto entry = folder.IsResource() ? statResource(path) : statAt(descriptor, name.toUtf8(), path);
    if (entry && leadsBack(*entry))
      logger.Warn("Skipped a link that leads back to a folder above it: " + path.ToString());
    else if (entry)
      entries.push_back(*std::move(entry));
    else if (errno == EIO || (errno == ENOENT && name.contains(QChar::ReplacementCharacter)))
      logger.Warn("Skipped what cannot be read: " + path.ToString());
  }
  return entries;
}

QStringList Names(const FilePath& folder) {
  QStringList names = namesIn(folder);
  names.sort();
  return names;
}

std::vector<Entry> ListDeep(const FilePath& folder, const std::stop_token& token) {
  std::vector<Entry> entries;
  listDeep(folder, token, entries);
  return entries;
}

/// Without a look at each file, which takes long on a network.
qsizetype CountUnreadableNames(const FilePath& folder) {
  using namespace std::filesystem;
  const recursive_directory_iterator all(folder.ToString().toStdString(), directory_options::skip_permission_denied);
  return std::ranges::count_if(all, [](const directory_entry& entry) {
    return !QByteArray::fromStdString(entry.path().filename().string()).isValidUtf8();
  });
}

std::optional<Entry> Find(const FilePath& folder, const QString& relative) {
  const std::optional<FilePath> asSpelled = folder.Below(relative);
  if (!asSpelled) return std::nullopt;
  if (auto entry = Stat(*asSpelled)) return entry;
  return Stat(Resolve(folder, relative));
}

FilePath Resolve(const FilePath& folder, const QString& relative) {
  if (!folder.Below(relative))
    throw ArgumentException(QString("\"%1\" is no name for something in \"%2\".").arg(relative, folder.ToString()));
  FilePath path = folder;
  for (const QString& name : SplitPath(relative))
    if (name != ".") path = spelledChild(path, name);
  return path;
}

FilePath UniquePath(const FilePath& wanted, bool isFolder, const QString& pattern) {
  const FilePath folder = wanted.Parent();
  if (!Exists(folder)) return wanted;
  const QString extension = isFolder ? QString() : wanted.Extension();
  const QString baseName = wanted.Name().chopped(extension.size());
  return folder.Child(UniqueBaseName(namesIn(folder), baseName, extension, pattern) + extension);
}

FilePath Canonical(const FilePath& path) { return FilePath(QFileInfo(path.ToString()).canonicalFilePath()); }

QByteArray ReadAll(const FilePath& file) {
  const OpenFile opened(file, OpenFile::Mode::Read);
  return opened.ReadAt(0, opened.Size());
}

}  // namespace Ivra::Framework::Disk
