#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"

#include "Ivra.Core.UI/Storage/Package/Internal/OlderFormats.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"

namespace Ivra::Core::UI::ProjectPackager {
namespace {

using Entry = ZipUnpacker::Entry;
using Framework::BlockingReader;

constexpr Logger logger{"ProjectPackager"};

constexpr auto ThumbnailEntry = "_thumb";
/// Of early versions. Where a package has both, this one counts.
constexpr auto OldMetadataEntry = "_meta";

constexpr qint64 MaxMetadataSize = 1 << 20;
constexpr qint64 MaxThumbnailSize = 32 << 20;

QString describeDamage(const FilePath& package) { return Res::Format("Storage.DamagedProject", package.Name()); }
/// Whoever opened it knows its name, and says it.
QString describeDamage(const BlockingReader&) { return "The package is damaged."; }

/// What exactly is wrong with a package goes to the log; the user can do nothing about it.
template <class Read>
auto reading(const auto& package, Read read) {
  try {
    return read(ZipUnpacker(package));
  } catch (const Exception&) {
    const std::exception_ptr failure = std::current_exception();
    if (!Framework::Is<InvalidDataException>(failure) && !Framework::Is<JsonException>(failure)) throw;
    logger.Warn("Damaged package", failure);
    throw InvalidDataException(describeDamage(package));
  }
}

const Entry& metadataEntry(const ZipUnpacker& zip) {
  for (const char* name : {OldMetadataEntry, StorageNames::MetadataFile})
    if (const Entry* entry = zip.Find(name)) return *entry;
  throw InvalidDataException("The package has no description.");
}

ProjectMetaData readMetadata(const ZipUnpacker& zip) {
  return ProjectMetaData::Parse(zip.Read(metadataEntry(zip), MaxMetadataSize));
}

/// Where the entry goes; nothing for one that is no imported or captured file.
std::optional<FilePath> targetOf(const Entry& entry, const FilePath& folder) {
  const QString top = entry.Name.section(u'/', 0, 0);
  if (top != StorageNames::ImportedFolder && top != StorageNames::CapturesFolder) return std::nullopt;
  if (entry.Name == top || (entry.IsFolder() && entry.Size == 0)) return std::nullopt;

  const QString name = SplitPath(entry.Name).last();
  const std::optional<FilePath> target = (folder / top).Below(name);
  if (!target || entry.IsFolder() || !folder.Below(entry.Name))
    throw InvalidDataException("\"" + entry.Name + "\" is no name for a file.");
  return target;
}

struct InstanceSize {
  QString Id;
  qsizetype Size = 0;
};

/// Of these and of all that is attached to them, each without what is attached to it.
InstanceSize largestOf(const std::vector<ItemInstanceData>& instances) {
  InstanceSize largest;
  const auto consider = [&](const InstanceSize& other) {
    if (other.Size >= largest.Size) largest = other;
  };
  for (const ItemInstanceData& instance : instances) {
    qsizetype size = PrintJson(instance.Data).size();
    for (const ItemInstancePageData& page : instance.Pages) {
      size += PrintJson(page.Data).size() + page.Annotations.size() + page.ConvertedInk.size();
      if (!page.Instances.empty()) consider(largestOf(page.Instances));
    }
    consider({instance.Id, size});
  }
  return largest;
}

}  // namespace

ZipWriter CreatePackage(const ProjectMetaData& meta, const ProjectStateData& state, const QByteArray& thumbnail,
                        qint64 maxStateSize) {
  const QByteArray text = state.Print();
  if (text.size() > maxStateSize)
    throw TooLargeException(largestOf(state.Instances.value_or(std::vector<ItemInstanceData>())).Id);
  ZipWriter package;
  package.CreateEntryFromBytes(meta.Print(), StorageNames::MetadataFile, CompressionLevel::Fastest);
  package.CreateEntryFromBytes(text, StorageNames::StateFile, CompressionLevel::Optimal);
  if (!thumbnail.isEmpty()) package.CreateEntryFromBytes(thumbnail, ThumbnailEntry, CompressionLevel::Fastest);
  return package;
}

Task<> AddFilesAsync(ZipWriter& package, QString folder, std::vector<std::shared_ptr<IIvraFile>> files) {
  for (const auto& file : files)
    co_await package.CreateEntryFromFileAsync(file, folder + u'/' + file->Name(), CompressionLevel::Fastest);
}

ZipWriter RenameProject(const FilePath& package, const QString& name) {
  return reading(package, [&](const ZipUnpacker& zip) {
    const Entry& old = metadataEntry(zip);
    ZipWriter renamed(package);
    if (old.Name != StorageNames::MetadataFile) renamed.DeleteEntry(old.Name);
    renamed.CreateEntryFromBytes(ProjectMetaData::Rename(zip.Read(old, MaxMetadataSize), name),
                                 StorageNames::MetadataFile, CompressionLevel::Fastest);
    return renamed;
  });
}

ProjectMetaData ReadMetaData(BlockingReader package) { return reading(package, readMetadata); }

PackageInfo ReadProjectPackageInfo(BlockingReader package) {
  return reading(package, [](const ZipUnpacker& zip) {
    PackageInfo info{.Meta = readMetadata(zip)};
    try {
      if (const Entry* thumbnail = zip.Find(ThumbnailEntry)) info.Thumbnail = zip.Read(*thumbnail, MaxThumbnailSize);
    } catch (const InvalidDataException&) {  // No reason to keep somebody from their work.
      logger.Warn("Damaged thumbnail of " + info.Meta.Name, std::current_exception());
    }
    return info;
  });
}

PackageState ReadState(BlockingReader package) {
  return reading(package, [](const ZipUnpacker& zip) -> PackageState {
    const ProjectMetaData meta = readMetadata(zip);
    const int version = meta.FileVersion;
    if (version < 2) throw NotSupportedException(Res::Format("Storage.TooOld", version));
    if (version <= 3) {
      const ProjectStateData state = version == 2 ? V2Importer::Import(zip) : V3Importer::Import(zip);
      return {state, state.Print(), meta.PagesId, {}};
    }
    const Entry* entry = zip.Find(StorageNames::StateFile);
    if (!entry) return {.PagesId = meta.PagesId, .FolderId = meta.FolderId};
    const QByteArray text = zip.Read(*entry, ProjectStateData::MaxSize);
    return {ProjectStateData::Parse(text), text, meta.PagesId, meta.FolderId};
  });
}

void ExtractFiles(BlockingReader package, const FilePath& folder, const std::stop_token& token) {
  reading(package, [&](const ZipUnpacker& zip) {
    std::vector<std::pair<const Entry*, FilePath>> files;
    for (const Entry& entry : zip.Entries())
      if (const std::optional<FilePath> target = targetOf(entry, folder)) files.emplace_back(&entry, *target);
    if (files.empty()) return;

    std::map<FilePath, std::optional<qint64>> rooms;  // A folder that is there already may lie on another drive.
    for (const auto& [entry, target] : files) {
      const FilePath place = Disk::Exists(target.Parent()) ? target.Parent() : folder;
      std::optional<qint64>& room = rooms.try_emplace(place, Disk::FreeSpace(place)).first->second;
      if (room && entry->Size > *room) throw DiskFullException(Res::Get("Storage.NoRoomToOpen"));
      if (room) *room -= entry->Size;
    }
    for (const auto& [entry, target] : files) zip.ExtractTo(*entry, target, token);
  });
}

}  // namespace Ivra::Core::UI::ProjectPackager
