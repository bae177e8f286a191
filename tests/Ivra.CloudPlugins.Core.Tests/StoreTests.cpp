/*
 * Exercises a container store that keeps cloud items in a database and small files beside them.
 * Most tests write listings, single changes or change feeds, then read the children's names back
 * as one line of text, whose order counts too. Reopening on the same folders shows what was really
 * stored. The recurring rules are that older answers must not undo newer writes, that notes last
 * as long as their file is unchanged, and that a refused batch leaves no trace.
 */
#include <gmock/gmock.h>

#include "Ivra.CloudPlugins.Core/Store/CloudContainerStoreFolder.h"
#include "Ivra.Framework/Storage/Items/DiskFolder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Cloud::Core {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::IsEmpty;

// Size and date are fixed, so two calls with the same id describe an unchanged file. Depth and
// container id are left for the store to fill in.
CloudItem File(const QString& id, const QString& parent = "root") {
  return {.Id = id,
          .Name = id + ".png",
          .LastModifiedDateTime = QDateTime({2024, 1, 1}, {}, Qt::UTC),
          .Size = 5,
          .ParentId = parent};
}

// Absent children mean that the folder was never listed, which differs from an empty list. Every
// folder but the root lies directly in the root.
CloudItem Folder(const QString& id, std::optional<std::vector<CloudItem>> children = {}) {
  return {.Id = id,
          .Name = id,
          .Type = CloudStoreItemType::Folder,
          .ParentId = id == "root" ? "" : "root",
          .Children = std::move(children)};
}

struct Store : testing::Test {
  // The old store is closed first because the new one uses the same database folder. One test has
  // closed it already, so closing twice must be allowed.
  void Open() {
    if (Opened) WaitFor(Opened->CloseAsync());
    Opened = WaitFor(CloudContainerStore::OpenAsync(Cache, FolderAt(Home.MakeFolder("meta"))));
  }
  void SetUp() override {
    // Cache was bound to this path when the fixture was built, before the folder existed, so it is
    // made before the store opens.
    Home.MakeFolder("cache");
    Open();
    WaitFor(Opened->UpdateCloudContainerAsync({.Id = "drive", .Name = "Drive", .RootItemId = "root"}));
  }

  /// "a.png b.png", or "-" for a folder that was never listed.
  QString List(const QString& folder = "root") {
    const auto item = WaitFor(Opened->GetCloudItemWithChildrenByIdAsync(folder));
    if (!item) return "-";
    QStringList names;
    for (const CloudItem& child : *item->Children) names.append(child.Name);
    return names.join(' ');
  }
  // Gives an empty map for an unknown item as well as for one without notes.
  QVariantMap Notes(const QString& id) {
    for (const CloudItem& item : WaitFor(Opened->GetAllCloudItemsAsync()))
      if (item.Id == id) return item.Metadata;
    return {};
  }

  TempFolder Home;
  std::shared_ptr<IIvraFolder> Cache =
      FolderAt(Home / "cache", Framework::IvraItemImplementation::Brokered);  // As on a memory stick.
  std::shared_ptr<CloudContainerStore> Opened;
};

TEST_F(Store, KeepsWhatWasListedAcrossRuns) {
  EXPECT_FALSE(WaitFor(Opened->IsRootItemAvailableAsync()));
  const auto stored = WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{File("a"), Folder("sub")}})));
  // The file was passed without depth or container; the store derives them from its place below
  // the root and from the container record.
  EXPECT_EQ(stored.Children->at(0).Depth, 1);
  EXPECT_EQ(stored.Children->at(0).ContainerId, "drive");
  Open();
  EXPECT_TRUE(WaitFor(Opened->IsRootItemAvailableAsync()));
  EXPECT_EQ(List(), "a.png sub");
  EXPECT_EQ(List("sub"), "-") << "its own list was never asked for";
  // Without an id the root is meant.
  EXPECT_EQ(WaitFor(Opened->GetCloudItemWithChildrenByIdAsync())->Id, "root");

  // The store now holds root, a, sub and deep. The next root listing lacks sub, so sub goes and
  // deep with it, which leaves 2.
  WaitFor(Opened->UpdateCloudItemAsync(Folder("sub", {{File("deep", "sub")}})));
  WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{File("a")}})));
  EXPECT_EQ(WaitFor(Opened->GetAllCloudItemsAsync()).size(), 2) << "what is gone takes all below it along";
}

