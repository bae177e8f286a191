#include "Ivra.Core.UI/Storage/Universes/CloudUniverseSource.h"
#include "Ivra.Core.UI/Storage/Universes/LocalUniverseSourceStore.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "StoredProjectTest.h"

namespace Ivra::Testing {
namespace {

class Universes : public StoredProjectTest {
 protected:
  std::shared_ptr<LocalUniverseSource> drive(UniverseOrigin origin = UniverseOrigin::RemovableDevice) {
    return MakeShared<LocalUniverseSource>(FolderAt(Files.MakeFolder("drive")), nullptr, origin,
                                           UniverseSourceNames{.RelativeId = "a b/c"}, [this] { return Settings; });
  }
  static QStringList namesIn(IUniverseSource& source) {
    QStringList names;
    for (const auto& universe : WaitFor(source.GetUniversesAsync())) names.append(universe->FriendlyName());
    return names;
  }
  /// As the universe editor does.
  void rename(const QString& name) {
    Disk::Move(Files / "source" / Universe->Name(), Files / "source" / name, Disk::IfTaken::Fail);
    const auto renamed = WaitFor(Source->GetUniverseAsync(name));
    WaitFor(AppStorageService::FollowUniverseAsync(std::exchange(Universe, renamed), renamed));
  }
};

TEST_F(Universes, AreTheFoldersOfASourceAndNothingOutsideIt) {
  for (const char* name : {"source/_toolbox", "source/_emptyUniverse", "source/2021,Retail,Paris/inner", "secret",
                           "source/.Trash-1000/files", "source/System Volume Information"})
    Files.MakeFolder(name);
  EXPECT_THAT(namesIn(*Source), UnorderedElementsAre("No universe", "Paris", "Sales"));
  EXPECT_THAT(WaitFor(Source->GetUniverseAsync("2021,Retail,Paris"))->Groups(), ElementsAre("2021", "Retail"));
  EXPECT_TRUE(WaitFor(Source->GetUniverseAsync("_toolbox")));

  for (const char* name : {"", ".", "..", "../secret", "..\\secret", "2021,Retail,Paris/inner", "/tmp"}) {
    EXPECT_FALSE(WaitFor(Source->GetUniverseAsync(name))) << name;
    EXPECT_THROW(WaitFor(Source->CreateUniverseAsync(name)), ArgumentException) << name;
  }
}

TEST_F(Universes, SourcesFollowTheirOriginAndTheSettings) {
  EXPECT_EQ(drive(UniverseOrigin::Local)->UId(), "Local/a%20b%2Fc");
  EXPECT_EQ(UniverseInfo::DefaultEmptyUniverse()->UId(), "None//_emptyUniverse");
  EXPECT_THROW(WaitFor(DefaultEmptyUniverseSource::Instance()->GetOrCreateFolderAsync()), InvalidOperationException);
  EXPECT_FALSE(Source->ReadOnly() || Source->IsStartingSource());
  EXPECT_TRUE(drive(UniverseOrigin::Samples)->ReadOnly());

  Settings = {.IsSharedMode = true, .StartingSource = "Local/"};
  EXPECT_TRUE(Source->ReadOnly() && Source->IsStartingSource());
  EXPECT_FALSE(drive()->ReadOnly());
}

TEST_F(Universes, ReadTheirSideFiles) {
  Files.Write("source/Sales/_meta.txt", "title = A");
  Files.Write("source/Sales/_meta.json", R"({"title": "B", "color": "red"})");
  Files.Write("source/Sales/_data.csv",
              "id;price;town\n7;12;Besan\xE7on, \xE0 c\xF4t\xE9 de la gare");  // By a spreadsheet.
  const auto metadata = WaitFor(Universe->GetMetaDataAsync());
  EXPECT_EQ(metadata->GetValue("title", "") + metadata->GetValue("color", ""), "Ared");
  EXPECT_EQ(WaitFor(Universe->GetDataAsync())->GetValue<int>("data.7.price"), 12);
  EXPECT_TRUE(WaitFor(Universe->GetDataAsync())->GetValue<QString>("data.7.town").startsWith(u"Besançon"));
  Files.Write("source/Sales/_data.json", R"({"price": 3})");
  EXPECT_THAT(WaitFor(Universe->GetDataAsync())->Keys(), ElementsAre("price"));

  Files.Write("source/_settings.json", "{torn");
  EXPECT_TRUE(WaitFor(Source->ReadSettingsAsync())->IsEmpty());
  EXPECT_EQ(log.Troubles().size(), 1);
  Files.Write("source/_settings.json", R"({"kova": {"kiosk": true}})");
  EXPECT_TRUE(WaitFor(Source->ReadSettingsAsync())->GetValue("kova.kiosk", false));
  EXPECT_EQ(log.Troubles().size(), 1);
}

TEST_F(Universes, HandDownWhatTheSettingsSayForAllItems) {
  OpenWith.SharedMetadata = {{"*", JsonObject{{"video", JsonObject{{"loop", true}}}}}};
  OpenNew();
  const auto item = Current->TryFindItem({.Origin = ItemRelativeOriginType::Universe, .RelativePath = "a.doc"});
  EXPECT_TRUE(item->Metadata().GetValue("video.loop", false));
}

TEST_F(Universes, TakeTheirProjectsOnThisComputerAlongWhenRenamed) {
  OpenNew();
  SaveAs("Plan", ProjectStore::Local);
  Close();
  rename("Sales 2026");
  EXPECT_EQ(List().size(), 1u);
}

TEST_F(Universes, KnowWhenRenamedWhereTheFilesLieThatASaveHadToLeaveOut) {
  for (const ProjectStore away : {ProjectStore::Universe, ProjectStore::Local}) {
    OpenNew();
    const FilePath plan = SaveAs("Plan", away)->StorageFile()->Path().Parent(), pulled = Files / "pulled";
    Import("offer.doc", "the offer");
    Disk::Move(plan, pulled, Disk::IfTaken::Fail);
    SaveAs("Copy", away == ProjectStore::Local ? ProjectStore::Universe : ProjectStore::Local);
    ASSERT_EQ(Current->Missing.Files.size(), 1);
    Close();
    Disk::Move(pulled, plan, Disk::IfTaken::Fail);

    rename("Sales of " + NameOf(away));
    Open(WaitFor(Universe->GetProjectFileAsync("Copy")));
    EXPECT_THAT(board(), ElementsAre("the offer")) << NameOf(away).toStdString();
    Close();
    for (const auto& file : List()) WaitFor(file->DeleteAsync());
  }
}

TEST_F(Universes, AreCopiedToADriveAndDeleted) {
  const auto stick = drive();
  EXPECT_THAT(namesIn(*stick), IsEmpty());
  const auto copy = WaitFor(Universe->CopyToAsync(stick));
  EXPECT_TRUE(Files.Has("drive/Kovalis/Sales/a.doc"));
  Files.Write("drive/Kovalis/Sales/_projects/Theirs/Theirs.kova");
  EXPECT_EQ(WaitFor(Universe->CopyToAsync(stick))->UId(), copy->UId());
  EXPECT_TRUE(Files.Has("drive/Kovalis/Sales/_projects/Theirs/Theirs.kova")) << "Somebody has saved there meanwhile.";

  WaitFor(copy->DeleteAsync());
  EXPECT_THAT(namesIn(*stick), IsEmpty());
  EXPECT_TRUE(Files.Has("source/Sales/a.doc"));
}

TEST_F(Universes, SamplesAreInstalledAgainAroundTheUsersProjects) {
  EXPECT_FALSE(WaitFor(Storage->GetPackageDemoContentsRootFolderAsync("en")));
  for (const char* name : {"Demo A/tour.doc", "Demo A/_projects/Tour/Tour.kova", "Demo B/b.doc"})
    Files.Write(QString("installed/DemoContents/en/") + name, "fresh");
  const auto samples = WaitFor(Storage->GetPackageDemoContentsRootFolderAsync("de"));
  for (const char* name : {"Demo A/tour.doc", "Demo A/stale/x.doc", "Demo A/_projects/Tour/Tour.kova",
                           "Demo A/_projects/Mine/Mine.kova", "Demo Mine/x.doc"})
    Files.Write(QString("source/") + name, "mine");

  const auto sink = std::make_shared<UIProgressInfo>();
  QStringList told;
  const Subscription listening = sink->Changed.Subscribe(
      [&] { told.append(QString("%1 %2 %3").arg(*sink->Progress()).arg(sink->UIMessage(), sink->Details())); });
  WaitFor(Storage->ExtractSampleUniversesAsync(samples, Source, {.Sink = sink}));

  EXPECT_THAT(Files.Tree().filter("source/Demo A"),
              UnorderedElementsAre("source/Demo A/tour.doc=fresh", "source/Demo A/_projects/Tour/Tour.kova=mine",
                                   "source/Demo A/_projects/Mine/Mine.kova=mine"));
  EXPECT_THAT(told, ElementsAre("0 Demo A ", "0 Demo A tour.doc", "0.5 Demo B ", "0.5 Demo B b.doc"));
  EXPECT_TRUE(WaitFor(Source->GetUniverseAsync("Demo B"))->IsDemo());
  EXPECT_FALSE(WaitFor(Source->GetUniverseAsync("Demo Mine"))->IsDemo());
}

TEST_F(Universes, PickedFoldersAreRememberedUntilTheirUserRemovesThem) {
  const auto picked = LocalUniverseSourceStore::Discovery(), named = LocalUniverseSourceStore::SettingsCache();
  const auto folder = FolderAt(Files.MakeFolder("Library"));
  const QString path = folder->Path().ToString();
  picked.Add(*folder);
  picked.Add(*folder, path.toUpper());
  named.Add(*Files.Folder("source"), "Shared");
  EXPECT_THAT(picked.GetAllPaths(), ElementsAre(path));
  EXPECT_FALSE(named.TryGet(path));
  EXPECT_EQ(named.TryGet("SHARED")->Path(), Files / "source");

  WaitFor(folder->DeleteAsync());
  EXPECT_EQ(picked.TryGet(path)->Path(), folder->Path());
  picked.Remove(path.toUpper());
  EXPECT_FALSE(picked.Contains(path));
  named.Remove("shared");
  EXPECT_THAT(named.GetAllPaths(), IsEmpty());
}

/// A folder of a disk that does not say so, and is reached as a cloud's would be.
class RemoteFolder final : public IIvraFolder {
 public:
  using Folder = std::shared_ptr<IIvraFolder>;
  using File = std::shared_ptr<IIvraFile>;

