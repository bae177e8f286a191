// The reader of zips in place, and of the tree that a cloud file remembers. The input is tried as both.
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/Storage/Zip/ZipEntryTree.h"
#include "Support.h"

using namespace Ivra::Framework;

namespace {

void checkRoundTrip(const std::optional<IvraZipArchiveEntryData>& tree) {
  if (tree && UnpackEntryTree(PackEntryTree(*tree)) != tree) qFatal("A tree does not come back as it was packed.");
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const QByteArray bytes = Ivra::Fuzz::BytesOf(data, size);
  checkRoundTrip(UnpackEntryTree(bytes));
  try {
    const std::vector<ZipArchiveEntry> entries = ReadZipArchive(MemoryStream(bytes).Blocking());
    for (const ZipArchiveEntry& entry : entries)
      if (entry.OffsetOfCompressedData > bytes.size() || entry.Length < 0) qFatal("An entry lies outside the archive.");
    checkRoundTrip(BuildEntryTree(entries));
  } catch (const Exception&) {
  }
  return 0;
}
