#include "Ivra.Core/Clipboard/ClipboardService.h"
#include "Ivra.Framework/Core/ServiceList.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor/Items/NameDialogViewModel.h"
#include "Ivra.UI.Editor/Page/MainViewModel.h"
#include "Ivra.UI.Editor/Properties/DesiredSizeEditorViewModel.h"
#include "Support/Editor/EditedUniverse.h"
#include "Support/FakePickers.h"
#include "Support/ManualClock.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

using namespace UI::Editor;

/// The editor's page on the universe "Show", without the program around it.
struct EditorPage : testing::Test {
  EditorPage() {
    if (!Ioc::Instance().IsRegistered<IEditorService>()) {
      Framework::ServiceList::Add<IEditorService, EditorService>();
      Framework::ServiceList::Add<ClipboardService>();
      FakePickers::Install();
    }
  }
  ~EditorPage() override {
    Hands.reset();
    Settle();  // What lies in a repeater goes later.
    Page.reset();
    Universe.Editor.reset();
    WaitFor(Resolve<IEditorService>()->CloseUniverseAsync());
  }

  void Open(const QStringList& files) {
    Universe.WriteAll(files);
    Resolve<IEditorService>()->EditUniverse(Universe.Info());
    Universe.Editor = Resolve<IEditorService>()->CurrentUniverse();
    Page = MakeShared<MainViewModel>();
    Page->OnNavigatedTo();
    WaitUntil([&] { return Page->IsLoaded(); });
  }
  void Show() {
    Hands.emplace(QSize(1280, 800));
    Hands->ShowView(QUrl(MainViewModel::View), {{"viewModel", QVariant::fromValue(Page.get())}});
  }

  QStringList Rows() const {
    QStringList rows;
    for (const auto& row : Page->Tree()->Rows().Snapshot())
      rows << QString(row->Depth(), ' ') + row->Name() + (row->IsSelected() ? "*" : "") + (row->IsHidden() ? "-" : "");
    return rows;
  }
  QStringList Tiles() const {
    QStringList tiles;
    for (const auto& tile : Page->Designer()->RootItemLinks().Snapshot()) tiles << tile->Name();
    return tiles;
  }
  void Select(const QString& path) const { Universe.Editor->SetSelectedItem(Universe.At(path)); }
  std::optional<QString> Setting(const QString& path, const QString& key) const {
    return Universe.At(path)->MetadataText(key);
  }

  EditedUniverse Universe;
  std::shared_ptr<MainViewModel> Page;
  std::optional<WindowDriver> Hands;
};

TEST_F(EditorPage, TextThatWasTypedGoesToItsOwnItemBeforeAnythingElseHappens) {
  Open({"1 - Ash.jpg", "2 - Elm.jpg"});
  Select("1 - Ash.jpg");
  Show();
  const auto type = [&](const char* text) {
    Hands->Tap("desiredSize");
    Hands->Type(text);
  };
  type("50");
  Hands->Tap(Hands->Find("tree")->mapToScene({100, 2.5 * 48}));  // The row of the other.
  WaitUntil([&] { return Setting("1 - Ash.jpg", "desiredWidth") == "50%"; });
  EXPECT_EQ(Universe.Editor->SelectedItem()->Name(), "Elm");
  EXPECT_FALSE(Setting("2 - Elm.jpg", "desiredWidth"));

  type("７０");
  Hands->Tap(Res::Get("Editor.MoveUp"));
  WaitUntil([&] { return Universe.At("")->ChildEditors().front()->Name() == "Elm"; });
  EXPECT_EQ(Setting("1 - Elm.jpg", "desiredWidth"), "70%");

  Hands->Tap(Res::Get("Editor.RawMetadata"));
  Hands->Tap("metadataText");
  Hands->Key(Qt::Key_End, Qt::ControlModifier);
  Hands->Type("\nfirst = 1");
  Hands->Tap(Res::Get("Editor.Properties"));
  WaitUntil([&] { return Setting("1 - Elm.jpg", "first") == "1"; });

  Hands->Tap("desiredSize");
  Hands->Type("60");
  Universe.Do(Universe.At("1 - Elm.jpg")->CreateSetMetadataAction("second", "2"));  // As a switch or a thumbnail does.
  EXPECT_EQ(Setting("1 - Elm.jpg", "desiredWidth"), "60%");

  type("90");
  Page->OnNavigatedFrom();
  WaitUntil([&] { return Setting("1 - Elm.jpg", "desiredWidth") == "90%"; });
}

