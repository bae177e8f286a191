#include "Ivra.UI.Editor/Properties/RootItemEditorPropertiesViewModel.h"

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Ivra.UI.Editor/Items/DoAction.h"

namespace Ivra::UI::Editor {

BackgroundImageViewModel::BackgroundImageViewModel(std::shared_ptr<RootItemEditor> root, BackgroundImage image)
    : _root(std::move(root)), _image(std::move(image)) {
  SetFile(PictureSource(_image.File));
  SetLabel(_image.Info->Ratio == 0 ? Res::Get("Editor.Background.Default") : _image.Info->Label);
}

RelayCommand* BackgroundImageViewModel::DeleteCommand() {
  return GetCheckCommand("Editor.Background.Delete", [this] {
    return _root->CreateSetBackgroundImageFileAction(*_image.Info, nullptr)->DoAsync();
  });
}

RelayCommand* BackgroundImageViewModel::OpenExternalCommand() {
  return GetCheckCommand("Editor.Background.OpenExternal", [this] { return OpenNativeStoreItem(_image.File); });
}

RootItemEditorPropertiesViewModel::RootItemEditorPropertiesViewModel(std::shared_ptr<RootItemEditor> model)
    : _model(std::move(model)), _customPreview(MakeShared<ItemCustomPreviewEditorViewModel>(_model)) {
  read();
  _changes = _model->PropertyChanged.Subscribe([this](auto) { read(); });
}

void RootItemEditorPropertiesViewModel::read() {
  SetName(_model->Name());
  std::vector<std::shared_ptr<BackgroundImageViewModel>> images;
  for (const BackgroundImage& image : _model->BackgroundImages())
    images.push_back(MakeShared<BackgroundImageViewModel>(_model, image));
  _backgroundImages.Reset(images);
}

RelayCommand* RootItemEditorPropertiesViewModel::PickBackgroundFileCommand() {
  return GetCheckCommand("Editor.Background.Pick", [this] { return pickBackgroundAsync(); });
}

Task<> RootItemEditorPropertiesViewModel::pickBackgroundAsync() {
  const auto model = _model;
  const auto files = co_await Resolve<IPickerService>()->PickFilesAsync({".jpg", ".png"}, /*allowsMany=*/false);
  if (files.empty()) co_return;
  const auto file = FileAt(files.front());
  const auto* const kind = co_await RootItemEditor::GetBackgroundImageFileInfoAsync(file);
  if (!kind) throw ArgumentException(Res::Format("Editor.NoPicture", file->Name()));
  co_await DoWithProgressAsync(model->CreateSetBackgroundImageFileAction(*kind, file));
}

}  // namespace Ivra::UI::Editor
