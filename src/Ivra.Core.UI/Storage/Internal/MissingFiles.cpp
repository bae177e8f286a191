#include "Ivra.Core.UI/Storage/Internal/MissingFiles.h"

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Core::UI::MissingFiles {
namespace {

struct Record {
  QString PagesId;
  std::vector<MissingFile> Files;

  static void Fields(auto& field, auto& self) {
    field("PagesId", self.PagesId);
    field("Files", self.Files);
  }
};

FilePath recordOf(const FilePath& projectFolder) {
  return ApplicationData::LocalFolder() / "missing-files" / (Framework::Hash(projectFolder.ToString()) + ".json");
}

}  // namespace

void Write(const FilePath& projectFolder, const QString& pagesId, const std::vector<MissingFile>& files) {
  const FilePath record = recordOf(projectFolder);
  if (files.empty()) return Disk::Delete(record);
  Disk::CreateFolder(record.Parent());
  Disk::WriteSafely(record, JsonHelper::Serialize(Record{pagesId, files}));
}

std::vector<MissingFile> Read(const FilePath& projectFolder, const QString& pagesId) {
  const FilePath path = recordOf(projectFolder);
  const std::optional<Json> json = Disk::Exists(path) ? TryParseJson(Disk::ReadAll(path)) : std::nullopt;
  Record record = json ? TryFromJson<Record>(*json).value_or(Record()) : Record();
  return record.PagesId == pagesId ? std::move(record.Files) : std::vector<MissingFile>();
}

void Follow(const FilePath& formerFolder, const FilePath& projectFolder) {
  try {
    if (const FilePath former = recordOf(formerFolder); Disk::Exists(former))
      Disk::Move(former, recordOf(projectFolder), Disk::IfTaken::Replace);
  } catch (const IOException&) {
    ProjectFolders::logger.Error("Failed to remember a renamed project's missing files", std::current_exception());
  }
}

}  // namespace Ivra::Core::UI::MissingFiles
