#pragma once
#include <QStringList>
#include <optional>
#include <vector>

#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Sdk/Items/ResourceIdentifier.h"

namespace Ivra::Sdk {
struct ItemExtensionInfo;
}

namespace Ivra::Core {

struct MetadataInfo;
struct FolderTrail;
class MetadataContainer;

enum class ResourceType { Item, Data, Metadata, Unknown, ProjectsContainer, ToolboxContainer };

/// A side file lies inside the folder that it describes ("_meta.json"), or near its item ("Intro_meta.json").
enum class MetadataType { InsideDirectory, InsideFile, NearFile, NearDirectory };

/// A file or folder of some content, and what it was recognised as. The `ResourceService` makes it.
class Resource {
 public:
  using List = std::vector<std::shared_ptr<Resource>>;
  static constexpr QStringView ToolboxFolderName = u"_toolbox";
  static constexpr QStringView ProjectsFolderName = u"_projects";

  /// Takes its names from the store item. The two special folders get their own type, whatever is asked for.
  Resource(ResourceType type, std::shared_ptr<IIvraStoreItem> storeItem,
           std::optional<ResourceIdentifier> identifier = {});

  static std::shared_ptr<Resource> CreateMetadataResource(std::shared_ptr<IIvraStoreItem> storeItem,
                                                          std::optional<ResourceIdentifier> identifier,
                                                          const Core::MetadataInfo* info, Core::MetadataType type);

  ResourceType Type;
  ResourceStoreType StoreType;
  /// For a relative link its target; for a packed folder the root of the archive.
  std::shared_ptr<IIvraStoreItem> StoreItem;
  /// The relative link or the archive that stands in the folder for it. Null where the store item itself does.
  std::shared_ptr<IIvraFile> StandIn;
  /// The rule that recognised it.
  std::optional<ResourceIdentifier> Identifier;

  /// Of "01 - Intro.pdf": "01 - Intro", ".pdf" and "Intro".
  QString StoreName;
  QString StoreExtension;
  QString FriendlyName;

  /// Null for side files and data files.
  std::shared_ptr<const Sdk::ItemExtensionInfo> ItemExtensionInfo;
  /// What its link file points to, if it came from one.
  QString Uri;
  bool InToolbox = false;
  /// A shadow is not shown as an item of its own.
  bool IsShadow = false;

  /// Only side files have these; an unknown one in a metadata folder has no info.
  const Core::MetadataInfo* MetadataInfo = nullptr;
  std::optional<Core::MetadataType> MetadataType;

  /// In the order in which they are shown. See `ResourceService::EnsureChildrenLoadedAsync`.
  List Children;

  /// Each is null for the other sort.
  std::shared_ptr<IIvraFile> File() const { return StoreItem->AsFile(); }
  std::shared_ptr<IIvraFolder> Folder() const { return StoreItem->AsFolder(); }

  /// Whether that is its store name, by `IsSameName`.
  bool IsNamed(QStringView storeName) const { return Framework::IsSameName(storeName, StoreName); }
  FilePath StoreDirectoryName() const { return StoreItem->Path().Parent(); }
  /// It lies in a zip that is read in place.
  bool IsArchived() const;
  /// Throws, in the user's words, for a file that its archive doesn't let us read.
  void EnsureReadable() const;
  /// All descendants, each before its own.
  List AllChildren() const;

  /// The format in which a cloud should deliver the file. A folder has none.
  QString FileProviderPreferedCacheFormat() const;
  void SetFileProviderPreferedCacheFormat(const QString& format) const;

  /// The lines of the form "key = value". None for a folder.
  Task<std::vector<std::pair<QString, QString>>> ReadTextMetadataAsync() const;
  /// In whatever character set. None for a folder, or a file that cannot be read.
  Task<QStringList> ReadLinesAsync() const;

 private:
  friend class ResourceService;

  std::shared_ptr<const FolderTrail> _trail;  // Of a folder whose children are yet to be loaded.
};

/// Makes the side file known to a container, which then finds it by its kind or its store name.
void AddFileResource(MetadataContainer& container, const std::shared_ptr<Resource>& sideFile);

}  // namespace Ivra::Core

namespace Ivra {
using Core::Resource, Core::ResourceType;
}
