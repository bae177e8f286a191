#include "Ivra.Core/Sources/Internal/SideFiles.h"

#include "Ivra.Core/Metadata/DataContainerExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Resources/CommasException.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ReadSideFiles.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Core {
namespace {

constexpr size_t FilesInOneTrip = 128;

enum class Syntax { Pairs, Json, Csv };

std::optional<Syntax> SyntaxOf(const Resource& resource) {
  if (resource.StoreType != ResourceStoreType::File) return std::nullopt;
  if (resource.Type == ResourceType::Data)
    return resource.Identifier->NameExtension().endsWith(u"csv") ? Syntax::Csv : Syntax::Json;
  if (resource.MetadataInfo == &DefaultMetadata::MetadataJson) return Syntax::Json;
  if (resource.MetadataInfo == &DefaultMetadata::MetadataText) return Syntax::Pairs;
  if (resource.ItemExtensionInfo && ItemLinks::IsLink(resource.StoreExtension)) return Syntax::Pairs;
  return std::nullopt;
}

SideFiles::Content Parse(Syntax syntax, const std::optional<QByteArray>& bytes) {
  SideFiles::Content content;
  try {
    if (!bytes) throw IOException("The file cannot be read.");
    if (syntax == Syntax::Pairs) {
      content.Pairs = Framework::ParseKeyValueLines(EncodingHelper::Decode(*bytes));
    } else if (syntax == Syntax::Json) {
      // An empty "_meta.json" is all that a tool's folder needs.
      content.Object = bytes->trimmed().isEmpty() ? JsonObject() : ParseJsonObject(*bytes);
      content.Faults = DropMalformedPatterns(*content.Object);
    } else {
      const QStringList lines = Framework::SplitLines(EncodingHelper::Decode(*bytes));
      if (CommasException::IsMeantBy(lines)) throw CommasException();
      MetadataContainer rows;
      rows.SetCsvData(lines, ";");
      content.Object = rows.GetInternalStore();
    }
  } catch (const Exception&) {
    content.Faults.push_back(std::current_exception());
  }
  return content;
}

Task<std::vector<SideFiles::Content>> ReadBatchAsync(Resource::List batch) {
  std::vector<std::shared_ptr<IIvraFile>> files;
  std::vector<Syntax> syntaxes;
  for (const auto& resource : batch) {
    files.push_back(resource->File());
    syntaxes.push_back(*SyntaxOf(*resource));
  }
  auto bytes = co_await ReadManyAsync(std::move(files));
  co_return co_await RunInBackground([syntaxes, bytes = std::move(bytes)] {
    std::vector<SideFiles::Content> contents;
    for (size_t i = 0; i < bytes.size(); ++i) contents.push_back(Parse(syntaxes[i], bytes[i]));
    return contents;
  });
}

}  // namespace

Task<SideFiles> SideFiles::ReadAsync(Resource::List resources, Logger logger) {
  std::erase_if(resources, [](const auto& resource) { return !SyntaxOf(*resource); });
  std::vector<Task<std::vector<Content>>> batches;
  for (size_t first = 0; first < resources.size(); first += FilesInOneTrip) {
    const auto batch = std::span(resources).subspan(first, std::min(FilesInOneTrip, resources.size() - first));
    batches.push_back(ReadBatchAsync({batch.begin(), batch.end()}));
  }

  SideFiles sideFiles(logger);
  auto resource = resources.begin();
  for (auto& batch : batches)
    for (Content& content : co_await std::move(batch)) sideFiles._contents[resource++->get()] = std::move(content);
  co_return sideFiles;
}

Task<SideFiles> SideFiles::ReadAllBelowAsync(std::shared_ptr<Resource> root, Logger logger) {
  Resource::List folders{root}, files;
  TimeSlice slice;
  for (size_t i = 0; i < folders.size(); ++i) {
    for (const auto& child : folders[i]->Children) {
      if (!child->Children.empty()) folders.push_back(child);
      if (SyntaxOf(*child)) files.push_back(child);
    }
    co_await slice.GiveWayAsync();
  }
  co_return co_await ReadAsync(std::move(files), logger);
}

std::vector<DamagedFile> SideFiles::DamagedFiles() const {
  std::vector<DamagedFile> files;
  for (const auto& [resource, content] : _contents)
    if (!content.Object && !content.Faults.empty())
      files.push_back({resource->StoreItem->Path().ToString(), content.Faults.front()});
  std::ranges::sort(files, {}, &DamagedFile::Path);
  return files;
}

void SideFiles::Apply(const std::shared_ptr<Resource>& resource, Item& item) const {
  if (resource->Type == ResourceType::Data) return ApplyFile(resource, item.Data(), true);
  if (resource->StoreType == ResourceStoreType::File) return ApplyFile(resource, item.Metadata(), true);
  for (const auto& child : resource->Children)
    if (child->Type == ResourceType::Metadata)
      ApplyFile(child, item.Metadata(), /*replacesValues=*/false);
    else
      AddFileResource(item.Metadata(), child);
}

void SideFiles::ApplyFile(const std::shared_ptr<Resource>& file, MetadataContainer& target, bool replacesValues) const {
  const auto found = _contents.find(file.get());
  if (found == _contents.end()) return AddFileResource(target, file);

  const Content& content = found->second;
  std::vector<std::exception_ptr> faults = content.Faults;
  const auto attempt = [&](const auto& write) {
    try {
      write();
    } catch (const Exception&) {
      faults.push_back(std::current_exception());
    }
  };
  if (content.Object)
    attempt([&] {
      const auto defaults = target.Copy();
      target.SetJsonObject(*content.Object);
      target.AddMissing(*defaults);
    });
  for (const auto& pair : content.Pairs)
    if (replacesValues || !target.HasValue(pair.first))
      attempt([&] { target.AddInitialValue(pair.first, pair.second); });
  for (const std::exception_ptr& fault : faults)
    _logger.Warn("error in side file " + file->StoreItem->Path().ToString(), fault);
}

Task<std::shared_ptr<MetadataContainer>> ReadSideFilesAsync(std::vector<std::shared_ptr<IIvraFile>> files) {
  static constexpr Logger logger{"SideFiles"};
  Resource::List resources;
  for (const auto& file : files)
    if (file) resources.push_back(co_await Resolve<ResourceService>()->CreateResourceAsync(file));
  const SideFiles sideFiles = co_await SideFiles::ReadAsync(resources, logger);
  const auto values = std::make_shared<MetadataContainer>();
  for (const auto& resource : resources) sideFiles.ApplyFile(resource, *values, /*replacesValues=*/true);
  co_return values;
}

std::shared_ptr<Item> ItemDescribedBy(const Resource& sideFile, const std::shared_ptr<Item>& folder,
                                      const Item::List& children) {
  const bool isFile = sideFile.MetadataType == MetadataType::NearFile;
  if (!isFile && sideFile.MetadataType != MetadataType::NearDirectory) return folder;

  const QString& suffix = isFile ? sideFile.Identifier->MetadataExtension() : DefaultMetadata::MetadataFolderName;
  QString name = sideFile.StoreName + sideFile.StoreExtension;
  name.chop(suffix.size());
  Item::List named;
  for (const auto& item : children)
    if (item->Resource()->IsNamed(name) && (!isFile || item->IsVisible())) named.push_back(item);
  const auto found = Framework::FindByName(named, name, [](const auto& item) { return item->Resource()->StoreName; });
  return found == named.end() ? nullptr : *found;
}

}  // namespace Ivra::Core
