#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Ivra.Sdk/Project/PagesId.h"
#include "StoredProjectTest.h"
#include "Support/ManualClock.h"
#include "Support/Project/LentEnvironment.h"

namespace Ivra::Testing {
namespace {

using Core::UI::ItemInstanceData, Core::UI::ProjectStateData;

QByteArray compact(const QByteArray& json) { return PrintJson(ParseJson(json)); }

struct Account final : IDataProvider {
  explicit Account(QString name) : Name(std::move(name)) {}
  QString Key() const override { return "account"; }
  QVariant FindValue(const QString&, QMetaType) const override { return {}; }
  std::optional<UserInfo> CurrentUser() const override { return UserInfo{Name.toLower() + "@example.org", Name}; }

  const QString Name;
};

class Packages : public StoredProjectTest {
 protected:
  static void draw(const std::shared_ptr<IItemInstancePage>& page) {
    WaitFor(page->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {})));
  }
  static bool hasInk(const std::shared_ptr<IItemInstancePage>& page) {
    return page && !WaitFor(page->Annotation()->GetStrokeContainerAsync())->IsEmpty();
  }

  ProjectStateData convert(int version, Entries entries) const {
    entries.emplace_back("_meta", R"({"FileVersion": )" + QByteArray::number(version) + "}");
    return Core::UI::ProjectPackager::ReadState(Framework::OpenBlocking(writePackage(entries))).State;
  }
};

TEST_F(Packages, AreWrittenToTheLetter) {
  const ManualClock clock(QDateTime({2024, 5, 17}, {10, 30, 0, 250}, Qt::UTC));
  OpenNew();
  EXPECT_EQ(compact(EntryOf(SaveAs("Nothing"), "state.json")), R"({"Favorites":[]})");

  Current->AddDataProviders({std::make_shared<Account>("Ann")});
  Current->SetThumbnail("picture");
  Current->Data().SetValue("customer", "Acme");
  const auto document = Show("a.doc", {{"zoom", 2}})->Instance(), paper = ShowPaper()->Instance();
  Current->AddToFavorites(document);
  ItemInstance::From(document)->SetCurrentPageId("3");
  document->GetOrCreatePage("1");
  document->GetOrCreatePage("2")->Data().SetValue("seen", true);
  const auto file = SaveAs("Q1/Q2 plan");

  EXPECT_THAT(EntriesOf(file), ElementsAre("meta.json", "state.json", "_thumb"));
  EXPECT_EQ(
      QString::fromUtf8(compact(EntryOf(file, "state.json"))),
      QString(R"({"Data":{"customer":"Acme"},"Instances":[{"Id":"%1","IsRootWorkspaceInstance":true,"Item":{)"
              R"("RelativePath":"sheet","TypeId":"Test.Paper","RelativeOrigin":"Plugin","Metadata":{"format":"A4"}}},)"
              R"({"Id":"%2","IsRootWorkspaceInstance":true,"IsFavorite":true,"Item":{"RelativePath":"%3",)"
              R"("TypeId":"Test.Document","RelativeOrigin":"Universe","Name":"a"},"Data":{"zoom":2},)"
              R"("CurrentPageId":"3",)"
              R"("Pages":[{"Id":"2","Data":{"seen":true}}]}],"Favorites":["%2"]})")
          .arg(paper->Id(), document->Id(), document->Item()->Id()));

  const JsonObject meta = ParseJsonObject(EntryOf(file, "meta.json"));
  EXPECT_THAT(meta.Names(),
              ElementsAre("AppVersion", "FileVersion", "UId", "CreationTime", "LastAccessTime", "LastWriteTime",
                          "ThemeColor", "Name", "PagesId", "FolderId", "Saves", "CreatedBy", "LastModifiedBy"));
  EXPECT_EQ(meta["FileVersion"], 4);
  EXPECT_EQ(meta["UId"], "Local//Sales/Q1%2FQ2%20plan");
  EXPECT_EQ(meta["CreationTime"], "2024-05-17T10:30:00.25+00:00");

  const ProjectInfo info = WaitFor(file->GetProjectAsync());
  EXPECT_EQ(info.Name, "Q1/Q2 plan");
  EXPECT_EQ(info.CreationTime, clock.Now());
  EXPECT_EQ(info.CreatedBy["account"].Fullname, "Ann");
  EXPECT_EQ(info.Thumbnail->Bytes(), "picture");
}