TEST_F(EditorPage, RowsAndTilesFollowSettingsAndTheirUndo) {
  Open({"1 - Ash.jpg", "2 - Elm.jpg", "Wood/Oak.jpg"});
  EXPECT_EQ(Rows(), QStringList({"Show*", " Ash", " Elm", " Wood"}));
  Select("Wood/Oak.jpg");
  EXPECT_EQ(Rows(), QStringList({"Show", " Ash", " Elm", " Wood", "  Oak*"}));
  Select("2 - Elm.jpg");
  QString way;  // Its last step, as a view reads it.
  const QObject reader;
  QObject::connect(Page->Selection(), &ItemSelectionViewModel::breadCrumbChanged, &reader,
                   [&] { way = Page->Selection()->BreadCrumb().last().toMap()["name"].toString(); });

  Page->MetadataText()->Write("name = Beech");
  WaitUntil([&] { return Tiles() == QStringList({"Ash", "Beech", "Wood"}); });
  EXPECT_EQ(Rows()[2], " Beech*");
  EXPECT_EQ(way, "Beech");
  Page->MetadataText()->Write("hidden = true");
  WaitUntil([&] { return Tiles() == QStringList({"Ash", "Wood"}); });
  EXPECT_EQ(Rows()[2], " Elm*-");
  Universe.Undo();
  WaitUntil([&] { return Tiles() == QStringList({"Ash", "Beech", "Wood"}); });
  EXPECT_EQ(Rows()[2], " Beech*");
}

TEST_F(EditorPage, BackAndForwardSkipWhatWasDeleted) {
  Open({"1 - Ash.jpg", "2 - Elm.jpg", "3 - Oak.jpg"});
  for (const char* path : {"1 - Ash.jpg", "2 - Elm.jpg", "3 - Oak.jpg"}) Select(path);
  const auto selected = [&] { return Universe.Editor->SelectedItem()->Name(); };
  Universe.Do(Universe.Delete({"2 - Elm.jpg"}));
  ItemSelectionViewModel& way = *Page->Selection();
  const auto go = [&](RelayCommand* command) {
    command->Execute();
    Settle();
    return selected();
  };
  EXPECT_EQ(go(way.BackCommand()), "Ash");
  EXPECT_EQ(go(way.ForwardCommand()), "Oak");
}

TEST_F(EditorPage, ARowCanBeDroppedWhereItsItemMayMove) {
  Open({"Ash.jpg", "Wood/Oak.jpg", "Wood/Old/Yew.jpg"});
  Select("Wood/Old/Yew.jpg");  // Opens all.
  const QStringList rows = Rows();
  const struct {
    const char* Why;
    QString Dragged, Target;
    bool Taken;
  } cases[] = {{"a file into a folder", " Ash", " Wood", true},  {"onto a file", " Ash", "  Oak", false},
               {"into its own parent", "  Oak", " Wood", false}, {"into itself", " Wood", " Wood", false},
               {"into its descendant", " Wood", "  Old", false}, {"back to the universe", "  Oak", "Show", true}};
  auto& tree = *Page->Tree();
  const auto place = [&](const QString& row) { return static_cast<int>(rows.indexOf(row)); };
  for (const auto& c : cases) {
    ASSERT_TRUE(tree.Lift(place(c.Dragged))) << c.Why;
    tree.DragOver(place(c.Target));
    EXPECT_EQ(tree.TargetRow() >= 0, c.Taken) << c.Why;
    tree.CancelDrag();
  }
  EXPECT_FALSE(tree.Lift(0));
}

