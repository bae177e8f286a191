#include "Ivra.UI/Controls/Board/ContentHost.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/Annotation/AnnotationView.h"
#include "Ivra.UI/Controls/Board/Instance/PlaceholderViewModel.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"ContentHost"};

}  // namespace

ContentHost::ContentHost(QObject& owner, const std::shared_ptr<IWorkspaceItemInstance>& instance,
                         std::function<void()> onClosed)
    : _instance(WorkspaceItemInstance::From(instance)), _closing(instance->Closed.Subscribe(std::move(onClosed))) {
  setParent(&owner);
  QQmlEngine::setContextForObject(this, qmlContext(&owner));
}

bool ContentHost::Update(double cornerRadius) {
  if (std::exchange(_shownState, _instance->State()) == _instance->State()) return false;
  const Framework::UI::HostedView view = viewOfState();
  SetContent(view);
  if (!View()) {
    if (ViewHost::View()) logger.Error("The root of " + view.Address + " is no ItemView");
    SetContent(PlaceholderViewModel::Error(_instance));
  }
  _inkSurface.clear();
  if (View()) View()->SetRadius(static_cast<float>(cornerRadius));
  Safe::Run("Could not create annotation view", [this] { AnnotationView::AttachTo(View(), _instance); });
  return true;
}

Framework::UI::HostedView ContentHost::viewOfState() {
  if (_shownState == ItemInstanceState::Setup || _shownState == ItemInstanceState::Preparing)
    return PlaceholderViewModel::Preparing(_instance);
  if (_shownState != ItemInstanceState::Prepared) return {};
  const std::shared_ptr<QObject> viewModel = _instance->GetOrCreateExtensionView();
  if (!viewModel) return {};
  return {_instance->View().Address.toString(), viewModel};
}

void ContentHost::Fit(QSizeF item, int orientation) {
  setSize(orientation % 180 == 0 ? item : item.transposed());
  setPosition({(item.width() - width()) / 2, (item.height() - height()) / 2});
  setRotation(orientation);
}

IInkSurface* ContentHost::InkSurface() {
  if (!_inkSurface) {
    const std::vector<IInkSurface*> found = FindChildrenImplementing<IInkSurface>(View());
    if (!found.empty()) _inkSurface = dynamic_cast<QQuickItem*>(found.front());
  }
  return dynamic_cast<IInkSurface*>(_inkSurface.data());
}

}  // namespace Ivra::UI
