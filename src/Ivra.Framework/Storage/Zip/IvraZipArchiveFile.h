#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Framework {

/// A zip that stands in for the one item that it holds, without being unpacked: entries are read straight out of
/// the zip, and so must be stored, not compressed.
struct IvraZipArchiveFile {
  /// The top-level file or folder, named after the zip; the last by name if there are several; null in an empty zip.
  /// Renaming, moving, copying or deleting it does that to the zip. Any handle keeps the whole tree.
  std::shared_ptr<IIvraStoreItem> Root;

  /// A cloud file remembers its tree in its metadata, and is not read the next time.
  static Task<IvraZipArchiveFile> OpenAsync(std::shared_ptr<IIvraFile> zipFile);
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IvraZipArchiveFile;
}