TEST_F(EditorPage, TheMouseDragsARowAtOnceAndAFingerDoesNotWhereverTheCursorRests) {
  Open({"1 - Ash.jpg", "2 - Wood/Oak.jpg"});
  Show();
  const auto row = [&](int index) { return Hands->Find("tree")->mapToScene({100, (index + 0.5) * 48}); };
  Hands->MouseMove(row(1));
  Hands->Press(0, row(1));
  Hands->Move(0, row(2));  // In one step: a finger that rests would lift the row after all.
  EXPECT_EQ(Page->Tree()->TargetRow(), -1);
  Hands->Lift(0);

  Hands->MousePress(row(1));
  for (const double share : {0.3, 0.6, 1.0}) Hands->MouseMove(row(1) + (row(2) - row(1)) * share);
  Hands->MouseRelease();
  WaitUntil([&] { return Universe.Editor->History()->CanUndo(); });
  WaitUntil([&] { return Universe.At("")->ChildEditors().size() == 1; });
}

TEST_F(EditorPage, TheKeyboardAloneGoesThroughTheTreeDeletesAndUndoes) {
  Open({"1 - Ash.jpg", "2 - Wood/Oak.jpg"});
  Show();
  const QQuickItem* const tree = Hands->Find("tree");
  const auto isInTree = [&] { return tree->isAncestorOf(Hands->Window().activeFocusItem()); };
  for (int tabs = 0; tabs < 20 && !isInTree(); ++tabs) Hands->Key(Qt::Key_Tab);
  ASSERT_TRUE(isInTree());
  const auto press = [&](Qt::Key key) {
    Hands->Key(key);
    Settle();
    return Rows();
  };
  press(Qt::Key_Down);
  EXPECT_EQ(press(Qt::Key_Down), QStringList({"Show", " Ash", " Wood*"}));
  EXPECT_EQ(press(Qt::Key_Right), QStringList({"Show", " Ash", " Wood*", "  Oak"}));
  EXPECT_EQ(press(Qt::Key_Left), QStringList({"Show", " Ash", " Wood*"}));

  Hands->Find("back")->forceActiveFocus();
  EXPECT_EQ(press(Qt::Key_Delete), QStringList({"Show", " Ash", " Wood*"})) << "Only in the tree.";
  Hands->Find("tree")->forceActiveFocus();
  dynamic_cast<FakeUI&>(*Resolve<IDialogService>()).Answers = {DialogResult::Primary};
  press(Qt::Key_Delete);
  WaitUntil([&] { return Rows() == QStringList({"Show", " Ash*"}); });
  Hands->Key(Qt::Key_Z, Qt::ControlModifier);
  WaitUntil([&] { return Rows() == QStringList({"Show", " Ash", " Wood*"}); });

  press(Qt::Key_Return);
  EXPECT_FALSE(isInTree()) << "The menu has the keyboard.";
}

TEST_F(EditorPage, TheDesignerShowsTheBackgroundItem) {
  Open({"Ash.jpg", "_background.pdf"});
  Show();
  EXPECT_TRUE(Hands->TryFind("backgroundItem"));
  EXPECT_EQ(Tiles(), QStringList("Ash"));
}

TEST_F(EditorPage, FilesFromElsewhereAreAddedWithoutTheFoldersAmongThem) {
  Open({"Wood/Oak.jpg"});
  Select("Wood/Oak.jpg");
  const TempFolder elsewhere;
  elsewhere.Write("New.jpg", "new");
  elsewhere.MakeFolder("Folder");
  Page->Tree()->DragFilesOver(2);  // Onto a file: into the folder around it.
  EXPECT_EQ(Page->Tree()->TargetRow(), 1);
  Page->Tree()->DropFiles({(elsewhere.Path() / "New.jpg").ToUrl(), (elsewhere.Path() / "Folder").ToUrl()});
  WaitUntil([&] { return Universe.Editor->SelectedItem()->Name() == "New"; });
  EXPECT_EQ(Universe.Names(), QStringList({"Wood/1 - Oak.jpg", "Wood/2 - New.jpg"}));
}

