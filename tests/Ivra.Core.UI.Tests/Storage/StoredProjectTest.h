#pragma once
#include <gmock/gmock.h>
#include <QDir>

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/LogRecorder.h"
#include "Support/Printing.h"
#include "Support/Project/StoredProjects.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::ThrowsMessage, testing::UnorderedElementsAre;

/// What lies on the board: the content of each instance's file if it has any, else its "text", else its item's id.
inline QStringList BoardOf(const Project& project) {
  QStringList board;
  for (const auto& shown : project.Workspace()) {
    const auto& item = shown->Item();
    const QString contents = item->Resource() ? WaitFor(item->Resource()->File()->ReadTextAsync()) : QString();
    board.append(contents.isEmpty() ? shown->Data().GetValue("text", item->Id()) : contents);
  }
  return board;
}

inline QStringList EntriesOf(const std::shared_ptr<IProjectFileInfo>& file) {
  QStringList names;
  const ZipUnpacker zip(file->StorageFile()->Path());
  for (const auto& entry : zip.Entries()) names.append(entry.Name);
  return names;
}

inline QByteArray EntryOf(const std::shared_ptr<IProjectFileInfo>& file, const QString& name) {
  const ZipUnpacker zip(file->StorageFile()->Path());
  return zip.Find(name) ? zip.Read(*zip.Find(name)) : QByteArray();
}

inline QStringList Sessions() {
  return QDir((ApplicationData::TemporaryFolder() / "sessions").ToString())
      .entryList(QDir::Dirs | QDir::NoDotAndDotDot);
}

using Entries = std::vector<std::pair<QString, QByteArray>>;

class StoredProjectTest : public testing::Test, public StoredProjects {
 protected:
  FilePath writePackage(const Entries& entries, const QString& path = "Downloads/Given.kova") const {
    ZipWriter zip;
    for (const auto& [name, bytes] : entries) zip.CreateEntryFromBytes(bytes, name, CompressionLevel::NoCompression);
    return Files.Write(path, zip.ToBytes());
  }

  /// The open project, saved and exported to "Downloads".
  FilePath exportTo(const QString& name) {
    const auto copy = WaitFor(Storage->CreateTempExportProjectFileAsync(SaveAs("Exported", ProjectStore::Local)));
    return Files.Write("Downloads/" + name, WaitFor(copy->StorageFile()->ReadBytesAsync()));
  }

  static void saveWithEarlierVersion(const std::shared_ptr<IProjectFileInfo>& project) {
    auto meta = ParseJsonObject(EntryOf(project, "meta.json"));
    for (const char* member : {"FolderId", "Saves"}) meta.Remove(member);
    const FilePath package = project->StorageFile()->Path();
    ZipWriter theirs(package);
    theirs.CreateEntryFromBytes(PrintJson(meta), "meta.json", CompressionLevel::NoCompression);
    Disk::WriteSafely(package, theirs.ToBytes());
  }

  /// With the universe and its projects.
  void pullDrive() const { QDir().rename((Files / "source/Sales").ToString(), (Files / "source/_away").ToString()); }
  void plugDriveIn() const { QDir().rename((Files / "source/_away").ToString(), (Files / "source/Sales").ToString()); }

  QStringList board() const { return BoardOf(*Current); }

  LogRecorder log;
};

}  // namespace Ivra::Testing
