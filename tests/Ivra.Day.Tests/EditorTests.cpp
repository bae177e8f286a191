/*
 * Drives the universe editor by touch and checks both what it shows and what it leaves behind. One
 * test builds a universe from nothing and opens it for presenting, one goes through the panes for
 * several kinds of items, and one selects an item of each registered kind that has an identifier.
 * The helpers in Author rest on the selection: an edit applies to the selected item, so the tests
 * wait with AwaitSelected until the editor has caught up before they choose the next action.
 */
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor/Page/EditUniverse.h"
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
    // The editor is fetched anew in each round, because there may be none yet while a universe
    // opens. An open popup also counts as not ready, since it would catch the next tap.
    WaitUntil([&] {
      const auto editor = Resolve<IEditorService>()->CurrentUniverse();
      const auto selected = editor ? editor->SelectedItem() : nullptr;
      return selected && selected->Name() == name && !App->Shell().HasOpenPopups();
    });
    Settle();
  }
  /// The place of an item's row in the tree: other views show its name too.
  QPointF RowOf(const QString& name) {
    // Waits until the tree rests, or the point that is returned could belong to a row on its way
    // elsewhere. The search itself is not repeated: a missing row throws at once.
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
    // Each new file becomes the selected item. Going back to the root lets the next file, and the
    // folder after the loop, be added from there.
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
  // With Tide gone the selection moves on to Places, and undoing brings back both the film and its
  // selection.
  AwaitSelected("Places");
  Choose("Editor.Undo");
  AwaitSelected("Tide");

  Tap("back");
  // The universe is opened only after the editor has let go of it.
  WaitUntil([&] { return !Resolve<IEditorService>()->CurrentUniverse(); });
  Tap("Fair");
  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_LT(WhereStill("Alps").x(), WhereStill("Tide").x());
  EXPECT_LT(WhereStill("Tide").x(), WhereStill("Places").x());
  // Sand was dropped into the folder, so the top level shows only Alps, Tide and Places, in this
  // order.
  EXPECT_FALSE(App->TryFind("Sand"));
  WaitUntil([&] { return App->Property("background", "hasPicture").toBool(); });
  Tap("Tide");
  AwaitItems(1);
  Look("editor-opened");
  // The loop chosen in the editor has to reach the item that the presentation opens.
  EXPECT_TRUE(Board().AllItems().front()->Instance().Item()->Metadata().GetValue<bool>("video.loop"));
}

/// Among the items are some whose content cannot be read.
struct AuthorOfDamagedItems : Author {
  // Only errors count, and of those not the two that unreadable content brings about: "[ERR]
  // Failed to load slide 1" is dropped, while "[ERR] Disk full" stays. The lookahead rejects a
  // line that has either phrase anywhere in it.
  QStringList Troubles() const override {
    return App->Troubles().filter("[ERR]").filter(
        QRegularExpression("^(?!.*(error while preparing|Failed to load slide))"));
  }
  // On Linux this file lists what is mapped into the process, so a library's name appears there
  // once the library has been loaded.
  static QStringList Engines() {
    QFile maps("/proc/self/maps");
    maps.open(QFile::ReadOnly);
    const QString all = maps.readAll();
    QStringList engines;
    for (const char* each : {"libIvraQtWebEngine", "libIvraQtLiveMedia"})
      if (all.contains(each)) engines << each;
    return engines;
  }
};

