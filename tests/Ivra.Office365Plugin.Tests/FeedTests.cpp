/*
 * Lists a folder of a pretend drive through the provider, changes the drive on the server and
 * lists again, to see that the feed of changes keeps the local copy right. Each listing may still
 * show the old state, since news arrives behind it, so changes are awaited by listing repeatedly.
 */
#include <gmock/gmock.h>

#include "Ivra.Office365Plugin/Drives/OneDriveForBusinessProvider.h"
#include "Support/Cloud/TestDrive.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Testing;
using testing::IsEmpty;

/// A universe is listed with all that lies below it.
struct Feed : testing::Test, TestDrive {
  Feed() {
    Fair = Server.AddFolder("Fair");
    Hall = Server.AddFolder("Hall", Fair);
    for (const char* name : {"a.png", "b.png", "c.png"}) Server.AddFile(name, name, Hall);
    Start();
  }
  void Start() {
    Restart();
    // Made after Restart, so that it gets the Client and Local of the new start.
    Provider = std::make_shared<OneDriveForBusinessProvider>(Client, Local);
  }
  std::shared_ptr<IIvraFolder> Open() {
    const auto root = WaitFor(Provider->GetSiteDriveRootFolderAsync("d1")).GetResultOrCacheOrThrow();
    const auto fair = std::dynamic_pointer_cast<IvraCloudFolder>(WaitFor(root->GetFolderAsync("Fair")));
    fair->SetPreferedChildrenFetchStrategy(CloudChildrenFetchStrategy::AllChildren);
    // Without this a second listing could be answered from the children already known, and no
    // change would be asked for.
    fair->InvalidateChildren();
    return fair;
  }
  QString List() {
    QStringList names;
    for (const auto& item : WaitFor(WaitFor(Open()->GetFolderAsync("Hall"))->GetItemsAsync())) names << item->Name();
    Settle();
    return names.join(' ');
  }
  /// The change comes with a feed in the background, and shows the next time.
  void AwaitList(const QString& expected) {
    WaitUntil([&] { return List() == expected; });
  }

  LogRecorder Log;
  QString Fair, Hall;
  std::shared_ptr<OneDriveForBusinessProvider> Provider;
};

TEST_F(Feed, BringsEverythingOnceAndThenOnlyChanges) {
  EXPECT_EQ(List(), "a.png b.png c.png");
  Server.Delete(Server.Find("Fair/Hall/b.png")->Id);
  Server.AddFile("d.png", "d", Hall);
  AwaitList("a.png c.png d.png");
  EXPECT_FALSE(Log.Contains("full resync"));
  // Offline before the new start, so the list can only come from what was stored.
  Network->SetOnline(false);
  Start();
  EXPECT_EQ(List(), "a.png c.png d.png");
}

TEST_F(Feed, ThatBeginsAnewLosesNeitherNotesNorCopies) {
  // Looks the file up anew on each call, so the later checks don't read an object kept from
  // before.
  const auto note = [this](const char* name) {
    return std::dynamic_pointer_cast<IvraCloudFile>(
        WaitFor(WaitFor(Open()->GetFolderAsync("Hall"))->GetFileAsync(name)));
  };
  WaitFor(note("a.png")->SetMetadataAsync("index", "kept"));
  WaitFor(note("a.png")->ReadBytesAsync());
  Server.Delete(Server.Find("Fair/Hall/b.png")->Id);
  Server.AddFile("d.png", "d", Hall);
  // Makes the server refuse the position the client had reached, which the log shows as 410.
  Server.OldestFeed = 1000;
  AwaitList("a.png c.png d.png");
  EXPECT_TRUE(Log.Contains("410 Gone"));
  EXPECT_EQ(note("a.png")->Metadata(), (QVariantMap{{"index", "kept"}}));
  // Drops the earlier requests; after this, a CONTENT entry would mean that the bytes were fetched
  // again.
  Server.TakeLog();
  WaitFor(note("a.png")->ReadBytesAsync());
  EXPECT_THAT(Server.TakeLog().filter("CONTENT"), IsEmpty());
}

}  // namespace
}  // namespace Ivra::Office365Plugin
