#pragma once
#include <unordered_map>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/DamagedFile.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core {

/// What the side files, data files and link files of a tree say. They are read and parsed ahead, on the pool and many
/// in one trip, so that building the items never waits. What is wrong with a file is logged when it is applied.
class SideFiles {
 public:
  struct Content {
    std::optional<JsonObject> Object;
    std::vector<std::pair<QString, QString>> Pairs;
    std::vector<std::exception_ptr> Faults;
  };

  /// Reads those of the resources that hold values. The logger's owner outlives the result.
  static Task<SideFiles> ReadAsync(Resource::List resources, Logger logger);
  static Task<SideFiles> ReadAllBelowAsync(std::shared_ptr<Resource> root, Logger logger);

  /// Those of which nothing could be read.
  std::vector<DamagedFile> DamagedFiles() const;

  /// For a side file, a side folder with all in it, a data file, or the item's own link file.
  void Apply(const std::shared_ptr<Resource>& resource, Item& item) const;
  /// Without `replacesValues`, the pairs of a text file only add what is missing.
  void ApplyFile(const std::shared_ptr<Resource>& file, MetadataContainer& target, bool replacesValues) const;

 private:
  explicit SideFiles(Logger logger) : _logger(logger) {}

  Logger _logger;
  std::unordered_map<const Resource*, Content> _contents;
};

/// The folder's item, or for a near side file the one of its children that it names. Null where it names none.
/// A hidden child gets side folders, but no side files.
std::shared_ptr<Item> ItemDescribedBy(const Resource& sideFile, const std::shared_ptr<Item>& folder,
                                      const Item::List& children);

}  // namespace Ivra::Core
