#pragma once
#include <QRectF>

#include "Ivra.Sdk/Editor/ICoreUniverseEditor.h"

// A kind's own views in the universe editor. Their view-models implement these, are made for one item, and die with
// the view. They write settings through `CreateMetadataEditor` alone, so that each change can be undone.
namespace Ivra::Sdk {

/// The view-model of `ItemExtensionInfo::EditorPropertiesView`: what the properties pane has for that kind alone.
class IItemEditorPropertiesCustomView {
 public:
  virtual ~IItemEditorPropertiesCustomView() = default;
  /// Called once, before the view is made. The item's content may not have been read.
  virtual void Initialize(const std::shared_ptr<ICoreItemEditor>& editor) = 0;
};

/// The designer surface, as the view on it knows it.
class IItemEditorDesignerCustomViewHost {
 public:
  virtual ~IItemEditorDesignerCustomViewHost() = default;
  /// What is selected now: the item of the view, or something in it.
  virtual std::shared_ptr<ICoreItemContainerEditor> SelectedItem() const = 0;
  /// Offers what can be done with the tile of an item. `tile` is in pixels of the window.
  virtual void ShowItemLinkActionsFlyout(QRectF tile, const std::shared_ptr<ICoreItemEditor>& link) = 0;
};

/// The view-model of `ItemExtensionInfo::SetEditorDesignerCustomView`: how the designer surface shows such an item.
class IItemEditorDesignerCustomView {
 public:
  virtual ~IItemEditorDesignerCustomView() = default;
  /// Called once, before the view is made. The item's content may not have been read.
  virtual void Initialize(const std::shared_ptr<ICoreItemEditor>& editor,
                          const std::weak_ptr<IItemEditorDesignerCustomViewHost>& host) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IItemEditorDesignerCustomView, Sdk::IItemEditorDesignerCustomViewHost, Sdk::IItemEditorPropertiesCustomView;
}
