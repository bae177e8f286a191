#include <gmock/gmock.h>

#include <QBuffer>

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/Cloud/TestDrive.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

// Folders and files of a cloud, as the application meets them.
namespace Ivra::Cloud::Core {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct Drive : testing::Test, TestDrive {
  std::shared_ptr<IvraCloudFolder> Root() { return WaitFor(Provider->GetRootAsync()); }
  std::shared_ptr<IvraCloudFile> File(const std::shared_ptr<IIvraFolder>& folder, const QString& name) {
    return std::dynamic_pointer_cast<IvraCloudFile>(WaitFor(folder->GetFileAsync(name)));
  }
  static QString List(const std::shared_ptr<IIvraFolder>& folder) {
    QStringList names;
    for (const auto& item : WaitFor(folder->GetItemsAsync())) names.append(item->Name());
    return names.join(' ');
  }

  TempFolder Home;
  LogRecorder Log;
};

TEST_F(Drive, IsAFolderLikeAnyOther) {
  Server.AddFile("Photo.png", "pixels", Server.AddFolder("Fair"));
  const auto root = Root();
  EXPECT_EQ(List(root), "Fair");
  const auto file = File(root, "fair/photo.PNG");
  EXPECT_EQ(file->Name(), "Photo.png");
  EXPECT_EQ(file->FileType(), ".png");
  EXPECT_EQ(file->Path(), root->Path() / "Fair/Photo.png");
  EXPECT_EQ(WaitFor(file->GetParentFolderAsync())->Name(), "Fair");
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "pixels");
  EXPECT_EQ(WaitFor(file->CopyAsync(Home.Folder()))->Name(), "Photo.png");
  EXPECT_EQ(Home.Read("Photo.png"), "pixels");
  EXPECT_EQ(WaitFor(root->TryGetFileAsync("none.png")), nullptr);
  EXPECT_THROW(WaitFor(file->OpenAsync(FileAccessMode::ReadWrite)), NotSupportedException);
}

TEST_F(Drive, WhatWasFetchedOnceIsThereWithoutANetwork) {
  Server.AddFile("a.png", "pixels");
  Server.AddFile("b.png", "never read");
  EXPECT_EQ(WaitFor(File(Root(), "a.png")->ReadBytesAsync()), "pixels");
  Network->SetOnline(false);
  Restart();
  const auto root = Root();
  EXPECT_EQ(List(root), "a.png b.png");
  EXPECT_EQ(WaitFor(File(root, "a.png")->ReadBytesAsync()), "pixels");
  EXPECT_EQ(WaitFor(File(root, "b.png")->IsLocallyCachedAsync()), false);
  EXPECT_THAT([&] { WaitFor(File(root, "b.png")->ReadBytesAsync()); },
              testing::ThrowsMessage<OfflineException>(HasSubstr("“b.png” isn’t on this computer yet")));
}

TEST_F(Drive, FetchesAgainWhatHasChangedAndPrefersAnOldCopyToNone) {
  const QString id = Server.AddFile("a.png", "old");
  EXPECT_EQ(WaitFor(File(Root(), "a.png")->ReadBytesAsync()), "old");
  Server.At(id).Content = "newer";
  EXPECT_EQ(WaitFor(File(Root(), "a.png")->ReadBytesAsync()), "newer");
  Server.TakeLog();
  EXPECT_EQ(WaitFor(File(Root(), "a.png")->ReadBytesAsync()), "newer");
  EXPECT_THAT(Server.TakeLog().filter("CONTENT"), IsEmpty());

  Server.At(id).Content = "the newest";
  const auto file = File(Root(), "a.png");
  Server.Fail("/content/", {{.Status = 0, .SendOnly = 3}});
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "newer") << "the download was cut";
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "the newest");

  WaitFor(Provider->ClearCacheAsync(DriveProvider::DriveId));
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "the newest") << "the copy was cleared";
}

