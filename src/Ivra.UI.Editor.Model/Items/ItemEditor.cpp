#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::UI::Editor {
namespace {

constexpr Logger logger{"ItemEditor"};

/// Smaller sizes grow too.
QSizeF FitDesigner(QSizeF size) { return size.scaled(600, 600, Qt::KeepAspectRatio); }

}  // namespace

std::shared_ptr<ItemEditor> ItemEditor::From(const std::shared_ptr<ICoreItemContainerEditor>& editor) {
  return std::dynamic_pointer_cast<ItemEditor>(editor);
}

std::shared_ptr<ItemEditor> ItemEditor::DesignerHost() const {
  const auto parent = ParentEditor();
  return parent && parent->ManagedChildren() ? parent->DesignerHost() : From(BreadCrumb().back());
}

QSizeF ItemEditor::DesignerSize() const {
  return _customSize ? *_customSize : _measuredSize ? *_measuredSize : Item()->GetIdealSize();
}

void ItemEditor::SetCustomSize(QSizeF size) {
  _customSize = FitDesigner(size);
  notifySubscribers("DesignerSize");
}

Task<> ItemEditor::RefreshRenderedImageAsync() {
  const auto self = SharedFrom(this);
  _renderedImage = co_await renderAsync();
  notifySubscribers("RenderedImage");
}

Task<std::shared_ptr<ImageInfo>> ItemEditor::renderAsync() {
  const auto self = SharedFrom(this);
  try {
    Core::Item::List items = Item()->AllContentItems();
    items.insert(items.begin(), Item());
    std::shared_ptr<ImageInfo> image;
    for (const auto& item : items)
      if (!image) image = co_await item->GetExtensionPreviewAsync();
    if (image && !Item()->DesiredSize && co_await image->EnsureSizeLoadedAsync()) {
      _measuredSize = FitDesigner(*image->Size());
      notifySubscribers("DesignerSize");
    }
    co_return image;
  } catch (const std::exception&) {
    logger.Warn("Failed to render " + ToString(), std::current_exception());
    co_return nullptr;
  }
}

std::shared_ptr<DoubleOrPercentMetadataEditor> ItemEditor::DesiredWidth() { return sizeEditor("desiredWidth"); }
std::shared_ptr<DoubleOrPercentMetadataEditor> ItemEditor::DesiredHeight() { return sizeEditor("desiredHeight"); }

std::shared_ptr<DoubleOrPercentMetadataEditor> ItemEditor::sizeEditor(const QString& key) {
  auto editor = std::make_shared<DoubleOrPercentMetadataEditor>(SharedFrom(this), key);
  editor->MinAbsolute = 80;
  editor->MaxAbsolute = 6000;
  editor->MinPercent = 0.05;
  editor->MaxPercent = 2;
  return editor;
}

bool ItemEditor::CanMoveTo(const ItemContainerEditorBase& target) const {
  return IsEditable() && !IsLink() && target.AreChildrenEditable() && &target != ParentEditor().get() &&
         !target.IsWithin(*this);
}

bool ItemEditor::CanMoveBy(int offset) const {
  const auto parent = ParentEditor();
  if (!parent || !parent->KeepsOrder()) return false;
  const auto siblings = OrderedChildren(*parent);
  const auto self = std::ranges::find(siblings, this, &std::shared_ptr<ItemEditor>::get);
  if (self == siblings.end()) return false;
  const ptrdiff_t place = self - siblings.begin() + offset;
  return place >= 0 && place < std::ssize(siblings);
}

std::vector<std::shared_ptr<ItemEditor>> OrderedChildren(const ItemContainerEditorBase& container) {
  auto children = container.VisibleContent();
  std::erase_if(children, [](const auto& child) { return child->IsLink(); });
  return children;
}

}  // namespace Ivra::UI::Editor