TEST_F(Packages, NameWhoHasBegunThemAlsoOnceAColleagueHasSavedThem) {
  ManualClock clock;
  const QDateTime begun = clock.Now();
  OpenNew();
  Current->AddDataProviders({std::make_shared<Account>("Ann")});
  const auto file = SaveAs("Plan");
  Close();
  clock.Advance(24h);
  Open(file);
  Current->AddDataProviders({std::make_shared<Account>("Ben")});
  ShowPaper();
  const ProjectInfo info = WaitFor(Save()->GetProjectAsync());
  EXPECT_EQ(info.CreatedBy["account"].Fullname, "Ann");
  EXPECT_EQ(info.LastModifiedBy["account"].Fullname, "Ben");
  EXPECT_EQ(info.CreationTime, begun);

  SaveAs("Ben's plan");
  ShowPaper();
  EXPECT_EQ(WaitFor(Save()->GetProjectAsync()).CreatedBy["account"].Fullname, "Ben");
}

TEST_F(Packages, BringAProjectBackAsItWasAndItsHistoryOnlyAfterACrash) {
  OpenNew();
  const auto host = Show("a.doc")->Instance();
  const auto page = host->GetOrCreatePage("2");
  const auto note = Current->CreateItemInstance(ShowPaper()->Item(), page, {{"text", "milk"}});
  const auto first = Show("b.doc"), second = Show("b.doc"), closed = Show("b.doc", {{"zoom", 2}});
  Current->AddToFavorites(second->Instance());
  Current->AddToFavorites(first->Instance());
  for (const auto& each : {page, note->GetOrCreatePage("0"), first->CurrentPage(), closed->CurrentPage()}) draw(each);
  host->GetOrCreatePage("3")->Annotation()->PutAside(WaitFor(page->Annotation()->GetStrokesAsync()));
  draw(host->FindPage("3"));
  WaitFor(closed->PrepareAsync());
  Current->RemoveFromWorkspace(first);
  Current->RemoveFromWorkspace(closed);
  Import("x.doc", "x");
  Import("y.doc", "y");
  Current->Imported().ReorderableItems().Reorder(1, 0);
  Current->ImportedItems()[0]->Metadata().SetValue("name", "Why");
  const QString noteId = note->Id(), firstId = first->Instance()->Id();
  const auto file = SaveAs("Plan");
  EXPECT_FALSE(Current->ModifiedSinceLastSave());
  const QByteArray written = EntryOf(file, "state.json");

  Crash();
  Open(Recover().value());
  ASSERT_EQ(Current->History().Count(), 2);
  for (const auto& each : Current->History()) EXPECT_TRUE(hasInk(each->FindPage("0")));

  Open(file);
  EXPECT_TRUE(Current->History().IsEmpty());
  EXPECT_EQ(Current->Favorites()[1]->Id(), firstId);
  EXPECT_TRUE(hasInk(Current->Favorites()[1]->FindPage("0")));
  EXPECT_TRUE(hasInk(Current->TryGetItemInstance(noteId)->FindPage("0")));
  EXPECT_EQ(Current->TryGetItemInstance(noteId)->ParentPage()->Id(), "2");
  const auto converted = Current->TryGetItemInstance(noteId)->Parent()->FindPage("3")->Annotation();
  EXPECT_EQ(WaitFor(converted->GetStrokesAsync()).size(), 1u);
  EXPECT_FALSE(converted->SetAside().isEmpty());
  EXPECT_TRUE(converted->HasNewInk());
  EXPECT_EQ(Current->ImportedItems()[0]->Name(), "Why");
  EXPECT_EQ(EntryOf(Save(), "state.json"), written);
}

TEST_F(Packages, LeaveOutOnlyWhatHasLostItsItem) {
  OpenNew();
  const auto note = Show("b.doc", {{"text", "stays"}})->Item();
  const auto document = Show("a.doc")->Instance();
  for (const char* page : {"0", "3"}) Current->CreateItemInstance(note, document->GetOrCreatePage(page));
  const auto file = SaveAs("Plan");
  QFile::remove((Files / "source/Sales/a.doc").ToString());

  Open(file);
  EXPECT_THAT(board(), ElementsAre("stays", "b.doc"));
  EXPECT_TRUE(log.Contains("is kept aside"));
}

