#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Support/Editor/EditedUniverse.h"
#include "Support/Matchers.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::IsEmpty;

class Structure : public testing::Test, public EditedUniverse {
 protected:
  /// Does it, compares the names, and undoes it. Editors must show at any time what a new reader finds.
  void expect(const char* why, const std::shared_ptr<IDoAction>& action, const QStringList& names) {
    SCOPED_TRACE(why);
    const QStringList before = Files(), shownBefore = Shown();
    Do(action);
    EXPECT_EQ(Names(), names);
    EXPECT_EQ(Shown(), Fresh());
    Undo();
    EXPECT_EQ(Files(), before);
    EXPECT_EQ(Shown(), shownBefore);
    EXPECT_FALSE(HasBin());
  }

  LogRecorder log;
};

TEST_F(Structure, OrdersByNumbersAndTakesSideFilesAlong) {
  WriteAll({"1 - Photo.jpg", "1 - Photo_meta.txt", "2 - Photo.jpg", "2 - Photo_icon.png", "7 - Gone.hidden/x.jpg",
            "Deck.pptx", "Deck.pdf", "Deck_meta.txt", "_meta.txt"});
  Write("1 - Photo_meta.txt", "name = First");
  Open();
  const auto first = ItemAt("1 - Photo.jpg");
  expect("neither gets the other's name", first->CreateMoveDownAction(),
         {"1 - 2 - Photo.jpg", "1 - 2 - Photo_icon.png", "2 - 1 - Photo.jpg", "2 - 1 - Photo_meta.txt", "3 - Deck.pdf",
          "3 - Deck.pptx", "3 - Deck_meta.txt", "7 - Gone.hidden/x.jpg", "_meta.txt"});

  Do(first->CreateMoveDownAction());
  EXPECT_EQ(first->Path(), "2 - 1 - photo.jpg");
  EXPECT_EQ(first->Name(), "First");
  Do(first->CreateMoveDownAction());  // Over the hidden folder, which lies between them in the tree.
  EXPECT_FALSE(first->CanMoveBy(1));
  Do(first->CreateMoveDownAction());
  Undo();
  Undo();
  EXPECT_FALSE(Editor->History()->CanUndo());
  EXPECT_EQ(first->ResourceName(), "1 - Photo.jpg");
}

TEST_F(Structure, RenamesWhatIsShownAndNothingElse) {
  WriteAll({"1 - 1.pdf", "1 - 1_meta.txt", "2 - Films/Spring.mp4", "2 - Films/Autumn.mp4", "Q.report/template.pdf",
            "Q.report/old.jpg", "B.jpg", "b_meta.txt", "A.jpg", "A_icon.png", "3.Offer.pdf", "4.Old/a.jpg",
            "19.30 Choir.jpg"});
  Open();
  const auto renamed = [&](const QString& path, const QString& name) {
    const QStringList before = Names();
    Do(At(path)->CreateRenameAction(name));
    QStringList changes;
    for (const QString& file : Names())
      if (!before.contains(file)) changes.append(file);
    Undo();
    EXPECT_EQ(Names(), before);
    return changes;
  };
  EXPECT_EQ(renamed("1 - 1.pdf", "Sales"), QStringList({"1 - Sales.pdf", "1 - Sales_meta.txt"}));
  EXPECT_EQ(renamed("1 - 1.pdf", "3 - plan"), QStringList({"1 - plan.pdf", "1 - plan_meta.txt"}));
  EXPECT_EQ(renamed("1 - 1.pdf", "3D plan"), QStringList({"1 - 3D plan.pdf", "1 - 3D plan_meta.txt"}));
  EXPECT_EQ(renamed("1 - 1.pdf", "2024"), QStringList({"1 - 2024.pdf", "1 - 2024_meta.txt"}));
  EXPECT_EQ(renamed("A.jpg", "b"), QStringList({"b (1).jpg", "b (1)_icon.png"}));
  EXPECT_EQ(renamed("A.jpg", "a"), QStringList({"a.jpg", "a_icon.png"}));
  EXPECT_EQ(renamed("2 - Films", "Movies"), QStringList({"2 - Movies/1 - Autumn.mp4", "2 - Movies/2 - Spring.mp4"}));
  EXPECT_EQ(renamed("3.Offer.pdf", "Sales"), QStringList("3.Sales.pdf"));
  EXPECT_EQ(renamed("3.Offer.pdf", "12 rooms"), QStringList("3. - 12 rooms.pdf"));  // "3.12" would be a date.
  EXPECT_EQ(renamed("19.30 Choir.jpg", "30 Choirs"), QStringList("19.30 Choirs.jpg"));
  EXPECT_EQ(renamed("4.Old", "New"), QStringList("4.New/1 - a.jpg"));
  EXPECT_EQ(renamed("Q.report", "R"), QStringList({"R.report/old.jpg", "R.report/template.pdf"}));

  for (const QString& name : {"", "  ", "_notes", "Plan.final", "a/b", "a:b"}) {
    EXPECT_THROW(Do(At("B.jpg")->CreateRenameAction(name)), ArgumentException) << name.toStdString();
    EXPECT_FALSE(ItemContainerEditorBase::IsValidName(name));
  }
}

