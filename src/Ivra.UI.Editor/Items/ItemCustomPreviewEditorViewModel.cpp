/*
 * Shows and changes the picture that an item has been given. The model holds the truth: commands
 * create and run actions on it, and its `PreviewReset` makes the properties here be read again, so
 * no command sets them itself. Picking, pasting and deleting go through `setAsync`, where a null
 * file stands for removal and the flag tells a preview from an icon.
 */
#include "Ivra.UI.Editor/Items/ItemCustomPreviewEditorViewModel.h"

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Core/Clipboard/ClipboardService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Ivra.UI.Editor/Items/DoAction.h"

namespace Ivra::UI::Editor {

ItemCustomPreviewEditorViewModel::ItemCustomPreviewEditorViewModel(ItemsSelection::Element model)
    : _model(std::move(model)) {
  initializeCustomPreview();
  _subscriptions += _model->PreviewReset.Subscribe([this] { initializeCustomPreview(); });
  // What the clipboard holds decides whether pasting is enabled, so a change there is raised
  // although nothing changed here.
  _subscriptions +=
      Resolve<ClipboardService>()->CanPasteAsImageChanged.Subscribe([this] { RaiseAllPropertyChanged(); });
}

void ItemCustomPreviewEditorViewModel::initializeCustomPreview() {
  const ItemContainerEditorPreview custom = _model->GetCustomPreview();
  _file = custom.Image ? custom.Image->StorageFile() : nullptr;
  SetCustomPreview(Core::GetImageSource(custom.Image));
  SetCustomPreviewAutoLook(custom.IsAutoLook);
  // Follows the file rather than the image: opening, deleting and toggling are enabled by it, and
  // opening needs `_file`.
  SetHasCustomPreview(_file != nullptr);
}

Task<> ItemCustomPreviewEditorViewModel::setAsync(std::shared_ptr<IIvraFile> file, bool asPreview) {
  return DoWithProgressAsync(_model->CreateSetCustomPreviewAction(std::move(file), asPreview));
}

RelayCommand* ItemCustomPreviewEditorViewModel::PickCustomPreviewFileCommand() {
  return GetCheckCommand("Editor.Preview.Pick", [this]() -> Task<> {
    const auto files = co_await Resolve<IPickerService>()->PickFilesAsync({".jpg", ".jpeg", ".png", ".webp"}, false);
    // An empty list means that nothing was picked, and the picture stays. The new one keeps the
    // present kind: an icon is replaced by an icon, while the first picture of an item becomes a
    // preview, as the flag is true without one.
    if (!files.empty()) co_await setAsync(FileAt(files.front()), CustomPreviewAutoLook());
  });
}

RelayCommand* ItemCustomPreviewEditorViewModel::ClipboardToCustomPreviewFileCommand() {
  const auto paste = [this]() -> Task<> {
    // The clipboard may have changed since the command was enabled, so there may be no file, and
    // then nothing is set. A pasted image becomes a preview even where an icon was.
    if (const auto file = co_await Resolve<ClipboardService>()->GetContentAsTempImageFileAsync())
      co_await setAsync(file, /*asPreview=*/true);
  };
  return GetCheckCommand("Editor.Preview.Paste", paste,
                         {.CanExecute = [] { return Resolve<ClipboardService>()->CanPasteAsImage(); }});
}

// Opens the file that `initializeCustomPreview` read last; it isn't null while the command is
// enabled.
RelayCommand* ItemCustomPreviewEditorViewModel::OpenCustomPreviewFileCommand() {
  return GetCheckCommand("Editor.Preview.OpenExternal", [this] { return OpenNativeStoreItem(_file); },
                         {.CanExecute = [this] { return HasCustomPreview(); }});
}

RelayCommand* ItemCustomPreviewEditorViewModel::DeleteCustomPreviewFileCommand() {
  return GetCheckCommand("Editor.Preview.Delete", [this] { return setAsync(nullptr, /*asPreview=*/false); },
                         {.CanExecute = [this] { return HasCustomPreview(); }});
}

RelayCommand* ItemCustomPreviewEditorViewModel::ToggleCustomPreviewAutoLookCommand() {
  return GetCheckCommand("Editor.Preview.AutoLook.Toggle",
                         [this] { return _model->CreateToggleCustomPreviewAutoLookAction()->DoAsync(); },
                         {.CanExecute = [this] { return HasCustomPreview(); }});
}

RelayCommand* ItemCustomPreviewEditorViewModel::SelectItemCommand() {
  return GetCheckCommand("Editor.Item.Select", [this] {
    // An item may have no owning universe, and then there is no selection to change.
    if (const auto universe = _model->OwningUniverse()) universe->SetSelectedItem(_model);
  });
}

QVariantList ItemCustomPreviewEditorViewModel::MenuEntries() {
  QVariantList entries{MenuEntry(Res::Get("Editor.ItemLink.Show"), "edit", SelectItemCommand()),
                       MenuEntry(Res::Get("Editor.SelectNewImageFile"), "image", PickCustomPreviewFileCommand()),
                       MenuEntry(Res::Get("Editor.PasteImage"), "content_paste", ClipboardToCustomPreviewFileCommand()),
                       MenuEntry(Res::Get("Editor.OpenExternal"), "open_in_new", OpenCustomPreviewFileCommand())};
  const auto universe = _model->OwningUniverse();
  // The switch between preview and icon is offered only for direct children of the root: with A in
  // the root and B in A, A has it and B doesn't. The box is checked for a preview.
  if (universe && _model->ParentEditor() == universe->RootItem())
    entries << MenuEntry(Res::Get("Editor.AutomaticSizeAndGradient"),
                         CustomPreviewAutoLook() ? "check_box" : "check_box_outline_blank",
                         ToggleCustomPreviewAutoLookCommand());
  // Appended last, so that deleting stays at the end with or without the switch.
  return entries << MenuEntry(Res::Get("Editor.DeleteImage"), "delete", DeleteCustomPreviewFileCommand());
}

}  // namespace Ivra::UI::Editor