TEST_F(Store, NotesLastUntilTheirItemChanges) {
  CloudItem folder = Folder("sub"), file = File("a");
  WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{folder, file}})));
  // Text and bytes have the same content here, to show that the value's type survives storage.
  file.Metadata = {{"text", "7"}, {"bytes", QByteArray("7")}};
  WaitFor(Opened->SaveMetadataAsync(file));
  folder.Metadata = {{DeltaTokenKey, "t1"}};
  WaitFor(Opened->DeltaCloudItemsAsync({{folder}}));

  file.Metadata.clear();
  folder.Metadata.clear();
  // A folder's size changes with its content, so unlike a file's it does not cost the folder its
  // notes.
  folder.Size = 99;
  WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{folder, file}})));
  EXPECT_EQ(Notes("a")["text"].typeId(), QMetaType::QString);
  EXPECT_EQ(Notes("a")["bytes"].typeId(), QMetaType::QByteArray);
  EXPECT_EQ(Notes("sub"), (QVariantMap{{DeltaTokenKey, "t1"}}));

  // A caller may hold an outdated item while it saves notes, so the name it carries must not reach
  // the list.
  file.Name = "stale.png";
  file.Metadata = {{"text", "8"}};
  WaitFor(Opened->SaveMetadataAsync(file));
  EXPECT_EQ(List(), "sub a.png") << "only the notes are saved";
  file.Metadata.clear();
  // The size goes from 5 to 6, so the file counts as changed and its old notes are dropped.
  file.Size = 6;
  WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{file}})));
  EXPECT_THAT(Notes("a"), IsEmpty());
}

TEST_F(Store, AnAnswerThatIsOlderThanAWriteDoesNotUndoIt) {
  const CloudItem root = Folder("root", {{File("gone"), File("renamed"), File("kept")}});
  WaitFor(Opened->UpdateCloudItemAsync(root));
  // Taken before the three writes below, this is the moment at which the late answers were
  // requested.
  const auto asked = Opened->Now();

  WaitFor(Opened->RemoveCloudItemChildAsync(root, File("gone")));
  WaitFor(Opened->AddCloudItemChildAsync(root, File("new")));
  CloudItem renamed = File("renamed");
  renamed.Name = "better.png";
  WaitFor(Opened->UpdateCloudItemAsync(renamed));

  // The answer still has gone.png and renamed.png and lacks new.png. Each of these was written
  // after asked, so the stored state wins for all three.
  WaitFor(Opened->UpdateCloudItemAsync(root, asked));
  EXPECT_EQ(List(), "kept.png better.png new.png");
  // The same holds for a feed: it can neither bring back "gone" nor delete "new", as both were
  // touched later.
  WaitFor(Opened->DeltaCloudItemsAsync({{File("gone")}, {File("new"), true}}, asked));
  EXPECT_EQ(List(), "kept.png better.png new.png");
  WaitFor(Opened->UpdateCloudItemAsync(root, Opened->Now()));
  EXPECT_EQ(List(), "gone.png renamed.png kept.png") << "this one was asked for later";
}

TEST_F(Store, AReplacedFileIsListedOnce) {
  const CloudItem root = Folder("root", {{File("a"), File("b")}});
  WaitFor(Opened->UpdateCloudItemAsync(root));
  CloudItem replacing = File("c");
  // Another id but the same name apart from letter case, so it takes the place of a.png. Adding it
  // a second time must not list it twice.
  replacing.Name = "A.PNG";
  WaitFor(Opened->AddCloudItemChildAsync(root, replacing));
  WaitFor(Opened->AddCloudItemChildAsync(root, replacing));
  EXPECT_EQ(List(), "b.png A.PNG");
}

TEST_F(Store, FollowsAChangeFeed) {
  // The true beside an item marks it as deleted, otherwise it is added or changed. After a feed a
  // folder counts as listed, although Folder gave it no children.
  WaitFor(Opened->DeltaCloudItemsAsync(
      {{Folder("root")}, {File("early", "x")}, {Folder("x")}, {Folder("y")}, {File("a")}, {File("b")}}));
  EXPECT_EQ(List(), "x y a.png b.png");
  EXPECT_EQ(List("x"), "early.png") << "it came before its folder";

  CloudItem renamed = File("a");
  renamed.Name = "new.png";
  // "a" goes to y and then, in its last entry, is in the root under a new name. "early" moves to y
  // before x is deleted, so it is not taken along. Deleting needs no more than the id.
  WaitFor(Opened->DeltaCloudItemsAsync(
      {{File("a", "y")}, {renamed}, {File("early", "y")}, {CloudItem{.Id = "b"}, true}, {CloudItem{.Id = "x"}, true}}));
  EXPECT_EQ(List(), "y new.png") << "of an item that comes twice the last counts";
  EXPECT_EQ(List("y"), "early.png");
}