TEST_F(AuthorOfDamagedItems, HasPanesAndNewItemsOfTheKinds) {
  const SourceFolder shows;
  const auto copy = [&](const char* from, const char* to) {
    Disk::CreateFolder((shows.Path / to).Parent());
    Disk::Copy(Samples() / from, shows.Path / to, Disk::IfTaken::Fail);
  };
  copy("Workshop/Sand.jpg", "Kinds/Deck.slideshow/1.jpg");
  copy("Workshop/Water.jpg", "Kinds/Deck.slideshow/2.jpg");
  copy("Workshop/Tide.mp4", "Kinds/Tide.mp4");
  shows.Write("Kinds/Broken.jpg", "no picture");
  // Args is relative to the slideshow's own folder, so "../Tide.mp4" leads to the film beside it.
  // The test follows that link below.
  shows.Write("Kinds/Deck.slideshow/_pois.json", R"({"Slides": [{"Width": 1600, "Height": 1000, "Pois": [
      {"X": 100, "Y": 300, "Width": 400, "Height": 400, "Title": "The film", "Type": "OpenFile", "Args": "../Tide.mp4"},
      {"X": 1000, "Y": 300, "Width": 400, "Height": 400, "Title": "On", "Type": "JumpNextSlide"}]}]})");
  Start({1280, 800});
  App->Press(0, WhereStill("Kinds"));
  WaitFor(Delay(700ms));
  App->Lift(0);
  Choose("Start.Universe.Edit");
  App->WaitForPage<UI::Editor::MainViewModel>();
  AwaitSelected("Kinds");
  const auto editor = Resolve<IEditorService>()->CurrentUniverse();
  // Looks at whichever item is selected at the time of the call, through a new metadata editor, so
  // that a wait sees the present value.
  const auto isOn = [&](const char* key) { return CreateMetadataEditor<bool>(editor->SelectedItem(), key)->Value(); };

  Select("Broken");
  // TryFind comes first, so that the text is asked for only once the element exists.
  WaitUntil([&] { return App->TryFind("failure") && !App->Property("failure", "text").toString().isEmpty(); });
  Look("editor-broken");

  Select("Deck");
  Tap("The film");
  Look("editor-hotspot");
  Choose("Editor.ItemLink.Show");
  AwaitSelected("Tide");
  const auto chooseControls = [&](const char* value) {
    Choose("Editor.AudioVideo.Controls.Header");
    Tap(Res::Get(QString("Editor.AudioVideo.Controls.Values.") + value));
  };
  chooseControls("Hide");
  WaitUntil([&] { return isOn("video.controls.hide") == true; });
  chooseControls("AlwaysVisible");
  // The two flags exclude each other: choosing the one must also take back the other, and "Auto"
  // leaves neither.
  WaitUntil([&] { return isOn("video.controls.alwaysvisible") == true && !isOn("video.controls.hide"); });
  chooseControls("Auto");
  WaitUntil([&] { return !isOn("video.controls.alwaysvisible"); });

  Select("Kinds");
  Choose("Editor.Add");
  Choose("Editor.WebLink");
  AwaitSelected(Res::Get("Editor.WebLink"));
  Tap("urlTextBox");
  App->Type("https://example.org/stand");
  Choose("Editor.MoveUp");
  const FilePath folder = shows.Path / "Kinds";
  // The wildcard stands for whatever the move up puts before the name of the file.
  const QStringList links("* - " + Res::Get("Editor.WebLink") + ".kvurl");
  WaitUntil([&] { return !QDir(folder.ToString()).entryList(links).isEmpty(); });
  const QString link = QDir(folder.ToString()).entryList(links).front();
  EXPECT_THAT(Disk::ReadAll(folder / link).toStdString(), testing::HasSubstr("https://example.org/stand"));
  Look("editor-web");
}

TEST_F(AuthorOfDamagedItems, SelectsItemsOfEveryKindAndStartsNothing) {
  Start({1280, 800});
  // Taken after the start, so that libraries which the application loads by itself do not count.
  const QStringList enginesBefore = Engines();
  const SourceFolder shows;
  int count = 0;
  for (const auto& kind : Resolve<Core::ResourceService>()->TypeExtensionsInfos()) {
    if (kind->ResourceIdentifiers.empty()) continue;
    const ResourceIdentifier& name = kind->ResourceIdentifiers.front();
    const QString path = QString("All/Item %1.%2").arg(++count).arg(name.NameExtension());
    // A kind that is a file gets one with meaningless content; any other becomes a folder, made by
    // writing a file inside it.
    shows.Write(name.ResourceType() == ResourceStoreType::File ? path : path + "/inside.txt", "nothing");
  }
  // Guards against a loop that passes because it had hardly any kinds to select.
  ASSERT_GT(count, 20);
  const auto source = MakeShared<LocalUniverseSource>(nullptr, Framework::FolderAt(shows.Path), UniverseOrigin::Local,
                                                      UniverseSourceNames{.Name = "Here"});
  WaitFor(UI::Editor::EditUniverseAsync(WaitFor(source->GetUniverseAsync("All"))));
  App->WaitForPage<UI::Editor::MainViewModel>();
  AwaitSelected("All");
  const auto universe = Resolve<IEditorService>()->CurrentUniverse();
  for (const auto& item : universe->RootItem()->ChildEditors()) {
    universe->SetSelectedItem(item);
    Settle();
    // The name is read from the screen, so the view first gets a frame to follow the selection.
    WaitFor(App->Shell().NextFrameAsync());
    EXPECT_EQ(App->Property("itemName", "text"), item->Name());
  }
  EXPECT_EQ(Engines(), enginesBefore);
}

}  // namespace
}  // namespace Ivra::Testing