  explicit RemoteFolder(Folder real) : _real(std::move(real)) {}

  FilePath Path() const override { return _real->Path(); }
  Framework::FileAttributes Attributes() const override { return _real->Attributes(); }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { return _real->GetBasicPropertiesAsync(); }
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override {
    auto items = co_await _real->GetItemsAsync();
    for (auto& item : items)
      if (item->AsFolder()) item = std::make_shared<RemoteFolder>(item->AsFolder());
    co_return items;
  }
  Task<Folder> CreateFolderAsync(QString name, CreationCollisionOption option) override {
    co_return std::make_shared<RemoteFolder>(co_await _real->CreateFolderAsync(name, option));
  }
  Task<File> CreateFileCopyAsync(QString name, NameCollisionOption option, File source) override {
    return source->CopyAsync(_real, name, option);
  }

 private:
  Folder _real;
};

struct StandInCloud final : Sdk::ICloudSourcesProvider, Sdk::ICloudSourcesBackgroundCacheUpdater {
  using Source = std::shared_ptr<ICloudUniverseSource>;
  using Progress = std::shared_ptr<IBackgroundUpdateProgress>;

  Task<> LoadSourcesAsync() override { co_return; }
  Task<> AddSourceAsync(QString, Sdk::UniverseSourceActivationAttributes) override { co_return; }
  void OnSourceRemoved(const Source&) override {}
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(Source, Progress) override {
    ++Connections;
    co_await Yield();
    if (!Root) throw Exception("offline");
    co_return Root;
  }
  Task<BackgroundUpdateEndStatus> UpdateSourceCacheAsync(Source, Progress, SourceCacheUpdateMode) override {
    return Updates.emplace_back().GetTask();
  }
  Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync(Source) override { throw Exception("offline"); }

