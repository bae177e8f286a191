#pragma once

#include <QHash>

#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"

namespace Ivra::Core::UI {

/// "package.json": which package a session's work belongs to. Its name would not do: two projects may have one.
struct PackagePlace {
  ProjectStore Store = ProjectStore::Disabled;
  /// Empty for an external package.
  QString FolderName;
  QString FileName;
  /// Empty in a cloud.
  QString DiskPath;
  /// Nobody could reach it when the work was recovered: what was imported since lies in the session.
  bool WasAway = false;

  bool operator==(const PackagePlace&) const = default;

  static void Fields(auto& field, auto& self) {
    field("Store", self.Store);
    field("FolderName", self.FolderName);
    field("FileName", self.FileName);
    field("DiskPath", self.DiskPath);
    field("WasAway", self.WasAway);
  }
};

/// "imports.json": what was imported beside a package and is in no save of it yet. Once the package has changed, it
/// says nothing any more: the files may be part of that.
struct ImportsToUndo {
  struct File {
    QString Path;
    /// Where the user's only copy came from; empty for a copy.
    QString TakenFrom;

    bool operator==(const File&) const = default;
    static void Fields(auto& field, auto& self) {
      field("Path", self.Path);
      field("TakenFrom", self.TakenFrom);
    }
  };
  std::vector<File> Files;
  /// When the package was written, in milliseconds since 1970.
  qint64 PackageDate = 0;

  static void Fields(auto& field, auto& self) {
    field("Files", self.Files);
    field("PackageDate", self.PackageDate);
  }
};

/// One session on the disk, which no other program takes while this object lives. For the pool, one job at a time.
/// Without "meta.json" a session counts for nothing: that file is written last and deleted first.
class SessionFolder {
 public:
  static std::shared_ptr<SessionFolder> Create(const QDateTime& now);
  /// All that no running program holds, the latest first.
  static std::vector<std::shared_ptr<SessionFolder>> TakeAbandoned();

  SessionFolder(FilePath path, int lock) : _path(std::move(path)), _lock(lock) {}
  SessionFolder(const SessionFolder&) = delete;
  ~SessionFolder();

  const FilePath& Path() const { return _path; }

  /// Each is nothing where there is no such file.
  std::optional<ProjectMetaData> ReadMetaData() const;
  std::optional<QByteArray> ReadState() const;
  std::optional<PackagePlace> ReadPlace();

  void WriteMetaData(const ProjectMetaData& meta) const;
  void WriteState(const QByteArray& text) const;
  /// Touches the disk only if it has changed.
  void WritePlace(const std::optional<PackagePlace>& place);
  /// Makes the files in that folder, which the state names, survive a power cut. Each is flushed once.
  void FlushFilesIn(const FilePath& folder);

  /// "moved.json": the user's only copies that lie in here, until a save has put them elsewhere too.
  void RememberMove(const FilePath& file, const FilePath& takenFrom) const;
  void ForgetMoves() const;

  /// Those that lie in here need no entry, and get none.
  void WriteUnsavedImports(std::vector<ImportsToUndo::File> files) const;
  std::vector<ImportsToUndo::File> ReadUnsavedImports() const;

  /// After this it is never offered again. Neither fails: that is logged.
  void Invalidate() const;
  /// Undoes unsaved imports first, and stays if it cannot.
  void Delete() const;
  /// Puts it where no program offers it again, in the place of an earlier one. The log says where.
  void SetAside();

 private:
  std::optional<QByteArray> read(const char* name) const;
  /// Of its package; 0 where that is not on a disk.
  qint64 packageDate() const;
  /// Where each came from, by its path in here.
  JsonObject readMoves() const;

  FilePath _path;
  int _lock;
  std::optional<PackagePlace> _place;  // What the file says.
  QHash<FilePath, qint64> _flushed;    // With their dates.
};

}  // namespace Ivra::Core::UI
