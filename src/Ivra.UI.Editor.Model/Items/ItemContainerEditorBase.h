#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/MetadataInfo.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Sdk/Editor/ICoreUniverseEditor.h"

namespace Ivra::UI::Editor {

class ItemEditor;
class ItemTemplate;
class UniverseEditor;

/// The picture that stands for an item.
struct ItemContainerEditorPreview {
  /// May be null.
  std::shared_ptr<ImageInfo> Image;
  /// The user's icon is shown as it is; anything else gets the usual frame.
  bool IsAutoLook = true;

  bool operator==(const ItemContainerEditorPreview&) const = default;
};

/// The editor of the universe's root or of one item in it. It says what there is, and makes the actions that change it;
/// an action does nothing before its `DoAsync`, and is refused there with the reason.
///
/// The item behind it is a new one after each change, read from the disk as any reader would: ask for it each time.
class ItemContainerEditorBase : public Framework::ObservableObject, public virtual ICoreItemContainerEditor {
 public:
  using Container = std::shared_ptr<ItemContainerEditorBase>;
  using Action = std::shared_ptr<IDoAction>;

  /// Null for null.
  static Container From(const std::shared_ptr<ICoreItemContainerEditor>& editor);

  // Its place.

  std::shared_ptr<ICoreItemContainerEditor> Parent() const final { return _parent.lock(); }
  Container ParentEditor() const { return _parent.lock(); }
  const ObservableCollection<std::shared_ptr<ICoreItemEditor>>& Children() const final { return _children; }
  std::vector<std::shared_ptr<ItemEditor>> ChildEditors() const;
  /// The children that a project shows in its bar, in their order.
  std::vector<std::shared_ptr<ItemEditor>> VisibleContent() const;
  std::shared_ptr<ICoreUniverseEditor> Universe() const final;
  std::shared_ptr<UniverseEditor> OwningUniverse() const { return _universe.lock(); }
  /// From the root down to this one.
  std::vector<Container> BreadCrumb() const;
  bool IsWithin(const ItemContainerEditorBase& ancestor) const;
  /// "Show/Films/Spring"
  QString UniverseRelativePath() const;
  /// "Show > Films > Spring"
  QString ToString() const;
  /// Of the universe's folder: all else is read with it.
  Task<> EnsureChildrenLoadedAsync() const;

  // What it edits.

  const std::shared_ptr<Core::Item>& EditedItem() const { return _item; }
  QString Name() const override { return _item->Name(); }
  QString Subname() const { return _item->Subname(); }
  QString Path() const final { return _item->Id(); }
  /// Of the file or folder that stands in its parent's folder: for a packed item its zip, for a link the link.
  const QString& ResourceName() const { return _resourceName; }
  /// Of that name: see `ResourceService::ExtensionOf`.
  QString ResourceExtension() const;
  QString ResourceStem() const { return _resourceName.chopped(ResourceExtension().size()); }
  /// Where that is. Empty for what lies in a zip or behind a link.
  FilePath DiskPath() const;
  QString ExtensionTypeId() const { return _item->TypeId(); }
  QString ExtensionTypeName() const { return _item->ExtensionInfo().ItemTypeName; }
  /// A path in the mini-language, or one character of the symbol font.
  virtual QString TypeIcon() const;
  Framework::Theme Theme() const { return _item->Theme(); }
  bool IsFolder() const { return _item->Resource()->Folder() != nullptr; }
  bool IsVisible() const { return _item->IsVisible(); }
  /// It stands for a file or folder elsewhere in the universe, which is edited there. Only the link can be deleted.
  bool IsLink() const;
  /// What lies in a zip, or behind a link, is only shown.
  bool IsEditable() const;
  bool AreChildrenEditable() const;
  /// By the numbers in front of their names.
  bool KeepsOrder() const;
  /// The designer surface of the item arranges its children.
  bool ManagedChildren() const;
  /// On whose surface it is shown: its own, unless an ancestor manages it. Null for the root.
  virtual std::shared_ptr<ItemEditor> DesignerHost() const = 0;

  // Its settings.

  const Core::ItemMetadataContainer& Metadata() const final { return _item->Metadata(); }
  std::optional<QString> MetadataText(const QString& key) const final;
  std::optional<QString> InheritedMetadataText(const QString& key) const final;
  /// Lines of "key = value": its own values, and those that it hands down.
  QString RawMetadataText() const;
  /// Null where it has none of that kind.
  std::shared_ptr<Resource> GetPreferedMetadataResource(const Core::MetadataInfo& kind) const;
  std::shared_ptr<IIvraFile> GetPreferedMetadataFile(const Core::MetadataInfo& kind) const;
  /// For new items in it.
  const std::vector<std::shared_ptr<ItemTemplate>>& ChildTemplates() const { return _childTemplates; }

  // Its picture.

  /// Empty until it is loaded.
  const ItemContainerEditorPreview& Preview() const { return _preview; }
  Task<> EnsurePreviewLoadedAsync();
  /// The user's own icon or preview, if there is one.
  ItemContainerEditorPreview GetCustomPreview() const;

  // Changes. All but the last can be undone.

  static bool IsValidName(const QString& name);
  static bool IsValidFolderName(const QString& name) { return IsValidName(name); }
  Action CreateRenameAction(QString name);
  /// The extension makes it a folder of a kind: "hidden".
  Action CreateAddNewFolderAction(QString name, const QString& extension = {});
  Action CreateAddFilesAction(std::vector<std::shared_ptr<IIvraStoreItem>> items);
  /// By default it is called as the template is.
  Action CreateAddNewItemFromTemplateAction(std::shared_ptr<IIvraStoreItem> source, QString name = {});
  Action CreateSetMetadataAction(QString key, std::optional<QString> value) final;
  /// What the text does not say, but `before` does, is removed. By default that is the `RawMetadataText` of then.
  Action CreateSetRawMetadataTextAction(QString text, std::optional<QString> before = {});
  /// Without a file, its icon and its preview go. A file called "icon" always becomes an icon.
  Action CreateSetCustomPreviewAction(std::shared_ptr<IIvraFile> file, bool asPreview);
  /// Makes its icon a preview, or its preview an icon. Without either it does nothing.
  Action CreateToggleCustomPreviewAutoLookAction();
  /// Reads the folder that it lies in again. Nothing that was done before can be undone afterwards.
  Action CreateRefreshAction();

  /// Opens its file or folder with the application that the desktop has for it.
  Task<> SystemLaunchAsync() const;

 protected:
  ItemContainerEditorBase(std::weak_ptr<UniverseEditor> universe, QString resourceName)
      : _universe(std::move(universe)), _resourceName(std::move(resourceName)) {}

 private:
  friend class UniverseEditor;

  void setItem(const std::shared_ptr<Core::Item>& item, const Resource::List& sideFiles);
  void resetPreview();

  std::weak_ptr<UniverseEditor> _universe;
  std::weak_ptr<ItemContainerEditorBase> _parent;
  ObservableCollection<std::shared_ptr<ICoreItemEditor>> _children;
  QString _resourceName;
  std::shared_ptr<Core::Item> _item;
  std::vector<std::shared_ptr<ItemTemplate>> _childTemplates;
  ItemContainerEditorPreview _preview;
  std::shared_ptr<Core::Item> _previewedItem;
  bool _hasOwnPicture = false;
};

}  // namespace Ivra::UI::Editor
