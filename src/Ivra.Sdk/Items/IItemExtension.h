#pragma once
#include <QColor>
#include <memory>
#include <optional>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

namespace Ivra::Framework {
class IIvraFile;
}
namespace Ivra::Core {
class ImageInfo;
class Item;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

/// What a kind adds to each of its items. Override what differs from the defaults.
/// The item owns its extension, and a handle on either keeps both.
class IItemExtension {
 public:
  virtual ~IItemExtension() = default;

  /// Sets capabilities, sizes, the name and default metadata. Runs for every item of a universe as that opens, before
  /// side files are attached: keep it cheap, and read nothing.
  virtual void Setup(Core::Item&) {}

  /// Reads the content, once the item's files are at hand. A failure puts the item into its error state.
  /// Runs once; again only if it gave up because the token had stopped.
  virtual Task<> PrepareAsync(ItemProgressInfo) { return CompletedTask(); }

  /// Somebody has put the item on a board: what still waits behind the previews of others comes first.
  virtual void Hurry() {}

  /// An icon that depends on the item, as `ItemExtensionInfo::Icon`; empty for that of the kind.
  virtual QString ExtensionIcon() const { return {}; }

  /// A picture that depends on the item; null for `ItemExtensionInfo::Preview`. Asked where no side file gives an icon
  /// or a preview, also before the item is loaded.
  virtual Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() { co_return nullptr; }

  /// A handle on the item, which keeps this extension too: `SharedFrom(this)` rests on it. Not before `Setup`.
  std::shared_ptr<Core::Item> shared_from_this() const { return std::shared_ptr(_item); }

 protected:
  Core::Item& GetItem() const { return *shared_from_this(); }

 private:
  friend class Core::Item;
  std::weak_ptr<Core::Item> _item;
};

// An item's extension may also derive from any of the following classes.

/// For an extension that has more to prepare than showing its item needs: all pages of a document, say.
class IBackgroundPreparation {
 public:
  virtual ~IBackgroundPreparation() = default;
  /// Prepares what is still missing. Called once the item is loaded, any number of times.
  virtual Task<> EnsureFullyPreparedAsync(ItemProgressInfo progress) = 0;
};

/// For an extension whose item can be a project's background: it lends the project its picture and colour.
class IBackgroundImageProvider {
 public:
  virtual ~IBackgroundImageProvider() = default;
  virtual Task<std::optional<QColor>> GetBackgroundColorAsync() = 0;
  /// The file of the background picture, or null.
  virtual Task<std::shared_ptr<Framework::IIvraFile>> GetBackgroundImageSourceAsync() = 0;
};

/// Marks the kinds that the standby screen can play.
class IMediaExtension {
 public:
  virtual ~IMediaExtension() = default;
};

/// Marks the kinds whose items need no file: a project creates them on demand.
class IPluginItemExtension {
 public:
  virtual ~IPluginItemExtension() = default;
};

}  // namespace Ivra::Sdk