TEST_F(Packages, ShowWhatLiesOnAnItemThatLeftWhereItWasAndGiveItBack) {
  const auto at = [](const char* place) { return JsonObject{{"board", JsonObject{{"position", place}}}}; };
  const auto notes = [](const auto& instances) {
    QStringList found;
    for (const auto& each : instances)
      if (each->Item()->Id() != u"a.doc")
        found << each->Data().GetValue("text", "") + ' ' + each->Data().GetValue("board.position", "");
    found.sort();
    return found;
  };
  OpenNew();
  // Turned by a quarter: what lies right of its middle is below that.
  const auto host = Show("a.doc", at("0.5x0.5:480x270:0.25:90"));
  for (const char* text : {"waits", "stays", "moved", "closed"}) {
    const auto note = ShowPaper(at("0.75x0.5:48x48:0.1:0"));
    note->Data().SetValue("text", text);
    note->AttachTo(host);
    host->ChangeCurrentPage("2");  // Only what lies there is in sight.
  }
  const auto file = SaveAs("Plan");
  const QString document = (Files / "source/Sales/a.doc").ToString(), away = document + ".away";
  QFile::rename(document, away);

  Open(file);
  const QString left = " 0.5x0.6111111111111112:48x48:0.025:90";
  EXPECT_THAT(notes(Current->Workspace()), ElementsAre("closed" + left, "moved" + left, "stays" + left));
  EXPECT_FALSE(Current->ModifiedSinceLastSave());
  for (const auto& note : Current->Workspace().Snapshot()) {
    const QString text = note->Data().GetValue("text", "");
    if (text == "closed") Current->RemoveFromWorkspace(note);
    if (text == "moved") note->Data().SetValue("board.position", "0.1x0.1:48x48:0.025:0");
    if (text == "stays") note->Data().SetValue("text", "changed");
  }
  for (int opening = 0; opening < 2; ++opening) {
    Open(Save());
    EXPECT_THAT(notes(Current->Workspace()), ElementsAre("changed" + left, "moved 0.1x0.1:48x48:0.025:0"));
  }

  QFile::rename(away, document);
  Open(Save());
  EXPECT_THAT(notes(Current->Workspace()), ElementsAre("moved 0.1x0.1:48x48:0.025:0"));
  EXPECT_THAT(notes(Current->AllInstances()),
              ElementsAre("changed 0.75x0.5:48x48:0.1:0", "moved 0.1x0.1:48x48:0.025:0", "waits 0.75x0.5:48x48:0.1:0"));
}

TEST_F(Packages, KeepAPileThatIsDeeperThanJsonMayBe) {
  OpenNew();
  auto top = ShowPaper()->Instance();
  for (int i = 1; i < 100; ++i) top = Current->CreateItemInstance(top->Item(), top->GetOrCreatePage("0"));
  Open(SaveAs("Pile"));
  EXPECT_EQ(Current->AllInstances().size(), 100u);
}

TEST_F(Packages, LoadingCanBeCancelledAndThenNothingIsWrittenOverTheState) {
  OpenNew();
  Show("a.doc");
  const ProjectInfo info = WaitFor(SaveAs("Plan")->GetProjectAsync());
  Close();

  std::stop_source stop;
  stop.request_stop();
  Current = Project::Create(ToDescription(info), LentEnvironment());
  WaitFor(Storage->PrepareCurrentProjectAsync(Current));
  WaitFor(Current->InitializeAsync());
  EXPECT_THROW(WaitFor(Storage->LoadCurrentProjectStateAsync(Current, {.CancellationToken = stop.get_token()})),
               OperationCanceledException);
  EXPECT_THROW(Save(), InvalidOperationException);
  BackUp();
  Crash();
  Open(Recover().value());
  EXPECT_EQ(board().size(), 1);
}

