#include "Ivra.Core.UI/Storage/Internal/SessionFolder.h"

#include <QUuid>
#include <filesystem>

#include "Ivra.Core.UI/Model/Import/ImportLoaders.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Platform/Environment.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Storage/SharedComputer.h"

namespace Ivra::Core::UI {
namespace {

using ProjectFolders::logger;

constexpr auto PlaceFile = "package.json";
constexpr auto ImportsFile = "imports.json";
/// Of earlier versions: where the user's only copies in here came from, by their paths in here.
constexpr auto MovesFile = "moved.json";
constexpr auto LockFile = "session.lock";

FilePath shelf() { return SharedComputer::UntilLogout(ApplicationData::LocalFolder()) / "set-aside"; }

/// In tenths of a microsecond since the year 1, so that names sort by time.
QString sessionName(const QDateTime& time) {
  constexpr qint64 ticksUntil1970 = 621'355'968'000'000'000;
  return QString::number(ticksUntil1970 + time.toMSecsSinceEpoch() * 10'000);
}

/// By a link. Where that fails, as on a full disk, they stay in memory.
void keepImportsOnDisk(const FilePath& session) {
  const FilePath folder = ProjectFolders::SharedImportsFolder() / QUuid::createUuid().toString(QUuid::Id128);
  const FilePath link = session / StorageNames::ImportedFolder;
  std::error_code refusal;
  std::filesystem::create_directories(folder.ToString().toStdString(), refusal);
  if (!refusal)
    std::filesystem::create_directory_symlink(folder.ToString().toStdString(), link.ToString().toStdString(), refusal);
}

/// Null where it is held.
std::shared_ptr<SessionFolder> tryLock(const FilePath& folder) {
  const auto lock = Disk::ProcessLock::TryTake(folder / LockFile);
  return lock ? std::make_shared<SessionFolder>(folder, *lock) : nullptr;
}

std::vector<std::shared_ptr<SessionFolder>> takeAllIn(const FilePath& folder) {
  std::vector<std::shared_ptr<SessionFolder>> sessions;
  if (!Disk::Exists(folder)) return sessions;
  for (const Disk::Entry& entry : Disk::List(folder))
    if (auto session = entry.IsFolder ? tryLock(entry.Path) : nullptr) sessions.push_back(std::move(session));
  std::ranges::reverse(sessions);
  return sessions;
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
  const FilePath folder = ProjectFolders::SessionsFolder();
  Disk::CreateFolder(folder);
  const FilePath path = Disk::UniquePath(folder / sessionName(now), /*isFolder=*/true);
  Disk::CreateNewFolder(path, Disk::IfTaken::Fail);
  auto session = tryLock(path);
  if (!session) throw IOException("Could not lock \"" + path.ToString() + "\".");
  if (Platform::Environment::IsSharedComputer()) keepImportsOnDisk(path);
  logger.Info("Session folder created: " + path.ToString());
  return session;
}

std::vector<std::shared_ptr<SessionFolder>> SessionFolder::TakeAbandoned() {
  return takeAllIn(ProjectFolders::SessionsFolder());
}
std::vector<std::shared_ptr<SessionFolder>> SessionFolder::TakeSetAside() { return takeAllIn(shelf()); }

void SessionFolder::ForgetLostImports() {
  const FilePath imports = ProjectFolders::SharedImportsFolder();
  if (!Disk::Exists(imports)) return;
  std::vector<FilePath> inUse;
  for (const FilePath& place : {ProjectFolders::SessionsFolder(), shelf()})
    if (Disk::Exists(place))
      for (const Disk::Entry& session : Disk::List(place))
        inUse.push_back(Disk::Canonical(session.Path / StorageNames::ImportedFolder));
  for (const Disk::Entry& each : Disk::List(imports))
    if (std::ranges::count(inUse, Disk::Canonical(each.Path)) == 0) tidy(each.Path);
}

std::optional<QByteArray> SessionFolder::read(const char* name) const {
  const std::optional<Disk::Entry> file = Disk::Stat(_path / name);
  return file && !file->IsFolder ? std::optional(Disk::ReadAll(file->Path)) : std::nullopt;
}

std::optional<SessionRecord> SessionFolder::ReadRecord() const {
  const std::optional<QByteArray> text = read(StorageNames::MetadataFile);
  return text ? std::optional(SessionRecord::Parse(*text)) : std::nullopt;
}

std::optional<SessionRecord> SessionFolder::SalvageRecord() const {
  try {
    return ReadRecord();
  } catch (const Framework::JsonException&) {
    return SessionRecord{ProjectMetaData::Salvage(read(StorageNames::MetadataFile).value())};
  }
}

std::optional<QByteArray> SessionFolder::ReadState() const { return read(StorageNames::StateFile); }

std::optional<QDateTime> SessionFolder::ReadDateOfState() const {
  const std::optional<Disk::Entry> state = Disk::Stat(_path / StorageNames::StateFile);
  return state ? std::optional(state->Modified()) : std::nullopt;
}

std::optional<PackagePlace> SessionFolder::ReadPlace() const {
  const std::optional<QByteArray> text = read(PlaceFile);
  const std::optional<Json> json = text ? TryParseJson(*text) : std::nullopt;
  return json ? TryFromJson<PackagePlace>(*json) : std::nullopt;
}

void SessionFolder::WriteRecord(const SessionRecord& record) const {
  Disk::WriteSafely(_path / StorageNames::MetadataFile, record.Print());
}

void SessionFolder::WriteState(const QByteArray& text) const {
  Disk::WriteSafely(_path / StorageNames::StateFile, text);
}

void SessionFolder::WritePlace(const std::optional<PackagePlace>& place) const {
  if (place == ReadPlace()) return;
  if (place)
    Disk::WriteSafely(_path / PlaceFile, JsonHelper::Serialize(*place));
  else
    Disk::Delete(_path / PlaceFile);
}

void SessionFolder::WriteUnsavedImports(ImportsToUndo imports) const {
  for (auto& file : imports.Files) file.Path = FilePath(file.Path).RelativeTo(_path).value_or(file.Path);
  if (const std::optional<PackagePlace> place = ReadPlace()) imports.LastSave = place->Saves.value(0);
  if (imports.Files.empty() && imports.Removed.isEmpty() && imports.Interrupted.isEmpty())
    Disk::Delete(_path / ImportsFile);
  else
    Disk::WriteSafely(_path / ImportsFile, JsonHelper::Serialize(imports));
  Disk::Delete(_path / MovesFile);
}

ImportsToUndo SessionFolder::ReadUnsavedImports() const {
  const auto readJson = [this](const char* name) {
    return TryParseJson(read(name).value_or(QByteArray())).value_or(Json());
  };
  ImportsToUndo imports = TryFromJson<ImportsToUndo>(readJson(ImportsFile)).value_or(ImportsToUndo());
  std::ranges::move(std::exchange(imports.Sheltered, {}), std::back_inserter(imports.Files));
  for (const auto& [path, takenFrom] : TryFromJson<JsonObject>(readJson(MovesFile)).value_or(JsonObject()))
    imports.Files.push_back({path, takenFrom.ToText()});

  std::optional<PackagePlace> place = ReadPlace();
  if (place) place->Saves = {imports.LastSave}, place->NextSaves.clear();
  const bool mayBeSaved = !place || place->WasAway || place->HasChanged();
  for (auto& file : imports.Files)
    if (!FilePath(file.Path).IsAbsolute()) file.Path = (_path / file.Path).ToString();
  std::erase_if(imports.Files, [&](const auto& file) { return mayBeSaved && !FilePath(file.Path).IsInside(_path); });
  return imports;
}

QList<FilePath> SessionFolder::FilesToRecover() const {
  QList<FilePath> files;
  for (const auto& unsaved : ReadUnsavedImports().Files)
    if (const FilePath path(unsaved.Path); path.IsInside(_path) && Disk::Exists(path)) files.append(path);
  if (Disk::Exists(_path / "copies"))
    for (const Disk::Entry& copy : Disk::ListDeep(_path / "copies"))
      if (!copy.IsFolder) files.append(copy.Path);
  return files;
}

void SessionFolder::Invalidate() const { tidy(_path / StorageNames::MetadataFile); }

void SessionFolder::Delete() {
  Invalidate();
  try {
    for (const auto& [path, takenFrom] : ReadUnsavedImports().Files) {
      const FilePath file(path);
      if (takenFrom.isEmpty())
        Disk::Delete(file);
      else if (Disk::Exists(file))
        GiveBack(file, FilePath(takenFrom));
    }
    Disk::Delete(Disk::Canonical(_path / StorageNames::ImportedFolder));  // Which may be a link.
    _lock.reset();  // In a home folder on a network, a file that is open can't go, and would keep the folder.
    tidy(_path);
  } catch (const Exception&) {
    logger.Warn("Failed to give imported files back", std::current_exception());
  }
}

void SessionFolder::SetAside() {
  try {
    moveInto(shelf());
    logger.Warn("A project is set aside until its user asks for it, in " + _path.ToString());
  } catch (const Exception&) {
    logger.Error("Failed to set the project aside that lies in " + _path.ToString(), std::current_exception());
  }
}

void SessionFolder::moveInto(const FilePath& folder) {
  Disk::CreateFolder(folder);
  const FilePath place = Disk::UniquePath(folder / _path.Name(), /*isFolder=*/true);
  Disk::Move(_path, place, Disk::IfTaken::Fail);
  _path = place;
}

}  // namespace Ivra::Core::UI
