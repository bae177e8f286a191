#pragma once
#include <QFile>
#include <QStandardPaths>

#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::Testing {

/// Fills a source's folder behind the application's back; by default that of the test's own documents.
struct SourceFolder {
  FilePath Path = FilePath(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)) /
                  Core::UI::StorageNames::ProductFolder;

  /// Each makes the folders on the way.
  void AddUniverses(const QStringList& names) const {
    for (const QString& name : names) Disk::CreateFolder(Path / name);
  }
  FilePath Write(const QString& path, const QByteArray& contents = {}) const {
    Disk::CreateFolder((Path / path).Parent());
    Disk::WriteSafely(Path / path, contents);
    return Path / path;
  }
  FilePath AddProject(const QString& universe, const Core::UI::ProjectMetaData& project, int daysAgo = 0,
                      const QByteArray& thumbnail = {}) const {
    const FilePath package = Write(QString("%1/_projects/%2/%2.kova").arg(universe, project.Name),
                                   Core::UI::ProjectPackager::CreatePackage(project, {}, thumbnail).ToBytes());
    static const QDateTime today = QDateTime::currentDateTime();  // Those of one day are equally old.
    QFile file(package.ToString());
    if (!file.open(QFile::Append) || !file.setFileTime(today.addDays(-daysAgo), QFile::FileModificationTime))
      throw Exception("Cannot date " + package.ToString());
    return package;
  }
};

}  // namespace Ivra::Testing
