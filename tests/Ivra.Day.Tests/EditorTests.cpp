#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor/Page/MainViewModel.h"
#include "Presenter.h"
#include "Support/Project/SourceFolder.h"

namespace Ivra::Testing {
namespace {

struct Author : Presenter {
  UI::Editor::MainViewModel& Page() { return *App->Page<UI::Editor::MainViewModel>(); }

  void AddFile(const QString& path) {
    Pickers->Answer = {Samples() / path};
    Choose("Editor.Add");
    Choose("Editor.ExistingDocument");
  }
  void AwaitSelected(const QString& name) {
    WaitUntil([&] {
      const auto editor = Resolve<IEditorService>()->CurrentUniverse();
      const auto selected = editor ? editor->SelectedItem() : nullptr;
      return selected && selected->Name() == name && !App->Shell().HasOpenPopups();
    });
    Settle();
  }
  /// The place of an item's row in the tree: other views show its name too.
  QPointF RowOf(const QString& name) {
    WhereStill("tree");
    for (const QQuickItem* each : FindChildrenImplementing<QQuickItem>(App->Find("tree")))
      if (each->isVisible() && each->property("text") == name) return each->mapToScene({10, each->height() / 2});
    throw Exception("There is no row " + name);
  }
  void Select(const QString& name) {
    App->Tap(RowOf(name));
    AwaitSelected(name);
  }
};

TEST_F(Author, MakesAUniverseWithFingersAloneAndOpensIt) {
  Start({1280, 800});
  Choose("StartPage.NewUniverse");
  App->Type("Fair");
  Choose("Editor.Ok");
  App->WaitForPage<UI::Editor::MainViewModel>();
  AwaitSelected("Fair");

  for (const auto& [file, name] :
       {std::pair("Showroom/Alps.jpg", "Alps"), {"Workshop/Sand.jpg", "Sand"}, {"Workshop/Tide.mp4", "Tide"}}) {
    AddFile(file);
    AwaitSelected(name);
    Select("Fair");
  }
  Choose("Editor.Add");
  Choose("Editor.NewFolder");
  App->Type("Pictures");
  Choose("Editor.Ok");
  AwaitSelected("Pictures");
  Look("editor-added");

  // A finger that rests lifts the row.
  const QPointF sand = RowOf("Sand"), folder = RowOf("Pictures");
  App->Press(0, sand);
  WaitFor(Delay(700ms));
  App->Slide({{0, folder}});
  Look("editor-dragging");
  App->Lift(0);
  AwaitSelected("Sand");

  Select("Pictures");
  Choose("Editor.Rename");
  App->Type("Places");
  Choose("Editor.Ok");
  AwaitSelected("Places");

  Select("Fair");
  Pickers->Answer = {Samples() / "Workshop/Water.jpg"};
  Choose("Editor.AddBackground");
  WaitUntil([&] { return App->TryFind(Res::Get("Editor.DeleteBackground")) != nullptr; });
  Look("editor-background");

  Select("Tide");
  Choose("Editor.AudioVideo.Loop.Header");
  const auto editor = Resolve<IEditorService>()->CurrentUniverse();
  WaitUntil([&] { return CreateMetadataEditor<bool>(editor->SelectedItem(), "video.loop")->Value() == true; });
  Look("editor-film");
  Choose("Editor.Delete");
  AwaitSelected("Fair");
  Choose("Editor.Undo");
  AwaitSelected("Tide");

  Tap("back");
  WaitUntil([&] { return !Resolve<IEditorService>()->CurrentUniverse(); });
  Tap("Fair");
  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_LT(WhereStill("Alps").x(), WhereStill("Tide").x());
  EXPECT_LT(WhereStill("Tide").x(), WhereStill("Places").x());
  EXPECT_FALSE(App->TryFind("Sand"));
  WaitUntil([&] { return App->Property("background", "hasPicture").toBool(); });
  Tap("Tide");
  AwaitItems(1);
  Look("editor-opened");
  EXPECT_TRUE(Board().AllItems().front()->Instance().Item()->Metadata().GetValue<bool>("video.loop"));
}

}  // namespace
}  // namespace Ivra::Testing
