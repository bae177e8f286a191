#pragma once

#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::Framework {
class IIvraFolder;
}

namespace Ivra::Core {
class MetadataContainer;
}

namespace Ivra::Sdk {

class IUniverseInfo;

enum class SourceAvailability { Available, Unavailable, Unplugged, Offline };

/// The names are part of identifiers in users' projects. No source is of the origin `Any`: it is for searching.
enum class UniverseOrigin { None, Local, Samples, RemovableDevice, CustomUserLocalLocation, CloudProvider, Any };

constexpr auto NamesOf(UniverseOrigin) {
  using enum UniverseOrigin;
  return EnumNames<UniverseOrigin>({
      {None, "None"},
      {Local, "Local"},
      {Samples, "Samples"},
      {RemovableDevice, "RemovableDevice"},
      {CustomUserLocalLocation, "CustomUserLocalLocation"},
      {CloudProvider, "CloudProvider"},
      {Any, "Any"},
  });
}

/// A place that holds universes: a folder, a drive, a cloud.
class IUniverseSource {
 public:
  virtual ~IUniverseSource() = default;

  virtual UniverseOrigin Origin() const = 0;
  /// The origin's name, or the id of a cloud's plug-in.
  virtual QString ProviderId() const = 0;
  /// Tells this source from others of the same provider. May be empty.
  virtual QString RelativeId() const = 0;
  /// `ProviderId` and `RelativeId`, escaped: "Local/".
  virtual QString UId() const = 0;

  virtual QString Name() const = 0;
  virtual QString Description() const = 0;
  /// The heading under which menus list the source.
  virtual QString Category() const = 0;
  /// The default theme, unless `ReadMetadataAsync` has found a colour of its own.
  virtual Framework::Theme Theme() const = 0;
  virtual SourceAvailability Availability() const = 0;
  virtual bool ReadOnly() const = 0;
  /// Whether the settings name this as the source to begin with.
  virtual bool IsStartingSource() const = 0;

  /// The folder that holds its universes. Null while there is none.
  virtual Task<std::shared_ptr<Framework::IIvraFolder>> GetFolderAsync() = 0;
  virtual Task<std::shared_ptr<Framework::IIvraFolder>> GetOrCreateFolderAsync() = 0;

  virtual Task<std::vector<std::shared_ptr<IUniverseInfo>>> GetUniversesAsync() = 0;
  /// The universe of that name, also one that `GetUniversesAsync` leaves out. Null where there is none, and for
  /// anything but the name of a single folder.
  virtual Task<std::shared_ptr<IUniverseInfo>> GetUniverseAsync(QString name) = 0;
  /// Makes a universe of that name, or gives the one that is there.
  virtual Task<std::shared_ptr<IUniverseInfo>> CreateUniverseAsync(QString name) = 0;
  /// Stands for "no universe", and has no folder. `GetOrCreateEmptyUniverseAsync` gives it one, for its projects.
  virtual std::shared_ptr<IUniverseInfo> EmptyUniverse() = 0;
  virtual Task<std::shared_ptr<IUniverseInfo>> GetOrCreateEmptyUniverseAsync() = 0;

  /// What the side files in its root folder say; null where it has none.
  virtual Task<std::shared_ptr<const Core::MetadataContainer>> ReadMetadataAsync() = 0;
  /// The settings in the source's root folder. Never null: empty where it has none, or where they cannot be read.
  virtual Task<std::shared_ptr<Core::MetadataContainer>> ReadSettingsAsync() = 0;
  /// Forgets what the source remembers of a cloud's folders, so that they are read anew.
  virtual void Invalidate() = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IUniverseSource, Sdk::SourceAvailability, Sdk::UniverseOrigin;
}
