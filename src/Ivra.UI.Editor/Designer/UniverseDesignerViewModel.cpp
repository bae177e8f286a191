#include "Ivra.UI.Editor/Designer/UniverseDesignerViewModel.h"

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Geometry.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI.Editor.Model/EditorService.h"

namespace Ivra::UI::Editor {

// A tile.

DesignerRootItemLinkViewModel::DesignerRootItemLinkViewModel(std::shared_ptr<ItemEditor> model)
    : _model(std::move(model)) {
  Present(*_model->Item());
  _subscriptions += _model->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name.empty()) refresh();
  });
  _subscriptions += _model->PreviewReset.Subscribe([this] { refresh(); });
}

void DesignerRootItemLinkViewModel::OnLoaded() {
  _isLoaded = true;
  refresh();
}

void DesignerRootItemLinkViewModel::refresh() {
  if (_isLoaded)
    Safe::Forget(ShowAsync(_model->Item()));
  else
    Present(*_model->Item());
}

// The surface.

UniverseDesignerViewModel::UniverseDesignerViewModel(std::shared_ptr<UniverseEditor> universe)
    : _universe(std::move(universe)) {}

void UniverseDesignerViewModel::Start() {
  update();
  onSelected();
  _subscriptions += _universe->SelectedItems()->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name == "Single") onSelected();
  });
  const auto& root = _universe->RootItem();
  _subscriptions += _universe->PropertyChanged.Subscribe([this](auto) { SetTheme(_universe->Theme()); });
  _subscriptions += root->PropertyChanged.Subscribe([this](auto) { scheduleUpdate(); });
  _subscriptions += root->Children().CollectionChanged.Subscribe([this](const auto&) { scheduleUpdate(); });
}

void UniverseDesignerViewModel::onSelected() {
  const auto selected = _universe->SelectedItems()->Single();
  const std::shared_ptr<ItemEditor> host = selected ? selected->DesignerHost() : nullptr;
  if (host != _selected->Model()) _selected->Show(host, WeakFrom(this));
}

void UniverseDesignerViewModel::scheduleUpdate() {
  if (std::exchange(_isOutdated, true)) return;
  Framework::PostHome([self = WeakFrom(this)] {
    if (const auto surface = self.lock()) surface->update();
  });
}

void UniverseDesignerViewModel::update() {
  _isOutdated = false;
  _children.Clear();
  const auto root = _universe->RootItem();
  if (!root) return;
  for (const auto& child : root->ChildEditors())  // Any of them may be hidden or shown by its settings.
    _children += child->PropertyChanged.Subscribe([this](std::string_view name) {
      if (name.empty()) scheduleUpdate();
    });
  _rootItemLinks.Show(root->VisibleContent());
  SetTheme(_universe->Theme());
  if (const auto background = root->BackgroundItem(); background != _backgroundItem->Model())
    _backgroundItem->Show(background, WeakFrom(this));
  SetHasBackgroundItem(_backgroundItem->Model() != nullptr);
  updateBackgroundImage();
}

void UniverseDesignerViewModel::updateBackgroundImage() {
  const auto root = _universe->RootItem();
  const auto file = root ? root->GetPreferedBackgroundImageFile(Framework::GetAspectRatio(Size())) : nullptr;
  SetBackgroundImage(file ? PictureSource(file) : PictureSource());
}

// The screen that it stands for.

QSizeF UniverseDesignerViewModel::Size() const { return Resolve<IEditorService>()->CurrentDesignerSize().Size(); }

QStringList UniverseDesignerViewModel::DesignerSizes() const {
  QStringList names;
  for (const DesignerSize& size : Resolve<IEditorService>()->DesignerSizes()) names << size.ToString();
  return names;
}

int UniverseDesignerViewModel::CurrentDesignerSize() const {
  const auto service = Resolve<IEditorService>();
  return static_cast<int>(IndexOf(service->DesignerSizes(), service->CurrentDesignerSize()));
}

void UniverseDesignerViewModel::ChooseDesignerSize(int index) {
  const auto service = Resolve<IEditorService>();
  service->SetCurrentDesignerSize(service->DesignerSizes().at(index));
  RaisePropertiesChanged(&UniverseDesignerViewModel::sizeChanged,
                         &UniverseDesignerViewModel::currentDesignerSizeChanged);
  updateBackgroundImage();
}

// The tiles' menu.

void UniverseDesignerViewModel::OnLinkClicked(int index, QRectF tile) {
  ShowItemLinkActionsFlyout(tile, _rootItemLinks[index]->Model());
}

void UniverseDesignerViewModel::ShowItemLinkActionsFlyout(QRectF tile, const std::shared_ptr<ICoreItemEditor>& link) {
  _currentItemLink = MakeShared<ItemCustomPreviewEditorViewModel>(ItemContainerEditorBase::From(link));
  Q_EMIT menuRequested(tile, _currentItemLink->MenuEntries());
}

}  // namespace Ivra::UI::Editor
