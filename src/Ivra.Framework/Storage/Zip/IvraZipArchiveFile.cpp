#include "Ivra.Framework/Storage/Zip/IvraZipArchiveFile.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/Zip/Internal/ZipEntryItems.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"IvraZipArchiveFile"};
constexpr char treeKey[] = "IvraZipArchiveEntryData";

using Tree = std::optional<IvraZipArchiveEntryData>;

Task<Tree> recallTreeAsync(std::shared_ptr<IIvraCloudItem> cloud) {
  const QVariant stored = cloud->Metadata().value(treeKey);
  if (stored.typeId() != QMetaType::QByteArray) co_return std::nullopt;
  Tree tree = co_await RunInBackground([bytes = stored.toByteArray()] { return UnpackEntryTree(bytes); });
  if (!tree) logger.Warn("The remembered content of a zip is damaged, and is read anew: " + cloud->Title());
  co_return std::move(tree);
}

Task<Tree> readTreeAsync(std::shared_ptr<IIvraFile> zip, std::shared_ptr<IIvraCloudItem> cloud) {
  const auto stream = co_await zip->OpenStreamForReadAsync();
  const BlockingReader reader = stream->Blocking();
  auto [tree, packed] = co_await ReadDisk(reader.Place, [reader, packs = cloud != nullptr] {
    Tree built = BuildEntryTree(ReadZipArchive(reader));
    QByteArray bytes = packs && built ? PackEntryTree(*built) : QByteArray();
    return std::pair(std::move(built), std::move(bytes));
  });
  if (cloud && tree) co_await cloud->SetMetadataAsync(treeKey, packed);
  co_return std::move(tree);
}

}  // namespace

Task<IvraZipArchiveFile> IvraZipArchiveFile::OpenAsync(std::shared_ptr<IIvraFile> zipFile) {
  const auto cloud = std::dynamic_pointer_cast<IIvraCloudItem>(zipFile);
  Tree tree;
  if (cloud) tree = co_await recallTreeAsync(cloud);
  if (!tree) tree = co_await readTreeAsync(zipFile, cloud);
  if (!tree) co_return {};
  co_return {co_await MakeEntryItemsAsync(zipFile, *std::move(tree))};
}

}  // namespace Ivra::Framework
