#include "Ivra.BasePlugin/Common/SourceFile.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

constexpr qint64 chunkSize = 1 << 20;

}  // namespace

std::shared_ptr<IIvraFile> SourceFileOf(const Item& item) {
  return item.Resource() ? item.Resource()->File() : nullptr;
}

std::shared_ptr<IIvraFile> SourceFileToExport(const Item& item) {
  if (auto file = SourceFileOf(item)) return file;
  throw InvalidOperationException(Res::Format("Export.SourceMissing", item.Name()));
}

Task<> ExportSourceCopyAsync(ExportData data, std::shared_ptr<IItemInstance> instance) {
  const auto source = co_await SourceFileToExport(*instance->Item())->OpenStreamForReadAsync();
  for (qint64 left = source->Size(); left > 0;) {
    const QByteArray chunk = co_await source->ReadAsync(std::min(left, chunkSize), data.Progress.CancellationToken);
    if (chunk.isEmpty()) throw Exception(Res::Format("Export.SourceChanged", instance->Name()));
    left -= chunk.size();
    co_await data.Stream->WriteAsync(chunk);
  }
}

}  // namespace Ivra::BasePlugin