/// Only folders of a kind have an extension.
TEST_F(Structure, AFolderKeepsTheDotsInItsName) {
  WriteAll({"1. Pumps/a.jpg", "2. Valves/a.jpg", "3. Q.report/a.jpg", "Pumps v1.0/a.jpg", "Pumps v1.0_meta/_icon.png"});
  Drive.Write("desk/4. Spare parts v2.0/a.jpg", "new");
  Open();
  const auto names = [this] {
    QStringList folders;
    for (const auto& child : Editor->RootItem()->ChildEditors()) folders << child->ResourceName();
    return folders;
  };
  const auto does = [&](const char* why, const std::shared_ptr<IDoAction>& action, const QStringList& expected) {
    Do(action);
    EXPECT_EQ(names(), expected) << why;
    EXPECT_EQ(Shown(), Fresh()) << why;
    Undo();
  };
  does("renamed", At("1. Pumps")->CreateRenameAction("Pump rooms"),
       {"1. Pump rooms", "2. Valves", "3. Q.report", "Pumps v1.0"});
  does("a version", At("Pumps v1.0")->CreateRenameAction("Old"), {"1. Pumps", "2. Valves", "3. Q.report", "Old"});
  does("of a kind", At("3. Q.report")->CreateRenameAction("R"), {"1. Pumps", "2. Valves", "3. R.report", "Pumps v1.0"});
  does("ordered", ItemAt("1. Pumps")->CreateMoveDownAction(),
       {"1 - Valves", "2 - Pumps", "3 - Q.report", "4 - Pumps v1.0"});
  does("added", Editor->RootItem()->CreateAddFilesAction({Drive.Folder("desk/4. Spare parts v2.0")}),
       {"1 - Pumps", "2 - Valves", "3 - Q.report", "4 - Pumps v1.0", "5 - Spare parts v2.0"});
}

TEST_F(Structure, WhatWasTypedStaysTheName) {
  for (const char* name : {"2024 - Fair", "Fair", "03 Fair", "03Fair", "3D fair", "19.30 Fair"}) {
    for (const char* typed : {"Fair 2024", "2025 - Fair", "12 Main Street", "3D fair", "Sales"}) {
      SCOPED_TRACE(QString("%1 becomes %2").arg(name, typed).toStdString());
      WriteAll({"Art.jpg", QString(name) + "/a.jpg", "Zoo.jpg"});
      Open();
      const auto fair = ItemAt(name), zoo = ItemAt("Zoo.jpg");
      Do(fair->CreateRenameAction(typed));
      EXPECT_EQ(fair->Name(), typed);
      Do(fair->CanMoveBy(1) ? fair->CreateMoveDownAction() : fair->CreateMoveUpAction());
      EXPECT_EQ(fair->Name(), typed);
      Close();
      Disk::Delete(Drive / "Show");
      Drive.MakeFolder("Show");
    }
  }
}