TEST_F(Packages, OfVersion3AreConverted) {
  const QByteArray old = R"({"Data": [{"Key": "customer", "Value": "Acme"}],
    "Workspace": ["host", "note"], "History": ["closed"], "Favorites": ["liked"], "Instances": [
    {"Id": "note", "ItemTypeId": "Ivra.VerticalSheet", "RelativeOrigin": {"Type": 0},
     "Data": [{"Key": "board.attachedTo", "Value": "host"}]},
    {"Id": "host", "RelativePath": "Sales/A.doc", "ItemTypeId": "Doc", "RelativeOrigin": {"Type": "Universe"}, "Data": [
      {"Key": "annotations", "Value": "AA;;CC"}, {"Key": "pageIndex", "Value": "2"}, {"Key": "board.zindex", "Value": "7"},
      {"Key": "board.attached", "Value": ";nobody,note"}]},
    {"Id": "closed", "RelativeOrigin": {"Type": 2}}, {"Id": "liked", "RelativePath": "b", "RelativeOrigin": {"Type": 5}}]})";

  EXPECT_EQ(compact(convert(3, {{"state.json", old}}).Print()), compact(R"({"Data": {"customer": "Acme"}, "Instances": [
    {"Id": "host", "IsRootWorkspaceInstance": true,
     "Item": {"RelativePath": "Sales/A.doc", "TypeId": "Doc", "RelativeOrigin": "Universe"},
     "Data": {"board.zindex": "7"}, "CurrentPageId": "2",
     "Pages": [{"Id": "0", "Annotations": "AA"}, {"Id": "2", "Annotations": "CC"}, {"Id": "1", "Instances": [
       {"Id": "note", "Item": {"RelativePath": "Ivra.VerticalSheet", "TypeId": "Ivra.Sheet", "RelativeOrigin": "Plugin"}}]}]},
    {"Id": "liked", "IsFavorite": true, "Item": {"RelativePath": "b", "RelativeOrigin": "Imported"}}]})"));
}

TEST_F(Packages, OfVersion2OpenWithTheirFiles) {
  const auto instance = [](const char* id, const char* path, int origin) {
    return QString(R"({"Id": "%1", "RelativePath": "%2", "RelativeOrigin": {"Type": %3},
                       "Data": [{"Key": "board.zindex", "Value": "7"}]})")
        .arg(id, path)
        .arg(origin)
        .toUtf8();
  };
  const Entries entries{
      {"meta.json", R"({"FileVersion": 9, "Name": "Ignored"})"},
      {"_meta",
       R"({"FileVersion": 2, "Project": {"Name": "Old"}, "CreationTime": "2016-02-03T04:05:06.1234567+01:00"})"},
      {"data.json", R"([{"Key": "customer", "Value": "Acme"}])"},
      {"favorites.json", R"(["2"])"},
      {"workspace/1/data.json", instance("1", "Offer.DOC", 5)},
      {"history/2/data.json", instance("2", "Offer.DOC", 5)},
      {"history/3/data.json", instance("3", R"(Deep\\Down.doc)", 2)},
      {"imported/", ""},
      {"imported/deeper/Offer.doc", "the offer"}};
  writePackage(entries, "source/Sales/_projects/Old/Old.kova");

  const ProjectInfo info = WaitFor(List().at(0)->GetProjectAsync());
  EXPECT_EQ(info.Name, "Old");
  EXPECT_EQ(info.CreationTime, QDateTime({2016, 2, 3}, {3, 5, 6, 123}, Qt::UTC));
  Open(info);
  Open(Save());
  EXPECT_THAT(board(), ElementsAre("the offer"));
  EXPECT_EQ(Current->Workspace()[0]->Data().GetValue<int>("board.zindex"), 7);
  EXPECT_EQ(Current->Data().GetValue<QString>("customer"), "Acme");
  EXPECT_EQ(Current->Favorites()[0]->Id(), "2");
  EXPECT_EQ(Current->AllInstances().size(), 2u);

  const auto state = convert(2, {{"workspace/3/data.json", instance("3", R"(Deep\\Down.doc)", 2)}});
  EXPECT_EQ(state.Instances->at(0).Item.RelativePath, "deep/down.doc");
}

