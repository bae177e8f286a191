/*
 * Checks that a saved project still finds its inked picture after the universe has been put in
 * another order, which renames files on disk. One program inks and saves, the editor then moves
 * the item, and a second program opens the project again. The project is closed before the editor
 * takes the universe, and the universe is closed before the restart.
 */
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Presenter.h"
#include "Support/Project/SourceFolder.h"

namespace Ivra::Testing {
namespace {

TEST_F(Presenter, APictureKeepsItsInkWhenItsUniverseIsOrderedAnew) {
  const FilePath shows = SourceFolder().Path, universe = shows / "Workshop";
  // The copy below creates only the last folder of its target, so the parent has to exist.
  std::filesystem::create_directories(shows.ToString().toStdString());
  std::filesystem::copy((Samples() / "Workshop").ToString().toStdString(), universe.ToString().toStdString(),
                        std::filesystem::copy_options::recursive);
  QFile::remove((universe / "Tour.pptx").ToString());  // LibreOffice may draw it for longer than this test takes.
  const QSize size(1600, 900);
  Start(size);
  Tap("Workshop");
  App->WaitForPage<UI::ProjectPageViewModel>();
  Tap("High peaks");
  AwaitItems(1);
  OpenSideBar();
  Choose("ProjectPage.SideBar.Palette");
  Choose("ProjectPage.SideBar.PalettePanel.InkTouch");
  const UI::BoardItem& picture = *Board().AllItems().front();
  // Takes fractions of the picture's size, so the stroke lands on the picture wherever the board
  // has placed it.
  const auto on = [&](double x, double y) { return picture.mapToScene(UI::PointIn(picture.size(), {x, y})); };
  App->Drag(on(0.3, 0.4), on(0.7, 0.5));
  WaitUntil([&] { return picture.Instance().Instance()->HasAnnotation(); });
  Look("workshop-inked");
  SaveAs("Inked");
  const auto info = Project()->UniverseInfo();
  WaitFor(Resolve<AppService>()->CloseProjectAsync());

  const auto editors = Resolve<IEditorService>();
  editors->EditUniverse(info);
  const auto editor = editors->CurrentUniverse();
  WaitFor(editor->EnsureRootLoadedAsync());
  const auto peaks = UI::Editor::OrderedChildren(*editor->RootItem()).front();
  ASSERT_EQ(peaks->Name(), "High peaks");
  // Two moves take the first item to third place, which is why its file is expected to begin with
  // "3 - ".
  for (int i = 0; i < 2; ++i) WaitFor(peaks->CreateMoveDownAction()->DoAsync());
  WaitFor(editors->CloseUniverseAsync());
  EXPECT_TRUE(QFile::exists((universe / "3 - Peaks_meta.txt").ToString()));

  Start(size, {(universe / "_projects/Inked/Inked.kova").ToString()});
  AwaitItems(1);
  const auto& restored = Board().AllItems().front()->Instance();
  EXPECT_EQ(restored.Item()->Name(), "High peaks");
  EXPECT_TRUE(restored.Instance()->HasAnnotation());
  // In the new order "High peaks" stands to the right of "Tide".
  EXPECT_GT(WhereStill("High peaks").x(), WhereStill("Tide").x());
  Look("workshop-ordered");
}

}  // namespace
}  // namespace Ivra::Testing
