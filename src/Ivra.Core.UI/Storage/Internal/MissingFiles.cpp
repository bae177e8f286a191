#include "Ivra.Core.UI/Storage/Internal/MissingFiles.h"

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Storage/SharedComputer.h"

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

FilePath records() { return SharedComputer::UntilLogout(ApplicationData::LocalFolder()) / "missing-files"; }

FilePath recordOf(const FilePath& projectFolder) {
  return records() / (Framework::Hash(projectFolder.ToString()) + ".json");
}

/// Nothing where it is damaged.
std::optional<Record> read(const FilePath& path) {
  const std::optional<Json> json = TryParseJson(Disk::ReadAll(path));
  return json ? TryFromJson<Record>(*json) : std::nullopt;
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
  if (!Disk::Exists(path)) return {};
  const std::optional<Record> record = read(path);
  if (!record) throw InvalidDataException("\"" + path.ToString() + "\" is damaged.");
  return record->PagesId == pagesId ? record->Files : std::vector<MissingFile>();
}

void Follow(const FilePath& formerFolder, const FilePath& projectFolder) {
  try {
    if (!Disk::Exists(records())) return;
    if (const FilePath former = recordOf(formerFolder); Disk::Exists(former))
      Disk::Move(former, recordOf(projectFolder), Disk::IfTaken::Replace);
    for (const Disk::Entry& each : Disk::List(records())) {
      Record record = read(each.Path).value_or(Record());
      bool hasMoved = false;
      for (MissingFile& file : record.Files) {
        const std::optional<QString> name = FilePath(file.Path).RelativeTo(formerFolder);
        if (name) file.Path = (projectFolder / *name).ToString();
        hasMoved |= name.has_value();
      }
      if (hasMoved) Disk::WriteSafely(each.Path, JsonHelper::Serialize(record));
    }
  } catch (const IOException&) {
    ProjectFolders::logger.Error("Failed to remember a renamed project's missing files", std::current_exception());
  }
}

}  // namespace Ivra::Core::UI::MissingFiles
