#include "Ivra.UI/Pages/Project/ProjectBackgroundViewModel.h"

#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::UI {
namespace {

QSizeF sizeOf(const IWorkspaceItemInstance& instance) {
  constexpr double height = 1080;
  if (instance.Item()->AllowAspectRatioModification) return {};
  return instance.DesiredSize().value_or(QSizeF(height * instance.AspectRatio(), height));
}

}  // namespace

void ProjectBackgroundViewModel::Initialize() {
  choosePicture();
  _subscriptions += Resolve<IUIService>()->FrameSizeChanged.Subscribe([this](QSize) {
    if (Resolve<IUIService>()->IsFullscreen()) choosePicture();  // The screen may have been turned.
  });
  Safe::Forget("loadBackgroundItemInstance", loadBackgroundItemInstanceAsync());
}

void ProjectBackgroundViewModel::choosePicture() {
  const Resource::List pictures = _project->BackgroundResources();
  const auto find = [&](const Core::MetadataInfo& info) {
    const auto found = std::ranges::find(pictures, &info, &Resource::MetadataInfo);
    return found == pictures.end() ? nullptr : *found;
  };
  const double ratio = Core::UI::BackgroundHelper::ScreenAspectRatio(*Resolve<IUIService>());
  const auto chosen = Core::UI::BackgroundHelper::GetBackgroundImage(find, ratio);
  SetPicture(PictureSource(chosen ? chosen->File() : nullptr));
}

Task<> ProjectBackgroundViewModel::loadBackgroundItemInstanceAsync() {
  const auto self = SharedFrom(this);
  const auto instance = WorkspaceItemInstance::From(_project->BackgroundItemInstance());
  if (!instance) co_return;
  co_await instance->PrepareAsync();
  if (instance->IsClosed() || instance->State() != ItemInstanceState::Prepared) co_return;
  const std::shared_ptr<QObject> viewModel = instance->GetOrCreateExtensionView();
  if (!viewModel) co_return;

  const auto measure = [this, shown = instance.get()] { SetItemSize(sizeOf(*shown)); };
  _subscriptions += instance->DesiredSizeChanged.Subscribe(measure);
  _subscriptions += instance->AspectRatioChanged.Subscribe(measure);
  _subscriptions += instance->Closed.Subscribe([this] { SetItem({}); });
  measure();
  SetItem({instance->View().Address.toString(), viewModel});
}

}  // namespace Ivra::UI
