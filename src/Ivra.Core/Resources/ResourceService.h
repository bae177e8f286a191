#pragma once
#include <deque>

#include "Ivra.Core/Metadata/MetadataInfo.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::Sdk {
struct UniverseSelectorExtensionInfo;
}

namespace Ivra::Core {

struct ResourceOptions {
  /// Everything in a "_meta" folder is a side file.
  bool InMetadataFolder = false;
  /// Only templates and folders are recognised.
  bool InToolbox = false;
  /// It is an item even if it is named like a side file.
  bool ItemOnly = false;
  /// Relative links in and below it stay inside this folder. By default: the folder itself, or the file's own.
  FilePath LinkRoot;
};

/// The one place that decides what a file or folder is. Plug-ins register their kinds before any tree is built.
class ResourceService {
 public:
  using Kind = std::shared_ptr<const Sdk::ItemExtensionInfo>;
  using SelectorKind = std::shared_ptr<const Sdk::UniverseSelectorExtensionInfo>;

  /// Folders that lie deeper stay empty.
  static constexpr size_t MaxFolderDepth = 64;

  ResourceService();

  /// With the side files that it declares. Where two kinds recognise a name, the earlier has it.
  void RegisterItemExtension(Kind kind);
  const MetadataInfo& RegisterMetadata(const QString& name, std::vector<ResourceIdentifier> identifiers);
  void RegisterUniverseSelectorInfo(SelectorKind kind) { _selectorKinds.push_back(std::move(kind)); }

  const std::vector<Kind>& TypeExtensionsInfos() const { return _kinds; }
  /// Also by an id that the kind had in older projects. Null where there is none.
  Kind GetExtensionInfoById(const QString& id) const;
  template <class Extension>
  Kind GetExtensionInfo() const {
    for (const Kind& kind : _kinds)
      if (kind->Type && *kind->Type == typeid(Extension)) return kind;
    return nullptr;
  }
  /// The unknown kind where none recognises the name.
  Kind GetFileExtensionInfo(const QString& nameOrPath) const;
  /// What says the kind at the end of a name: ".pdf", ".search". A plain folder has none: "1. Pumps" is all name.
  QString ExtensionOf(const QString& name, ResourceStoreType type) const;
  /// Null where none recognises the name.
  SelectorKind GetUniverseSelectorInfo(const QString& nameOrPath) const;
  /// How the names of side files and side folders end: "_meta.txt", "_icon.png"…
  QStringList SideFileEndings() const;

  /// Follows a relative link and opens a packed folder; fails if such a file cannot be read.
  /// Null for what is no content: lock files, links that lead nowhere, empty archives.
  Task<std::shared_ptr<Resource>> CreateResourceAsync(std::shared_ptr<IIvraStoreItem> storeItem,
                                                      ResourceOptions options = {}) const;

  /// Lists a folder, once. A child that cannot be read is logged and left out.
  /// A caller that loads many folders lends its time slice, which must outlive the task.
  Task<> EnsureChildrenLoadedAsync(std::shared_ptr<Resource> folder, TimeSlice* slice = nullptr) const;

 private:
  struct Place;
  struct Recognition {
    ResourceService::Kind Kind;
    std::optional<ResourceIdentifier> Identifier;
  };
  struct SideFileRule {
    ResourceIdentifier Identifier;
    const MetadataInfo* Info;
  };

  void addSideFileRules(const MetadataInfo& info);
  bool isArchive(QStringView name) const;
  Recognition recognize(QStringView name, ResourceStoreType type, bool inToolbox) const;

  Task<std::shared_ptr<Resource>> createAsync(std::shared_ptr<IIvraStoreItem> storeItem, Place place) const;
  Task<std::shared_ptr<Resource>> followLinkAsync(std::shared_ptr<IIvraFile> file, Place place) const;
  Task<std::shared_ptr<Resource>> openArchiveAsync(std::shared_ptr<IIvraFile> file, Place place) const;
  std::shared_ptr<Resource> describe(std::shared_ptr<IIvraStoreItem> storeItem, const Place& place) const;
  std::shared_ptr<Resource> asSideFile(const std::shared_ptr<IIvraStoreItem>& storeItem, QStringView name,
                                       bool inMetadataFolder) const;

  std::vector<Kind> _kinds;
  Kind _folderKind;
  std::vector<SelectorKind> _selectorKinds;
  std::deque<MetadataInfo> _registeredMetadata;  // Resources point into it.
  std::vector<SideFileRule> _sideFileRules;
  QStringList _archiveExtensions{".kvpart", ".kvuniverse", ".kvcomponent", ".kvfolder"};
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ResourceService;
}
