#pragma once
#include <QUrl>
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::UI {

/// What another program shares.
struct ShareOperation {
  /// The content of a picture file.
  QByteArray Bitmap;
  QList<QUrl> WebLinks;
  /// Folders among them are skipped.
  std::vector<FilePath> StorageItems;
};

}  // namespace Ivra::UI
