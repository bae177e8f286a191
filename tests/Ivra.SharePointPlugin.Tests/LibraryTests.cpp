#include <gmock/gmock.h>

#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.SharePointPlugin/SharePointPlugin.h"
#include "Support/Cloud/Tenant.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::SharePointPlugin {
namespace {

using namespace Testing;
using enum BackgroundUpdateEndStatus;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

/// Both interfaces of a site must show the same.
struct Library : testing::TestWithParam<const char*> {
  Library() {
    Site = &Org.Cloud.AddSite("Bob's & Ann's");
    Own = Org.Cloud.AddLibrary(*Site, "Été #1+2 100%");
    Universes = Org.Cloud.AddFolder("Kovalis", Own.RootId);
    Start();
  }

  void Start(JsonObject more = {}) {
    const QString id = "DocumentLibrary|" + Site->Address.toString() + "/|" + Own.Name;
    JsonObject section{
        {"version", GetParam()},
        {"sources",
         JsonArray{JsonObject{{"RelativeId", id},
                              {"Name", "Docs"},
                              {"ReadOnly", false},
                              {"ConnectionInfo", "BasicDigestCredentials:ada:pass"}},
                   JsonObject{{"RelativeId", "Library|x"}, {"ConnectionInfo", "Credentials:a:secret"}}, "x"}}};
    section.Merge(std::move(more));
    Org.WriteSettings(
        {{"sharepoint", section},
         {"kova", JsonObject{{"sync", JsonObject{{"smallDownloads", JsonObject{{"nbSecondsBetweenRetry", 0}}}}}}}});
    if (Project)
      Project->Crash([this] { Org.Install(); });
    else
      Org.Install();
    if (!Project) Project.emplace();
    Project->Register<SharePointPlugin>();
    const auto& provider = Resolve<UniverseService>()->GetSourceProviders().at(0).Provider;
    WaitFor(provider->LoadSourcesAsync());
    const auto sources = Resolve<UniverseService>()->GetCloudSources(*provider);
    ASSERT_EQ(sources.size(), 1) << "a source that cannot be read costs only itself";
    Source = sources[0];
  }

  BackgroundUpdateEndStatus Update(SourceCacheUpdateMode mode = SourceCacheUpdateMode::FullUpdate) const {
    return WaitFor(Source->StartOrAttachBackgroundUpdateAsync(mode));
  }
  void TearDown() override {
    if (HasFailure()) std::cout << Log.Lines().join('\n').toStdString() << std::endl;
  }
  std::shared_ptr<IIvraFolder> Folder() const { return WaitFor(Source->GetFolderAsync()); }
  QByteArray Read(const QString& path) const {
    return WaitFor(WaitFor(Folder()->GetFileAsync(path))->ReadBytesAsync());
  }
  static QString List(const std::shared_ptr<IIvraFolder>& folder) {
    QStringList names;
    for (const auto& item : WaitFor(folder->GetItemsAsync())) names.append(item->Name());
    names.sort();
    return names.join(' ');
  }
  /// Forgets what is in memory of the list.
  void LookAgain() const { Source->Invalidate(); }