TEST_F(Store, AFullListingReplacesAll) {
  CloudItem old = File("a");
  old.Metadata = {{"text", "kept"}};
  WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{old, File("b")}})));
  CloudItem last = File("c");
  last.Name = "last.png";
  // "c" comes as a child, as an item of its own and once more renamed; the last entry wins. "b" is
  // in none of them and disappears, while the unchanged "a" keeps its notes.
  WaitFor(Opened->ResetAllCloudItemsAsync({Folder("root", {{File("a"), File("c")}}), File("a"), File("c"), last}));
  EXPECT_EQ(List(), "a.png last.png");
  EXPECT_EQ(Notes("a")["text"], "kept");
  EXPECT_EQ(WaitFor(Opened->GetContainerAsync())->Name, "Drive");
  // An empty listing leaves no root either.
  WaitFor(Opened->ResetAllCloudItemsAsync({}));
  EXPECT_FALSE(WaitFor(Opened->IsRootItemAvailableAsync()));
}

TEST_F(Store, RefusesAFolderThatLiesInItselfAndStaysAsItWas) {
  CloudItem a = Folder("a"), b = Folder("b");
  WaitFor(Opened->DeltaCloudItemsAsync({{Folder("root")}, {a}, {b}}));
  a.ParentId = "b";
  b.ParentId = "a";
  // "a" would lie in "b" and "b" in "a". The whole batch is refused, so "new", which comes before
  // them and is valid by itself, is not listed afterwards.
  EXPECT_THROW(WaitFor(Opened->DeltaCloudItemsAsync({{File("new")}, {a}, {b}})), InvalidDataException);
  // The same circle made by a listing: the root would become a child of its own child.
  EXPECT_THROW(WaitFor(Opened->UpdateCloudItemAsync(Folder("a", {{Folder("root")}}))), InvalidDataException);
  EXPECT_EQ(List(), "a b");
}

TEST_F(Store, ADatabaseThatCannotBeReadBeginsAnew) {
  for (const QByteArray& content :
       {QByteArray("no database at all").repeated(100), QByteArray("SQLite format 3\0", 16)}) {
    WaitFor(Opened->CloseAsync());
    Home.Write("meta/meta.db", content);
    Open();
    EXPECT_EQ(WaitFor(Opened->GetContainerAsync()), std::nullopt);
    WaitFor(Opened->UpdateCloudItemAsync(Folder("root", {{File("a")}})));
    EXPECT_EQ(List("root"), "a.png");
  }
}

// On a brokered folder the store keeps the JSON file in the database, yet the folder shows
// database and disk as one: Link.JSON comes from the former, photo.jpg and copied.json from the
// latter, 3 in all. Names match in any letter case, also when a duplicate is refused.
TEST_F(Store, KeepsSmallFilesOfAMemoryStickInTheDatabase) {
  const auto folder = Opened->CacheFolder();
  const auto file = WaitFor(folder->CreateFileAsync("Link.JSON"));
  WaitFor(file->WriteTextAsync("one\ntwo"));
  WaitFor(folder->CreateFileAsync("photo.jpg"));
  Home.Write("cache/copied.json", "on the disk");
  EXPECT_FALSE(Home.Has("cache/Link.JSON"));

  EXPECT_THAT(WaitFor(WaitFor(folder->GetFileAsync("link.json"))->ReadLinesAsync()), ElementsAre("one", "two"));
  EXPECT_EQ(WaitFor(WaitFor(folder->GetFileAsync("copied.json"))->ReadTextAsync()), "on the disk");
  EXPECT_EQ(WaitFor(folder->GetFilesAsync()).size(), 3);
  EXPECT_THROW(WaitFor(folder->CreateFileAsync("link.json")), AlreadyExistsException);
  WaitFor(WaitFor(folder->TryGetItemAsync("link.json"))->DeleteAsync());
  EXPECT_FALSE(WaitFor(folder->FileExistsAsync("link.json")));

  // Deleting the cache folder closes the store that serves it.
  WaitFor(folder->DeleteAsync());
  EXPECT_TRUE(Opened->IsClosed());
}

}  // namespace
}  // namespace Ivra::Cloud::Core