TEST_F(EditorPage, WhatCannotBeShownIsCopiedOnlyIfItsAuthorStillWantsIt) {
  Open({"Oak.jpg"});
  const TempFolder elsewhere;
  elsewhere.Write("New.jpg", "new");
  elsewhere.Write("New_meta.json", "{}");
  elsewhere.Write("Logo_icon.png", "the icon of nothing");
  elsewhere.Write("Letter.docx", "letter");
  const auto ui = std::dynamic_pointer_cast<FakeUI>(Resolve<IDialogService>());
  ui->Answers = {DialogResult::None, DialogResult::Primary};
  const auto add = [&] {
    WaitFor(Page->Commands()->AddFilesAsync(
        Universe.Editor->RootItem(),
        {elsewhere / "New.jpg", elsewhere / "New_meta.json", elsewhere / "Logo_icon.png", elsewhere / "Letter.docx"}));
  };
  add();
  EXPECT_TRUE(ui->Messages().value(0).startsWith("Logo_icon.png and Letter.docx cannot be shown"));
  EXPECT_EQ(Universe.Names(), QStringList({"1 - Oak.jpg", "2 - New.jpg", "2 - New_meta.json"}));
  add();
  EXPECT_TRUE(Universe.Names().contains("Letter.docx"));
}

TEST_F(EditorPage, RefreshTellsNewMistakesAndAnotherOrderDoesNotTellTheOldOnesAgain) {
  struct Notices final : INoticeService {
    void Tell(QString message, std::function<void()>) override { Told << message; }
    void TakeBack(const QString& message) override { Told.removeAll(message); }
    QStringList Told;
  };
  const auto notices = std::make_shared<Notices>();
  Ioc::Instance().RegisterInstance<INoticeService>(notices);
  Universe.Write("Elm_meta.json", "{");
  Open({"Ash.jpg", "Elm.jpg"});
  EXPECT_EQ(std::exchange(notices->Told, {}).size(), 1);  // Its user has closed it.
  Universe.Do(Universe.ItemAt("Elm.jpg")->CreateMoveUpAction());
  EXPECT_TRUE(notices->Told.isEmpty());

  const auto refresh = [&] { Universe.Do(Universe.Editor->RootItem()->CreateRefreshAction()); };
  Universe.Write("2 - Ash_meta.json", "{");
  refresh();
  EXPECT_EQ(notices->Told.size(), 1);
  for (const char* name : {"1 - Elm_meta.json", "2 - Ash_meta.json"}) Universe.Write(name, "{}");
  refresh();
  EXPECT_TRUE(notices->Told.isEmpty());
}

TEST_F(EditorPage, ARefusedTextStaysAndIsExplained) {
  Universe.Write("Ash_meta.txt", "b = 2");
  Open({"Ash.jpg", "Elm.jpg"});
  Select("Ash.jpg");
  QFile::setPermissions((Universe.Drive / "Show/Ash_meta.txt").ToString(), QFile::ReadOwner);
  Page->MetadataText()->Write("a = 1");
  Select("Elm.jpg");
  WaitUntil([&] { return Universe.Editor->SelectedItem()->Name() == "Ash"; });
  EXPECT_EQ(Page->MetadataText()->MetadataText(), "a = 1");
}

