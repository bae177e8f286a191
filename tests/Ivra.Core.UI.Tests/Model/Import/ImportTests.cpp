#include <QDir>
#include <QNetworkReply>
#include <QScopeGuard>

#include "../../SampleProject.h"
#include "Ivra.Core.UI/Model/Import/PrivateNetworks.h"
#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Support/HttpServer.h"
#include "Support/ManualClock.h"
#include "Support/SilentDrive.h"

namespace Ivra::Testing {
namespace {

using Core::Item, Core::ItemState, Core::UI::PlainName;
using testing::ElementsAre, testing::IsEmpty;

class Imports : public SampleProject {
 protected:
  Imports() { Ioc::Instance().Register<Framework::HttpClientService>(); }
  ~Imports() override { EXPECT_TRUE(QDir(ApplicationData::TemporaryFolder().ToString()).isEmpty()); }

  Core::UI::ItemImportedSource& imported() { return project->Imported(); }

  static std::shared_ptr<Item> load(std::shared_ptr<Item> item) {
    WaitFor(item->EnsureLoadedAsync());
    return item;
  }
  std::shared_ptr<Item> import(const QString& name, bool move = false) {
    return load(imported().CreateFileImportItem(FileAt(outside.Write(name, "text")), move));
  }

  QStringList filesIn(const QString& folder) const {
    return QDir((project.Files / folder / "imported").ToString()).entryList(QDir::Files | QDir::Hidden);
  }
  QStringList ids() {
    QStringList all;
    for (const auto& item : project->ImportedItems()) all.append(item->Id());
    return all;
  }