  LogRecorder Log;
  Tenant Org;
  GraphServer::Site* Site = nullptr;
  GraphServer::Library Own;
  QString Universes;
  std::optional<ServedProject> Project;
  std::shared_ptr<ICloudUniverseSource> Source;
};

TEST_P(Library, IsCopiedAndThenOpensWithoutANetwork) {
  const QString fair = Org.Cloud.AddFolder("Fair 2024", Universes);
  for (const char* name : {"a.png", "l'été #1 & 50% + 2.txt", "c.json", "d.png"}) Org.Cloud.AddFile(name, name, fair);
  EXPECT_TRUE(Source->ReadOnly());
  EXPECT_EQ(Update(), Success);
  Org.Network->SetOnline(false);
  Org.Cloud.TakeLog();
  EXPECT_EQ(List(Folder()), "Fair 2024");
  EXPECT_EQ(List(WaitFor(Folder()->GetFolderAsync("Fair 2024"))), "a.png c.json d.png l'été #1 & 50% + 2.txt");
  EXPECT_EQ(Read("Fair 2024/l'été #1 & 50% + 2.txt"), "l'été #1 & 50% + 2.txt");
  EXPECT_THAT(Org.Cloud.TakeLog(), IsEmpty());
  EXPECT_FALSE(Log.Contains("secret") || Log.Contains("ada:pass")) << "a password";
}

TEST_P(Library, AnUpdateFetchesOnlyWhatHasChanged) {
  const QString a = Org.Cloud.AddFile("a.png", "old", Universes);
  const QString b = Org.Cloud.AddFile("b.png", "b", Universes);
  const QString c = Org.Cloud.AddFile("c.png", "c", Universes);
  Org.Cloud.At(Org.Cloud.AddFile("e.docx", "rewritten on its way", Universes)).Size = 7;
  ASSERT_EQ(Update(), Success);
  const auto contents = [this] {
    QStringList log = Org.Cloud.TakeLog();
    return log.filter("CONTENT").size() + log.filter("$value").size();
  };
  EXPECT_EQ(contents(), 4);
  EXPECT_EQ(Update(), Success);
  EXPECT_EQ(contents(), 0);

  Org.Cloud.At(a).Content = "newer";
  Org.Cloud.At(a).Modified = QDateTime::currentDateTimeUtc().addMSecs(-1);
  Org.Cloud.At(a).ChangedAt += 100;
  Org.Cloud.Delete(b);
  Org.Cloud.AddFile("d.png", "d", Universes);
  Org.Cloud.At(c).Name = "c.jpg";
  Org.Cloud.At(c).ChangedAt += 100;
  EXPECT_EQ(Update(), Success);
  EXPECT_EQ(contents(), 3) << "a copy under another extension is none";
  LookAgain();
  EXPECT_EQ(List(Folder()), "a.png c.jpg d.png e.docx");
  EXPECT_EQ(Read("a.png"), "newer");
}

TEST_P(Library, ARefreshOfTheBoardShowsWhatHasComeAndWaitsForNoSilentService) {
  const QString fair = Org.Cloud.AddFolder("Fair", Universes);
  Org.Cloud.AddFile("a.png", "a", fair);
  ASSERT_EQ(Update(), Success);
  AppService& app = Project->App();
  const auto shown = [&] { return List(app.CurrentProject()->UniverseInfo()->StorageFolder()); };
  app.OpenNewProject(WaitFor(Source->GetUniverseAsync("Fair")));
  WaitFor(app.PrepareProjectAsync());
  EXPECT_EQ(shown(), "a.png");
  Org.Cloud.AddFile("b.png", "b", fair);
  WaitFor(app.RefreshUniverseAsync());
  EXPECT_EQ(shown(), "a.png b.png");

  ManualClock clock;
  Org.Cloud.TakeLog();
  Org.Cloud.FailAfter(0, {.IsSilent = true});
  const Task<> refresh = app.RefreshUniverseAsync();
  WaitUntil([&] { return !Org.Cloud.IsFaultPending(); });
  clock.Advance(10s);
  WaitFor(refresh);
  EXPECT_EQ(shown(), "a.png b.png");
}

TEST_P(Library, AFailedUpdateKeepsTheLastGoodCopy) {
  Org.Cloud.AddFile("a.png", "a", Universes);
  const QString b = Org.Cloud.AddFile("b.png", "b", Universes);
  ASSERT_EQ(Update(), Success);
  Org.Cloud.AddFile("c.png", "c", Universes);
  Org.Cloud.Fail("/_api/", std::vector<GraphServer::Fault>(20, {.Status = 403}));
  EXPECT_EQ(Update(), Error);
  LookAgain();
  EXPECT_EQ(List(Folder()), "a.png b.png");
  EXPECT_EQ(Read("a.png"), "a");
}

TEST_P(Library, WhatIsGoneMeanwhileIsAWarningOnly) {
  Org.Cloud.AddFile("a.png", "a", Universes);
  const QString b = Org.Cloud.AddFile("b.png", "b", Universes);
  Org.Cloud.Fail(GetParam() == QString("v2") ? "/items/" + b + "/content" : "b.png", {{.Status = 404}});
  EXPECT_EQ(Update(), Warn);
  EXPECT_EQ(Source->BackgroundUpdateProgress()->Details(), "1 files not found (404)");
  EXPECT_TRUE(WaitFor(Source->GetLastBackgroundUpdateDateAsync()));
  const auto file = WaitFor(Folder()->GetFileAsync("b.png"));
  EXPECT_THAT([&] { WaitFor(file->ReadBytesAsync()); },
              testing::ThrowsMessage<Exception>(HasSubstr("“b.png” hasn’t been copied to this computer yet")));
}

TEST_P(Library, ClearingTheCopyEndsAnUpdateAndTheNextBeginsAnew) {
  for (int i = 0; i < 5; ++i) Org.Cloud.AddFile(QString("%1.png").arg(i), "x", Universes);
  Org.Cloud.FailAfter(2, {.IsSilent = true});
  const auto update = Source->StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode::FullUpdate);
  WaitUntil([&, seen = qsizetype(0)]() mutable { return (seen += Org.Cloud.TakeLog().size()) > 2; });
  WaitFor(Cloud::Core::CloudLocalStore::Instance()->ClearCacheAsync());
  EXPECT_EQ(WaitFor(update), Error);
  EXPECT_EQ(Update(), Success);
  EXPECT_EQ(List(Folder()), "0.png 1.png 2.png 3.png 4.png");
}

TEST_P(Library, TheServersNamesLeadNowhereElse) {
  Org.Cloud.AddFile("x.db", "evil", Universes);
  EXPECT_EQ(Update(), Success);
  EXPECT_EQ(Read("x.db"), "evil");
  EXPECT_EQ(Update(), Success) << "the database is whole";
}

TEST_P(Library, FieldsOfTheListBecomeMetadata) {
  if (GetParam() == QString("v2")) GTEST_SKIP() << "The newer interface has none.";
  const QString price = Org.Cloud.AddFile("Offer.png", "x", Universes);
  Org.Cloud.At(price).Fields = {{"Price", "12 €"}, {"Other", "x"}};
  Start({{"customFields", JsonObject{{"Price", "commercial.price"}}}});
  ASSERT_EQ(Update(), Success);
  const auto file = std::dynamic_pointer_cast<IIvraCloudItem>(WaitFor(Folder()->GetFileAsync("Offer.png")));
  EXPECT_EQ(file->Metadata(), (QVariantMap{{"commercial.price", "12 €"}}));
}

INSTANTIATE_TEST_SUITE_P(SharePoint, Library, testing::Values("v1", "v2"),
                         [](const auto& version) { return std::string(version.param); });

}  // namespace
}  // namespace Ivra::SharePointPlugin