/// By such a name it would become another item's icon or text, and vanish.
TEST_F(Structure, NoItemIsNamedAsASideFile) {
  WriteAll({"Logo.jpg", "2_Photo.jpg", "Films/A.mp4"});
  Drive.Write("desk/Template.png", "new");
  Open();
  const QStringList before = Files();
  const auto root = Editor->RootItem();
  EXPECT_THROW(Do(At("Logo.jpg")->CreateRenameAction("Company_icon")), ArgumentException);
  EXPECT_THROW(Do(At("2_Photo.jpg")->CreateRenameAction("Preview")), ArgumentException);
  EXPECT_THROW(Do(At("Films")->CreateRenameAction("Films_meta")), ArgumentException);
  EXPECT_THROW(Do(root->CreateAddNewFolderAction("Films_meta")), ArgumentException);
  EXPECT_THROW(Do(root->CreateAddNewItemFromTemplateAction(Drive.File("desk/Template.png"), "Logo_icon")),
               ArgumentException);
  EXPECT_EQ(Files(), before);

  Do(At("Films")->CreateRenameAction("Films_icon"));
  Do(At("Logo.jpg")->CreateRenameAction("Company_meta"));
  EXPECT_EQ(Names(), QStringList({"2_Photo.jpg", "Company_meta.jpg", "Films_icon/1 - A.mp4"}));
  EXPECT_EQ(Shown(), Fresh());
}

TEST_F(Structure, AddsAtTheEndAndNumbersItsNeighboursOnlyWhereOrderCounts) {
  WriteAll({"B.jpg", "B_meta.txt", "A.jpg", "Q.report/index.jpg"});
  Drive.Write("desk/New.jpg", "new");
  for (const char* name : {"New_meta.json", "New_preview.jpg", "Old_preview.jpg"})
    Drive.Write(QString("desk/") + name, "{}");
  Drive.Write("desk/set/x.jpg", "x");
  Drive.Write("desk/index.pdf", "page");
  Drive.Write("desk/_icon.png", "icon");
  Drive.Write("desk/Shop.kvurl", "url = https://example.org");
  Open();
  const auto root = Editor->RootItem();
  const auto report = At("Q.report");
  expect("pictures and folders", root->CreateAddFilesAction({Drive.File("desk/New.jpg"), Drive.Folder("desk/set")}),
         {"1 - A.jpg", "2 - B.jpg", "2 - B_meta.txt", "3 - Q.report/index.jpg", "4 - New.jpg", "5 - set/x.jpg"});
  expect("a side file keeps its name", root->CreateAddFilesAction({Drive.File("desk/_icon.png")}),
         {"A.jpg", "B.jpg", "B_meta.txt", "Q.report/index.jpg", "_icon.png"});
  expect("side files go with their item",
         root->CreateAddFilesAction({Drive.File("desk/New_meta.json"), Drive.File("desk/New.jpg"),
                                     Drive.File("desk/New_preview.jpg"), Drive.File("desk/Old_preview.jpg")}),
         {"1 - A.jpg", "2 - B.jpg", "2 - B_meta.txt", "3 - Q.report/index.jpg", "4 - New.jpg", "4 - New_meta.json",
          "4 - New_preview.jpg", "Old_preview.jpg"});
  expect("a web link has its place", root->CreateAddFilesAction({Drive.File("desk/Shop.kvurl")}),
         {"1 - A.jpg", "2 - B.jpg", "2 - B_meta.txt", "3 - Q.report/index.jpg", "4 - Shop.kvurl"});
  expect("so does what is found by it", report->CreateAddFilesAction({Drive.File("desk/index.pdf")}),
         {"A.jpg", "B.jpg", "B_meta.txt", "Q.report/index.jpg", "Q.report/index.pdf"});
  expect("a hidden folder", root->CreateAddNewFolderAction("Later", "..hidden"),
         {"1 - A.jpg", "2 - B.jpg", "2 - B_meta.txt", "3 - Q.report/index.jpg", "4 - Later.hidden/"});
  expect("a name that begins with digits", root->CreateAddNewFolderAction("2024 plans"),
         {"1 - A.jpg", "2 - B.jpg", "2 - B_meta.txt", "3 - Q.report/index.jpg", "4 - 2024 plans/"});
  expect("a template takes the given name",
         root->CreateAddNewItemFromTemplateAction(Drive.File("desk/New.jpg"), "Mine"),
         {"1 - A.jpg", "2 - B.jpg", "2 - B_meta.txt", "3 - Q.report/index.jpg", "4 - Mine.jpg"});
  EXPECT_THROW(Do(root->CreateAddNewFolderAction("a.b")), ArgumentException);
  EXPECT_THROW(Do(At("A.jpg")->CreateAddNewFolderAction("x")), InvalidOperationException);

  std::stop_source stop;
  stop.request_stop();
  const QStringList before = Files();
  EXPECT_THROW(
      WaitFor(
          root->CreateAddFilesAction({Drive.File("desk/New.jpg")})->DoAsync({.CancellationToken = stop.get_token()})),
      OperationCanceledException);
  EXPECT_EQ(Files(), before);
  EXPECT_FALSE(HasBin());

  int selections = 0;  // Each makes the page show another item.
  const auto counting = Editor->SelectedItems()->PropertyChanged.Subscribe(
      [&](std::string_view name) { selections += name == "Single"; });
  Do(root->CreateAddFilesAction(
      {Drive.File("desk/New.jpg"), Drive.File("desk/index.pdf"), Drive.File("desk/New_preview.jpg")}));
  EXPECT_EQ(Editor->SelectedItem(), At("5 - index.pdf"));
  EXPECT_EQ(selections, 1);
}

