#pragma once

#include "Ivra.Core.UI/Storage/StorageSettings.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI {

/// Sources make a new one for each request.
class UniverseInfo final : public IUniverseInfo, public std::enable_shared_from_this<UniverseInfo> {
 public:
  /// For projects that belong nowhere.
  static std::shared_ptr<IUniverseInfo> DefaultEmptyUniverse();

  /// Without a folder it is the source's empty universe.
  explicit UniverseInfo(std::shared_ptr<IUniverseSource> source, std::shared_ptr<IIvraFolder> folder = {},
                        ReadStorageSettings settings = DefaultStorageSettings);

  QString Name() const override { return _name; }
  QString FriendlyName() const override;
  QStringList Groups() const override;
  QString AnonymizedName() const override { return _folder ? _folder->FolderRelativeId() : QString(); }
  QString UId() const override;
  std::shared_ptr<IIvraFolder> StorageFolder() const override { return _folder; }
  std::shared_ptr<IUniverseSource> Source() const override { return _source; }
  bool IsDemo() const override;
  bool IsEmpty() const override;
  QVariant FindValue(const QString& name, QMetaType wanted) const override;

  Task<std::vector<std::shared_ptr<Sdk::IProjectFileInfo>>> GetProjectFilesAsync() override;
  Task<std::shared_ptr<Sdk::IProjectFileInfo>> GetProjectFileAsync(QString relativeId) override;
  Task<Thumbnails> GetThumbnailsAsync() override;
  Task<std::shared_ptr<MetadataContainer>> GetMetaDataAsync() override;
  Task<std::shared_ptr<MetadataContainer>> GetDataAsync() override;
  Task<std::shared_ptr<IUniverseInfo>> CopyToAsync(std::shared_ptr<IUniverseSource> destination,
                                                   std::shared_ptr<IIOProgressInfo> progress = {},
                                                   std::stop_token token = {}) override;
  Task<> DeleteAsync() override;

 private:
  std::shared_ptr<IIvraFolder> requireFolder() const;

  std::shared_ptr<IUniverseSource> _source;
  std::shared_ptr<IIvraFolder> _folder;
  ReadStorageSettings _settings;
  QString _name;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::UniverseInfo;
}