TEST_F(EditorPage, WhatWasTypedWhileTheShareWasAwayIsWrittenOnceItsAuthorLeaves) {
  Open({"Ash.jpg", "Elm.jpg"});
  const FilePath show = Universe.Drive / "Show", away = Universe.Drive / "Away";
  for (const char* item : {"Ash.jpg", "Elm.jpg"}) {
    Select(item);
    Disk::Move(show, away, Disk::IfTaken::Fail);
    Page->MetadataText()->Write("a = 1");
    WaitUntil([&] { return Page->MetadataText()->IsEditable(); });
    Disk::Move(away, show, Disk::IfTaken::Fail);
  }
  Universe.Do(Universe.At("Elm.jpg")->CreateSetMetadataAction("a", "2"));  // Among the properties.
  Page->OnNavigatedFrom();
  WaitFor(Resolve<IEditorService>()->CloseUniverseAsync());
  EXPECT_EQ(Universe.Read("Ash_meta.txt"), "a = 1");
  EXPECT_EQ(Universe.Read("Elm_meta.txt"), "a = 2");
}

TEST_F(EditorPage, WhatIsNoSettingCanBeMendedWhereItWasTyped) {
  Open({"Ash.jpg", "Elm.jpg"});
  Select("Ash.jpg");
  Show();
  Hands->Tap(Res::Get("Editor.RawMetadata"));
  Hands->Tap("metadataText");
  Hands->Type("video: loop");
  auto& dialogs = dynamic_cast<FakeUI&>(*Resolve<IDialogService>());
  dialogs.KeepsQuestionsOpen = true;
  Hands->Tap(Hands->Find("tree")->mapToScene({100, 2.5 * 48}));  // The row of the other.
  WaitUntil([&] { return !dialogs.Questions.empty(); });
  dialogs.KeepsQuestionsOpen = false;
  dialogs.AnswerOldest();
  const auto shown = [&] { return Hands->Find("metadataText")->property("text").toString(); };
  WaitUntil([&] { return shown() == "video: loop"; });
  EXPECT_EQ(Universe.Editor->SelectedItem()->Name(), "Ash");

  Hands->Tap(Hands->Find("tree")->mapToScene({100, 2.5 * 48}));
  EXPECT_EQ(shown(), "");
  Universe.Do(Universe.At("Ash.jpg")->CreateSetMetadataAction("zoom", "2"));
  Select("Ash.jpg");
  EXPECT_EQ(shown(), "video: loop");
  Hands->Tap("metadataText");
  Hands->Key(Qt::Key_A, Qt::ControlModifier);
  Hands->Type("video.loop = 1");
  Select("Elm.jpg");
  WaitUntil([&] { return Setting("Ash.jpg", "video.loop") == "1"; });
  EXPECT_EQ(Setting("Ash.jpg", "zoom"), "2");
  EXPECT_EQ(shown(), "");
}

TEST_F(EditorPage, DeletesOneItemATapAndNeverTheFolderAround) {
  Open({"Ash.jpg", "Wood/Elm.jpg", "Wood/Fir.jpg", "Wood/Oak.jpg"});
  Select("Wood/Oak.jpg");
  ManualClock clock;
  const auto tap = [&] {
    Page->Commands()->DeleteCommand()->Execute();
    Settle();
  };
  tap();
  tap();
  EXPECT_EQ(Universe.Names(), QStringList({"Ash.jpg", "Wood/Elm.jpg", "Wood/Fir.jpg"}));
  clock.Advance(500ms);
  tap();
  EXPECT_EQ(Universe.Names(), QStringList({"Ash.jpg", "Wood/Elm.jpg"}));
}

TEST_F(EditorPage, AsksBeforeAFolderIsDeletedWithWhatLiesInIt) {
  Open({"Ash.jpg", "Wood/Oak.jpg"});
  Universe.Drive.MakeFolder("Show/Empty");
  Universe.Do(Universe.Editor->RootItem()->CreateRefreshAction());
  auto& ui = dynamic_cast<FakeUI&>(*Resolve<IDialogService>());
  const struct {
    const char* Item;
    std::deque<DialogResult> Answers;
    size_t Questions;
    bool IsDeleted;
  } cases[] = {{"Ash.jpg", {}, 0, true},
               {"Empty", {}, 0, true},
               {"Wood", {DialogResult::None}, 1, false},
               {"Wood", {DialogResult::Primary}, 2, true}};
  ManualClock clock;
  for (const auto& c : cases) {
    Select(c.Item);
    clock.Advance(1s);
    ui.Answers = c.Answers;
    Page->Commands()->DeleteCommand()->Execute();
    Settle();
    EXPECT_EQ(ui.Questions.size(), c.Questions) << c.Item;
    EXPECT_EQ(!Disk::Exists(Universe.Drive / "Show" / c.Item), c.IsDeleted) << c.Item;
  }
}