/// Projects, links and pages know an item by its name without the number.
TEST_F(Structure, NoNewcomerGetsTheNameOfAnother) {
  WriteAll({"1 - Card.jpg", "2 - Card.jpg", "3 - Plan.jpg", "4 - F/1 - Card.jpg", "5 - G/1 - Old.jpg"});
  Drive.Write("desk/card.jpg", "new");
  Open();
  const auto root = Editor->RootItem();
  expect(
      "a copy", root->CreateAddFilesAction({Drive.File("desk/card.jpg")}),
      {"1 - Card.jpg", "2 - Card.jpg", "3 - Plan.jpg", "4 - F/1 - Card.jpg", "5 - G/1 - Old.jpg", "6 - card (1).jpg"});
  expect("what is moved in", Move({"4 - F/1 - Card.jpg"}, ""),
         {"1 - Card.jpg", "2 - Card.jpg", "3 - Plan.jpg", "4 - F/", "5 - G/1 - Old.jpg", "6 - Card (1).jpg"});
  expect("what is renamed", At("3 - Plan.jpg")->CreateRenameAction("Card"),
         {"1 - Card.jpg", "2 - Card.jpg", "3 - Card (1).jpg", "4 - F/1 - Card.jpg", "5 - G/1 - Old.jpg"});
  expect("those that were there already", ItemAt("1 - Card.jpg")->CreateMoveDownAction(),
         {"1 - 2 - Card.jpg", "2 - 1 - Card.jpg", "3 - Plan.jpg", "4 - F/1 - Card.jpg", "5 - G/1 - Old.jpg"});
  expect("one whose number stays", ItemAt("2 - Card.jpg")->CreateMoveDownAction(),
         {"1 - Card.jpg", "2 - Plan.jpg", "3 - 2 - Card.jpg", "4 - F/1 - Card.jpg", "5 - G/1 - Old.jpg"});
}

TEST_F(Structure, SideFilesGoAlongHoweverTheirAccentsAreStored) {
  const QString composed = "\u00C9t\u00E9", apart = "E\u0301te\u0301";
  WriteAll({"A.jpg", composed + ".jpg", apart + "_meta.txt"});
  for (const QString& name : {apart + ".png", composed + "_preview.jpg"}) Drive.Write("desk/" + name, "new");
  Open();
  expect("in the folder", ItemAt(composed + ".jpg")->CreateMoveUpAction(),
         {"1 - " + composed + ".jpg", "1 - " + composed + "_meta.txt", "2 - A.jpg"});
  expect("into it",
         Editor->RootItem()->CreateAddFilesAction(
             {Drive.File("desk/" + apart + ".png"), Drive.File("desk/" + composed + "_preview.jpg")}),
         {"1 - A.jpg", "2 - " + composed + ".jpg", "2 - " + composed + "_meta.txt", "3 - " + apart + ".png",
          "3 - " + apart + "_preview.jpg"});
}

TEST_F(Structure, NothingBehindADotIsLostWhereAccentsAreStoredApart) {
  WriteAll({"A.jpg", "M. E\u0301ric/a.jpg"});
  Open();
  expect("a folder", ItemAt("M. E\u0301ric")->CreateMoveUpAction(), {"1 - M. E\u0301ric/a.jpg", "2 - A.jpg"});
}

TEST_F(Structure, RenamingChangesTheNameThatIsShown) {
  WriteAll({"1 - A.jpg", "2 - F/1 - X.jpg", "3 - B.jpg"});
  Write("1 - A_meta.txt", "name = Alpha\r\nzoom = 2");
  Write("2 - F/_meta.json", R"({"name": "Films"})");
  Write("3 - B_meta.json", R"({"name": "Beta"})");
  Open();
  for (const char* path : {"1 - A.jpg", "2 - F", "3 - B.jpg"}) {
    const QStringList before = Files();
    const auto editor = At(path);
    Do(editor->CreateRenameAction("New"));
    EXPECT_EQ(editor->Name(), "New") << path;
    EXPECT_EQ(Shown(), Fresh());
    Undo();
    EXPECT_EQ(Files(), before);
  }
}

