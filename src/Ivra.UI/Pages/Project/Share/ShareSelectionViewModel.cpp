#include "Ivra.UI/Pages/Project/Share/ShareSelectionViewModel.h"

#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"
#include "Ivra.UI/Services/Render/RenderService.h"

namespace Ivra::UI {
namespace {

constexpr int ThumbnailSize = 240;

ItemInstances boardOf(const IProject& project) {
  ItemInstances instances;
  for (const auto& shown : project.Workspace()) instances.push_back(shown->Instance());
  return Core::UI::WorkspaceOrderHelper::OrderByNaturalReadingOrder(instances, RenderService::BoardRatio());
}

/// Shows what would leave. The instance's own thumbnail may be older than what was written on it.
Task<PictureSource> thumbnailAsync(std::shared_ptr<IProject> project, std::shared_ptr<IItemInstance> instance) {
  const auto renderer = Resolve<RenderService>();
  if (!instance)
    co_return PictureSource(
        co_await renderer->RenderCurrentWorkspaceViewAsync(project->Workspace().Snapshot(), ThumbnailSize, true));
  co_return PictureSource(co_await renderer->RenderPageAsync(
      InstancePage::CurrentOf(instance), {.MaxSize = ThumbnailSize, .IncludeAttachedItems = true, .ForExport = true}));
}

Task<> loadThumbnailsAsync(std::shared_ptr<IProject> project, std::shared_ptr<ShareList> list, std::stop_token token) {
  for (const auto& entry : list->Entries()) {
    if (token.stop_requested()) co_return;
    try {
      const PictureSource picture = co_await thumbnailAsync(project, entry->Model);
      if (!picture.IsEmpty()) entry->SetThumbnail(picture);
    } catch (const std::exception&) {
      Logger("ShareItemInstanceViewModel").Error("Failed to load thumbnail", std::current_exception());
    }
  }
}

}  // namespace

ShareItemInstanceViewModel::ShareItemInstanceViewModel(std::shared_ptr<IItemInstance> instance)
    : Model(std::move(instance)) {
  SetName(Model ? LabelOf(*Model) : Res::Get("ProjectPage.ShareFlyout.WholeBoard"));
  if (!Model) return;
  SetThumbnail(GetImageSource(Model->Item()->Preview()));
  if (const int count = Model->Data().GetValue(ItemDataKeys::PageCount, 1); count > 1)
    SetPages(Res::Format("ProjectPage.ShareFlyout.Pages", count));
}

ShareList::ShareList(ShareMode mode, const ItemInstances& instances) : Mode(mode) {
  SetTitle(Res::Get(mode == ShareMode::Workspace   ? "ExportTarget.Share.Documents"
                    : mode == ShareMode::Selection ? "ExportTarget.Share.Favorites"
                                                   : "ExportTarget.Share.Instances"));
  if (mode == ShareMode::Workspace) _entries.Add(MakeShared<ShareItemInstanceViewModel>(nullptr));
  add(instances);
}

void ShareList::add(const ItemInstances& instances) {
  for (const auto& instance : instances) {
    if (instance->Item()->CanExport())
      _entries.Add(MakeShared<ShareItemInstanceViewModel>(instance));
    else if (!Core::IsExportDisabled(*instance->Item()))  // Such a one keeps back all that is on it.
      for (const auto& page : instance->Pages()) add(RenderService::AttachedInReadingOrder({instance, page->Id()}));
  }
}

ShareSelectionViewModel::ShareSelectionViewModel(std::shared_ptr<IProject> project, ShareMode mode,
                                                 const ItemInstances& instances)
    : _project(std::move(project)) {
  using enum ShareMode;
  if (mode == Instances && instances.empty()) mode = WorkspaceOrSelection;
  if (mode == Instances) add(Instances, instances);
  if (mode == Workspace || mode == WorkspaceOrSelection) add(Workspace, boardOf(*_project));
  if (mode == Selection || mode == WorkspaceOrSelection) add(Selection, _project->Favorites().Snapshot());
  _subscriptions += RegisterPropertyChanged(&ShareSelectionViewModel::activeListChanged, [this] {
    RaisePropertyChanged(&ShareSelectionViewModel::hasSelectionChanged);
  });
}

/// The last list that has entries is the active one.
void ShareSelectionViewModel::add(ShareMode mode, const ItemInstances& instances) {
  const auto list = MakeShared<ShareList>(mode, instances);
  for (const auto& entry : list->Entries())
    _subscriptions += entry->RegisterPropertyChanged(&ShareItemInstanceViewModel::isSelectedChanged, [this] {
      RaisePropertyChanged(&ShareSelectionViewModel::hasSelectionChanged);
    });
  _lists.Add(list);
  if (!ActiveList() || !list->Entries().empty()) SetActiveList(list.get());
}

void ShareSelectionViewModel::OnNavigatedTo() {
  _targets = Resolve<AppService>()->ExportTargets();
  QVariantList shown;
  for (const auto& target : _targets)
    shown << QVariantMap{{"icon", target->Icon()}, {"name", target->Name()}, {"description", target->Description()}};
  SetExportTargets(shown);
  loadThumbnails();
}

void ShareSelectionViewModel::loadThumbnails() {
  const std::stop_token token = _drawing.Restart();
  for (const auto& list : _lists.Snapshot()) Safe::Forget("LoadThumbnail", loadThumbnailsAsync(_project, list, token));
}

bool ShareSelectionViewModel::HasSelection() const {
  return IsProjectThumbnailSelected() || !SelectedInstances().empty();
}

ItemInstances ShareSelectionViewModel::SelectedInstances() const {
  ItemInstances selected;
  for (const auto& entry : ActiveList()->Entries())
    if (entry->IsSelected() && entry->Model) selected.push_back(entry->Model);
  return selected;
}

bool ShareSelectionViewModel::IsProjectThumbnailSelected() const {
  return std::ranges::any_of(ActiveList()->Entries(),
                             [](const auto& entry) { return entry->IsSelected() && !entry->Model; });
}

void ShareSelectionViewModel::Deselect(const std::shared_ptr<IItemInstance>& instance) {
  for (const auto& entry : ActiveList()->Entries())
    if (entry->Model == instance) entry->SetIsSelected(false);
}

bool ShareSelectionViewModel::AreAllSelected() const {
  return std::ranges::all_of(ActiveList()->Entries(), [](const auto& entry) { return entry->IsSelected(); });
}

void ShareSelectionViewModel::SelectAll(bool areSelected) {
  for (const auto& entry : ActiveList()->Entries()) entry->SetIsSelected(areSelected);
}

void ShareSelectionViewModel::ChooseTarget(int index) {
  const auto target = _targets.at(index);
  ClassLogger().UIAction(target->ActionLogUI());
  TargetChosen.Raise(target);
}

}  // namespace Ivra::UI