TEST_F(EditorPage, SizesAreTypedInTheirUnit) {
  Open({"Ash.jpg"});
  const auto size = MakeShared<DesiredSizeEditorViewModel>(Universe.ItemAt("Ash.jpg"));
  const struct {
    const char* Why;
    bool IsPercent;
    const char* Typed;
    std::optional<QString> Stored;
    const char* Shown;
  } cases[] = {{"a share", true, "150", "150%", "150"},
               {"with its sign", true, "50 %", "50%", "50"},
               {"too small", false, "10", "80", "80"},
               {"blanks clear it", false, "  ", std::nullopt, ""}};
  for (const auto& c : cases) {
    size->ChoosePercent(c.IsPercent);
    Settle();
    size->SetValueAsString(c.Typed);
    WaitUntil([&] { return Setting("Ash.jpg", "desiredWidth") == c.Stored; });
    Settle();
    EXPECT_EQ(size->ValueAsString(), c.Shown) << c.Why;
  }
}

TEST_F(EditorPage, OffersTemplatesFilesAndWhatKindsAdd) {
  Universe.Write("_designer/Card.jpg", "card");
  Universe.Write("Deck/_meta.txt", "designer.children.managed = true");
  Universe.Write("Deck/_designer/Slide.jpg", "slide");
  Open({"Ash.jpg"});
  const auto names = [](const QVariantList& entries) {
    QStringList names;
    for (const QVariant& entry : entries) names << entry.toMap()["name"].toString();
    return names;
  };
  EXPECT_EQ(names(Page->Commands()->AddEntries()),
            QStringList({Res::Get("Editor.Templates"), Res::Get("Editor.ExistingDocument")}));
  Select("Deck");
  EXPECT_EQ(names(Page->Commands()->AddEntries()), QStringList({"Slide"}));
  Select("Ash.jpg");
  EXPECT_TRUE(Page->Commands()->CanAdd()) << "beside it, as after it was added itself";
  EXPECT_EQ(Page->Commands()->AddEntries().size(), 2);
}

TEST_F(EditorPage, ANameThatCannotBeUsedIsAskedForAgainWithTheReason) {
  QStringList tried;
  const auto use = [&](const QString& name) {
    tried << name;
    if (name == u"Taken") throw InvalidOperationException("There is already a “Taken”.");
    return CompletedTask();
  };
  const auto dialog = MakeShared<NameDialogViewModel>(
      NameQuestion{.Name = "Old", .IsValid = &ItemContainerEditorBase::IsValidName, .Use = use});
  const auto closed = dialog->ClosedAsync();
  dialog->Edit("a.b");
  EXPECT_FALSE(dialog->OkCommand()->Enabled());
  EXPECT_THAT(dialog->ErrorMessage().toStdString(), testing::HasSubstr("“a.b” cannot be used as a name"));
  dialog->Edit(" ");
  EXPECT_EQ(dialog->ErrorMessage(), "") << "nothing is wrong yet";
  for (const char* name : {"Taken", "Free"}) {
    EXPECT_FALSE(closed.IsDone());
    dialog->Edit(name);
    EXPECT_EQ(dialog->ErrorMessage(), "");
    dialog->OkCommand()->Execute();
    Settle();
    EXPECT_EQ(dialog->ErrorMessage(), name == QString("Taken") ? "There is already a “Taken”." : "");
  }
  EXPECT_TRUE(closed.IsDone());
  EXPECT_EQ(tried, QStringList({"Taken", "Free"}));
}

}  // namespace
}  // namespace Ivra::Testing
