/*
 * Brings a project onto the running application's page and hands out the page, board and items
 * once they are there. Both ways of opening close the old project, make another one current and
 * then share the same path through the loading page. The page and item lookups wait in real time,
 * so what they return is already shown.
 */
#include "Support/App/PresentedProject.h"

#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"

namespace Ivra::Testing {

UI::ProjectPageViewModel& PresentedProject::Open() {
  Project.Close();
  Project.App().OpenNewProject(Project.Universe());
  return OpenCurrent();
}

UI::ProjectPageViewModel& PresentedProject::Open(const ProjectInfo& stored) {
  Project.Close();
  Project.App().OpenProject(stored);
  return OpenCurrent();
}

UI::ProjectPageViewModel& PresentedProject::OpenCurrent() {
  Shell().NavigateTo<UI::ProjectLoadingPageViewModel>();
  for (const auto& instance : Page().Project()->Workspace().Snapshot()) ItemOf(*instance);
  Settle();
  return Page();
}

UI::ProjectPageViewModel& PresentedProject::Page() const {
  WaitUntil([this] {
    // The page of the project before may still be shown, so its type alone proves nothing.
    const auto page = Page<UI::ProjectPageViewModel>();
    return page && page->Project() == Project.App().CurrentProject();
  });
  return *Page<UI::ProjectPageViewModel>();
}

UI::Board& PresentedProject::Board() const { return dynamic_cast<UI::Board&>(*Find("board")); }

UI::BoardItem& PresentedProject::ShowAt(const QString& path, const UI::Placement& place) {
  MetadataContainer data;
  // The record depends on the board's present size, so a project must be open first.
  data.SetValue(Sdk::BoardTransform::PositionKey, place.ToRecord(Board().Size()).Serialize());
  const auto item = Project.Find(path);
  WaitFor(item->EnsurePreparedAsync());
  const ItemInstanceShowSource stored{InitialStateSource::Session};
  return ItemOf(*Project.App().ShowNewItemInstance(item, stored, data.GetInternalStore()));
}

UI::BoardItem& PresentedProject::ItemOf(const IWorkspaceItemInstance& instance) const {
  const UI::Board& board = Board();
  WaitUntil([&] { return board.ItemOf(instance) != nullptr; });
  return *board.ItemOf(instance);
}

}  // namespace Ivra::Testing
