#pragma once

#include "Ivra.Core.UI/Storage/StorageSettings.h"
#include "Ivra.Core/Resources/DamagedFile.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI {

struct UniverseSourceNames {
  QString Name;
  /// Where a local source is given none, "This computer".
  QString Category;
  QString Description;
  QString RelativeId;
};

/// Each subfolder of its folder is a universe, unless its name begins with "_". Lives in a `std::shared_ptr`, which
/// its universes hold.
class UniverseSourceBase : public virtual IUniverseSource, public std::enable_shared_from_this<UniverseSourceBase> {
 public:
  UniverseOrigin Origin() const override { return _origin; }
  QString ProviderId() const override { return NameOf(_origin); }
  QString RelativeId() const override { return _names.RelativeId; }
  QString UId() const override;
  virtual QString ToString() const;

  QString Name() const override { return _names.Name; }
  void SetName(const QString& name) { _names.Name = name; }
  QString Description() const override { return _names.Description; }
  QString Category() const override { return _names.Category; }
  Framework::Theme Theme() const override { return _theme; }
  SourceAvailability Availability() const override { return _availability; }
  void SetAvailability(SourceAvailability availability) { _availability = availability; }
  bool ReadOnly() const override;
  bool IsStartingSource() const override { return _settings().StartingSource == UId(); }

  Task<std::shared_ptr<IIvraFolder>> GetOrCreateFolderAsync() override;
  Task<std::vector<std::shared_ptr<IUniverseInfo>>> GetUniversesAsync() override;
  Task<std::shared_ptr<IUniverseInfo>> GetUniverseAsync(QString name) override;
  Task<std::shared_ptr<IUniverseInfo>> CreateUniverseAsync(QString name) override;
  std::shared_ptr<IUniverseInfo> EmptyUniverse() override;
  Task<std::shared_ptr<IUniverseInfo>> GetOrCreateEmptyUniverseAsync() override;
  Task<std::shared_ptr<const MetadataContainer>> ReadMetadataAsync() override;
  Task<std::shared_ptr<MetadataContainer>> ReadSettingsAsync() override;
  /// Its "_settings.json", if that could not be read when the settings were last asked for.
  const std::optional<DamagedFile>& DamagedSettings() const { return _damagedSettings; }
  void Invalidate() override {}

 protected:
  UniverseSourceBase(UniverseOrigin origin, UniverseSourceNames names, ReadStorageSettings settings);

  /// Where its folder is made when one is needed. May be null.
  virtual Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() = 0;
  Logger Log() const { return Logger(_loggerName.c_str()); }

 private:
  UniverseOrigin _origin;
  UniverseSourceNames _names;
  ReadStorageSettings _settings;
  std::string _loggerName;
  Framework::Theme _theme;
  std::optional<DamagedFile> _damagedSettings;
  SourceAvailability _availability = SourceAvailability::Available;
};

/// On a disk: the user's documents, a drive, a folder that was picked.
class LocalUniverseSource final : public UniverseSourceBase {
 public:
  /// `folder` holds the universes; where it is null, "Kovalis" in `rootFolder` does. Either may be null.
  LocalUniverseSource(std::shared_ptr<IIvraFolder> rootFolder, std::shared_ptr<IIvraFolder> folder,
                      UniverseOrigin origin, UniverseSourceNames names,
                      ReadStorageSettings settings = DefaultStorageSettings);

  Task<std::shared_ptr<IIvraFolder>> GetFolderAsync() override;
  bool ReadOnly() const override { return _isOutOfReach || UniverseSourceBase::ReadOnly(); }
  /// Looks whether its disk takes anything now, for `ReadOnly`. With a universe of its own, whether that does.
  Task<> LookAtDiskAsync(std::shared_ptr<IUniverseInfo> universe = {});

 private:
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override { return TaskFromResult(_rootFolder); }

  std::shared_ptr<IIvraFolder> _rootFolder;
  std::shared_ptr<IIvraFolder> _folder;
  bool _isOutOfReach = false;
};

/// The source of projects that belong nowhere: "None/".
class DefaultEmptyUniverseSource final : public UniverseSourceBase {
 public:
  static const std::shared_ptr<DefaultEmptyUniverseSource>& Instance();

  DefaultEmptyUniverseSource() : UniverseSourceBase(UniverseOrigin::None, {.Name = "Empty"}, DefaultStorageSettings) {}

  Task<std::shared_ptr<IIvraFolder>> GetFolderAsync() override { co_return nullptr; }

 private:
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override { co_return nullptr; }
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::DefaultEmptyUniverseSource, Core::UI::LocalUniverseSource, Core::UI::UniverseSourceBase,
    Core::UI::UniverseSourceNames;
}
