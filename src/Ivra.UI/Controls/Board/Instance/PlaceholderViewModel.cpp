#include "Ivra.UI/Controls/Board/Instance/PlaceholderViewModel.h"

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Items/IImageExtension.h"

namespace Ivra::UI {
namespace {

constexpr auto view = "qrc:/Ivra/UI/Controls/Board/Instance/PlaceholderView.qml";
constexpr QSizeF cardSize{400, 400};
constexpr Milliseconds usualWait = 500ms;  // Most copies are there by then, and need no second decoding.

QString nameOf(ItemState state) {
  constexpr std::array names{"None", "Setup", "Loading", "Loaded", "Preparing", "Prepared", "Error"};
  return Res::Get(QString("ItemState.") + names.at(static_cast<size_t>(state)));
}

/// What the instance's picture is being copied from, or null.
std::shared_ptr<ImageInfo> originalOf(const IWorkspaceItemInstance& instance) {
  const Item& item = *instance.Instance()->Item();
  const auto project = Core::UI::Project::From(instance.Project());
  if (!project || !item.Extension<Sdk::IImageExtension>()) return nullptr;
  for (const auto* source : project->ItemImportSources())
    if (const auto original = source->OriginalOf(item)) return ImageInfo::Of(original);
  return nullptr;
}

}  // namespace

Framework::UI::HostedView PlaceholderViewModel::Preparing(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  const auto made = MakeShared<PlaceholderViewModel>();
  made->SetAccentColor(instance->Theme().DarkColor);
  made->report(*instance->Instance(), {}, {});
  instance->SetDesiredSize(cardSize);
  Safe::Forget("Initialize", followAsync(made, instance));
  return {view, made};
}

Framework::UI::HostedView PlaceholderViewModel::Error(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  const auto made = MakeShared<PlaceholderViewModel>();
  made->SetHasFailed(true);
  made->SetAction(instance->Instance()->Name());
  made->SetDetails(instance->ErrorDescription().isEmpty() ? Res::Get("Board.CannotShow")
                                                          : instance->ErrorDescription());
  instance->SetDesiredSize(cardSize);
  return {view, made};
}

Task<> PlaceholderViewModel::followAsync(std::weak_ptr<PlaceholderViewModel> self,
                                         std::shared_ptr<IWorkspaceItemInstance> instance) {
  co_await Yield();  // The board item is still being put together.
  if (self.expired()) co_return;
  const auto report = [self, weak = std::weak_ptr(instance->Instance())](const QString& details,
                                                                         std::optional<double> fraction) {
    if (const auto shown = self.lock(); shown && !weak.expired()) shown->report(*weak.lock(), details, fraction);
  };
  try {
    const Task<> preparing = instance->PrepareAsync({.Receiver = report});
    Safe::Forget("ShowOriginal", showOriginalAsync(self, instance));
    co_await preparing;
    if (instance->State() == ItemInstanceState::Prepared) report({}, 1);
  } catch (const OperationCanceledException&) {
    instance->RequestClose();
  }
}

Task<> PlaceholderViewModel::showOriginalAsync(std::weak_ptr<PlaceholderViewModel> self,
                                               std::weak_ptr<IWorkspaceItemInstance> preparing) {
  co_await Delay(usualWait);
  const auto original = self.expired() || preparing.expired() ? nullptr : originalOf(*preparing.lock());
  if (!original || !co_await original->EnsureSizeLoadedAsync()) co_return;
  const auto shown = self.lock();
  const auto instance = preparing.lock();
  if (!shown || !instance || instance->State() != ItemInstanceState::Preparing) co_return;
  instance->SetAspectRatio(double(original->Size()->width()) / original->Size()->height());
  shown->SetPicture(GetImageSource(original));
}

void PlaceholderViewModel::report(const IItemInstance& instance, const QString& details,
                                  std::optional<double> fraction) {
  SetAction(nameOf(instance.Item()->State()) + ' ' + instance.Name());
  SetDetails(details);
  if (!fraction || std::isnan(*fraction)) return;
  SetProgress(std::clamp(*fraction, 0.0, 1.0));
  SetProgressString(Framework::FormatValue(Progress(), u"P0", Res::GetCurrentCulture()));
}

}  // namespace Ivra::UI
