#include <QRandomGenerator>

#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"
#include "Support/Editor/EditedUniverse.h"
#include "Support/Sabotage.h"

namespace Ivra::Testing {
namespace {

struct Operation {
  const char* Name;
  std::shared_ptr<IDoAction> (*Make)(const EditedUniverse&);
};

const Operation operations[] = {
    {"Add",
     [](const EditedUniverse& show) {
       return show.Editor->RootItem()->CreateAddFilesAction(
           {show.Drive.File("desk/new.jpg"), show.Drive.Folder("desk/set")});
     }},
    {"AddFolder", [](const EditedUniverse& show) { return show.Editor->RootItem()->CreateAddNewFolderAction("New"); }},
    {"Rename", [](const EditedUniverse& show) { return show.At("F")->CreateRenameAction("Folder"); }},
    {"Order", [](const EditedUniverse& show) { return show.ItemAt("1 - Photo.jpg")->CreateMoveDownAction(); }},
    {"Move", [](const EditedUniverse& show) { return show.Move({"1 - Photo.jpg", "A.jpg"}, "F"); }},
    {"Delete", [](const EditedUniverse& show) { return show.Delete({"F", "A.jpg"}); }},
    {"SetMetadata", [](const EditedUniverse& show) { return show.At("A.jpg")->CreateSetMetadataAction("name", "x"); }},
    {"RemoveMetadata",
     [](const EditedUniverse& show) { return show.At("F")->CreateSetMetadataAction("name", std::nullopt); }},
    {"SetPreview",
     [](const EditedUniverse& show) {
       return show.At("A.jpg")->CreateSetCustomPreviewAction(show.Drive.File("desk/new.jpg"), false);
     }},
};

class Mishaps : public testing::TestWithParam<Operation> {
 protected:
  static void write(const EditedUniverse& show) {
    show.WriteAll(
        {"1 - Photo.jpg", "1 - Photo_icon.png", "2 - Photo.jpg", "A.jpg", "A_icon.png", "F/X.jpg", "F/Y.jpg"});
    show.Write("A_meta.txt", "name = Alpha");
    show.Write("F/_meta.txt", "name = Films\nsubname = all");
    show.Write("F/_meta.json", R"({"name": "Old", "size": 1})");
    show.Drive.Write("desk/new.jpg", "new");
    show.Drive.Write("desk/set/x.jpg", "x");
  }

  /// Tells whether the mishap came before the end.
  static bool runUntil(Mishap mishap, int step, bool isUndo) {
    EditedUniverse show;
    write(show);
    show.Open();
    const QStringList first = show.Files();
    EditedUniverse::Do(GetParam().Make(show));
    const QStringList second = show.Files();
    if (!isUndo) show.Undo();

    const QStringList before = show.Files(), after = isUndo ? first : second;
    std::optional<Sabotage> sabotage(std::in_place, mishap, step);
    bool hasFailed = false;
    try {
      isUndo ? show.Undo() : EditedUniverse::Do(GetParam().Make(show));
    } catch (const Exception&) {
      hasFailed = true;
    }
    const bool hasStruck = sabotage->HasStruck();
    EXPECT_TRUE(hasStruck || !hasFailed);
    sabotage.reset();

    if (mishap == Mishap::FullDisk) {
      EXPECT_EQ(show.Files(), hasFailed ? before : after);
      EXPECT_EQ(show.Shown(), show.Fresh());
      if (isUndo && hasFailed) show.Undo();
      if (isUndo) EXPECT_EQ(show.Files(), first);
    } else {
      Settle();
      show.Editor.reset();  // The program is gone, and a new one edits the universe.
      show.Open();
      EXPECT_FALSE(show.HasBin());
      EXPECT_THAT(show.Files(), testing::AnyOf(before, after));
    }
    return hasStruck;
  }

