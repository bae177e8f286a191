#include "Ivra.Core.UI/Storage/Internal/SessionFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "Ivra.Core.UI/Model/Import/ImportLoaders.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Core::UI {
namespace {

using ProjectFolders::logger;

constexpr auto PlaceFile = "package.json";
constexpr auto MovesFile = "moved.json";
constexpr auto ImportsFile = "imports.json";
constexpr auto LockFile = "session.lock";

FilePath sessionsFolder() {
  const FilePath folder = ProjectFolders::SessionsFolder();
  Disk::CreateFolder(folder);
  return folder;
}

/// In tenths of a microsecond since the year 1, so that names sort by time.
QString sessionName(const QDateTime& time) {
  constexpr qint64 ticksUntil1970 = 621'355'968'000'000'000;
  return QString::number(ticksUntil1970 + time.toMSecsSinceEpoch() * 10'000);
}

/// The system ends the lock with its holder, however that dies, so none is ever stale. Null where it is held.
std::shared_ptr<SessionFolder> tryLock(const FilePath& folder) {
  const int lock =
      open(QFile::encodeName((folder / LockFile).ToString()).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (lock < 0) return nullptr;
  const auto session = std::make_shared<SessionFolder>(folder, lock);
  return flock(lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK ? session : nullptr;
}

void tidy(const FilePath& path) {
  try {
    Disk::Delete(path);
    Disk::Flush(path.Parent());
  } catch (const Exception&) {
    logger.Warn("Failed to cleanup crashed project", std::current_exception());
  }
}

}  // namespace

std::shared_ptr<SessionFolder> SessionFolder::Create(const QDateTime& now) {
  const FilePath path = Disk::UniquePath(sessionsFolder() / sessionName(now), /*isFolder=*/true);
  Disk::CreateNewFolder(path, Disk::IfTaken::Fail);
  auto session = tryLock(path);
  if (!session) throw IOException("Could not lock \"" + path.ToString() + "\".");
  logger.Info("Session folder created: " + path.ToString());
  return session;
}

std::vector<std::shared_ptr<SessionFolder>> SessionFolder::TakeAbandoned() {
  std::vector<std::shared_ptr<SessionFolder>> sessions;
  for (const Disk::Entry& entry : Disk::List(sessionsFolder()))
    if (auto session = entry.IsFolder ? tryLock(entry.Path) : nullptr) sessions.push_back(std::move(session));
  std::ranges::reverse(sessions);
  return sessions;
}

SessionFolder::~SessionFolder() {
  if (_lock >= 0) close(_lock);
}

std::optional<QByteArray> SessionFolder::read(const char* name) const {
  const std::optional<Disk::Entry> file = Disk::Stat(_path / name);
  return file && !file->IsFolder ? std::optional(Disk::ReadAll(file->Path)) : std::nullopt;
}

std::optional<ProjectMetaData> SessionFolder::ReadMetaData() const {
  const std::optional<QByteArray> text = read(StorageNames::MetadataFile);
  return text ? std::optional(ProjectMetaData::Parse(*text)) : std::nullopt;
}

std::optional<QByteArray> SessionFolder::ReadState() const { return read(StorageNames::StateFile); }

std::optional<PackagePlace> SessionFolder::ReadPlace() {
  const std::optional<QByteArray> text = read(PlaceFile);
  const std::optional<Json> json = text ? TryParseJson(*text) : std::nullopt;
  return _place = json ? TryFromJson<PackagePlace>(*json) : std::nullopt;
}

void SessionFolder::WriteMetaData(const ProjectMetaData& meta) const {
  Disk::WriteSafely(_path / StorageNames::MetadataFile, meta.Print());
}

void SessionFolder::WriteState(const QByteArray& text) const {
  Disk::WriteSafely(_path / StorageNames::StateFile, text);
}

void SessionFolder::WritePlace(const std::optional<PackagePlace>& place) {
  if (place == _place) return;
  if (place)
    Disk::WriteSafely(_path / PlaceFile, JsonHelper::Serialize(*place));
  else
    Disk::Delete(_path / PlaceFile);
  _place = place;
}

void SessionFolder::FlushFilesIn(const FilePath& folder) {
  if (!Disk::Exists(folder)) return;  // Its drive may have been pulled: the state is worth keeping all the same.
  bool hasNews = false;
  for (const Disk::Entry& file : Disk::List(folder)) {
    if (_flushed.value(file.Path, -1) == file.ModifiedMs) continue;
    Disk::Flush(file.Path);
    _flushed.insert(file.Path, file.ModifiedMs);
    hasNews = true;
  }
  if (hasNews) Disk::Flush(folder);
}

JsonObject SessionFolder::readMoves() const {
  const std::optional<Json> moves = TryParseJson(read(MovesFile).value_or(QByteArray()));
  return moves && moves->AsObject() ? *moves->AsObject() : JsonObject();
}

void SessionFolder::RememberMove(const FilePath& file, const FilePath& takenFrom) const {
  const std::optional<QString> relative = file.RelativeTo(_path);
  if (!relative) return;  // Beside a package it outlives the session.
  JsonObject moves = readMoves();
  moves.Set(*relative, takenFrom.ToString());
  Disk::WriteSafely(_path / MovesFile, PrintJson(moves, JsonFormat::Indented));
}

void SessionFolder::ForgetMoves() const { Disk::Delete(_path / MovesFile); }

qint64 SessionFolder::packageDate() const {
  const std::optional<QByteArray> text = read(PlaceFile);
  const std::optional<Json> json = text ? TryParseJson(*text) : std::nullopt;
  const auto place = json ? TryFromJson<PackagePlace>(*json) : std::nullopt;
  const auto package = place && !place->DiskPath.isEmpty() ? Disk::Stat(FilePath(place->DiskPath)) : std::nullopt;
  return package ? package->ModifiedMs : 0;
}

void SessionFolder::WriteUnsavedImports(std::vector<ImportsToUndo::File> files) const {
  std::erase_if(files, [this](const auto& file) { return FilePath(file.Path).IsInside(_path); });
  if (files.empty()) return Disk::Delete(_path / ImportsFile);
  Disk::WriteSafely(_path / ImportsFile, JsonHelper::Serialize(ImportsToUndo{std::move(files), packageDate()}));
}

std::vector<ImportsToUndo::File> SessionFolder::ReadUnsavedImports() const {
  const std::optional<QByteArray> text = read(ImportsFile);
  const std::optional<Json> json = text ? TryParseJson(*text) : std::nullopt;
  const auto imports = json ? TryFromJson<ImportsToUndo>(*json) : std::nullopt;
  const bool isCurrent = imports && imports->PackageDate != 0 && imports->PackageDate == packageDate();
  return isCurrent ? imports->Files : std::vector<ImportsToUndo::File>();
}

void SessionFolder::Invalidate() const { tidy(_path / StorageNames::MetadataFile); }

void SessionFolder::Delete() const {
  Invalidate();
  try {
    for (const auto& [path, takenFrom] : ReadUnsavedImports()) {
      const FilePath file(path);
      if (takenFrom.isEmpty())
        Disk::Delete(file);
      else if (Disk::Exists(file))
        GiveBack(file, FilePath(takenFrom));
    }
    for (const auto& [relative, takenFrom] : readMoves())
      if (const auto file = Disk::Find(_path, relative)) GiveBack(file->Path, FilePath(takenFrom.ToText()));
    tidy(_path);
  } catch (const Exception&) {
    logger.Warn("Failed to give imported files back", std::current_exception());
  }
}

void SessionFolder::SetAside() {
  const FilePath shelf = ApplicationData::LocalFolder() / "set-aside";
  const FilePath place = shelf / _path.Name();
  try {
    Disk::CreateFolder(shelf);
    const std::vector<Disk::Entry> earlier = Disk::List(shelf);
    Disk::Move(_path, place, Disk::IfTaken::Replace);
    _path = place;
    logger.Warn("A project that cannot be restored is set aside in " + place.ToString());
    for (const Disk::Entry& each : earlier)
      if (each.IsFolder && each.Path != place) SessionFolder(each.Path, -1).Delete();
  } catch (const Exception&) {
    logger.Error("Failed to set the project aside that lies in " + _path.ToString(), std::current_exception());
  }
}

}  // namespace Ivra::Core::UI