TEST_F(Structure, UndoSelectsWhatStandsForTheFile) {
  WriteAll({"A.jpg", "B.jpg"});
  Open();
  const auto former = At("A.jpg");
  Do(former->CreateSetMetadataAction("zoom", "2"));
  Disk::Delete(Drive / "Show/A.jpg");
  Do(At("B.jpg")->CreateSetMetadataAction("zoom", "2"));
  Write("A.jpg");
  Undo();
  Undo();
  EXPECT_NE(At("A.jpg"), former);
  EXPECT_EQ(Editor->SelectedItem(), At("A.jpg"));
}

TEST_F(Structure, MovesAndDeletesManyOrNone) {
  WriteAll({"1 - A.jpg", "1 - A_meta.txt", "2 - F/1 - X.jpg", "2 - F/2 - Y.jpg", "2 - F/Sub/Z.jpg", "3 - Deck.pptx",
            "3 - Deck.pdf", "4 - Q.report/A.jpg"});
  Open();
  const auto moved = ItemAt("2 - F/1 - X.jpg");
  expect("into a folder that is numbered", Move({"1 - A.jpg", "3 - Deck.pptx"}, "2 - F"),
         {"2 - F/1 - X.jpg", "2 - F/2 - Y.jpg", "2 - F/3 - Sub/Z.jpg", "2 - F/4 - A.jpg", "2 - F/4 - A_meta.txt",
          "2 - F/5 - Deck.pdf", "2 - F/5 - Deck.pptx", "4 - Q.report/A.jpg"});
  expect("into one that is not", Move({"2 - F/1 - X.jpg"}, "4 - Q.report"),
         {"1 - A.jpg", "1 - A_meta.txt", "2 - F/2 - Y.jpg", "2 - F/Sub/Z.jpg", "3 - Deck.pdf", "3 - Deck.pptx",
          "4 - Q.report/1 - X.jpg", "4 - Q.report/A.jpg"});
  expect("what lies in another target goes with that", Delete({"2 - F", "2 - F/1 - X.jpg", "1 - A.jpg"}),
         {"3 - Deck.pdf", "3 - Deck.pptx", "4 - Q.report/A.jpg"});

  Do(Delete({"2 - F"}));
  EXPECT_EQ(Editor->SelectedItem()->Name(), "Deck") << "Another \"Delete\" takes one item, and not the universe.";
  EXPECT_EQ(moved->OwningUniverse(), Editor);
  Undo();
  EXPECT_EQ(Editor->SelectedItem(), At("2 - F"));
  EXPECT_EQ(At("2 - F/1 - X.jpg"), moved);

  EXPECT_THROW(Do(Move({"2 - F"}, "2 - F/Sub")), InvalidOperationException);
  const QStringList before = Files();
  QFile::remove((Drive / "Show/2 - F/2 - Y.jpg").ToString());
  EXPECT_THAT([&] { Do(Delete({"1 - A.jpg", "2 - F/2 - Y.jpg"})); },
              testing::ThrowsMessage<Exception>(testing::HasSubstr("2 - Y.jpg")));
  Write("2 - F/2 - Y.jpg");
  EXPECT_EQ(Files(), before);
}

TEST_F(Structure, AnItemLeavesAFolderThatGetsANumberThereby) {
  WriteAll({"Alps.jpg", "Films/Autumn.mp4", "Films/Autumn_icon.png", "Films/Old/Spring.mp4", "Films/Winter.mp4"});
  Open();
  expect("up", Move({"Films/Autumn.mp4", "Films/Old/Spring.mp4"}, ""),
         {"1 - Alps.jpg", "2 - Films/Old/", "2 - Films/Winter.mp4", "3 - Autumn.mp4", "3 - Autumn_icon.png",
          "4 - Spring.mp4"});
}

