#include "../TestKinds.h"
#include "Ivra.Core/Sources/ItemIntegratedSource.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

namespace Ivra::Testing {
namespace {

using Core::MetadataType;
using testing::ElementsAre, testing::IsEmpty;

class ItemSources : public ContentTest {
 protected:
  QString Value(const QString& id, const char* key) const { return At(id)->Metadata().GetValue<QString>(key); }

  void WriteZip(const QString& name, const QStringList& entries,
                CompressionLevel level = CompressionLevel::NoCompression) const {
    ZipWriter zip;
    for (const QString& entry : entries) zip.CreateEntryFromString(R"({"name": "Packed"})", entry, level);
    Write(name, zip.ToBytes());
  }
};

TEST_F(ItemSources, RecognizeFilesByTheirNames) {
  const struct {
    const char* Name;
    ResourceType Type;
    const char* What;  // The item's kind, or the side file's.
    std::optional<MetadataType> Where;
  } cases[] = {
      {"Intro.PDF", ResourceType::Item, "Document", {}},
      {"Intropdf", ResourceType::Unknown, "Unknown", {}},
      {"folder.pdf/", ResourceType::Item, "Folder", {}},
      {"City.Tour/", ResourceType::Item, "Tour", {}},
      {"_META.json", ResourceType::Metadata, "meta", MetadataType::InsideFile},
      {"Intro_meta.txt", ResourceType::Metadata, "meta", MetadataType::NearFile},
      {"_meta/", ResourceType::Metadata, "meta", MetadataType::InsideDirectory},
      {"Intro_meta/", ResourceType::Metadata, "meta", MetadataType::NearDirectory},
      {"_background16_9.png", ResourceType::Metadata, "background16_9", MetadataType::InsideFile},
      {"a_mask.kvxaml", ResourceType::Metadata, "mask", MetadataType::NearFile},
      {"preview.png", ResourceType::Item, "Picture", {}},
      {"_data.csv", ResourceType::Data, "", {}},
      {"data.csv", ResourceType::Unknown, "Unknown", {}},
      {"_Toolbox/", ResourceType::ToolboxContainer, "Folder", {}},
      {"_projects/", ResourceType::ProjectsContainer, "Folder", {}},
      {"_toolbox.pdf", ResourceType::Item, "Document", {}},
  };
  for (const auto& c : cases) {
    const bool isFolder = QString(c.Name).endsWith('/');
    const auto item = isFolder ? disk.Folder(c.Name) : std::shared_ptr<IIvraStoreItem>(disk.File(c.Name));
    const auto resource = WaitFor(service->CreateResourceAsync(item));
    const QString what = resource->ItemExtensionInfo ? resource->ItemExtensionInfo->Id
                         : resource->MetadataInfo    ? resource->MetadataInfo->Name
                                                     : "";
    EXPECT_EQ(resource->Type, c.Type) << c.Name;
    EXPECT_EQ(what, c.What) << c.Name;
    EXPECT_EQ(resource->MetadataType, c.Where) << c.Name;
  }
  EXPECT_EQ(WaitFor(service->CreateResourceAsync(disk.File("_icon.png"), {.ItemOnly = true}))->Type,
            ResourceType::Item);
}

TEST_F(ItemSources, FindKindsByTheIdsOfOlderProjects) {
  const auto note = MakeKind("Ivra.UI.Items.Note.NotePlugin"),
             sheet = MakeKind("Ivra.UI.Items.Blanksheet.BlanksheetPlugin");
  service->RegisterItemExtension(note);
  service->RegisterItemExtension(sheet);
  EXPECT_EQ(service->GetExtensionInfoById("Ivra.BasePlugin.Note.NotePlugin"), note);
  EXPECT_EQ(service->GetExtensionInfoById("Ivra.UI.Items.Blanksheet.VerticalBlanksheetPlugin"), sheet);
  EXPECT_EQ(service->GetExtensionInfoById("Ivra.BasePlugin.Blanksheet.BlanksheetPlugin"), sheet);
  EXPECT_EQ(service->GetExtensionInfoById("ivra.ui.items.note.noteplugin"), nullptr);
}

TEST_F(ItemSources, OrderNameAndIdentifyTheContent) {
  WriteEmpty({"10 b.pdf", "2 - Zoo.PDF", "B.pdf", "a.pdf", "Étude.pdf", "f.pdf", "Chapter 10/x.pdf",
              "Chapter 9/Intro.pdf", "notes.txt", "~$lock.pdf", "._fork.pdf", "_projects/p.pdf", "_toolbox/t.png",
              "g.tour/tile.png", "St. Moritz/y.pdf", ".Trash-1000/files/old.pdf", ".git/config.pdf"});
  const auto root = Open();
  EXPECT_THAT(
      Ids(root->AllContentItems()),
      ElementsAre("2 - zoo.pdf", "10 b.pdf", "a.pdf", "b.pdf", "chapter 9/intro.pdf", "chapter 9", "chapter 10/x.pdf",
                  "chapter 10", "étude.pdf", "f.pdf", "g.tour", "st. moritz/y.pdf", "st. moritz"));
  EXPECT_EQ(root->Id(), "show");
  EXPECT_EQ(At("2 - zoo.pdf")->Name(), "Zoo");
  EXPECT_EQ(At("st. moritz")->Name(), "St. Moritz");
  EXPECT_EQ(At("Chapter 9\\Intro.pdf")->Parent(), At("chapter 9"));
  EXPECT_EQ(At("a.pdf")->RelativeOrigin().Path(), (disk / "Show").ToString());
  EXPECT_THAT(log.Troubles(), IsEmpty());
}

TEST_F(ItemSources, PutCopiesAfterTheirOriginals) {
  WriteEmpty({"Scan0009.png", "Scan0001 (10).png", "Scan0001 (2).png", "Scan0010.png", "Scan0001.png", "Scan0002.png",
              "Scan0002 (back).png"});
  EXPECT_THAT(Ids(Open()->AllContentItems()),
              ElementsAre("scan0001.png", "scan0001 (2).png", "scan0001 (10).png", "scan0002.png",
                          "scan0002 (back).png", "scan0009.png", "scan0010.png"));
}

TEST_F(ItemSources, TellFilesApartWhoseNamesDifferInLetterCase) {
  WriteEmpty({"PHOTO.png", "Trip/a.png", "trip/a.png", "Alone.png", "else/photo.png"});
  Write("link.kvlnk", "url = else/photo.png");
  Write("photo.png", "small");
  Write("Photo.png", "large");
  const auto idOf = [&](const QString& name) {
    for (const auto& item : Open()->AllContentItems())
      if (item->Resource()->StoreItem->Path() == disk / ("Show/" + name) && !item->Resource()->StandIn)
        return item->Id();
    return QString();
  };
  EXPECT_EQ(idOf("Alone.png"), "alone.png");
  EXPECT_EQ(idOf("photo.png"), "photo.png");
  EXPECT_EQ(idOf("trip/a.png"), "trip/a.png");
  QStringList ids = Ids(Open()->AllContentItems());
  EXPECT_EQ(ids.removeDuplicates(), 0);
  for (const QString& id : ids) EXPECT_EQ(At(id)->Id(), id);

  const QString large = idOf("Photo.png");
  Disk::Delete(disk / "Show/PHOTO.png");
  EXPECT_EQ(idOf("Photo.png"), large);
  Disk::Delete(disk / "Show/photo.png");
  EXPECT_EQ(idOf("Photo.png"), "photo.png");
}

TEST_F(ItemSources, OpenAUniverseThatIsNamedLikeASideFolder) {
  WriteEmpty({"a.pdf"});
  Disk::Move(disk / "Show", disk / "Show_meta", Disk::IfTaken::Fail);
  const auto source = std::make_shared<Core::ItemUniverseSource>("Show_meta", disk.Folder("Show_meta"));
  WaitFor(source->EnsureInitializedAsync());
  EXPECT_EQ(source->RootItem()->Content().Count(), 1);
}

TEST_F(ItemSources, OrderALargeFolderAsASmallOne) {
  QStringList names;
  for (int i = 1; i <= 300; ++i) names.append(QString("page %1.pdf").arg(i));
  WriteEmpty(names);
  EXPECT_EQ(Ids(Open()->Content()), names);
}

TEST_F(ItemSources, GiveEachSideFileToTheItemThatItDescribes) {
  WriteEmpty({"Intro.pdf", "Other.pdf", "_Hidden.pdf", "Sub/a.pdf", "Sub/_meta/logo.png", "_standby/loop.pdf"});
  Write("_meta.json", R"({"who": "root", "*": {"all": "inherited"}, "/sub/*": {"some": "assigned"}})");
  Write("INTRO_meta.json", R"({"who": "near file"})");
  Write("Other.pdf_meta.json", R"({"who": "nobody"})");
  Write("_Hidden_meta.txt", "file = refused");
  Write("_Hidden_meta/meta.txt", "folder = taken");
  Write("Sub/_meta/meta.json", R"({"who": "side folder"})");
  Write("Sub/_meta/meta.txt", "who = too late\nmore = a=b");
  Write("Sub/_data.csv", "\r\n;\r\nid;town\r\n7;Besan\xE7on\r\n");
  Write("_data.json", R"({"year": 2024})");
  const auto root = Open();

  EXPECT_EQ(Value("show", "who"), "root");
  EXPECT_EQ(Value("intro.pdf", "who"), "near file");
  EXPECT_EQ(Value("other.pdf", "who"), "");
  EXPECT_EQ(Value("_hidden.pdf", "file") + Value("_hidden.pdf", "folder"), "taken");
  EXPECT_EQ(Value("sub", "who"), "side folder");
  EXPECT_EQ(Value("sub", "more"), "a=b");
  EXPECT_EQ(Value("sub/a.pdf", "all") + ' ' + Value("sub/a.pdf", "some"), "inherited assigned");
  EXPECT_NE(At("sub")->Metadata().GetFileResource("logo"), nullptr);
  EXPECT_NE(root->Metadata().GetFileResource("loop"), nullptr);
  EXPECT_EQ(At("sub")->Data().GetValue<QString>("data.7.town"), "Besançon");
  EXPECT_EQ(root->Data().GetValue<int>("year"), 2024);
  EXPECT_THAT(log.Troubles(), IsEmpty());
}

TEST_F(ItemSources, ABrokenFileCostsOnlyItself) {
  WriteEmpty({"a.pdf", "b.pdf", "c.pdf"});
  Write("_data.json", "[1, 2");
  Write("a_meta.json", "{ not json");
  Write("b_meta.json", R"({"/<1st>": {"x": 1}, "kept": "json"})");
  Write("c_meta.txt", "/<1st>:x = 1\nkept = text");
  Write("torn.kvpart", "no zip");
  const auto root = Open();

  EXPECT_THAT(Ids(root->Content()), ElementsAre("a.pdf", "b.pdf", "c.pdf"));
  EXPECT_EQ(root->State(), ItemState::Setup);
  EXPECT_EQ(Value("b.pdf", "kept") + ' ' + Value("c.pdf", "kept"), "json text");
  for (const char* name : {"_data.json", "a_meta.json", "b_meta.json", "c_meta.txt", "torn.kvpart"})
    EXPECT_EQ(log.Troubles().filter(name).size(), 1) << name;
}

TEST_F(ItemSources, AFolderThatVanishesCostsOnlyItself) {
  WriteEmpty({"gone/a.pdf", "here/b.pdf"});
  const auto resource = WaitFor(service->CreateResourceAsync(disk.Folder("Show")));
  WaitFor(service->EnsureChildrenLoadedAsync(resource));
  WaitFor(disk.Folder("Show/gone")->DeleteAsync());
  source = std::make_shared<ItemUniverseSource>("Show", nullptr);
  WaitFor(source->PopulateResourcesRecursivelyAsync(resource));
  EXPECT_EQ(resource->AllChildren().back()->StoreName, "b");
  EXPECT_TRUE(log.Contains("error while listing"));
}

TEST_F(ItemSources, FailForAUniverseWhoseFolderIsMissing) {
  source = std::make_shared<ItemUniverseSource>("Gone", disk.Folder("Gone"));
  EXPECT_THROW(WaitFor(source->EnsureInitializedAsync()), IOException);
}

TEST_F(ItemSources, FollowLinks) {
  WriteEmpty({"Docs/Guide.pdf"});
  disk.Write("Common/Brand/logo.png");
  Write("Shop.kvurl", "URL = https://example.org/?a=b\nname = First\nname = Notre caf\xE9\nweb.zoom = 2");
  Write("Links/alias.kvlnk", "uri=..\\docs\\GUIDE.pdf\nname=Read me, caf\xE9");  // Not in UTF-8.
  Write("Links/brand.kvlnk", "url=../../Common/Brand");
  Open();

  EXPECT_EQ(At("shop.kvurl")->Resource()->Uri, "https://example.org/?a=b");
  EXPECT_EQ(At("shop.kvurl")->Name(), "Notre café");
  EXPECT_EQ(Value("shop.kvurl", "web.zoom"), "2");
  EXPECT_EQ(At("links/guide.pdf")->ToString(), "Document 'Read me, café'");
  EXPECT_EQ(At("links/brand/logo.png")->TypeId(), "Picture");
  EXPECT_THAT(log.Troubles(), IsEmpty());
}

TEST_F(ItemSources, RefuseLinksThatLeadNowhereInCirclesOrOutOfTheSource) {
  const TempFolder outside;
  const QString secret = "../../../" + outside.Write("secret.pdf").RelativeTo(disk.Path().Parent()).value();
  for (const QString& target : QStringList{"missing.pdf", "../Sub", "..", "../../Show", "../..", secret}) {
    Write("Sub/link.kvlnk", "url=" + target.toUtf8());
    EXPECT_THAT(Ids(Open()->AllContentItems()), ElementsAre("sub")) << qPrintable(target);
    EXPECT_TRUE(log.Contains("could not resolve link " + target + " from ")) << qPrintable(target);
  }
}

TEST_F(ItemSources, FoldersThatLinkToEachOtherEnd) {
  Write("a/to.kvlnk", "url=../b");
  Write("b/to.kvlnk", "url=../a");
  EXPECT_THAT(Ids(Open()->AllContentItems()), ElementsAre("a/b", "a", "b/a", "b"));
}

TEST_F(ItemSources, StopAtTheDeepestFolder) {
  Write(QString("d/").repeated(ResourceService::MaxFolderDepth + 5) + "a.pdf");
  EXPECT_EQ(Open()->AllContentItems().size(), ResourceService::MaxFolderDepth);
  EXPECT_TRUE(log.Contains("lies too deep"));
}

TEST_F(ItemSources, OpenPackedFolders) {
  WriteZip("Part.kvpart", {"x/_meta.json", "x/Inner.pdf"});
  WriteZip("City.kvtour", {"x.tour/_meta.json", "x.tour/tile.png"});
  Write("Empty.kvfolder", QByteArray("PK\x05\x06", 4) + QByteArray(18, 0));
  const auto root = Open();

  EXPECT_THAT(Ids(root->AllContentItems()), ElementsAre("city.tour", "part/inner.pdf", "part"));
  EXPECT_EQ(At("city.tour")->ToString(), "Tour 'Packed'");
  EXPECT_TRUE(At("part/inner.pdf")->Resource()->IsArchived());
  EXPECT_TRUE(log.Contains("Empty.kvfolder has no content, skip."));
}

TEST_F(ItemSources, SayWhyACompressedFileCannotBeShown) {
  WriteZip("packed.kvfolder", {"x/photo.png"}, CompressionLevel::Optimal);
  Open();
  const auto photo = At("packed/photo.png");
  WaitFor(photo->EnsurePreparedAsync());
  EXPECT_EQ(photo->ErrorDescription(), Res::Format("Zip.NotReadable", "photo.png"));
}

TEST_F(ItemSources, KeepOnlyTemplatesInTheToolbox) {
  WriteEmpty({"a.pdf", "_toolbox/notes/yellow.png", "_toolbox/notes/named.png", "_toolbox/notes/fixed.png",
              "_toolbox/papers/grid.png", "_toolbox/Papers 2/plain.png", "_toolbox/no template.pdf"});
  Write("_toolbox/notes/fixed_meta.txt", "canStick = false");
  Write("_toolbox/notes/named_meta.json", R"({"name": "Idea"})");
  Open();
  const auto toolbox = source->ToolboxSource();
  const auto prepared = [&](const QString& id) {
    const auto item = toolbox->TryFindItem({}, id);
    WaitFor(item->EnsurePreparedAsync());
    return item;
  };

  EXPECT_THAT(Ids(source->GetItemsForPreparation()), ElementsAre("a.pdf", "notes", "papers", "papers 2"));
  EXPECT_TRUE(prepared("notes/yellow.png")->CanStick());
  EXPECT_TRUE(prepared("notes/named.png")->CanStick()) << "Its own values leave the folder's defaults alone.";
  EXPECT_FALSE(prepared("notes/fixed.png")->CanStick());
  EXPECT_TRUE(prepared("papers/grid.png")->CanWrite);
  EXPECT_FALSE(prepared("papers 2/plain.png")->CanWrite);
  EXPECT_EQ(toolbox->Origin().Name(), "Show/toolbox");
}

TEST_F(ItemSources, StartTheRootWithWhatSettingsAndSourceSay) {
  WriteEmpty({"a.pdf", "a_icon.png", "unknown.txt"});
  Write("_meta.txt", "c = universe");
  const auto values = [](const char* who, const QStringList& keys) {
    const auto container = std::make_shared<MetadataContainer>();
    for (const QString& key : keys) container->SetValue(key, who);
    return container;
  };
  source = std::make_shared<ItemUniverseSource>("Show", disk.Folder("Show"), values("settings", {"*.a", "c"}));
  source->SetSourceMetadata(values("source", {"*.a", "b", "c"}));
  WaitFor(source->EnsureInitializedAsync());

  EXPECT_EQ(Value("a.pdf", "a") + ' ' + Value("show", "b") + ' ' + Value("show", "c"), "settings source universe");
  EXPECT_EQ(source->GetResourcesForPreparation().size(), 3u);
}

TEST_F(ItemSources, KeepWhatAUniverseSaysItself) {
  WriteEmpty({"a.pdf"});
  Write("_meta.json", R"({"Title": "universe", "rows": [3]})");
  source = std::make_shared<ItemUniverseSource>("Show", disk.Folder("Show"), std::make_shared<MetadataContainer>());
  const auto shared = std::make_shared<MetadataContainer>();
  shared->SetJsonObject(QString(R"({"title": "source", "rows": [1], "*": {"filters": [1, 2]}})"));
  source->SetSourceMetadata(shared);
  WaitFor(source->EnsureInitializedAsync());

  const MetadataContainer& values = source->RootItem()->Metadata();
  EXPECT_EQ(values.GetValue("title", ""), "universe");
  EXPECT_EQ(PrintJson(values.GetValue("rows", Json())), "[3]");
  EXPECT_EQ(PrintJson(At("a.pdf")->Metadata().GetValue("filters", Json())), "[1,2]");
}

TEST_F(ItemSources, ACancelledBuildLeavesNoHalfTreeAndRunsAgain) {
  WriteEmpty({"a/1.pdf", "b/2.pdf"});
  source = std::make_shared<ItemUniverseSource>("Show", disk.Folder("Show"));
  std::stop_source stop;
  QStringList heard;
  const auto hearAndStop = [&](const QString& message, auto) {
    heard.append(message);
    stop.request_stop();
  };
  EXPECT_THROW(WaitFor(source->EnsureInitializedAsync({hearAndStop, stop.get_token()})), OperationCanceledException);
  Settle();
  EXPECT_THAT(heard, ElementsAre("Reading the content of Show"));
  EXPECT_EQ(source->RootItem(), nullptr);

  WaitFor(source->EnsureInitializedAsync());
  EXPECT_THAT(Ids(source->RootItem()->AllContentItems()), ElementsAre("a/1.pdf", "a", "b/2.pdf", "b"));
}

TEST_F(ItemSources, FindTheItemThatALinkNames) {
  WriteEmpty({"Chapter 1/Intro.pdf", "Chapter 1/Next.pdf", "Other/Guide.pdf", "Other/Guide.png", "Top.pdf"});
  Open();
  const struct {
    const char *From, *Link;
    bool Everywhere;
    const char* Found;
  } cases[] = {
      {"chapter 1/intro.pdf", "Next.pdf", false, "chapter 1/next.pdf"},
      {"chapter 1", "./Next.pdf#page=2", false, "chapter 1/next.pdf"},
      {"show", "Top.pdf", false, "top.pdf"},
      {"chapter 1/intro.pdf", "..\\Other\\Guide.pdf?x=1", false, "other/guide.pdf"},
      {"chapter 1/intro.pdf", "../../../Top.pdf", false, "top.pdf"},
      {"top.pdf", "file:///D:/Work/Show/Chapter%201/Intro.pdf", false, "chapter 1/intro.pdf"},
      {"top.pdf", "D:\\Work\\Show\\Other", false, "other"},
      {"top.pdf", "Moved/Guide.png", false, ""},
      {"top.pdf", "Moved/Guide.png", true, "other/guide.png"},
      {"top.pdf", "https://example.org/Guide.pdf", true, "other/guide.pdf"},
      {"top.pdf", "Guide.mp4", true, ""},
      {"top.pdf", "/", false, ""},
  };
  for (const auto& c : cases) {
    const auto found = At(c.From)->TryFindRelativeItem(c.Link, c.Everywhere);
    EXPECT_EQ(found ? found->Id() : "", c.Found) << c.Link;
  }
  EXPECT_EQ(source->TryFindItem("Picture", "top.pdf"), At("top.pdf"));
  EXPECT_TRUE(log.Contains("item found Document 'Top' has a different type id than requested: Picture"));
}

TEST_F(ItemSources, LinksFindWhatWasNumberedSince) {
  WriteEmpty({"2 - Films/1 - Spring.pdf", "3 - Peaks.pdf", "4 - Twin.pdf", "5 - Twin.pdf", "6 - Kept.pdf", "Kept.pdf"});
  Write("7 - Best.kvlnk", "url = Films/Spring.pdf");
  Write("8 - Twin.kvlnk", "url = Twin.pdf");
  const auto root = Open();
  const std::pair<const char*, const char*> cases[] = {
      {"Peaks.pdf", "3 - peaks.pdf"},
      {"1 - peaks.pdf", "3 - peaks.pdf"},
      {"Films/Spring.pdf#page=2", "2 - films/1 - spring.pdf"},
      {"Kept.pdf", "kept.pdf"},
      {"Twin.pdf", ""},
  };
  for (const auto& [link, id] : cases) {
    const auto found = root->TryFindRelativeItem(link);
    EXPECT_EQ(found ? found->Id() : "", id) << link;
  }
  EXPECT_EQ(At("spring.pdf")->Resource()->StoreItem->Path(), disk / "Show/2 - Films/1 - Spring.pdf");
  EXPECT_EQ(root->Content().Count(), 7);
}

TEST_F(ItemSources, FindNamesWhoseAccentsAreStoredOtherwise) {
  WriteEmpty({"Plage\u0301s/a.pdf", "E\u0301te\u0301.pdf"});
  Write("\u00C9t\u00E9_meta.json", R"({"name": "Summer"})");
  Write("link.kvlnk", "url = Plag\u00E9s/a.pdf");
  Write("_meta.json", R"({"/Plag\u00E9s/*": {"tone": "warm"}})");
  Open();
  EXPECT_EQ(At("\u00E9t\u00E9.pdf")->Name(), "Summer");
  EXPECT_EQ(Value("plag\u00E9s/a.pdf", "tone"), "warm");
  EXPECT_EQ(At("a.pdf")->Resource()->StoreItem->Path(), disk / "Show/Plage\u0301s/a.pdf");
}

TEST_F(ItemSources, TheIntegratedToolboxIsSilentAndCanBeTurnedOff) {
  Write("note.png");
  bool isDisabled = false;
  const auto integrated = std::make_shared<ItemIntegratedSource>([&] { return TaskFromResult(disk.Folder("Show")); },
                                                                 [&] { return isDisabled; });
  WaitFor(integrated->EnsureInitializedAsync({[](const QString&, auto) { ADD_FAILURE() << "It reports."; }, {}}));
  EXPECT_THAT(Ids(integrated->GetItemsForPreparation()), ElementsAre("note.png"));
  isDisabled = true;
  EXPECT_THAT(integrated->GetItemsForPreparation(), IsEmpty());
}

TEST_F(ItemSources, FreeTheirTreeWithThemselves) {
  Write("a/b.pdf");
  const std::weak_ptr<Item> root = Open();
  const std::weak_ptr<IIvraStoreItem> file = At("a/b.pdf")->Resource()->StoreItem;
  Settle();
  source.reset();
  EXPECT_TRUE(root.expired() && file.expired());
}

}  // namespace
}  // namespace Ivra::Testing
