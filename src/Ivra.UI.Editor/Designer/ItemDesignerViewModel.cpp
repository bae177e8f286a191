#include "Ivra.UI.Editor/Designer/ItemDesignerViewModel.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor/Items/ExtensionViewHelper.h"
#include "Ivra.UI.Editor/Items/Icon.h"

namespace Ivra::UI::Editor {

void ItemDesignerViewModel::Show(const std::shared_ptr<ItemEditor>& model, const Host& host) {
  _rendering.Stop();
  _subscriptions.Clear();
  _model = model;
  SetZoomed(false);
  SetImageSource({});
  SetFailure({});
  SetIsVisible(false);
  SetExtensionView({});
  if (!model) return;

  _subscriptions += model->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name != "RenderedImage") read();
  });
  if (const Sdk::ViewInfo& own = model->DesignerExtensionView()) {
    SetExtensionView(CreateCustomView<IItemEditorDesignerCustomView>(
        own, [&](auto& view) { view.Initialize(model, host); }, ClassLogger()));
  } else {
    _subscriptions += model->PreviewReset.Subscribe([this] { Safe::Forget(renderAsync()); });
    Safe::Forget(renderAsync());
  }
  read();
}

void ItemDesignerViewModel::read() {
  SetName(_model->Name());
  SetIcon(ValidIcon(_model->TypeIcon()));
  SetSize(_model->DesignerSize());
  SetCornerRadius(Core::IsBackground(*_model->Item()) ? 0 : 8);
  SetIsVisible(_model->IsVisible());
}

Task<> ItemDesignerViewModel::renderAsync() {
  const auto self = SharedFrom(this);
  const auto model = _model;
  const std::stop_token run = _rendering.Restart();
  co_await model->RefreshRenderedImageAsync();
  if (run.stop_requested()) co_return;
  SetFailure({});
  SetImageSource(Core::GetImageSource(model->RenderedImage()));
  if (!model->RenderedImage()) co_await explainAsync(run);
}

void ItemDesignerViewModel::OnPictureFailed() {
  if (_model) Safe::Forget(explainAsync(_rendering.Restart()));
}

/// Items know what is wrong with them once they were prepared.
Task<> ItemDesignerViewModel::explainAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  const auto item = _model->Item();
  co_await item->EnsurePreparedAsync({.CancellationToken = run});
  if (run.stop_requested()) co_return;
  if (item->State() == ItemState::Error)
    SetFailure(item->ErrorDescription().isEmpty() ? Res::Get("Editor.CannotShow") : item->ErrorDescription());
  else if (!ImageSource().IsEmpty())
    SetFailure(Res::Get("Editor.CannotShow"));
}

RelayCommand* ItemDesignerViewModel::ToggleZoomCommand() {
  return GetCheckCommand({}, [this] { SetZoomed(!Zoomed()); });
}

}  // namespace Ivra::UI::Editor
