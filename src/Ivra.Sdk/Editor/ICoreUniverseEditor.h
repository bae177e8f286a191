#pragma once
#include <QSizeF>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Sdk/Editor/IDoAction.h"

namespace Ivra::Core {
class Item;
class ItemMetadataContainer;
}  // namespace Ivra::Core

// What the universe editor shows to plug-ins: their views in its panes and on its surface get these.
namespace Ivra::Sdk {

class ICoreItemEditor;
class ICoreUniverseEditor;

/// Edits one item of a universe, or its root, and whatever lies in it. It stays the same while its item is renamed,
/// moved or read again, so hold the editor, and ask it for the rest.
class ICoreItemContainerEditor {
 public:
  virtual ~ICoreItemContainerEditor() = default;

  /// Null for the root, and for what is no longer in the universe.
  virtual std::shared_ptr<ICoreItemContainerEditor> Parent() const = 0;
  /// In the order in which the universe shows them, with those that it hides.
  virtual const ObservableCollection<std::shared_ptr<ICoreItemEditor>>& Children() const = 0;
  /// Null once the universe is closed.
  virtual std::shared_ptr<ICoreUniverseEditor> Universe() const = 0;

  virtual QString Name() const = 0;
  /// The item's identifier in its universe.
  virtual QString Path() const = 0;
  /// Read-only, and replaced by each change: write through an action.
  virtual const Core::ItemMetadataContainer& Metadata() const = 0;
  /// The nearest value that the item has for that key, as text.
  virtual std::optional<QString> MetadataText(const QString& key) const = 0;
  /// What `MetadataText` gives once the item's own value is removed.
  virtual std::optional<QString> InheritedMetadataText(const QString& key) const = 0;
  /// Can be undone. Without a value it removes the key, and an inherited value shows again.
  virtual std::shared_ptr<IDoAction> CreateSetMetadataAction(QString key, std::optional<QString> value) = 0;

  /// Raised after the item's settings were written or read again.
  Event<> MetadataTextChanged;
  /// Raised when the preview has to be asked for again.
  Event<> PreviewReset;
};

class ICoreItemEditor : public virtual ICoreItemContainerEditor {
 public:
  virtual std::shared_ptr<Core::Item> Item() const = 0;
  /// The size in which the editor's surface shows the item. It is fitted, and not stored.
  virtual void SetCustomSize(QSizeF size) = 0;
};

class ICoreUniverseEditor {
 public:
  virtual ~ICoreUniverseEditor() = default;

  /// Null unless exactly one is selected.
  virtual std::shared_ptr<ICoreItemContainerEditor> SelectedItem() const = 0;
  virtual void SetSelectedItem(const std::shared_ptr<ICoreItemContainerEditor>& editor) = 0;
  virtual std::shared_ptr<ICoreItemContainerEditor> DraggedItem() const = 0;
  /// Null for an item of another universe, and for the root.
  virtual std::shared_ptr<ICoreItemEditor> GetItemEditor(const Core::Item& item) const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ICoreItemContainerEditor, Sdk::ICoreItemEditor, Sdk::ICoreUniverseEditor;
}
