#pragma once
#include <QString>
#include <memory>

#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::Framework {
class IIvraFolder;
}

namespace Ivra::Core {

/// Names and numbers stand in users' projects.
enum class ItemRelativeOriginType {
  None,
  External,
  Universe,
  LocalToolbox,
  GlobalToolbox,
  Imported,
  Captured,
  Plugin,
  IntegratedToolbox,
};
constexpr auto NamesOf(ItemRelativeOriginType) {
  using enum ItemRelativeOriginType;
  return EnumNames<ItemRelativeOriginType>({
      {None, "None"},
      {External, "External"},
      {Universe, "Universe"},
      {LocalToolbox, "LocalToolbox"},
      {GlobalToolbox, "GlobalToolbox"},
      {Imported, "Imported"},
      {Captured, "Captured"},
      {Plugin, "Plugin"},
      {IntegratedToolbox, "IntegratedToolbox"},
  });
}

/// Where the items of one source come from. Their ids are relative to it.
struct ItemRelativeOrigin {
  ItemRelativeOriginType Type = ItemRelativeOriginType::None;
  QString GivenName;
  /// Null until the source has one.
  std::shared_ptr<Framework::IIvraFolder> Folder;

  /// The given name, or else the type's.
  QString Name() const;
  /// The folder's web address if it has one, else its path; empty without a folder.
  QString Path() const;
  bool IsToolbox() const;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ItemRelativeOrigin, Core::ItemRelativeOriginType;
}
