#include <filesystem>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Support/Editor/EditedUniverse.h"
#include "Support/Sabotage.h"

namespace Ivra::Testing {
namespace {

/// Several editors on one folder, and what those have left behind that ended in the middle.
class SharedUniverse : public testing::Test, public EditedUniverse {
 protected:
  /// A second author comes and goes.
  void visit() const {
    const auto visitor = MakeShared<UniverseEditor>(Info());
    WaitFor(visitor->EnsureRootLoadedAsync());
    WaitFor(visitor->CleanupAsync());
  }

  void letRest(const QString& path) const {
    const std::filesystem::path place((Drive / path).ToString().toStdString());
    const auto old = std::filesystem::file_time_type::clock::now() - std::chrono::hours(25);
    for (const auto& entry : std::filesystem::directory_iterator(place)) std::filesystem::last_write_time(entry, old);
    std::filesystem::last_write_time(place, old);
  }

  LogRecorder log;
};

TEST_F(SharedUniverse, ADeletionCanBeUndoneAfterAnotherAuthorWasThere) {
  WriteAll({"Beach.jpg", "Beach_icon.png", "F/X.jpg"});
  Open();
  const QStringList before = Files();
  Do(Delete({"Beach.jpg", "F"}));
  visit();
  Undo();
  EXPECT_EQ(Files(), before);
}

TEST_F(SharedUniverse, ADeletionCanBeUndoneWhereverItsFolderIsByThen) {
  const struct {
    const char *Why, *From, *To;
    QStringList Undone;
    QString Gone = {};
  } cases[] = {
      {"numbered", "F", "2 - F", {"2 - F/G/X.jpg", "2 - F/G/X_icon.png", "2 - F/G/Y.jpg"}},
      {"numbered above it, too", "F/G", "F/1 - G", {"F/1 - G/X.jpg", "F/1 - G/X_icon.png", "F/1 - G/Y.jpg"}},
      {"renamed", "F", "E", {"E/G/Y.jpg", "F/G/X.jpg", "F/G/X_icon.png"}},
      {"perhaps another", "F", "02 F", {"02 F/G/Y.jpg", "F/G/X.jpg", "F/G/X_icon.png"}},
      {"gone from a numbered one", "F", "2 - F", {"2 - F/G/X.jpg", "2 - F/G/X_icon.png"}, "2 - F/G"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    EditedUniverse show;
    show.WriteAll({"F/G/X.jpg", "F/G/X_icon.png", "F/G/Y.jpg"});
    show.Open();
    EditedUniverse::Do(show.Delete({"F/G/X.jpg"}));
    const FilePath root = show.Drive / "Show";
    Disk::Move(root / c.From, root / c.To, Disk::IfTaken::Fail);
    if (!c.Gone.isEmpty()) Disk::Delete(root / c.Gone);
    show.Undo();
    EXPECT_EQ(show.Names(), c.Undone);
    WaitFor(show.Editor->RootItem()->CreateRefreshAction()->DoAsync());
    EXPECT_EQ(show.Shown(), show.Fresh());
  }
}

TEST_F(SharedUniverse, ADeletionIsUndoneIntoItsOwnFolderWhateverTheNumbers) {
  WriteAll({"1 - Fair/A.jpg", "2024 Fair/B.jpg", "01 Hall/C.jpg", "01 Hall/D.jpg", "12 Rooms/E.jpg", "12 Rooms/F.jpg",
            "Rooms/G.jpg"});
  Open();
  Do(Delete({"2024 Fair/B.jpg", "01 Hall/C.jpg", "12 Rooms/E.jpg"}));
  Disk::Delete(Drive / "Show/2024 Fair");
  Disk::Move(Drive / "Show/01 Hall", Drive / "Show/3 - Hall", Disk::IfTaken::Fail);
  Disk::Move(Drive / "Show/12 Rooms", Drive / "Show/4 - 12 Rooms", Disk::IfTaken::Fail);
  Undo();
  EXPECT_EQ(Names(), QStringList({"1 - Fair/A.jpg", "2024 Fair/B.jpg", "3 - Hall/C.jpg", "3 - Hall/D.jpg",
                                  "4 - 12 Rooms/E.jpg", "4 - 12 Rooms/F.jpg", "Rooms/G.jpg"}));
}

TEST_F(SharedUniverse, ADeletionIsUndoneUnderFreeNamesWhereOthersHaveTheOld) {
  WriteAll({"A.jpg", "A_icon.png", "A_meta.txt", "A (1).jpg", "B.jpg"});
  Open();
  Do(Delete({"A.jpg", "A (1).jpg", "B.jpg"}));
  Write("a.jpg", "another");
  WaitFor(Editor->RootItem()->CreateRefreshAction()->DoAsync());
  Undo();
  EXPECT_THAT(Files(),
              testing::UnorderedElementsAre("A (1).jpg=A (1).jpg", "A (2).jpg=A.jpg", "A (2)_icon.png=A_icon.png",
                                            "A (2)_meta.txt=A_meta.txt", "B.jpg=B.jpg", "a.jpg=another"));
  EXPECT_EQ(Shown(), Fresh());
  EXPECT_EQ(ItemEditor::From(Editor->SelectedItem()), ItemAt("A (2).jpg"));
}

TEST_F(SharedUniverse, ADeletionIsUndoneWithoutTheSideFilesOfOthers) {
  WriteAll({"A.jpg", "A_meta.txt", "B.jpg", "C.jpg", "D.jpg", "D.mp4", "D_meta.txt", "E.aae", "E.jpg", "E_meta.txt"});
  Open();
  Do(Delete({"A.jpg", "B.jpg", "C.jpg", "D.jpg", "E.jpg"}));
  WriteAll({"A.mp4", "B.mp4", "B_icon.png", "C.mp4"});
  Undo();
  EXPECT_EQ(Names(), QStringList({"A (1).jpg", "A (1)_meta.txt", "A.mp4", "B (1).jpg", "B.mp4", "B_icon.png", "C.jpg",
                                  "C.mp4", "D.jpg", "D.mp4", "D_meta.txt", "E.aae", "E.jpg", "E_meta.txt"}));
}

TEST_F(SharedUniverse, WhatAnotherAuthorHasWrittenForAnItemGoesAlong) {
  const QStringList read{"Deck.pdf", "Deck.pptx", "F/X.jpg",     "Hall.hidden/Y.jpg",
                         "Hall.jpg", "Hall.mp4",  "Hall_old.jpg"};
  const QStringList written{"Deck_meta.txt", "F/X_icon.png", "Hall_old_icon.png", "hall_meta.txt"};
  using Make = std::function<std::shared_ptr<IDoAction>(const EditedUniverse&)>;
  const struct {
    const char* Why;
    Make Action;
    QStringList Gone, New;
  } cases[] = {
      {"numbered",
       [](const auto& show) { return show.ItemAt("Hall.jpg")->CreateMoveDownAction(); },
       read + written,
       {"1 - Deck.pdf", "1 - Deck.pptx", "1 - Deck_meta.txt", "2 - F/X.jpg", "2 - F/X_icon.png", "3 - Hall.mp4",
        "4 - Hall.jpg", "4 - Hall_meta.txt", "5 - Hall_old.jpg", "5 - Hall_old_icon.png", "Hall.hidden/Y.jpg"}},
      {"the second of two with one stem",
       [](const auto& show) { return show.At("Hall.mp4")->CreateRenameAction("New"); },
       {"Hall.mp4"},
       {"New.mp4"}},
      {"deleted", [](const auto& show) { return show.Delete({"F/X.jpg"}); }, {"F/X.jpg", "F/X_icon.png"}, {"F/"}},
      {"hidden", [](const auto& show) { return show.Delete({"Hall.hidden"}); }, {"Hall.hidden/Y.jpg"}, {}},
      {"its document stays", [](const auto& show) { return show.Delete({"Deck.pptx"}); }, {"Deck.pptx"}, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    EditedUniverse show;
    show.WriteAll(read);
    show.Open();
    show.WriteAll(written);
    const QStringList before = show.Files();
    QStringList after = show.Names() + c.New;
    for (const QString& gone : c.Gone) after.removeOne(gone);
    EditedUniverse::Do(c.Action(show));
    EXPECT_THAT(show.Names(), testing::UnorderedElementsAreArray(after));
    EXPECT_EQ(show.Shown(), show.Fresh());
    show.Undo();
    EXPECT_EQ(show.Files(), before);
  }
}

TEST_F(SharedUniverse, WhatAnotherAuthorHasWrittenForAnItemGoesBackWithIt) {
  WriteAll({"A.jpg", "B.jpg", "B_icon.png", "F/X.jpg"});
  Open();
  const struct {
    std::shared_ptr<IDoAction> Action;
    QString Written, Back;
  } cases[] = {
      {ItemAt("B.jpg")->CreateMoveUpAction(), "1 - B_meta.txt", "B_meta.txt"},
      {Move({"F/X.jpg"}, ""), "4 - X_meta.txt", "F/X_meta.txt"},
      {At("F")->CreateRenameAction("G"), "G/1 - X_icon.png", "F/X_icon.png"},
  };
  for (const auto& [action, written, back] : cases) {
    const QStringList before = Names();
    Do(action);
    Write(written);
    Undo();
    EXPECT_THAT(Names(), testing::UnorderedElementsAreArray(before + QStringList(back)));
  }
}

TEST_F(SharedUniverse, EachActionCanBeUndoneAfterAnotherAuthorHasOrderedTheFolders) {
  using Make = std::function<std::shared_ptr<IDoAction>(const EditedUniverse&)>;
  const std::pair<const char*, Make> cases[] = {
      {"ordered", [](const auto& show) { return show.ItemAt("F/X.jpg")->CreateMoveUpAction(); }},
      {"renamed", [](const auto& show) { return show.At("F/X.jpg")->CreateRenameAction("New"); }},
      {"added", [](const auto& show) { return show.At("F")->CreateAddFilesAction({show.Drive.File("New.jpg")}); }},
      {"moved", [](const auto& show) { return show.Move({"F/X.jpg"}, "4 - G"); }},
      {"moved out of its folder's folder", [](const auto& show) { return show.Move({"F/Sub/Y.jpg"}, "F"); }},
      {"settings removed", [](const auto& show) { return show.At("1 - C.jpg")->CreateSetMetadataAction("zoom", {}); }},
      {"settings changed", [](const auto& show) { return show.At("1 - C.jpg")->CreateSetMetadataAction("zoom", "2"); }},
      {"settings added", [](const auto& show) { return show.At("2 - C.jpg")->CreateSetMetadataAction("zoom", "2"); }},
  };
  for (const bool isRefreshed : {false, true}) {
    for (const auto& [why, make] : cases) {
      SCOPED_TRACE(why);
      EditedUniverse show;
      show.WriteAll({"1 - C.jpg", "2 - C.jpg", "3 - C.jpg", "F/Sub/Y.jpg", "F/X.jpg", "4 - G/Z.jpg"});
      show.Write("1 - C_meta.txt", "zoom = 3");
      show.Drive.Write("New.jpg", "new");
      show.Open();
      EditedUniverse::Do(make(show));
      const auto editor = std::exchange(show.Editor, {});
      show.Open();
      EditedUniverse::Do(show.ItemAt("1 - C.jpg")->CreateMoveDownAction());
      show.Close();
      show.Editor = editor;
      if (isRefreshed) WaitFor(editor->RootItem()->CreateRefreshAction()->DoAsync());
      show.Undo();
      EXPECT_EQ(show.Files(),
                QStringList({"1 - 2 - C.jpg=2 - C.jpg", "2 - 1 - C.jpg=1 - C.jpg", "2 - 1 - C_meta.txt=zoom = 3",
                             "3 - C.jpg=3 - C.jpg", "4 - G/Z.jpg=4 - G/Z.jpg", "5 - F/Sub/Y.jpg=F/Sub/Y.jpg",
                             "5 - F/X.jpg=F/X.jpg"}));
      EXPECT_EQ(show.Shown(), show.Fresh());
      EXPECT_TRUE(ItemContainerEditorBase::From(editor->SelectedItem())->IsWithin(*editor->RootItem()));
    }
  }
}

TEST_F(SharedUniverse, AFolderIsDeletedWithWhatItsAuthorHasSeen) {
  WriteAll({"A.jpg", "F/X.jpg", "G/Y.jpg"});
  Open();
  WriteAll({"F/Thumbs.db", "F/X_meta.txt"});
  Do(Delete({"F"}));
  Disk::Move(Drive / "Show/G/Y.jpg", Drive / "Show/G/1 - Y.jpg", Disk::IfTaken::Fail);
  for (const QStringList& selected : {QStringList{"G"}, QStringList{"A.jpg", "G"}}) {
    const QString added = QString::number(selected.size()) + ".jpg";
    Write("G/New/" + added);
    EXPECT_THAT([&] { Do(Delete(selected)); },
                testing::ThrowsMessage<Exception>(testing::HasSubstr(("“" + added).toStdString())));
    EXPECT_EQ(Shown(), Fresh());
  }
  Do(Delete({"G"}));
  EXPECT_EQ(Names(), QStringList("A.jpg"));
}

/// In an empty folder of that name, it would be in the way once the other author brings the real one back.
TEST_F(SharedUniverse, AnIconWaitsForItsFolderThatAnotherAuthorHasDeleted) {
  WriteAll({"F/X.jpg", "F/X_icon.png"});
  Open();
  const QStringList before = Files();
  Do(At("F/X.jpg")->CreateSetCustomPreviewAction(nullptr, false));
  Disk::Move(Drive / "Show/F", Drive / "F", Disk::IfTaken::Fail);
  EXPECT_THROW(Undo(), FileNotFoundException);
  Disk::Move(Drive / "F", Drive / "Show/F", Disk::IfTaken::Fail);
  Undo();
  EXPECT_EQ(Files(), before);
}

TEST_F(SharedUniverse, UndoTakesBackTheNewestActionOnceTheShareIsThereAgain) {
  WriteAll({"A.jpg", "B.jpg"});
  Open();
  Do(At("A.jpg")->CreateRenameAction("Alps"));
  const QStringList before = Files();
  for (const bool leavesMountPoint : {false, true}) {
    Do(At("B.jpg")->CreateRenameAction("Bay"));
    Disk::Move(Drive / "Show", Drive / "Away", Disk::IfTaken::Fail);
    if (leavesMountPoint) Drive.MakeFolder("Show");
    EXPECT_THAT([&] { Undo(); },
                testing::ThrowsMessage<IOException>(testing::StartsWith("The universe “Show” cannot be found.")));
    if (leavesMountPoint) Disk::DeleteEmptyFolder(Drive / "Show");
    Disk::Move(Drive / "Away", Drive / "Show", Disk::IfTaken::Fail);
    Undo();
    EXPECT_EQ(Files(), before);
  }
}

TEST_F(SharedUniverse, NothingIsWrittenWhereTheShareWasMounted) {
  const QTemporaryDir share("/dev/shm/share-XXXXXX");
  const FilePath place = Drive / "Show";
  Disk::DeleteEmptyFolder(place);
  QFile::link(share.path(), place.ToString());
  WriteAll({"A.jpg"});
  Open();
  QFile::remove(place.ToString());
  Drive.MakeFolder("Show");
  const auto name = [&] { Do(At("")->CreateSetMetadataAction("name", "Fair")); };
  EXPECT_THAT(name, testing::ThrowsMessage<IOException>(testing::StartsWith("The universe “Show” cannot be found.")));
  Close();

  WriteAll({"A.jpg"});
  Open();
  Disk::Delete(place / "A.jpg");
  name();  // It is merely empty.
}

TEST_F(SharedUniverse, AFolderCanBeDeletedAgainThoughTheShareWentAsUndoBroughtItBack) {
  WriteAll({"F/X.jpg", "Z.jpg"});
  Open();
  Do(Delete({"F"}));
  Disk::SetChangeHook([show = (Drive / "Show").ToString(), away = (Drive / "Away").ToString()](auto change, auto&) {
    if (change == Disk::Change::Delete && QFile::exists(show + "/F")) QDir().rename(show, away);
  });
  Undo();
  Disk::SetChangeHook({});
  EXPECT_TRUE(log.Contains("could not read the universe again"));
  Disk::Move(Drive / "Away", Drive / "Show", Disk::IfTaken::Fail);
  Do(Delete({"F"}));
  EXPECT_EQ(Names(), QStringList("Z.jpg"));
}

TEST_F(SharedUniverse, TellsWhichFileAnotherAuthorHasRenamed) {
  WriteAll({"Alps.jpg"});
  Write("Alps_meta.txt", "zoom = 3");
  Open();
  Do(At("Alps.jpg")->CreateSetMetadataAction("zoom", std::nullopt));
  Disk::Move(Drive / "Show/Alps.jpg", Drive / "Show/Peaks.jpg", Disk::IfTaken::Fail);
  for (const auto& task :
       {At("Alps.jpg")->CreateRenameAction("Hills")->DoAsync(),
        At("Alps.jpg")->CreateSetMetadataAction("zoom", "2")->DoAsync(), Editor->History()->UndoAsync()})
    EXPECT_THAT(MessageOf(WaitFor(FailureOf(task))).toStdString(),
                testing::StartsWith("“Alps.jpg” is no longer there."));
}

TEST_F(SharedUniverse, NobodyGoesOnWithRenamesThatAreUnderWay) {
  WriteAll({"A.jpg", "B.jpg", "C.jpg"});
  Open();
  const auto visitor = MakeShared<UniverseEditor>(Info());
  int renames = 0;
  Disk::SetChangeHook([&](Disk::Change change, const FilePath&) {
    if (change != Disk::Change::Rename || ++renames != 2) return;
    Framework::PostHome([&] { Safe::Forget(visitor->EnsureRootLoadedAsync()); });
    for (int wait = 0; wait < 200 && !visitor->RootItem(); ++wait) QThread::msleep(5);
  });
  const QScopeGuard unhook([] { Disk::SetChangeHook({}); });
  Do(ItemAt("C.jpg")->CreateMoveUpAction());
  EXPECT_TRUE(visitor->RootItem());
  EXPECT_EQ(Names(), QStringList({"1 - A.jpg", "2 - C.jpg", "3 - B.jpg"}));
  Undo();
  EXPECT_EQ(Names(), QStringList({"A.jpg", "B.jpg", "C.jpg"}));
  WaitFor(visitor->CleanupAsync());
}

TEST_F(SharedUniverse, ABinFromAnotherComputerIsEmptiedAfterADayWithoutAChange) {
  for (const char* bin : {"Show/._RecycleBin", "Show/._RecycleBin-3f2a"}) {
    SCOPED_TRACE(bin);
    Write("1 - A.jpg", "picture");
    Drive.Write(QString(bin) + "/5.txt", "settings");
    Drive.Write(QString(bin) + "/renames.done", ".");
    Drive.Write(
        QString(bin) + "/renames.json",
        QString(R"({"Steps": [{"From": "A.jpg", "To": "1 - A.jpg"}, {"From": "%1/5.txt", "To": "1 - A_meta.txt"}]})")
            .arg(QString(bin).sliced(5))
            .toUtf8());
    visit();
    EXPECT_TRUE(Drive.Has(QString(bin) + "/5.txt"));
    letRest(bin);
    visit();
    EXPECT_FALSE(HasBin());
    EXPECT_EQ(Files(), QStringList({"1 - A.jpg=picture", "1 - A_meta.txt=settings"}));
    Disk::Delete(Drive / "Show/1 - A_meta.txt");
  }
}

/// Whenever the program dies, and though others have taken the names by then.
TEST_F(SharedUniverse, AnInterruptedUndoBringsAllBackUnderFreeNames) {
  bool hasStruck = true, hasBroughtBack = false;
  for (int step = 0; hasStruck && !HasFailure(); ++step) {
    SCOPED_TRACE(testing::Message() << "killed at step " << step);
    EditedUniverse show;
    show.WriteAll({"A.jpg", "A_icon.png", "A_meta.txt", "F/X.jpg"});
    show.Open();
    EditedUniverse::Do(show.Delete({"A.jpg", "F"}));
    {
      const Sabotage sabotage(Mishap::Kill, step);
      WaitFor(FailureOf(show.Editor->History()->UndoAsync()));
      hasStruck = sabotage.HasStruck();
    }
    Settle();
    show.Editor.reset();

    const bool hasPicture = show.Names().contains("A.jpg"), hasFolder = show.Names().contains("F/X.jpg");
    if (!hasPicture) show.Write("A.jpg", "another");
    if (!hasFolder) show.Write("F/Y.jpg", "another");
    show.Open();
    EXPECT_FALSE(show.HasBin());
    const QString picture = hasPicture ? "A" : "A (1)", folder = hasFolder ? "F" : "F (1)";
    QStringList whole{picture + ".jpg=A.jpg", picture + "_icon.png=A_icon.png", picture + "_meta.txt=A_meta.txt",
                      folder + "/X.jpg=F/X.jpg"};
    QStringList others;
    if (!hasPicture) others << "A.jpg=another";
    if (!hasFolder) others << "F/Y.jpg=another";
    hasBroughtBack |= show.Files() != others;
    if (hasBroughtBack) EXPECT_THAT(show.Files(), testing::UnorderedElementsAreArray(whole + others));
  }
  EXPECT_TRUE(hasBroughtBack);
}

}  // namespace
}  // namespace Ivra::Testing