/// It has a row of its own, and may be all that its author wants to keep.
TEST_F(Structure, DeletingADeckLeavesThePdfBesideIt) {
  WriteAll({"Deck.pptx", "Deck.pdf", "Deck_icon.png"});
  Open();
  expect("the deck", Delete({"Deck.pptx"}), {"Deck.pdf", "Deck_icon.png"});
  expect("the PDF", Delete({"Deck.pdf"}), {"Deck.pptx", "Deck_icon.png"});
  expect("both", Delete({"Deck.pptx", "Deck.pdf"}), {});

  Write("Deck.jpg");
  Open();
  expect("a picture of that name", Delete({"Deck.jpg"}), {"Deck.pdf", "Deck.pptx"});
  expect("ordered", ItemAt("Deck.jpg")->CreateMoveDownAction(),
         {"1 - Deck.pdf", "1 - Deck.pptx", "2 - Deck.jpg", "2 - Deck_icon.png"});
}

TEST_F(Structure, UndoNeverTouchesWhatCameFromOutside) {
  WriteAll({"1 - A.jpg", "2 - B.jpg"});
  Drive.Write("desk/set/x.jpg", "x");
  Open();
  const auto refuses = [&](const char* name) {
    const QStringList before = Files();
    EXPECT_THAT([&] { Undo(); }, testing::ThrowsMessage<Exception>(testing::HasSubstr(name)));
    EXPECT_EQ(Files(), before);
    EXPECT_TRUE(Editor->History()->CanUndo());
  };
  Do(Editor->RootItem()->CreateAddFilesAction({Drive.Folder("desk/set")}));
  Write("3 - set/put here.jpg");
  refuses("put here.jpg");
  QFile::remove((Drive / "Show/3 - set/put here.jpg").ToString());
  Write("3 - set_meta.txt", "zoom = 3");
  refuses("3 - set_meta.txt");
  QFile::remove((Drive / "Show/3 - set_meta.txt").ToString());
  Write("3 - set/x.jpg", "changed since");
  refuses("x.jpg");

  Do(At("1 - A.jpg")->CreateSetMetadataAction("name", "Alpha"));
  Do(At("1 - A.jpg")->CreateSetMetadataAction("name", "Beta"));
  Write("1 - A_meta.txt", "name = Gamma");
  refuses("1 - A_meta.txt");
}

TEST_F(Structure, LeavesAloneWhatALinkLeadsTo) {
  WriteAll({"1 - A.jpg", "2 - F/B.jpg", "2 - F/C.jpg"});
  Write("Way.kvlnk", "url = 2 - F/B.jpg");
  Open();
  const auto link = ItemAt("Way.kvlnk");
  EXPECT_TRUE(link->IsLink());
  EXPECT_FALSE(link->CanMoveBy(1) || link->CanMoveTo(*At("2 - F")));
  EXPECT_THROW(Do(link->CreateRenameAction("Other")), InvalidOperationException);
  EXPECT_THROW(Do(Move({"Way.kvlnk"}, "2 - F")), InvalidOperationException);
  expect("only the link goes", Delete({"Way.kvlnk"}), {"1 - A.jpg", "2 - F/B.jpg", "2 - F/C.jpg"});
  expect("numbering passes it over", ItemAt("1 - A.jpg")->CreateMoveDownAction(),
         {"1 - F/B.jpg", "1 - F/C.jpg", "2 - A.jpg", "Way.kvlnk"});
}

TEST_F(Structure, HandlesWhatIsHiddenPackedOrTakenOverByItsKind) {
  ZipWriter zip;
  zip.CreateEntryFromString("packed", "x/Inside.jpg", CompressionLevel::NoCompression);
  Write("Part.kvfolder", zip.ToBytes());
  Write("Part_meta.txt", "name = Packed");
  Write("A_meta.txt", "hidden = true");
  WriteAll({"A.jpg", "A_preview.png", "F/1 - X.jpg", "F/2 - Y.jpg"});
  Open();
  const auto packed = At("Part.kvfolder"), folder = At("F");
  EXPECT_EQ(packed->Name(), "Packed");
  EXPECT_FALSE(At("A.jpg")->IsVisible() || packed->AreChildrenEditable());
  EXPECT_THROW(Do(At("Part.kvfolder/Inside.jpg")->CreateRenameAction("Out")), InvalidOperationException);

  const QStringList untouched{"F/1 - X.jpg", "F/2 - Y.jpg"};
  expect(
      "the side files of a hidden item", At("A.jpg")->CreateRenameAction("B"),
      QStringList{"B.jpg", "B_meta.txt", "B_preview.png"} + untouched + QStringList{"Part.kvfolder", "Part_meta.txt"});
  expect("a zip", packed->CreateRenameAction("Whole"),
         QStringList{"A.jpg", "A_meta.txt", "A_preview.png"} + untouched +
             QStringList{"Whole.kvfolder", "Whole_meta.txt"});
  expect("its settings lie beside it", packed->CreateSetMetadataAction("name", std::nullopt),
         QStringList{"A.jpg", "A_meta.txt", "A_preview.png"} + untouched + QStringList{"Part.kvfolder"});

  const auto first = ItemAt("F/1 - X.jpg");
  folder->EditedItem()->ContentHandledByExtension = true;
  folder->EditedItem()->ClearContent();  // As a picture folder does when it is prepared.
  EXPECT_EQ(folder->ChildEditors().size(), 2u);
  Do(first->CreateMoveDownAction());
  EXPECT_EQ(first->ResourceName(), "2 - X.jpg");
  EXPECT_EQ(folder->ChildEditors()[1], first);
}

