#pragma once
#include <QTemporaryDir>

#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Testing {

/// A folder of the test's own, outside the application's data, that goes with this object.
/// It reads and writes behind the storage layer's back.
class TempFolder {
 public:
  FilePath Path() const { return FilePath(_folder.path()); }
  FilePath operator/(const QString& relative) const { return Path() / relative; }

  /// Both make the folders on the way.
  FilePath Write(const QString& relative, const QByteArray& contents = {}) const;
  FilePath MakeFolder(const QString& relative) const;

  QByteArray Read(const QString& relative) const;
  bool Has(const QString& relative) const;
  /// All below it, sorted: "a/x.txt=its content" for a file, "b/" for an empty folder.
  QStringList Tree() const;

  std::shared_ptr<IIvraFolder> Folder(const QString& relative = {}) const { return FolderAt(*this / relative); }
  std::shared_ptr<IIvraFile> File(const QString& relative) const { return FileAt(*this / relative); }

 private:
  QTemporaryDir _folder;
};

}  // namespace Ivra::Testing