  TempFolder outside;
  HttpServer server;
};

TEST_F(Imports, AFileGetsASafeNameAndShowsItsOwn) {
  const QString longName(45, 'x');
  const struct {
    QString Given, Stored, Shown;
  } cases[] = {
      {"Plan.doc", "Plan.doc", "Plan"},
      {"plan.doc", "plan (1).doc", "plan"},
      {longName + ".doc", longName.left(29) + "….doc", longName},
      {"../up.doc", ".._up.doc", "../up"},
      {"up.d/../../oc", "up.d_.._._oc", ""},
  };
  for (const auto& c : cases) {
    const auto stream = std::make_shared<MemoryStream>("text");
    const auto item = load(imported().CreateImportItem(c.Given, Core::UI::StreamItemLoader(stream)));
    ASSERT_EQ(item->State(), ItemState::Loaded) << c.Given.toStdString();
    EXPECT_EQ(item->Resource()->File()->Path().Parent(), project.Files / "session/imported");
    if (c.Shown.isEmpty()) continue;
    EXPECT_EQ(project.Files.Read("session/imported/" + c.Stored), "text") << c.Stored.toStdString();
    EXPECT_EQ(item->Name(), c.Shown);
  }
  EXPECT_TRUE(project->ModifiedSinceLastSave());
}

TEST_F(Imports, FirstImportsAtOnceListEachFileOnce) {
  project.Settings.DisableImported = true;
  project.Files.Write("session/imported/old.doc");
  project.Files.Write("session/imported/other.KOVA");
  EXPECT_THAT(ids(), IsEmpty());

  const auto file = FileAt(outside.Write("new.doc")), other = FileAt(outside.Write("NEW.doc"));
  WaitFor(WhenAll({imported().CreateFileImportItem(file)->EnsureLoadedAsync(),
                   imported().CreateFileImportItem(file)->EnsureLoadedAsync(),
                   imported().CreateFileImportItem(other)->EnsureLoadedAsync()}));
  EXPECT_THAT(ids(), testing::UnorderedElementsAre("old.doc", "new.doc", "new (1).doc", "new (2).doc"));
}

TEST(UniqueName, IsPlainForPeople) {
  for (const QString name : {"Photo.JPG", "Report-240517.pdf", "Notes-final", "Plan-A.doc", "Villa-facade.jpg"}) {
    EXPECT_EQ(Core::UI::PlainName(name), name);
    EXPECT_NE(Core::UI::UniqueName(name), name);
    EXPECT_EQ(Core::UI::PlainName(Core::UI::UniqueName(name)), name);
  }
}

TEST_F(Imports, StoredOrderAndMetadataComeBack) {
  for (const char* name : {"A.doc", "b.doc", "c.doc"}) import(name);
  project.Save();
  project.Open();
  imported().AddItemMetadata("Test.Document", "gone.doc", {});
  imported().AddItemMetadata("Test.Document", "C.DOC", {{"name", "Contract"}});
  imported().AddItemMetadata("Test.Document", "a.doc", {});

  EXPECT_THAT(ids(), ElementsAre("c.doc", "a.doc", "b.doc"));
  EXPECT_EQ(project->TryFindItem({Core::ItemRelativeOriginType::Imported, "Test.Document", "C.doc", {}, {}})->Name(),
            "Contract");
  EXPECT_TRUE(log.Contains("missing imported file [Test.Document]'gone.doc'"));
  EXPECT_FALSE(project->ModifiedSinceLastSave());
}

TEST_F(Imports, ClosingWithoutSavingRestoresTheSavedFolder) {
  const auto old = import("old.doc");
  project.Save();
  const auto shown = project.Show(old);
  imported().RemoveItem(old);
  EXPECT_TRUE(shown->IsClosed());
  EXPECT_THROW(imported().RemoveItem(old), ArgumentException);

  import("copied.doc");
  import("moved.doc", true);
  imported().RemoveItem(import("regretted.doc", true));
  EXPECT_THAT(outside.Tree(), ElementsAre("copied.doc=text", "old.doc=text"));
  const FilePath own = ApplicationData::LocalFolder() / "shared.doc";
  load(imported().CreateFileImportItem(WaitFor(outside.File("old.doc")->CopyAsync(FolderAt(own.Parent()), own.Name(),
                                                                                  NameCollisionOption::FailIfExists)),
                                       true));
  project.Close();

  EXPECT_THAT(filesIn("saved"), ElementsAre("old.doc"));
  EXPECT_THAT(outside.Tree(), ElementsAre("copied.doc=text", "moved.doc=text", "old.doc=text", "regretted.doc=text"));
  EXPECT_FALSE(QFile::exists(own.ToString()));
}

TEST_F(Imports, AMovedFileWhosePlaceIsGoneIsNotLost) {
  import("stick/only.doc", true);
  QDir((outside / "stick").ToString()).removeRecursively();
  outside.Write("stick");  // Nor can the folder be made again.
  project.Close();
  EXPECT_TRUE(QFile::exists(QDir::homePath() + "/Documents/only.doc"));
}

TEST_F(Imports, AFailedSaveChangesNothing) {
  const auto fail = [] { throw Exception("disk full"); };
  const auto item = import("a.doc");
  EXPECT_THROW(project.Save("never", fail), Exception);
  EXPECT_TRUE(project->IsNew());
  import("b.doc");
  EXPECT_THAT(filesIn("session"), ElementsAre("a.doc", "b.doc"));

  project.Save();
  imported().RemoveItem(item);
  EXPECT_THROW(project.Save("saved", fail), Exception);
  EXPECT_THAT(filesIn("saved"), ElementsAre("a.doc", "b.doc"));
  EXPECT_EQ(WaitFor(imported().GetFilesToPackAsync()).size(), 1u);
  EXPECT_TRUE(project->ModifiedSinceLastSave());

  project.Save();
  EXPECT_THAT(filesIn("saved"), ElementsAre("b.doc"));
}

TEST_F(Imports, WhatHappensDuringASaveWaitsForTheNext) {
  const auto early = import("early.doc");
  project.Save("saved", [&] {
    imported().RemoveItem(early);
    import("late.doc");
  });
  EXPECT_THAT(filesIn("saved"), ElementsAre("early.doc", "late.doc"));
  project.Close();
  EXPECT_THAT(filesIn("saved"), ElementsAre("early.doc"));
}

TEST_F(Imports, SavingElsewhereLeavesTheFirstProjectAsItWas) {
  import("a.doc");
  import("b.doc");
  project.Save("first");
  project.Open();
  imported().RemoveItem(project->ImportedItems()[0]);
  import("c.doc");
  project.Save("second");
  imported().RemoveItem(project->ImportedItems()[0]);
  project.Save("second");
  project.Close();

  EXPECT_THAT(filesIn("first"), ElementsAre("a.doc", "b.doc"));
  EXPECT_EQ(PlainName(filesIn("second").join(' ')), "c.doc");
}

TEST_F(Imports, AFileThatAnotherItemUsesIsSpared) {
  import("keeps-the-folder.doc");
  imported().RemoveItem(import("b.doc"));
  QFile::remove((project.Files / "session/imported/b.doc").ToString());
  import("b.doc");
  project.Save("saved");
  EXPECT_THAT(filesIn("saved"), ElementsAre("b.doc", "keeps-the-folder.doc"));
}

TEST_F(Imports, NamesThatDifferOnlyInHowTheirAccentsAreStoredStayTwo) {
  const QString composed = "\u00E9.doc", apart = "e\u0301.doc";
  for (const QString& name : {composed, apart}) project.Files.Write("session/imported/" + name);
  project.Save("first");
  project.Open();
  for (const QString& name : {composed, apart})
    EXPECT_EQ(project->TryFindItem({.Origin = Core::ItemRelativeOriginType::Imported, .RelativePath = name})->Id(),
              name);

  project.Save("second");
  EXPECT_EQ(filesIn("second").size(), 2);
  imported().RemoveItem(imported().TryFindItem({}, composed));
  EXPECT_EQ(WaitFor(imported().GetFilesToPackAsync()).size(), 1u);
  project.Save("second");
  EXPECT_EQ(filesIn("second"), QStringList(apart));
  EXPECT_EQ(imported().TryFindItem({}, composed)->Id(), apart);
}

TEST_F(Imports, ARemovedPackedFolderIsNeitherPackedNorKept) {
  ZipWriter zip;
  zip.CreateEntryFromBytes("text", "1.doc", CompressionLevel::NoCompression);
  const auto import = [&](const QString& name) {
    return load(imported().CreateFileImportItem(FileAt(outside.Write(name, zip.ToBytes()))));
  };
  const auto deck = import("Deck.kvpart");
  import("Other.kvpart");
  project.Save();

  imported().RemoveItem(deck);
  EXPECT_EQ(WaitFor(imported().GetFilesToPackAsync()).size(), 1u);
  project.Save();
  EXPECT_THAT(filesIn("saved"), ElementsAre("Other.kvpart"));
}

TEST_F(Imports, ALinksOwnLinesCountAtOnce) {
  const auto link = load(imported().CreateFileImportItem(
      FileAt(outside.Write("shop.kvurl", "url = https://example.org\nname = The shop\nweb.zoom = 2"))));
  EXPECT_EQ(link->Name(), "The shop");
  EXPECT_EQ(link->Metadata().GetValue<int>("web.zoom"), 2);
}

TEST_F(Imports, AnAddressIsDownloadedLinkedOrRefused) {
  project.Write("_meta.json", R"({"name": "Showroom", "subname": "2024", "tone": "warm"})");
  const QUrl document = server.Route("/files/Price list.doc", {.Body = QByteArray(300'000, 'x')});
  double fraction = 0;
  const auto item = imported().GetOrCreateUriImportItem(document);
  WaitFor(item->EnsureLoadedAsync(
      {.Receiver = [&](const QString&, std::optional<double> now) { fraction = now.value_or(fraction); }}));

  EXPECT_EQ(project.Files.Read("session/imported/Price list.doc").size(), 300'000);
  EXPECT_EQ(fraction, 1);
  EXPECT_EQ(item->Name(), "Price list");
  EXPECT_EQ(item->Subname(), "");
  EXPECT_EQ(item->Metadata().GetValue<QString>("tone"), "warm");
  EXPECT_EQ(imported().GetOrCreateUriImportItem(document), item);

  const auto link = load(imported().CreateUriImportItem(QUrl("https://example.org/news?day=1")));
  EXPECT_EQ(link->Name(), "example.org");
  EXPECT_EQ(WaitFor(link->Resource()->File()->ReadTextAsync()), "uri=https://example.org/news?day=1");
  EXPECT_FALSE(log.Contains("day=1"));
  EXPECT_EQ(imported().CreateUriImportItem(QUrl("https://Team.SharePoint.com/a.doc")), nullptr);
  EXPECT_EQ(imported().CreateUriFileImportItem(outside.Write("secret.doc").ToUrl()), nullptr);
}

TEST_F(Imports, ABadAnswerLeavesNoFileAndNamesNoSecret) {
  const QString failed = Res::Get("ImportLoader.Failed");
  const struct {
    const char* Why;
    HttpResponse Response;
    QString Told;
  } cases[] = {
      {"not found", {.Status = 404, .Body = "sorry"}, Res::Format("ImportLoader.Refused", "a.doc")},
      {"cut short", {.Body = QByteArray(5000, 'x'), .SendOnly = 100}, failed},
      {"led to a local file",
       {.Status = 302, .Headers = {{"Location", outside.Write("s.doc", "x").ToUrl().toEncoded()}}},
       failed},
  };
  for (const auto& c : cases) {
    QUrl address = server.Route("/a.doc", c.Response);
    address.setQuery("sig=SECRET");
    const auto item = load(imported().CreateUriImportItem(address));
    EXPECT_EQ(item->State(), ItemState::Error) << c.Why;
    EXPECT_EQ(item->ErrorDescription(), c.Told) << c.Why;
    EXPECT_THAT(filesIn("session"), IsEmpty()) << c.Why;
  }
  EXPECT_FALSE(log.Contains("SECRET"));
}

TEST_F(Imports, AStrangersAddressReachesNothingInOurNetwork) {
  const auto answer = [](int status, HttpHeaders headers, QByteArray body = {}) {
    return HttpResponse{.Status = status, .Body = body, .Headers = headers};
  };
  const QUrl small = server.Route("/small.doc", answer(200, {}, "small"));
  const QUrl there = server.Route("/there.doc", answer(302, {{"Location", small.toEncoded()}}));
  const QUrl away = server.Route("/away.doc", answer(302, {{"Location", "ftp://192.0.2.1/a.doc"}}));
  const QUrl large = server.Route("/large.doc", answer(200, {}, QByteArray(2000, 'x')));
  const struct {
    const char* Why;
    QUrl Address;
    const char* TrustedHost;
    ItemState State;
  } cases[] = {
      {"the service lies here too", small, "127.0.0.1", ItemState::Loaded},
      {"the service is out there", small, "192.0.2.7", ItemState::Error},
      {"a redirect", there, "127.0.0.1", ItemState::Loaded},
      {"a redirect to something else", away, "127.0.0.1", ItemState::Error},
      {"more than allowed", large, "127.0.0.1", ItemState::Error},
  };
  for (const auto& c : cases) {
    QUrl address = c.Address;
    address.setQuery("key=secret");
    const auto item = imported().CreateUriFileImportItem(address, "a.doc", {}, Sdk::DownloadGuard{1000, c.TrustedHost});
    EXPECT_EQ(load(item)->State(), c.State) << c.Why;
    EXPECT_FALSE(item->ErrorDescription().contains("secret")) << c.Why;
  }
}

TEST_F(Imports, AStrangersFileLeavesNoKeyAndRoomToSave) {
  QUrl address = server.Route("/a.doc", {.Body = "text"});
  const Sdk::DownloadGuard guard{1000, "127.0.0.1"};
  const auto send = [&](const char* key) {
    address.setQuery(key);
    return imported().GetOrCreateUriFileImportItem(address, "a.doc", {}, guard);
  };
  const auto first = load(send("sig=KEY1"));
  EXPECT_EQ(send("sig=KEY1"), first);
  EXPECT_NE(send("sig=KEY2"), first);
  EXPECT_FALSE(PrintJson(first->Metadata().GetInternalStore()).contains("KEY1"));

  const QScopeGuard truth([] { Framework::Disk::PretendFreeSpace({}); });
  Framework::Disk::PretendFreeSpace(1'000'000'000);
  EXPECT_EQ(load(send("sig=KEY3"))->ErrorDescription(), Res::Get("ImportLoader.NoRoom"));
  EXPECT_EQ(load(imported().CreateUriImportItem(address))->State(), ItemState::Loaded) << "the presenter's own choice";
}

TEST(PrivateNetworks, AreKnownInAllTheirForms) {
  for (const char* inside : {"127.0.0.1", "10.1.2.3", "172.31.0.1", "192.168.1.1", "169.254.169.254", "0.0.0.0", "::1",
                             "fe80::1", "fd00::1", "::ffff:127.0.0.1", "100.64.0.1"})
    EXPECT_TRUE(Core::UI::IsPrivateAddress(QHostAddress(inside))) << inside;
  for (const char* outside : {"8.8.8.8", "172.32.0.1", "192.0.2.1", "2606:4700::1", "::ffff:8.8.8.8"})
    EXPECT_FALSE(Core::UI::IsPrivateAddress(QHostAddress(outside))) << outside;
}

TEST_F(Imports, AStalledDownloadIsAbortedAfterAMinuteOrByClosing) {
  ManualClock clock;
  const QUrl stalls =
      server.Route("/a.doc", {.Body = "0123456789", .SendOnly = 5, .Afterwards = HttpResponse::Then::Stall});
  const auto start = [&](const std::shared_ptr<Item>& item) {
    const auto isHalfway = std::make_shared<bool>();
    const Task<> loading = item->EnsureLoadedAsync(
        {.Receiver = [=](const QString&, std::optional<double> now) { *isHalfway |= now == 0.5; }});
    WaitUntil([&] { return *isHalfway; });
    Settle();
    return loading;
  };
  const auto isIdle = [] {
    return std::ranges::all_of(Resolve<Framework::HttpClientService>()->Client().findChildren<QNetworkReply*>(),
                               &QNetworkReply::isFinished);
  };

  constexpr int mostToOneHost = 6;
  std::vector<std::shared_ptr<Item>> items;
  std::vector<Task<>> loading;
  for (int i = 0; i < mostToOneHost; ++i)
    loading.push_back(start(items.emplace_back(imported().CreateUriImportItem(stalls))));
  clock.Advance(60s);
  WaitFor(WhenAll(loading));
  for (const auto& item : items) EXPECT_EQ(item->ErrorDescription(), Res::Get("ImportLoader.Silent"));
  EXPECT_TRUE(isIdle());
  const auto next = load(imported().CreateUriImportItem(server.Route("/next.doc", {.Body = "text"})));
  EXPECT_EQ(next->State(), ItemState::Loaded);

  const Task<> interrupted = start(imported().CreateUriImportItem(stalls));
  project.Close();
  EXPECT_TRUE(isIdle());
  WaitFor(FailureOf(interrupted));
  EXPECT_THAT(filesIn("session"), IsEmpty());
}

TEST_F(Imports, PicturesBecomeJpegs) {
  ManualClock clock(QDateTime({2024, 5, 17}, {14, 5}));
  QImage image(16, 9, QImage::Format_RGB32);
  image.fill(Qt::red);
  load(imported().CreateBitmapImportItem(std::make_shared<MemoryStream>(EncodePng(image))));
  load(imported().CreateGraphicsCaptureImportItem({"Screen 1", [&](const auto& answer) { answer(image); }}));
  load(project->Captures().CreateItemViewCaptureItem([&](auto output) { return output->WriteAsync(EncodeJpeg(image)); },
                                                     "Chart"));

  const QStringList files = project.Files.Tree().filter("session/");
  for (const char* name : {"imported/image", "imported/Screen 1", "captures/Chart_24.05.17_14h05"}) {
    const QString path = files.filter(name).value(0).section(u'=', 0, 0);
    EXPECT_THAT(path.toStdString(), testing::MatchesRegex(std::string("session/") + name + "-......[.]jpg"))
        << "A colleague's next one would have the same name.";
    EXPECT_EQ(QImage::fromData(project.Files.Read(path), "JPEG").size(), image.size());
  }
  EXPECT_EQ(imported().Items()[0]->Name(), "image");

  std::function<void(QImage)> neverAnswered;
  const auto late =
      imported().CreateGraphicsCaptureImportItem({"Screen 2", [&](auto answer) { neverAnswered = answer; }});
  const Task<> loading = late->EnsureLoadedAsync();
  Settle();
  clock.Advance(2s);
  WaitFor(loading);
  EXPECT_TRUE(late->ErrorDescription().contains("Screenshot request timed out"));
}

TEST_F(Imports, AreListedAsTheyBeganWhicheverIsThereFirst) {
  ManualClock clock;
  import("0.doc");
  QImage image(16, 9, QImage::Format_RGB32);
  image.fill(Qt::red);
  std::map<int, std::function<void(QImage)>> answers;
  std::vector<Task<>> loading;
  for (int i = 0; i < 4; ++i)
    loading.push_back(imported()
                          .CreateGraphicsCaptureImportItem(
                              {QString::number(i + 1), [&, i](auto answer) { answers[i] = std::move(answer); }})
                          ->EnsureLoadedAsync());
  WaitUntil([&] { return answers.size() == 4; });
  for (const int i : {2, 0, 3, 1}) {
    answers[i](image);
    WaitFor(loading[i]);
  }
  QStringList names;
  for (const auto& item : project->ImportedItems()) names << item->Name();
  EXPECT_EQ(names.join(' '), "0 1 2 3 4");
}

TEST_F(Imports, OneThatIsWantedAgainWhileItsDiskIsStillSilentArrives) {
  ManualClock clock;
  std::vector<TaskSource<>> disk;
  Core::UI::ImportLoader loader = Core::UI::StreamItemLoader(std::make_shared<MemoryStream>("text"));
  loader.ImportAsync = [&disk,
                        write = loader.ImportAsync](Core::UI::ImportTarget target) -> Task<std::shared_ptr<IIvraFile>> {
    co_await disk.emplace_back().GetTask();
    co_return co_await write(target);
  };
  const auto item = imported().CreateImportItem("a.doc", loader);
  std::stop_source closing;
  const Task<> given = item->EnsureLoadedAsync({.CancellationToken = closing.get_token()});
  WaitUntil([&] { return disk.size() == 1; });
  closing.request_stop();
  Settle();
  clock.Advance(2s);
  WaitFor(FailureOf(given));
  const Task<> again = item->EnsureLoadedAsync();
  WaitUntil([&] { return disk.size() == 2; });

  import("b.doc");
  disk[0].SetResult();
  Settle();
  disk[1].SetResult();
  WaitFor(again);
  EXPECT_THAT(ids(), ElementsAre("b.doc", "a (1).doc"));
}

TEST_F(Imports, AStrangersFileOutlastsACutOfTheNetwork) {
  ManualClock clock;
  const HttpResponse cut{.Body = "text", .SendOnly = 2};
  const struct {
    const char* Why;
    HttpResponse Response;
    int Times;
    ItemState State;
  } cases[] = {
      {"cut short", cut, 3, ItemState::Loaded},
      {"silent", {.Body = "text", .SendOnly = 2, .Afterwards = HttpResponse::Then::Stall}, 1, ItemState::Loaded},
      {"busy", {.Status = 503}, 1, ItemState::Loaded},
      {"not there", {.Status = 404}, 1, ItemState::Error},
      {"cut short for ever", cut, 1000, ItemState::Error},
  };
  for (const auto& c : cases) {
    int requests = 0;
    const QUrl address = server.Route("/a.doc", [&](const HttpRequest&) {
      return ++requests <= c.Times ? c.Response : HttpResponse{.Body = "text"};
    });
    const auto item = imported().CreateUriFileImportItem(address, {}, {}, Sdk::DownloadGuard{1000, "127.0.0.1"});
    const Task<> loading = item->EnsureLoadedAsync();
    WaitUntil([&] {
      clock.Advance(1s);
      return loading.IsDone();
    });
    EXPECT_EQ(item->State(), c.State) << c.Why;
  }
}

TEST_F(Imports, StrangersFilesComeAFewAtATimeFromEachServerAndAllAreOnTheirWay) {
  const QUrl stalls =
      server.Route("/a.doc", {.Body = "0123456789", .SendOnly = 5, .Afterwards = HttpResponse::Then::Stall});
  QUrl elsewhere = server.Route("/b.doc", {.Body = "text"});
  elsewhere.setHost("localhost");
  const auto begin = [&](const QUrl& address) {
    return imported()
        .CreateUriFileImportItem(address, {}, {}, Sdk::DownloadGuard{1000, "127.0.0.1"})
        ->EnsureLoadedAsync();
  };
  std::vector<Task<>> loading;
  for (int file = 0; file < 6; ++file) loading.push_back(begin(stalls));
  WaitUntil([&] { return server.Requests().size() == 4; });
  WaitFor(begin(elsewhere));
  EXPECT_EQ(server.Requests().size(), 5u);
  EXPECT_EQ(imported().ArrivingItems().size(), 6u);
  WaitFor(project->CloseAsync());
  for (const Task<>& each : loading) WaitFor(FailureOf(each));
  EXPECT_EQ(server.Requests().size(), 5u);
}

TEST_F(Imports, OneThatWaitsForASilentDiskKeepsNoProjectOpen) {
  SilentMoment silence(
      [](Framework::Disk::Change, const FilePath& path) { return path.ToString().contains("/imported/"); });
  const auto film = FileAt(outside.Write("film.doc", "the only copy"));
  Safe::Forget(imported().CreateFileImportItem(film, /*move=*/true)->EnsureLoadedAsync());
  silence.WaitUntilReached();
  WaitFor(project->CloseAsync(UnsavedImports::Discard));

  silence.End();
  EXPECT_THAT(outside.Tree(), ElementsAre("film.doc=the only copy"));
}

}  // namespace
}  // namespace Ivra::Testing