  LogRecorder log;
};

TEST_P(Mishaps, LoseNothingAndAreReported) {
  for (const bool isUndo : {false, true}) {
    for (const Mishap mishap : {Mishap::Kill, Mishap::FullDisk}) {
      int step = 0;
      for (bool hasStruck = true; hasStruck && !HasFailure(); ++step) {
        SCOPED_TRACE(testing::Message() << (isUndo ? "undo " : "") << (mishap == Mishap::Kill ? "killed" : "disk full")
                                        << " at step " << step);
        hasStruck = runUntil(mishap, step, isUndo);
      }
      EXPECT_GT(step, 1) << "The hook does not see the operation.";
    }
  }
}

TEST_P(Mishaps, AUniverseThatIsGoneDoesNotComeBackEmpty) {
  EditedUniverse show;
  write(show);
  show.Open();
  const auto action = GetParam().Make(show);
  const FilePath folder = show.Drive / "Show", elsewhere = show.Drive / "Elsewhere";
  Disk::Move(folder, elsewhere, Disk::IfTaken::Fail);
  EXPECT_THROW(EditedUniverse::Do(action), FileNotFoundException);
  EXPECT_FALSE(Disk::Exists(folder));
}

INSTANTIATE_TEST_SUITE_P(Editing, Mishaps, testing::ValuesIn(operations),
                         [](const auto& each) { return each.param.Name; });

TEST(HalfDoneActions, NameWhatIsStuckAsTheUserKnowsIt) {
  const LogRecorder log;
  EditedUniverse show;
  show.WriteAll({"A.jpg", "A_icon.png"});
  show.Open();
  int renames = 0;
  Disk::SetChangeHook([&](Disk::Change change, const FilePath&) {
    if (change == Disk::Change::Rename && ++renames > 1) throw IOException("Unplugged.");
  });
  const QScopeGuard unhook([] { Disk::SetChangeHook({}); });
  const std::exception_ptr failure = WaitFor(FailureOf(show.Delete({"A.jpg"})->DoAsync()));
  EXPECT_THAT(MessageOf(failure).toStdString(), testing::EndsWith(": A.jpg"));
}

TEST(InterruptedRenames, OfAStrangersUniverseReachNothingOutsideIt) {
  const LogRecorder log;
  EditedUniverse show;
  show.Write("A.jpg");
  show.Drive.Write("mine.txt", "mine");
  const QString bin = "Show/" + UI::Editor::RecycleBin::Prefix.toString();
  show.Drive.Write(bin + "/renames.json",
                   R"({"Steps": [{"From": "../mine.txt", "To": "theirs.txt", "Replaces": false}]})");
  show.Drive.Write(bin + "/renames.done", "");
  show.Open();
  EXPECT_TRUE(Disk::Exists(show.Drive / "mine.txt"));
  EXPECT_FALSE(Disk::Exists(show.Drive / "Show/theirs.txt"));
}

/// Whatever is done in whatever order, undoing it all gives back every name and byte.
TEST(RandomEditing, CanBeUndoneToTheLastByte) {
  const LogRecorder log;
  for (quint32 seed = 1; seed <= 12; ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    EditedUniverse show;
    show.WriteAll({"1 - Photo.jpg", "1 - Photo_icon.png", "2 - Photo.jpg", "Deck.pptx", "Deck.pdf", "Deck_icon.png",
                   "Sales.jpg", "Sales.pdf", "Sales_icon.png", "F/X.jpg", "F/1 - 1.pdf", "F/Sub/Z.mp4",
                   "Late.hidden/h.jpg", "Q.report/template.pdf", "Q.report/old.jpg"});
    show.Write("Sales_meta.txt", "name = Sales\n/x*:y = 1");
    show.Write("F/_meta.json", R"({"name": "Films", "size": 1})");
    show.Drive.Write("desk/Photo.jpg", "new");
    show.Open();
    const QStringList before = show.Files(), shown = show.Shown();

    QRandomGenerator random(seed);
    int done = 0;
    for (int attempt = 0; done < 20 && attempt < 400; ++attempt) {
      std::vector<std::shared_ptr<ItemContainerEditorBase>> all{show.Editor->RootItem()};
      for (size_t i = 0; i < all.size(); ++i) std::ranges::copy(all[i]->ChildEditors(), std::back_inserter(all));
      const auto any = [&] { return all[random.bounded(static_cast<int>(all.size()))]; };
      const auto editor = any();
      const auto item = ItemEditor::From(editor);
      const auto make = [&]() -> std::shared_ptr<IDoAction> {
        show.Editor->SetSelectedItem(editor);
        switch (random.bounded(9)) {
          case 0:
            return editor->CreateAddFilesAction({show.Drive.File("desk/Photo.jpg")});
          case 1:
            return editor->CreateAddNewFolderAction("Photo");
          case 2:
            return item ? item->CreateRenameAction(random.bounded(2) ? "Photo" : "Sales") : nullptr;
          case 3:
            return item ? item->CreateMoveUpAction() : nullptr;
          case 4:
            return item ? item->CreateMoveDownAction() : nullptr;
          case 5:
            return show.Editor->SelectedItems()->CreateMoveAction(any());
          case 6:
            return random.bounded(3) ? nullptr : show.Editor->SelectedItems()->CreateDeleteAction();
          case 7:
            return editor->CreateSetMetadataAction(random.bounded(2) ? "name" : "size", "7");
          default:
            return editor->CreateSetMetadataAction("name", std::nullopt);
        }
      };
      const QStringList untouched = show.Files();
      try {
        if (const auto action = make()) EditedUniverse::Do(action);
      } catch (const Exception&) {
        ASSERT_EQ(show.Files(), untouched);
      }
      if (show.Files() != untouched) ++done;
      ASSERT_EQ(show.Shown(), show.Fresh());
    }
    EXPECT_EQ(done, 20);
    while (show.Editor->History()->CanUndo()) show.Undo();
    EXPECT_EQ(show.Files(), before);
    EXPECT_EQ(show.Shown(), shown);
  }
}

}  // namespace
}  // namespace Ivra::Testing
