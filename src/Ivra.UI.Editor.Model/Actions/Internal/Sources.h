#pragma once
#include "Ivra.Framework/Storage/IIvraStoreItem.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"
#include "Ivra.UI.Editor.Model/Files/FileChanges.h"

namespace Ivra::UI::Editor {

/// Something that is to be copied into the universe.
struct CopySource {
  QString Name;
  /// By the `ResourceService`.
  QString Extension;
  FilePath Path;
  bool IsFolder = false;
  /// It came from a zip or a cloud, and lies in the bin already.
  bool IsFetched = false;

  QString Stem() const { return Name.chopped(Extension.size()); }
};

/// Fetches what lies on no disk into the bin.
Task<std::vector<CopySource>> GetSourcesAsync(FilePath bin, std::vector<std::shared_ptr<IIvraStoreItem>> items,
                                              ItemProgressInfo progress);

/// On the pool. Gives the place in the bin; of the name only the extension counts.
FilePath MakeCopyOf(const CopySource& source, const QString& name, const ItemProgressInfo& progress,
                    FileChanges& changes);

}  // namespace Ivra::UI::Editor
