#pragma once

#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core::UI {

/// An imported or captured file that a save could not read: the stored project lacks it.
struct MissingFile {
  /// From the project's folder: "imported/Photo.jpg".
  QString Name;
  /// Where it lay. Empty in a cloud.
  QString Path;
  /// In milliseconds since 1970: it tells the file from another of that name. 0 where that is not known.
  qint64 Created = 0;
  /// Somebody has deleted it, while the place where it lay answers. Only known to the save that misses it.
  bool IsDeleted = false;

  static void Fields(auto& field, auto& self) {
    field("Name", self.Name);
    field("Path", self.Path);
    field("Created", self.Created);
  }
};

/// What lies at their places again, in their order. Null for one whose drive is still away, or does not answer, and
/// where another file has taken the place.
Task<std::vector<std::shared_ptr<IIvraFile>>> FindAgainAsync(std::vector<MissingFile> files);

}  // namespace Ivra::Core::UI