TEST_F(Drive, FetchesAgainWhatWasSavedWhileItArrived) {
  GraphServer::Item& photo = Server.At(Server.AddFile("a.jpg", "old"));  // The size of a photo tells nothing.
  photo.Modified = photo.Modified.addSecs(-10);
  const auto root = Root();
  const auto file = File(root, "a.jpg");
  const auto arriving = file->ReadBytesAsync();
  WaitUntil([&] { return Server.TakeLog().join(' ').contains("CONTENT"); });
  photo.Content = "newer";
  photo.Modified = photo.Modified.addSecs(5);  // By this computer's clock, that is before the first one has come.
  CloudItem listed = file->Record();
  listed.LastModifiedDateTime = photo.Modified;
  file->SetRecord(listed);
  EXPECT_EQ(WaitFor(arriving), "old");
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "newer");
  Server.TakeLog();
  EXPECT_EQ(WaitFor(File(Root(), "a.jpg")->ReadBytesAsync()), "newer");
  EXPECT_THAT(Server.TakeLog().filter("CONTENT"), IsEmpty());
}

TEST_F(Drive, FetchesAPhotoAlsoWhereItIsOlderThanTheOneThatItReplaces) {
  GraphServer::Item& photo = Server.At(Server.AddFile("a.jpg", "taken in May"));
  photo.Created = photo.Modified;
  const auto read = [&](int age) {
    photo.Modified = photo.Created.addDays(-age);
    return WaitFor(File(Root(), "a.jpg")->ReadBytesAsync());
  };
  EXPECT_EQ(read(10), "taken in May");
  photo.Content = "taken in April";
  EXPECT_EQ(read(40), "taken in April");
  Server.TakeLog();
  EXPECT_EQ(read(40), "taken in April");
  EXPECT_THAT(Server.TakeLog().filter("CONTENT"), IsEmpty());
}

TEST_F(Drive, ShowsAnOldCopyOnlyWhileTheServiceIsSilent) {
  const QString id = Server.AddFile("a.png", "old");
  EXPECT_EQ(WaitFor(File(Root(), "a.png")->ReadBytesAsync()), "old");
  Server.At(id).Content = "newer";
  const auto root = Root();
  const auto file = File(root, "a.png");
  ManualClock clock;
  Server.TakeLog();
  Server.Fail("$expand=children", {{.IsSilent = true}});
  root->InvalidateChildren();
  const auto listing = root->GetItemsAsync();
  WaitUntil([&] { return !Server.TakeLog().isEmpty(); });
  clock.Advance(5s);
  WaitFor(listing);
  Server.Fail("/content/", {{.IsSilent = true}});
  const auto first = file->ReadBytesAsync();
  clock.Advance(1500ms);
  EXPECT_FALSE(first.IsDone()) << "The service may be merely slow.";
  clock.Advance(1500ms);
  EXPECT_EQ(WaitFor(first), "old");
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "old") << "Nobody waits any more.";
  clock.Advance(30s);
  EXPECT_EQ(WaitFor(file->ReadBytesAsync()), "newer");

  Server.At(id).Content = "the newest";
  const auto again = File(Root(), "a.png");
  Server.Fail("/content/", {{.IsSilent = true}});
  Server.TakeLog();
  const auto second = again->ReadBytesAsync();
  WaitUntil([&] { return Server.TakeLog().join(' ').contains("CONTENT"); });
  clock.Advance(2min);
  EXPECT_EQ(WaitFor(second), "newer") << "Its download has died.";
  EXPECT_EQ(WaitFor(again->ReadBytesAsync()), "the newest");
}

