#pragma once
#include <QUrl>

#include "Ivra.Core/Items/ItemCapabilities.h"
#include "Ivra.Core/Items/ItemRelativeOrigin.h"
#include "Ivra.Core/Items/SharedRun.h"
#include "Ivra.Core/Metadata/ItemMetadataContainer.h"
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Sdk/Items/IItemSource.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::Core {

class FileMaskInfo;
class ImageInfo;
class Resource;

/// An item goes down this list. A step that all its waiters have given up leaves the state that it found.
enum class ItemState { None, Setup, Loading, Loaded, Preparing, Prepared, Error };

/// What a source says about an item that it sets up.
struct ItemSetup {
  QString Id;
  /// Null stands for the unknown kind.
  std::shared_ptr<const Sdk::ItemExtensionInfo> ExtensionInfo;
  std::weak_ptr<const Sdk::IItemSource> Source;
  std::shared_ptr<Sdk::IItemLoader> Loader;
  std::shared_ptr<Item> Parent;
  std::shared_ptr<Core::Resource> Resource;
};

/// One piece of content: a file, a folder, a link, or something that a plug-in makes up. All instances that show it
/// share it. It owns its children, and knows its parent and its source weakly.
class Item final : public ItemCapabilities, public IMetadataOwner, public std::enable_shared_from_this<Item> {
 public:
  using List = std::vector<std::shared_ptr<Item>>;
  using MetadataFactory = std::function<std::unique_ptr<ItemMetadataContainer>(const Item&)>;

  Item();
  explicit Item(const MetadataFactory& createMetadata);
  ~Item();

  /// Called once, before any other use. Creates the extension; if that fails, the item is in its error state.
  void Setup(ItemSetup setup);
  /// For a loader that has brought the file into being. What is empty or null stays as it was.
  void SetResource(const QString& id, std::shared_ptr<Core::Resource> resource);

  // What it is.

  /// Unique within its source: "chapter 1/intro.pdf".
  const QString& Id() const override { return _id; }
  QString Name() const override;
  /// For the extension; wins over the metadata and the file's name.
  void SetName(const QString& name) { _name = name; }
  QString Subname() const;
  bool IsVisible() const;
  /// Null where no file or folder is behind it.
  const std::shared_ptr<Core::Resource>& Resource() const { return _resource; }
  /// Of the type `None` once the source is gone.
  ItemRelativeOrigin RelativeOrigin() const;
  /// "Image 'Sunset'", for the log.
  QString ToString() const;

  /// Its settings, with those that its ancestors hand down.
  ItemMetadataContainer& Metadata() const { return *_metadata; }
  /// What its data file holds.
  MetadataContainer& Data() const;

  /// Empty if it has none.
  QUrl PublicWebUrl() const;
  void SetPublicWebUrl(const QUrl& url);
  bool CanExport() const;

  // Its kind.

  const Sdk::ItemExtensionInfo& ExtensionInfo() const;
  QString TypeId() const;
  QString TypeName() const;

  /// Null if it is no `T`, or could not be created. The handle keeps the item.
  template <class T = Sdk::IItemExtension>
  std::shared_ptr<T> Extension() const {
    T* const extension = dynamic_cast<T*>(_extension.get());
    return extension ? std::shared_ptr<T>(shared_from_this(), extension) : nullptr;
  }

  // Its family.

  std::shared_ptr<Item> Parent() const { return _parent.lock(); }
  /// Filled by its source, or by an extension that handles it.
  ObservableCollection<std::shared_ptr<Item>>& Content() { return _content; }
  const ObservableCollection<std::shared_ptr<Item>>& Content() const { return _content; }
  List VisibleContent() const;
  /// All descendants, each after its own.
  List AllContentItems() const;
  /// Empties the whole tree below it. Fails unless the content is handled by the extension.
  void ClearContent();
  /// Set by an extension that presents the children itself.
  bool ContentHandledByExtension = false;

  /// The item that a link in this one names: a relative path, or an absolute one that leads through the source's
  /// root folder. With `lookEverywhere`, a file of that name anywhere in the source will do.
  std::shared_ptr<Item> TryFindRelativeItem(const QString& path, bool lookEverywhere = false) const;

  // Its looks.

  /// Its own, else by the nearest "themeColor" up the tree, else its parent's, else the default.
  Framework::Theme Theme() const;
  void SetTheme(const Framework::Theme& theme) { _theme = std::make_unique<Framework::Theme>(theme); }
  void SetThemeColor(QColor color, bool keepLightness = false) { SetTheme(Framework::Theme(color, keepLightness)); }

  /// Each may be null, and is until it is loaded. An item with an icon of its own loads no preview.
  std::shared_ptr<ImageInfo> Preview() const;
  const std::shared_ptr<ImageInfo>& Icon() const { return _icon; }
  const std::shared_ptr<const FileMaskInfo>& UIMask() const { return _mask; }
  /// The icon that its extension, or else its kind, gives it. May be empty.
  QString ExtensionIcon() const;
  /// The picture that its extension, or else its kind, gives it, whatever its side files are. May be null.
  Task<std::shared_ptr<ImageInfo>> GetExtensionPreviewAsync() const;

  // Its life. Each step runs once, however many wait, and none fails: look at the state afterwards.
  // A waiter whose token stops gets "cancelled"; the step goes on for the others.

  ItemState State() const { return _state; }
  const QString& ErrorDescription() const { return _errorDescription; }
  void OnError(const QString& message);

  /// Runs the loader, and downloads what lies in a cloud.
  Task<> EnsureLoadedAsync(ItemProgressInfo progress = {});
  /// Loads it and its preview, lets the extension prepare, and settles the capabilities.
  Task<> EnsurePreparedAsync(ItemProgressInfo progress = {}, bool allowStreaming = false);
  Task<> EnsurePreviewLoadedAsync();
  /// Runs the extension's `IBackgroundPreparation`, if it has one, at every call.
  Task<> EnsureExtensionFullyPreparedAsync(ItemProgressInfo progress = {});

 private:
  const ItemMetadataContainer* ParentMetadata() const override;

  void setUpExtension();
  void inheritFromStore();
  void clearTree();
  QString themeText() const;

  Task<> loadAsync(ItemProgressInfo progress);
  Task<> downloadAsync(ItemProgressInfo progress);
  Task<> prepareAsync(ItemProgressInfo progress);
  Task<> setMaskAsync();
  Task<> initPreviewAsync();

  QString _id;
  std::optional<QString> _name;
  std::shared_ptr<const Sdk::ItemExtensionInfo> _extensionInfo;
  std::weak_ptr<const Sdk::IItemSource> _source;
  std::shared_ptr<Sdk::IItemLoader> _loader;
  std::weak_ptr<Item> _parent;
  std::shared_ptr<Core::Resource> _resource;
  ObservableCollection<std::shared_ptr<Item>> _content;
  std::unique_ptr<ItemMetadataContainer> _metadata;
  mutable std::unique_ptr<MetadataContainer> _data;  // Made at the first request: few items have data.

  mutable std::unique_ptr<const Framework::Theme> _theme;  // Few items have one, and it is large.
  std::shared_ptr<ImageInfo> _preview;
  std::shared_ptr<ImageInfo> _icon;
  std::shared_ptr<const FileMaskInfo> _mask;

  ItemState _state = ItemState::None;
  bool _allowStreaming = false;
  std::optional<TaskSource<>> _download;  // Of what could be streamed: its end, or that nobody need wait for it.
  QString _errorDescription;
  SharedRun _loading;
  SharedRun _preparing;
  SharedRun _previewing;

  std::unique_ptr<Sdk::IItemExtension> _extension;  // Last, so that it ends while the rest still stands.
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::Item, Core::ItemState;
}