TEST_F(Packages, OldAttachmentsArePlacedOnceWhateverTheySay) {
  const std::function<int(const std::vector<ItemInstanceData>&)> count = [&](const auto& instances) {
    int all = 0;
    for (const ItemInstanceData& instance : instances) {
      ++all;
      for (const auto& page : instance.Pages) all += count(page.Instances);
    }
    return all;
  };
  QStringList chain;
  for (int i = 1; i <= 1000; ++i) chain.append(QString::number(i));
  const struct {
    const char* Why;
    QStringList Attached;  // Of the instances "0", "1"…
    QString OnBoard;
  } cases[] = {{"to itself", {"0"}, "0"},
               {"a circle entered at its second", {"1", "2", "0"}, "1"},
               {"one claimed twice", {"1,2", "2", ""}, "0"},
               {"a chain deeper than JSON may be", chain, "0"}};

  for (const auto& c : cases) {
    JsonArray instances;
    for (const QString& attached : c.Attached)
      instances.append(JsonObject{{"Id", QString::number(instances.size())},
                                  {"Data", JsonArray{JsonObject{{"Key", "board.attached"}, {"Value", attached}}}}});
    const JsonObject old{{"Instances", instances}, {"Workspace", JsonArray{c.OnBoard}}};
    const auto state = ProjectStateData::Parse(convert(3, {{"state.json", PrintJson(old)}}).Print());
    EXPECT_EQ(count(*state.Instances), c.Attached.size()) << c.Why;
  }
}

