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
  /// Tells it from its provider's other sources. May be empty.
  virtual QString RelativeId() const = 0;
  /// Those two, escaped: "Local/".
  virtual QString UId() const = 0;

  virtual QString Name() const = 0;
  virtual QString Description() const = 0;
  /// The heading under which it is listed.
  virtual QString Category() const = 0;
  /// The default theme, unless `ReadMetadataAsync` has found a colour of its own.
  virtual Framework::Theme Theme() const = 0;
  virtual SourceAvailability Availability() const = 0;
  virtual bool ReadOnly() const = 0;
  /// The settings name it as the one to begin with.
  virtual bool IsStartingSource() const = 0;

  /// The folder that holds its universes. Null while there is none.
  virtual Task<std::shared_ptr<Framework::IIvraFolder>> GetFolderAsync() = 0;
  virtual Task<std::shared_ptr<Framework::IIvraFolder>> GetOrCreateFolderAsync() = 0;

  virtual Task<std::vector<std::shared_ptr<IUniverseInfo>>> GetUniversesAsync() = 0;
  /// Also one that is not listed. Null where there is none, and for anything but one folder's name.
  virtual Task<std::shared_ptr<IUniverseInfo>> GetUniverseAsync(QString name) = 0;
  /// Takes the one that is there.
  virtual Task<std::shared_ptr<IUniverseInfo>> CreateUniverseAsync(QString name) = 0;
  /// The first has no folder; the second has one, for projects.
  virtual std::shared_ptr<IUniverseInfo> EmptyUniverse() = 0;
  virtual Task<std::shared_ptr<IUniverseInfo>> GetOrCreateEmptyUniverseAsync() = 0;

  /// What the side files in its root folder say; null where it has none.
  virtual Task<std::shared_ptr<const Core::MetadataContainer>> ReadMetadataAsync() = 0;
  /// Never null: empty where it has none, or they cannot be read.
  virtual Task<std::shared_ptr<Core::MetadataContainer>> ReadSettingsAsync() = 0;
  /// Forgets what it knows of a cloud's folders.
  virtual void Invalidate() = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IUniverseSource, Sdk::SourceAvailability, Sdk::UniverseOrigin;
}