TEST_F(Drive, ShowsANewPictureOnceItComesAlsoWhereTheOldOneHadToServe) {
  const auto png = [](Qt::GlobalColor colour) {
    QImage image(4, 4, QImage::Format_RGB32);
    image.fill(colour);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    image.save(&buffer, "PNG");
    return bytes;
  };
  const auto shown = [this] {
    const Framework::PictureSource picture{File(Root(), "a.png")};
    return WaitFor(Framework::PictureCache::Shared().GetAsync(picture, {.Box = {4, 4}})).Pixels.pixelColor(0, 0);
  };
  GraphServer::Item& file = Server.At(Server.AddFile("a.png", png(Qt::red)));
  EXPECT_EQ(shown(), QColor(Qt::red));
  file.Content = png(Qt::blue);
  file.Modified = file.Modified.addSecs(5);
  Server.Fail("/content/", {{.Status = 500}});
  EXPECT_EQ(shown(), QColor(Qt::red));
  EXPECT_EQ(shown(), QColor(Qt::blue));
}

TEST_F(Drive, ManyReadersCauseOneDownload) {
  Server.AddFile("a.png", "pixels");
  const auto file = File(Root(), "a.png");
  Server.TakeLog();
  const auto first = file->ReadBytesAsync(), second = file->ReadBytesAsync();
  EXPECT_EQ(WaitFor(first) + WaitFor(second), "pixelspixels");
  EXPECT_EQ(Server.TakeLog().filter("CONTENT").size(), 1);
}

