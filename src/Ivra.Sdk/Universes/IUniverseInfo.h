#pragma once

#include <QStringList>
#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Framework {
class IIOProgressInfo;
class IIvraFolder;
}  // namespace Ivra::Framework

namespace Ivra::Core {
class MetadataContainer;
struct Thumbnails;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

class IProjectFileInfo;
class IUniverseSource;

/// A library of content, as it is known without opening it. It remembers nothing that it reads.
/// As a data provider it knows "name" and "source".
class IUniverseInfo : public IDataProvider {
 public:
  QString Key() const final { return DataProviderKeys::Universe; }
  bool Equals(const IUniverseInfo& other) const { return UId() == other.UId(); }

  /// The whole name of the universe's folder: "Retail, Shoes, Summer".
  virtual QString Name() const = 0;
  /// The last part of `Name`: "Summer". `Groups` are those before it: "Retail" and "Shoes".
  virtual QString FriendlyName() const = 0;
  virtual QStringList Groups() const = 0;
  /// A name for analytics that tells nothing of the user's folders.
  virtual QString AnonymizedName() const = 0;
  /// The source's `UId` and the universe's name: "Local//Sales".
  virtual QString UId() const = 0;

  /// The universe's folder; null where it has no content.
  virtual std::shared_ptr<Framework::IIvraFolder> StorageFolder() const = 0;
  virtual std::shared_ptr<IUniverseSource> Source() const = 0;
  /// Whether this is one of the samples that come with the application.
  virtual bool IsDemo() const = 0;
  /// Whether this stands for "no universe". It has a folder only once projects were saved in it.
  virtual bool IsEmpty() const = 0;

  virtual Task<std::vector<std::shared_ptr<IProjectFileInfo>>> GetProjectFilesAsync() = 0;
  /// The project whose folder has that name, or else the one that is called so. Null where there is none.
  virtual Task<std::shared_ptr<IProjectFileInfo>> GetProjectFileAsync(QString relativeId) = 0;
  virtual Task<Core::Thumbnails> GetThumbnailsAsync() = 0;
  /// The universe's metadata. This and all functions below fail for a universe without a folder.
  virtual Task<std::shared_ptr<Core::MetadataContainer>> GetMetaDataAsync() = 0;
  virtual Task<std::shared_ptr<Core::MetadataContainer>> GetDataAsync() = 0;

  /// Copies the universe into a local source. Gives the copy, or the universe of that name which is there already.
  virtual Task<std::shared_ptr<IUniverseInfo>> CopyToAsync(std::shared_ptr<IUniverseSource> destination,
                                                           std::shared_ptr<Framework::IIOProgressInfo> progress = {},
                                                           std::stop_token token = {}) = 0;
  /// Deletes the universe for good, with the projects in its folder.
  virtual Task<> DeleteAsync() = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IUniverseInfo;
}