TEST_F(Packages, ThatAreUnsoundSaySoAndChangeNothing) {
  const auto version = [](int number) {
    return std::pair<QString, QByteArray>("meta.json", R"({"FileVersion": )" + QByteArray::number(number) + "}");
  };
  const struct {
    const char* Why;
    Entries Contents;
    const char* Message = "its file is damaged";
  } cases[] = {
      {"too old", {{"imported/a.doc", "a"}, version(1)}, "Project version 1 is not supported"},
      {"no description", {{"state.json", "{}"}}},
      {"a torn state", {version(4), {"state.json", R"({"Instances": [)"}}},
      {"an origin without a name",
       {version(4), {"state.json", R"({"Instances": [{"Item": {"RelativeOrigin": "Moon"}}]})"}}},
      {"endless nesting", {version(4), {"state.json", R"({"Data": {"a": )" + QByteArray(100'000, '[')}}},
      {"version 3 without a state", {version(3)}},
      {"a key twice", {version(2), {"data.json", R"([{"Key": "a"}, {"Key": "a"}])"}}},
      {"a name that leads out", {version(4), {"imported/../../evil.doc", "x"}}},
      {"the same by backslashes", {version(4), {R"(captures/..\..\evil.doc)", "x"}}},
      {"a name of dots", {version(4), {"imported/..", "x"}}},
      {"content without a name", {version(4), {"imported/sub/", "x"}}},
  };
  OpenNew();
  Show("a.doc", {{"text", "my work"}});
  BackUp();
  const QStringList sessions = Sessions();

  for (const auto& c : cases) {
    const auto file = WaitFor(ProjectFileInfo::CreateFromExternalAsync(FileAt(writePackage(c.Contents)), Universe));
    const auto project =
        Project::Create({.Universe = Universe, .ProjectFile = file, .IsNew = false}, LentEnvironment());
    EXPECT_THAT([&] { WaitFor(Storage->PrepareCurrentProjectAsync(project)); },
                ThrowsMessage<Exception>(HasSubstr(c.Message)))
        << c.Why;
    Settle();
    EXPECT_EQ(Sessions(), sessions) << c.Why;
  }
  EXPECT_THROW(ReadExternal(Files.Write("Downloads/Torn.KOVA", "PK")), InvalidDataException);
  EXPECT_THROW(ReadExternal(Files.Write("Downloads/a.zip")), ArgumentException);
  Crash();
  Open(Recover().value());
  EXPECT_THAT(board(), ElementsAre("my work"));
}

TEST_F(Packages, ThatAnnounceMoreThanTheDiskHoldsAreNotUnpacked) {
  Entries entries{{"meta.json", "{}"}};
  for (int i = 0; i < 20'000; ++i) entries.emplace_back(QString("imported/%1.doc").arg(i), "x");
  writePackage(entries);
  QByteArray bytes = Files.Read("Downloads/Given.kova");
  constexpr int unpackedSizeAt = 24;  // In an entry of the zip's directory. The first is the description's.
  for (qsizetype at = bytes.indexOf("PK\1\2"); (at = bytes.indexOf("PK\1\2", at + 1)) >= 0;)
    bytes.replace(at + unpackedSizeAt, 4, "\xf0\xff\xff\xff");

  EXPECT_THROW(Open(ReadExternal(Files.Write("Downloads/Bomb.kova", bytes))), DiskFullException);
}

TEST_F(Packages, OfALaterVersionOpenAndKeepWhatWeDoNotKnowWhenRenamed) {
  const ProjectInfo info = ReadExternal(writePackage(
      {{"_meta", R"({"FileVersion": 5, "UId": "Local//Sales/A", "CreationTime": "2031-02-03T04:05:06.1234567+01:00",
                     "Novelty": 1})"}}));
  EXPECT_TRUE(info.IsFutureVersion);
  EXPECT_TRUE(info.Universe->Equals(*Universe));

  const ProjectInfo renamed = WaitFor(Storage->RenameProjectAsync(info, "B c"));
  EXPECT_THAT(EntriesOf(renamed.ProjectFile), ElementsAre("meta.json"));
  const Json meta = ParseJson(EntryOf(renamed.ProjectFile, "meta.json"));
  EXPECT_EQ(meta["UId"], "Local//Sales/B%20c");
  EXPECT_EQ(meta["CreationTime"], "2031-02-03T04:05:06.1234567+01:00");
  EXPECT_EQ(meta["Novelty"], 1);
  Open(renamed);
  EXPECT_THAT(board(), IsEmpty());
}

TEST_F(Packages, ThatCouldNotBeOpenedAgainAreNotMade) {
  ItemInstanceData large{.Id = "large", .Data = {{"text", QString(5000, 'x')}}};
  large.Pages = {{.Id = "0", .Instances = {{.Id = "small on it", .Data = {{"text", QString(3000, 'x')}}}}}};
  ProjectStateData state;
  state.Instances = std::vector<ItemInstanceData>{{.Id = "first"}, large, {.Id = "last"}};
  const auto pack = [&](qint64 most) { return Core::UI::ProjectPackager::CreatePackage({}, state, {}, most); };
  EXPECT_NO_THROW(pack(10'000));
  try {
    pack(8000);
    ADD_FAILURE();
  } catch (const Core::UI::ProjectPackager::TooLargeException& failure) {
    EXPECT_EQ(failure.Instance, "large");
  }
}

TEST_F(Packages, KeepWhatTellsTheirPagesFromThoseOfOthers) {
  const auto pagesId = [this] { return Current->FindData<QString>(Sdk::PagesId).value_or(""); };
  OpenNew();
  const QString id = pagesId();
  SaveAs("A");
  EXPECT_EQ(pagesId(), id);
  SaveAs("B");
  BackUp();
  Crash();
  const ProjectInfo recovered = Recover().value();
  Open(recovered);
  EXPECT_EQ(pagesId(), id);
  Close();
  Open(WaitFor(Storage->RenameProjectAsync(recovered, "C")));
  EXPECT_EQ(pagesId(), id);

  for (const char* given : {R"({"FileVersion": 4})", R"({"FileVersion": 4, "PagesId": "x_imported"})"}) {
    Open(ReadExternal(writePackage({{"meta.json", given}})));
    EXPECT_THAT(pagesId().toStdString(), testing::MatchesRegex("[a-z]{8}")) << given;
    EXPECT_NE(pagesId(), id);
    EXPECT_FALSE(Current->ModifiedSinceLastSave());
  }

  QSet<QString> ids{id};
  for (const char* time : {"10:30:00.25", "10:30:00.25", "10:30:00.26"}) {
    const QString older = R"({"FileVersion": 4, "CreationTime": "2024-05-17T%1+00:00"})";
    Open(ReadExternal(writePackage({{"meta.json", older.arg(time).toUtf8()}})));
    ids.insert(pagesId());
  }
  EXPECT_EQ(ids.size(), 3) << "the same whenever it is opened, though it was saved without";
}

TEST_F(Packages, OfALaterVersionAreNeverReplacedBySaving) {
  writePackage({{"meta.json", R"({"FileVersion": 5, "UId": "Local//Sales/A", "Name": "A"})"}},
               "source/Sales/_projects/A/A.kova");
  Open(List().at(0));
  EXPECT_TRUE(Current->NeedSaveAs());
  BackUp();
  Crash();
  Open(Recover().value());
  EXPECT_TRUE(Current->NeedSaveAs());
  SaveAs("B");
  EXPECT_FALSE(Current->NeedSaveAs());
}

}  // namespace
}  // namespace Ivra::Testing