TEST_F(Drive, AFilmIsReadWhereItPlays) {
  const QByteArray film = QByteArray("0123456789").repeated(500'000);
  const QString id = Server.AddFile("a.mp4", film);
  const auto file = File(Root(), "a.mp4");
  const auto stream = WaitFor(file->OpenReadAsync(false));
  EXPECT_EQ(stream->Size(), film.size());
  EXPECT_EQ(stream->ContentType(), "video/mp4");
  Server.TakeLog();
  EXPECT_EQ(WaitFor(stream->ReadAsync(15)), film.left(15));
  EXPECT_EQ(WaitFor(stream->ReadAsync(100)), film.mid(15, 100)) << "reading on costs no request";
  EXPECT_THAT(Server.TakeLog(), IsEmpty());
  EXPECT_EQ(WaitFor(stream->ReadAtAsync(4'999'990, 100)), film.right(10));
  EXPECT_THAT(Server.TakeLog(), ElementsAre("CONTENT bytes=4999990-"));
  EXPECT_EQ(stream->Size(), film.size());
  EXPECT_FALSE(WaitFor(file->IsLocallyCachedAsync()));

  Server.Fail("/content/", {{.SendOnly = 1000}});
  EXPECT_THAT([&] { WaitFor(stream->ReadAtAsync(100, 2000)); },
              testing::ThrowsMessage<CloudException>(HasSubstr("ended before the end")));
  WaitFor(stream->ReadAtAsync(100, 2000));
  Server.ExpireAddresses();
  EXPECT_EQ(WaitFor(stream->ReadAtAsync(2'000'000, 10)), film.left(10)) << "it was paused for too long";
  ++Server.At(id).ChangedAt;
  EXPECT_THROW(WaitFor(stream->ReadAtAsync(3'000'000, 10)), CloudException) << "the file has changed";
  Server.ExpireAddresses();
  EXPECT_NO_THROW(WaitFor(file->OpenReadAsync(false)));
  Server.Delete(id);
  EXPECT_THROW(WaitFor(file->OpenReadAsync(false)), CloudException) << "an error page is no film";
}

TEST_F(Drive, WritesAreListedAtOnceAndOnce) {
  Server.AddFile("old.png", "old");
  const auto root = Root();
  EXPECT_EQ(List(root), "old.png");
  const auto source = FileAt(Home.Write("new.png", "new"));
  const auto upload = [&](const QString& name, NameCollisionOption option) {
    return WaitFor(root->CreateFileCopyAsync(name, option, source))->Name();
  };
  EXPECT_EQ(upload("OLD.png", NameCollisionOption::ReplaceExisting), "old.png");
  EXPECT_EQ(upload("old.png", NameCollisionOption::GenerateUniqueName), "old 1.png");
  EXPECT_THROW(upload("old.png", NameCollisionOption::FailIfExists), GraphException);
  EXPECT_EQ(List(root), "old.png old 1.png");
  EXPECT_EQ(WaitFor(File(root, "old.png")->ReadBytesAsync()), "new");

  const auto folder = WaitFor(root->GetOrCreateFolderAsync("Fair"));
  EXPECT_EQ(WaitFor(root->GetOrCreateFolderAsync("FAIR")), folder);
  WaitFor(folder->RenameAsync("Shop"));
  EXPECT_EQ(folder->Path(), root->Path() / "Shop");
  WaitFor(File(root, "old 1.png")->DeleteAsync());
  EXPECT_EQ(List(root), "old.png Shop");
  EXPECT_EQ(List(Root()), "old.png Shop");
  Network->SetOnline(false);
  Restart();
  EXPECT_EQ(List(Root()), "old.png Shop") << "the local copy knows too";
}

TEST_F(Drive, WhatIsReplacedGoesOnlyWhenTheNewIsInItsPlace) {
  const auto option = NameCollisionOption::ReplaceExisting;
  const QString a = Server.AddFile("a.png", "a");
  Server.AddFile("b.png", "b");
  const auto root = Root();
  const auto file = File(root, "a.png");
  Server.Fail("PATCH /v1.0/drives/d1/items/" + a, {{.Status = 500}});
  EXPECT_THROW(WaitFor(file->RenameAsync("b.png", option)), CloudException);
  EXPECT_EQ(Server.Tree(), "a.png b.png");
  EXPECT_EQ(Server.ContentOf(*Server.Find("b.png")), "b");

  WaitFor(file->RenameAsync("b.png", option));
  EXPECT_EQ(Server.Tree(), "b.png");
  EXPECT_EQ(List(root), "b.png");
  EXPECT_EQ(Server.ContentOf(*Server.Find("b.png")), "a");
  WaitFor(file->RenameAsync("B.png", option));
  EXPECT_EQ(Server.Tree(), "B.png") << "an item is never in its own way";

  Server.AddFile("c.png", "c");
  root->InvalidateChildren();
  EXPECT_EQ(WaitFor(file->CopyAsync(root, "B.png", option)), file);
  const auto copy = WaitFor(file->CopyAsync(root, "c.png", option));
  EXPECT_EQ(copy->Name(), "c.png");
  EXPECT_EQ(Server.Tree(), "B.png c.png");
  EXPECT_EQ(List(root), "B.png c.png");
  EXPECT_EQ(Server.ContentOf(*Server.Find("c.png")), "a");
}

TEST_F(Drive, AFolderThatCannotBeListedIsNotTakenForEmpty) {
  Server.AddFolder("Fair");
  Server.AddFile("a.png", "a");
  WaitFor(Provider->ClearCacheAsync());
  const auto root = Root();
  const auto fail = [&] { Server.Fail("$expand=children", {{.Status = 500}}); };
  fail();
  EXPECT_EQ(WaitFor(root->TryGetFolderAsync("Fair")), nullptr) << "a look-up finds nothing then";
  fail();
  EXPECT_THROW(WaitFor(root->GetOrCreateFolderAsync("Fair")), CloudException);
  fail();
  EXPECT_THROW(WaitFor(root->GetItemsAsync()), CloudException);
  EXPECT_EQ(List(root), "Fair a.png") << "a failure is not remembered";

  const auto folder = WaitFor(root->GetFolderAsync("Fair"));
  Server.Delete(Server.Find("Fair")->Id);
  EXPECT_EQ(List(folder), "") << "it is gone, which is no failure";
}

TEST_F(Drive, AnswersFromTheLocalCopyWhileItAsks) {
  Server.AddFile("a.png", "a");
  List(Root());
  Server.AddFile("b.png", "b");
  const auto root = Root();
  root->SetCacheStrategy(CloudFolderCacheStrategy::PreferCacheWithBackgroundCloud);
  EXPECT_EQ(List(root), "a.png");
  Settle();
  WaitUntil([&] {
    root->InvalidateChildren();
    return List(root) == "a.png b.png";
  });
}

TEST_F(Drive, FollowsTheChangeFeed) {
  const QString fair = Server.AddFolder("Fair");
  const QString a = Server.AddFile("a.png", "a", fair);
  WaitFor(Provider->SynchronizeAsync());
  Provider->Strategy = CloudFolderCacheStrategy::PreferCache;
  const auto root = Root();
  Server.TakeLog();
  EXPECT_EQ(List(WaitFor(root->GetFolderAsync("Fair"))), "a.png");
  EXPECT_THAT(Server.TakeLog(), IsEmpty());

  Server.Delete(a);
  Server.AddFile("b.png", "b", fair);
  WaitFor(Provider->SynchronizeAsync());
  EXPECT_EQ(List(WaitFor(Root()->GetFolderAsync("Fair"))), "b.png");
}

TEST_F(Drive, NotesOnAFileOutliveTheProcess) {
  Server.AddFile("a.png", "a");
  WaitFor(File(Root(), "a.png")->SetMetadataAsync("index", QByteArray("\0x", 2)));
  Restart();
  EXPECT_EQ(File(Root(), "a.png")->Metadata(), (QVariantMap{{"index", QByteArray("\0x", 2)}}));
}

TEST_F(Drive, CleansOnlyWhatNobodyNeeds) {
  Server.AddFile("a.png", "a");
  const QString b = Server.AddFile("b.png", "b");
  auto root = Root();
  for (const char* name : {"a.png", "b.png"}) WaitFor(File(root, name)->EnsureLocallyCompleteAsync());
  const Cloud::Core::CloudItem kept = File(root, "a.png")->Record();
  const auto folder = WaitFor(Provider->GetContainerCacheFolderAsync(DriveProvider::DriveId));
  WaitFor(RunInBackground([path = folder->Path() / "x.png.part"] { Disk::WriteSafely(path, "unfinished"); }));
  for (const auto& copy : WaitFor(folder->GetFilesAsync()))  // As if each had a newer content on its way.
    if (copy->Name().endsWith(".png")) Disk::WriteSafely(FilePath(copy->Path().ToString() + ".dl"), "half");
  const auto clean = [&] { WaitFor(Provider->CleanCacheFilesAsync({kept}, WaitFor(folder->GetItemsAsync()))); };
  clean();
  EXPECT_TRUE(WaitFor(File(root, "b.png")->IsLocallyCachedAsync())) << "somebody may show it";
  root.reset();
  clean();
  root = Root();
  EXPECT_TRUE(WaitFor(File(root, "a.png")->IsLocallyCachedAsync()));
  EXPECT_FALSE(WaitFor(File(root, "b.png")->IsLocallyCachedAsync()));
  QStringList names;
  for (const auto& copy : WaitFor(folder->GetFilesAsync())) names << copy->Name();
  EXPECT_EQ(names.filter(".dl").size(), 1) << "the listed file's goes on";
  EXPECT_TRUE(WaitFor(folder->FileExistsAsync("x.png.part")));
  EXPECT_TRUE(WaitFor(folder->FileExistsAsync("meta.db-wal")));
}

TEST_F(Drive, NoAddressOfAContentIsLogged) {
  Client->LogRequests = true;
  Server.AddFile("a.png", "a");
  const auto file = File(Root(), "a.png");
  Server.Fail("/content/", {{.Status = 403}});
  EXPECT_ANY_THROW(WaitFor(file->ReadBytesAsync()));
  EXPECT_TRUE(Log.Contains("GetDriveItemWithChildren"));
  EXPECT_FALSE(Log.Contains("/content/0"));
}

}  // namespace
}  // namespace Ivra::Cloud::Core