TEST_F(Structure, TheUniverseItselfCanBeRenamedBetweenOtherChanges) {
  WriteAll({"1 - A.jpg", "2 - B.jpg"});
  Drive.MakeFolder("Taken");
  Open();
  const auto root = Editor->RootItem();
  Do(Delete({"1 - A.jpg"}));
  for (const char* name : {"Taken", "taken"})
    EXPECT_THROW(Do(root->CreateRenameAction(name)), AlreadyExistsException) << name;
  Do(root->CreateRenameAction("fair"));
  Do(root->CreateRenameAction("Fair"));
  EXPECT_EQ(root->Name(), "Fair");
  EXPECT_EQ(Editor->Info()->FriendlyName(), "Fair");
  Do(At("2 - B.jpg")->CreateRenameAction("C"));
  EXPECT_TRUE(Drive.Has("Fair/2 - C.jpg"));

  while (Editor->History()->CanUndo()) Undo();
  EXPECT_EQ(Names(), QStringList({"1 - A.jpg", "2 - B.jpg"}));
  EXPECT_EQ(Shown(), Fresh());
}

TEST_F(Structure, ARenamedUniverseStaysInItsCategory) {
  Open();
  const auto root = Editor->RootItem();
  const struct {
    const char *Folder, *Name, *Renamed;
  } cases[] = {{"Sales, Fair", "Fair", "Sales, Spring"}, {"2 - Fair", "Fair", "2 - Spring"}};
  for (const auto& c : cases) {
    WaitFor(Editor->RenameAsync(c.Folder));
    EXPECT_EQ(root->Name().trimmed(), c.Name);
    Do(root->CreateRenameAction("Spring"));
    EXPECT_TRUE(Drive.Has(c.Renamed)) << c.Renamed;
  }
  WaitFor(Editor->RenameAsync("Show"));
}

TEST_F(Structure, RefusesInPlainWordsAndForgetsAtTheEnd) {
  WriteAll({"1 - A.jpg", "2 - F/B.jpg"});
  Drive.Write("outside/kept.jpg", "kept");
  QFile::link((Drive / "outside").ToString(), (Drive / "Show/._RecycleBin").ToString());
  Open();
  const QStringList before = Files();
  const auto root = Editor->RootItem();
  EXPECT_THROW(Do(root->CreateAddFilesAction({Drive.File("desk/gone.jpg")})), FileNotFoundException);
  EXPECT_THROW(Do(At("1 - A.jpg")->CreateRenameAction(QString(300, 'x'))), IOException);
  EXPECT_THROW(Do(At("2 - F")->CreateAddFilesAction({Drive.Folder("Show/2 - F")})), InvalidOperationException);
  EXPECT_EQ(Files(), before);
  EXPECT_FALSE(Editor->History()->CanUndo());

  Do(Delete({"1 - A.jpg"}));
  Write("3 - New.jpg");
  Do(At("2 - F")->CreateRefreshAction());
  EXPECT_EQ(Shown(), Fresh());
  Undo();
  EXPECT_EQ(Read("1 - A.jpg"), "1 - A.jpg");
  EXPECT_EQ(Shown(), Fresh());
  Do(Delete({"2 - F"}));
  EXPECT_TRUE(HasBin());
  Close();
  EXPECT_FALSE(HasBin());
  EXPECT_EQ(Drive.Read("outside/kept.jpg"), "kept");
}

}  // namespace
}  // namespace Ivra::Testing
