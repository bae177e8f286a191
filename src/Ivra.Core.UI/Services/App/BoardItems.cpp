#include "Ivra.Core.UI/Services/App/BoardItems.h"

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Sdk/Services/IRenderService.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};
constexpr int ThumbnailSize = 200;
/// So many entries of the history keep their pictures. Those of others are drawn again when somebody looks.
constexpr qsizetype keptThumbnails = 200;

Task<> updateThumbnailAsync(std::shared_ptr<IItemInstance> instance) {
  const auto renderer = TryResolve<IRenderService>();  // There is none without a window.
  if (!renderer) co_return;
  const QImage page = co_await renderer->RenderPageAsync(instance->CurrentPage(),
                                                         {.MaxSize = ThumbnailSize, .IncludeAttachedItems = true});
  if (!page.isNull()) ItemInstance::From(instance)->SetThumbnail(co_await ToPngAsync(page));
}

/// A picture that cannot be made keeps nobody from marking an item.
Task<> tryUpdateThumbnailAsync(std::shared_ptr<IItemInstance> instance) {
  if (const auto failure = co_await FailureOf(updateThumbnailAsync(instance)))
    logger.Error("Failed to render the thumbnail of " + ItemInstance::From(instance)->ToString(), failure);
}

/// What lies on a closed one may stay on the board, and is asked then.
Task<> closeAllAsync(std::shared_ptr<Project> project, BoardItems::Shown keep) {
  co_await Yield();
  QSet<QString> asked;
  if (keep) asked.insert(keep->Id());
  const auto isNext = [&](const BoardItems::Shown& shown) { return !asked.contains(shown->Id()); };
  for (;;) {
    const WorkspaceItemInstances all = project->Workspace().Snapshot();
    const auto next = std::ranges::find_if(all, isNext);
    if (next == all.end()) co_return;
    asked.insert((*next)->Id());
    try {
      (*next)->RequestClose();
    } catch (const std::exception&) {
      logger.Error("Failed to clear instance " + (*next)->Item()->Name(), std::current_exception());
    }
  }
}

}  // namespace

BoardItems::Shown BoardItems::ShowItem(const std::shared_ptr<Item>& item, ShownFrom from, JsonObject data) const {
  logger.Info("Show item requested " + item->ToString());
  if (const auto& resource = item->Resource();
      resource && item->Metadata().GetValue<QString>("table.viewer") == u"extern") {
    const bool isAddress = !resource->Uri.isEmpty() && !resource->StandIn;  // A relative link stands for its target.
    Safe::Forget(isAddress ? OpenNativeUrl(resource->Uri) : OpenNativeStoreItem(resource->StoreItem));
    return nullptr;
  }
  return _life.RequireProject()->GetOrCreateWorkspaceInstance(item, from, std::move(data));
}

BoardItems::Shown BoardItems::ShowNewItemInstance(const std::shared_ptr<Item>& item, ShownFrom from, JsonObject data,
                                                  const QString& pageId) const {
  return _life.RequireProject()->CreateWorkspaceInstance(item, from,
                                                         {.Data = std::move(data), .CurrentPageId = pageId});
}

BoardItems::Shown BoardItems::ShowItemInstance(const std::shared_ptr<IItemInstance>& instance, ShownFrom from) const {
  return _life.RequireProject()->GetOrCreateWorkspaceInstance(instance, from);
}

std::shared_ptr<IItemInstance> BoardItems::TryGetItemInstance(const QString& id) const {
  return _life.RequireProject()->TryGetItemInstance(id);
}

Task<BoardItems::Shown> BoardItems::DuplicateInstanceAndShowAsync(Shown original, ShownFrom from) const {
  co_return co_await _life.RequireProject()->DuplicateWorkspaceInstanceAsync(original, from);
}

Task<> BoardItems::CloseItemInstanceAsync(Shown shown) const {
  const auto closing = WorkspaceItemInstance::From(shown);
  try {
    const std::shared_ptr<Project> project = _life.RequireProject();
    // The history draws it anew once somebody looks. An item that may never load keeps its thumbnail from before.
    if (closing->State() == ItemInstanceState::Prepared) ItemInstance::From(closing->Instance())->SetThumbnail({});
    if (!closing->IsClosed()) project->RemoveFromWorkspace(closing);
    for (qsizetype older = keptThumbnails; older < project->History().Count(); ++older)
      ItemInstance::From(project->History()[older])->SetThumbnail({});
  } catch (const std::exception&) {
    logger.Error("Error on close item instance", std::current_exception());
  }
  return CompletedTask();
}

void BoardItems::ClearWorkspace(const Shown& keep) const {
  if (const auto project = _life.CurrentProject()) Safe::Forget(closeAllAsync(project, keep));
}

Task<> BoardItems::AddItemInstanceToFavoritesAsync(Shown shown) const {
  const std::shared_ptr<Project> project = _life.RequireProject();
  const auto instance = ItemInstance::From(shown->Instance());
  co_await tryUpdateThumbnailAsync(instance);
  if (!instance->IsClosed()) project->AddToFavorites(instance);
}

void BoardItems::RemoveItemInstanceFromFavorites(std::shared_ptr<IItemInstance> instance) const {
  if (instance) _life.RequireProject()->RemoveFromFavorites(std::move(instance));
}

void BoardItems::RemoveItemInstanceFromHistory(std::shared_ptr<IItemInstance> instance) const {
  logger.Info("Remove instance from history requested " + ItemInstance::From(instance)->ToString());
  _life.RequireProject()->RemoveFromHistory(std::move(instance));
}

Task<std::shared_ptr<ImageInfo>> BoardItems::GetItemInstanceThumbnailAsync(
    std::shared_ptr<IItemInstance> instance) const {
  if (instance->Thumbnail().isEmpty()) co_await updateThumbnailAsync(instance);
  co_return co_await ImageService::GetInfoAsync(instance->Thumbnail());
}

}  // namespace Ivra::Core::UI
