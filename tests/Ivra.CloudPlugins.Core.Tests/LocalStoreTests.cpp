/*
 * Checks how container stores are shared, cleared and placed on drives. Stores are requested by
 * container id from a CloudLocalStore that looks for a prepared drive through a fake watcher;
 * replacing that object while keeping the folders imitates a new run. Metadata stays in the local
 * cache folder, while contents may go to a stick.
 */
#include <gmock/gmock.h>
#include <future>

#include "Ivra.CloudPlugins.Core/Store/CloudContainerStoreFolder.h"
#include "Ivra.CloudPlugins.Core/Store/CloudLocalStore.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/FakeDesktop.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Cloud::Core {
namespace {

using namespace Testing;

struct LocalStore : testing::Test {
  std::shared_ptr<CloudContainerStore> Load(const QString& id) {
    return WaitFor(Local->GetOrLoadContainerStoreAsync(id));
  }
  bool HasRecord(const QString& id) { return WaitFor(Load(id)->GetContainerAsync()).has_value(); }

  TempFolder Stick;
  LogRecorder Log;
  std::shared_ptr<FakeDriveWatcher> Drives = std::make_shared<FakeDriveWatcher>();
  std::shared_ptr<CloudLocalStore> Local = std::make_shared<CloudLocalStore>(Drives);
};

TEST_F(LocalStore, HandsOutOneStoreForEachContainerAndClearsWhatIsAsked) {
  // Both loads start before either is awaited, so the second may meet the first still under way
  // and must still end in the same store.
  const auto first = Local->GetOrLoadContainerStoreAsync("a"), second = Local->GetOrLoadContainerStoreAsync("a");
  EXPECT_EQ(WaitFor(first), WaitFor(second));
  for (const char* id : {"a", "b"}) WaitFor(Load(id)->UpdateCloudContainerAsync({.Id = id}));
  WaitFor(Local->ClearCacheAsync("a"));
  // Clearing closes the store that callers already hold; Load then opens a new one without the
  // record.
  EXPECT_TRUE(WaitFor(first)->IsClosed());
  EXPECT_FALSE(HasRecord("a"));
  EXPECT_TRUE(HasRecord("b"));

  // The new object has loaded nothing yet, so clearing "b" has to reach what lies on the disk.
  Local = std::make_shared<CloudLocalStore>(Drives);
  WaitFor(Local->ClearCacheAsync("b"));
  EXPECT_FALSE(HasRecord("b")) << "also where it was not loaded";
  WaitFor(Load("a")->UpdateCloudContainerAsync({.Id = "a"}));
  WaitFor(Local->ClearCacheAsync());
  EXPECT_FALSE(HasRecord("a"));
}

TEST_F(LocalStore, PutsContentsOnAPreparedStickUntilItIsGone) {
  Drives->Present = {{"1", Stick.MakeFolder("plain").ToString()}, {"2", Stick.MakeFolder("stick").ToString()}};
  // The _kvCache folder is what marks a drive as prepared, so drive 2 is chosen although drive 1
  // comes first.
  Stick.MakeFolder("stick/_kvCache");
  const auto store = Load("a");
  EXPECT_TRUE(store->CacheFolder()->Path().IsInside(Stick / "stick/_kvCache/Cloud"));
  EXPECT_TRUE(store->MetaFolder()->Path().IsInside(ApplicationData::LocalCacheFolder()));

  Drives->Report.Removed("2");
  EXPECT_TRUE(QDir(Stick.Path().ToString()).rename("stick", "pulled out"));
  // A plain file now occupies the stick's path, so no folder can be created below it and the first
  // load fails.
  Stick.Write("stick", "nothing can be made here");
  EXPECT_THROW(Load("b"), Exception);
  EXPECT_TRUE(Load("b")->CacheFolder()->Path().IsInside(ApplicationData::LocalCacheFolder()))
      << "a failure is not remembered";
}

TEST_F(LocalStore, FindsAPreparedStickBesideOneThatHasFallenSilent) {
  std::promise<void> silence;
  const auto look = [answer = silence.get_future().share()] { return answer.wait(), true; };
  const FilePath silent = Stick.MakeFolder("silent"), prepared = Stick.MakeFolder("prepared/_kvCache");
  // The look blocks until the promise is fulfilled, so a limit of 0ms must time out. This makes
  // the disk known as silent before the store searches the drives.
  EXPECT_THROW(WaitFor(AskDisk(silent, look, 0ms)), TimeoutException);
  Drives->Present = {{"1", silent.ToString()}, {"2", prepared.Parent().ToString()}};
  EXPECT_TRUE(Load("a")->CacheFolder()->Path().IsInside(prepared));
  // Releases the look that is still blocked.
  silence.set_value();
}

}  // namespace
}  // namespace Ivra::Cloud::Core