  std::shared_ptr<IIvraFolder> Root;
  int Connections = 0;
  std::vector<Framework::TaskSource<BackgroundUpdateEndStatus>> Updates;
};

class CloudSources : public Universes {
 protected:
  std::shared_ptr<StandInCloud> cloud = std::make_shared<StandInCloud>();
  std::shared_ptr<CloudUniverseSource> library = MakeShared<CloudUniverseSource>(
      UniverseSourceNames{.RelativeId = "ann|library"}, StorageProviderInfo{"Sky", "Sky", cloud, cloud}, false, 0);
};

TEST_F(CloudSources, ConnectOnceAndAgainOnlyAfterAFailure) {
  EXPECT_THROW(WaitFor(library->GetFolderAsync()), Exception);
  Files.MakeFolder("cloud/Kovalis/Sales");
  cloud->Root = Files.Folder("cloud");
  const auto first = library->GetFolderAsync(), second = library->GetFolderAsync();
  EXPECT_EQ(WaitFor(first), WaitFor(second));

  library->Invalidate();
  EXPECT_NE(WaitFor(library->GetFolderAsync()), first.Result());
  EXPECT_EQ(cloud->Connections, 2);
  EXPECT_THROW(WaitFor(Universe->CopyToAsync(library)), NotSupportedException);
}

TEST_F(CloudSources, TakeAProjectWithItsFiles) {
  cloud->Root = std::make_shared<RemoteFolder>(FolderAt(Files.MakeFolder("cloud")));
  Universe = WaitFor(library->CreateUniverseAsync("Sales"));
  OpenNew();
  Import("offer.doc", "the offer");
  SaveAs("Plan");

  Open(List().at(0));
  EXPECT_THAT(board(), ElementsAre("the offer"));
  EXPECT_TRUE(Files.Has("cloud/Kovalis/Sales/_projects/Plan/Plan.kova"));
  EXPECT_TRUE(QDir((ApplicationData::TemporaryFolder() / "packages").ToString()).isEmpty());
}

TEST_F(CloudSources, ShareOneUpdateAndTellHowItEnded) {
  using enum BackgroundUpdateEndStatus;
  const auto start = [&] { return library->StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode::Auto); };
  const auto progress = library->BackgroundUpdateProgress();
  QStringList states;
  const Subscription listening = progress->Changed.Subscribe(
      [&] { states.append(NameOf(progress->Status()) + u' ' + NameOf(progress->EndStatus())); });

  const auto first = start();
  EXPECT_EQ(start(), first);
  Settle();
  cloud->Updates.at(0).SetResult(Warn);
  EXPECT_EQ(WaitFor(first), Warn);

  const auto second = start();
  Settle();
  cloud->Updates.clear();
  EXPECT_ANY_THROW(WaitFor(second));
  progress->Reset();
  progress->Reset();
  EXPECT_THAT(states,
              ElementsAre("Running Undefined", "Done Warn", "Running Undefined", "Done Error", "NotStarted Undefined"));
  EXPECT_FALSE(WaitFor(library->GetLastBackgroundUpdateDateAsync()));
}

}  // namespace
}  // namespace Ivra::Testing
