#include "../TestKinds.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/DebugCounter.h"
#include "Ivra.Core/Images/FileMaskInfo.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::IsEmpty;

/// Work that ends when the test says so, or gives up when its token stops.
struct Gate {
  TaskSource<> Opened;
  ItemProgressInfo Progress;
  int Runs = 0;

  Task<> PassAsync(ItemProgressInfo progress) {
    ++Runs;
    Progress = progress;
    return WaitAsync(Opened.GetTask(), progress.CancellationToken);
  }
};

struct GatedExtension final : Sdk::IItemExtension, Sdk::IBackgroundPreparation {
  Task<> PrepareAsync(ItemProgressInfo progress) override { return Preparing.PassAsync(progress); }
  Task<> EnsureFullyPreparedAsync(ItemProgressInfo progress) override { return Completing.PassAsync(progress); }
  Gate Preparing, Completing;
};

struct GatedLoader final : Sdk::IItemLoader, Gate {
  Task<> LoadAsync(std::shared_ptr<Item>, ItemProgressInfo progress) override { return PassAsync(progress); }
};

struct Waiter {
  QStringList Heard;
  std::stop_source Stop;

  ItemProgressInfo Progress() {
    return {[this](const QString& message, auto) { Heard.append(message); }, Stop.get_token()};
  }
};

template <class Extension = Sdk::IItemExtension>
std::shared_ptr<Item> MakeItem(Core::ItemSetup setup = {}) {
  const auto kind = MakeKind("Test");
  kind->SetExtension<Extension>();
  setup.ExtensionInfo = kind;
  const auto item = std::make_shared<Item>();
  item->Setup(setup);
  return item;
}

std::exception_ptr Broken() { return std::make_exception_ptr(Exception("It is broken.")); }

TEST(ItemLife, OneWaiterLeavesAndTheOtherGetsTheItem) {
  const auto item = MakeItem<GatedExtension>();
  Gate& gate = item->Extension<GatedExtension>()->Preparing;
  Waiter leaving, staying;
  const Task<> left = item->EnsurePreparedAsync(leaving.Progress()),
               stayed = item->EnsurePreparedAsync(staying.Progress());
  Settle();
  gate.Progress.OnProgress("first");

  leaving.Stop.request_stop();
  EXPECT_THROW(WaitFor(left), OperationCanceledException);
  EXPECT_EQ(item->State(), ItemState::Preparing);
  gate.Progress.OnProgress("second");
  gate.Opened.SetResult();
  WaitFor(stayed);
  WaitFor(item->EnsurePreparedAsync());

  EXPECT_EQ(item->State(), ItemState::Prepared);
  EXPECT_EQ(gate.Runs, 1);
  EXPECT_THAT(leaving.Heard, ElementsAre("first"));
  EXPECT_THAT(staying.Heard, ElementsAre("first", "second"));
}

TEST(ItemLife, AStepThatAllHaveLeftStopsAndRunsAgain) {
  const LogRecorder log;
  const auto loader = std::make_shared<GatedLoader>();
  const auto item = MakeItem<GatedExtension>({.Loader = loader});
  const std::pair<Gate*, ItemState> steps[] = {{loader.get(), ItemState::Setup},
                                               {&item->Extension<GatedExtension>()->Preparing, ItemState::Loaded}};
  for (const auto& [gate, stateBefore] : steps) {
    Waiter waiter;
    const Task<> wait = item->EnsurePreparedAsync(waiter.Progress());
    Settle();
    waiter.Stop.request_stop();
    EXPECT_THROW(WaitFor(wait), OperationCanceledException);
    Settle();
    EXPECT_TRUE(gate->Progress.CancellationToken.stop_requested());
    EXPECT_EQ(item->State(), stateBefore);
    gate->Opened.SetResult();
  }
  WaitFor(item->EnsurePreparedAsync());

  EXPECT_EQ(item->State(), ItemState::Prepared);
  for (const auto& step : steps) EXPECT_EQ(step.first->Runs, 2);
  EXPECT_THAT(log.Troubles(), IsEmpty());
}

TEST(ItemLife, AWaiterWhoComesWhileTheStepGivesUpStillGetsTheItem) {
  const auto item = MakeItem<GatedExtension>();
  Waiter first;
  const Task<> left = item->EnsurePreparedAsync(first.Progress());
  Settle();
  Gate& gate = item->Extension<GatedExtension>()->Preparing;
  std::optional<Task<>> second;
  const std::stop_callback onStop(gate.Progress.CancellationToken, [&] { second = item->EnsurePreparedAsync(); });
  first.Stop.request_stop();
  Settle();
  gate.Opened.SetResult();
  WaitFor(second.value());
  EXPECT_EQ(item->State(), ItemState::Prepared);
  EXPECT_TRUE(IsCancellation(left.Failure()));
}

TEST(ItemLife, AFailureStaysWithTheItemAndReachesNoWaiter) {
  const LogRecorder log;
  const auto loader = std::make_shared<GatedLoader>();
  const auto unloadable = MakeItem<GatedExtension>({.Loader = loader}), unpreparable = MakeItem<GatedExtension>();
  Gate& preparing = unpreparable->Extension<GatedExtension>()->Preparing;
  loader->Opened.SetException(Broken());
  preparing.Opened.SetException(Broken());

  for (const auto& item : {unloadable, unpreparable, unloadable, unpreparable}) {
    WaitFor(item->EnsurePreparedAsync());
    EXPECT_EQ(item->State(), ItemState::Error);
    EXPECT_EQ(item->ErrorDescription(), "It is broken.");
  }
  EXPECT_EQ(loader->Runs, 1);
  EXPECT_EQ(preparing.Runs, 1);
  EXPECT_EQ(unloadable->Extension<GatedExtension>()->Preparing.Runs, 0);
  EXPECT_THAT(log.Troubles(), ElementsAre("Error Item > error while preparing Test '' (It is broken.)"));
}

TEST(ItemLife, AnExtensionThatCannotBeMadeLeavesAnItemWithoutOne) {
  struct Stillborn : Sdk::IItemExtension {
    Stillborn() { std::rethrow_exception(Broken()); }
  };
  const LogRecorder log;
  const auto item = MakeItem<Stillborn>();
  EXPECT_EQ(item->State(), ItemState::Error);
  EXPECT_EQ(item->ErrorDescription(), "It is broken.");
  EXPECT_TRUE(log.Contains("error during setup"));

  WaitFor(item->EnsurePreparedAsync());
  EXPECT_EQ(item->State(), ItemState::Prepared);
  EXPECT_EQ(item->Extension(), nullptr);
}

TEST(ItemLife, FullPreparationRunsAtEveryCallAndOnlyItsFailureIsAnError) {
  const LogRecorder log;
  const auto item = MakeItem<GatedExtension>();
  Gate& gate = item->Extension<GatedExtension>()->Completing;
  Waiter waiter;
  const Task<> cancelled = item->EnsureExtensionFullyPreparedAsync(waiter.Progress());
  Settle();
  waiter.Stop.request_stop();
  EXPECT_THROW(WaitFor(cancelled), OperationCanceledException);
  EXPECT_EQ(item->State(), ItemState::Loaded);

  gate.Opened.SetException(Broken());
  WaitFor(item->EnsureExtensionFullyPreparedAsync());
  EXPECT_EQ(gate.Runs, 2);
  EXPECT_EQ(item->State(), ItemState::Error);
}

TEST(ItemLife, APreparedItemIsFreedWithItsLastHandle) {
  auto item = MakeItem({.Parent = MakeItem()});
  WaitFor(item->EnsurePreparedAsync());
  Settle();
  const std::weak_ptr<Item> weak = std::exchange(item, nullptr);
  EXPECT_TRUE(weak.expired());
}

class CloudFile final : public IIvraCloudFile {
 public:
  int Downloads = 0;
  std::optional<TaskSource<>> Pending;  ///< Without it, a download takes a moment.

  FilePath Path() const override { return FilePath("drive/Film.mp4"); }
  QVariantMap Metadata() const override { return {{"subname", "From the cloud"}}; }
  Task<> EnsureLocallyCompleteAsync() override {
    ++Downloads;
    return Pending ? Pending->GetTask() : Yield();
  }

  Framework::FileAttributes Attributes() const override { return {}; }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { co_return {}; }
  QDateTime DateCreated() const override { return {}; }
  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() override { co_return nullptr; }
  QUrl WebUri() const override { return {}; }
  QString Title() const override { return {}; }
  void SetTitle(const QString&) override {}
  Task<> SetMetadataAsync(QString, QVariant) override { co_return; }
  bool CanProvideAuthenticatedDownloadUri() const override { return false; }
  Task<QUrl> GetAuthenticatedDownloadUriAsync() override { co_return {}; }
  Task<bool> IsLocallyCachedAsync() override { co_return false; }
  Task<std::shared_ptr<ByteStream>> OpenReadAsync(bool) override { co_return nullptr; }
};

TEST(ItemLife, ACloudFileIsDownloadedUnlessBothSidesAgreeToStream) {
  for (const bool prefers : {false, true}) {
    for (const bool allows : {false, true}) {
      const auto file = std::make_shared<CloudFile>(), sideFile = std::make_shared<CloudFile>();
      const auto item = MakeItem({.Resource = std::make_shared<Resource>(ResourceType::Item, file)});
      AddFileResource(item->Metadata(), std::make_shared<Resource>(ResourceType::Metadata, sideFile));
      item->PreferCloudStreaming = prefers;
      Waiter waiter;
      WaitFor(item->EnsurePreparedAsync(waiter.Progress(), allows));

      const bool streams = prefers && allows;
      EXPECT_EQ(file->Downloads, streams ? 0 : 1);
      EXPECT_EQ(waiter.Heard, streams ? QStringList() : QStringList{"Downloading Film.mp4…"});
      EXPECT_EQ(sideFile->Downloads, 1);
      EXPECT_EQ(item->Subname(), "From the cloud");
    }
  }
}

TEST(ItemLife, AFilmCanBeShownWhileItIsBeingDownloaded) {
  const auto file = std::make_shared<CloudFile>();
  file->Pending.emplace();
  const auto item = MakeItem({.Resource = std::make_shared<Resource>(ResourceType::Item, file)});
  item->PreferCloudStreaming = true;
  const auto inBackground = item->EnsurePreparedAsync();
  Settle();
  EXPECT_FALSE(inBackground.IsDone());
  WaitFor(item->EnsurePreparedAsync({}, /*allowStreaming=*/true));
  EXPECT_EQ(item->State(), ItemState::Prepared);
}

QString FlagsOf(const Item& item) {
  const std::pair<bool, const char*> flags[] = {
      {item.CanWrite, "write"},          {item.CanStick(), "stick"},
      {item.IsSticker(), "sticker"},     {item.NoButtonChrome, "paper"},
      {!item.CanBePinned, "noPin"},      {item.NoChromeButtons, "noButtons"},
      {item.NoChromeShadow, "noShadow"}, {item.NoRoundedCorner, "square"},
      {item.NoHistory, "noHistory"},     {item.MenuPosition == Core::ItemMenuPosition::Right, "right"},
  };
  QStringList names;
  for (const auto& [isSet, name] : flags)
    if (isSet) names.append(name);
  return names.join(' ');
}

TEST(ItemCapabilities, FollowTheMetadata) {
  const struct {
    const char* Metadata;
    double Ratio;
    const char* Flags;
    QSizeF Size;
  } cases[] = {
      {"{}", 2, "", {600, 300}},
      {R"({"canWrite": true})", 0.5, "write paper", {300, 600}},
      {R"({"canStick": "true"})", 0.5, "write stick paper noPin", {120, 240}},
      {R"({"canStick": true, "isPaper": "false", "canWrite": false})", 1, "stick noPin", {240, 240}},
      {R"({"isSticker": "true"})", 2, "stick sticker noButtons noShadow square", {80, 40}},
      {R"({"isSticker": true, "desiredWidth": "20%"})", 1, "stick sticker noButtons noShadow square", {600, 600}},
      {R"({"noChrome": true, "noChromeShadow": false})", 1, "noButtons square", {600, 600}},
      {R"({"noChromeShadow": true})", 1, "noShadow square", {600, 600}},
      {R"({"noHistory": "yes", "menu": {"position": "right"}})", 1, "noHistory right", {600, 600}},
  };
  for (const auto& c : cases) {
    const auto item = MakeItem();
    item->InitialAspectRatio = c.Ratio;
    item->Metadata().SetJsonObject(QString(c.Metadata));
    WaitFor(item->EnsurePreparedAsync());
    EXPECT_EQ(FlagsOf(*item), c.Flags) << c.Metadata;
    EXPECT_EQ(item->GetIdealSize(), c.Size) << c.Metadata;
  }
}

TEST(ItemCapabilities, ExportNeedsAFileOrAnAddressAndNoVeto) {
  const auto item = MakeItem();
  EXPECT_FALSE(item->CanExport());
  item->SetPublicWebUrl(QUrl("https://example.org/a"));
  EXPECT_TRUE(item->CanExport());
  item->SetIsSticker(true);
  EXPECT_FALSE(item->CanExport());
  item->SetCanStick(false);
  EXPECT_TRUE(item->CanExport());
  item->Metadata().SetValue("disableExport", true);
  EXPECT_FALSE(item->CanExport());
}

TEST(ActionDetails, TellTheLogNoPasswordsOrKeys) {
  EXPECT_EQ(DetailsOf(*MakeItem({.Id = "https://ada:secret@example.org/a?key=1"})).Item->Id, "https://example.org/a");
  EXPECT_EQ(DetailsOf(*MakeItem({.Id = "plan/Menu #2?.pdf"})).Item->Id, "plan/Menu #2?.pdf");
}

TEST(ItemExtensions, ThePublicAddressIsTheItemsOrLiesInTheInstancesData) {
  const auto item = MakeItem();
  MetadataContainer data(JsonObject{{"online", "https://example.org/copy"}, {"local", "a/b.html"}});
  EXPECT_FALSE(HasPublicWebUrl(*item));

  item->Metadata().SetValue("publicWebUrlDataKey", "local");
  EXPECT_TRUE(HasPublicWebUrl(*item));
  EXPECT_EQ(TryGetPublicWebUrlData(*item, &data), std::nullopt);
  item->Metadata().SetValue("publicWebUrlDataKey", "online");
  EXPECT_EQ(TryGetPublicWebUrlData(*item, nullptr), std::nullopt);
  EXPECT_EQ(TryGetPublicWebUrlData(*item, &data), QUrl("https://example.org/copy"));
  item->SetPublicWebUrl(QUrl("https://example.org/own"));
  EXPECT_EQ(TryGetPublicWebUrlData(*item, &data), QUrl("https://example.org/own"));
}

using ItemsOfAUniverse = ContentTest;

TEST_F(ItemsOfAUniverse, AreHiddenByKindNameOrMetadata) {
  WriteEmpty({"a.pdf", "b.pdf", "_Backdrop.png", "c.hidden/x.pdf", "d.pdf", "_MG_0417.png"});
  Write("b_meta.txt", "hidden = true");
  const auto root = Open();
  At("d.pdf")->Resource()->IsShadow = true;
  EXPECT_EQ(root->Content().Count(), 6);
  EXPECT_THAT(Ids(root->VisibleContent()), testing::UnorderedElementsAre("a.pdf", "_mg_0417.png"));
}

TEST(ItemExtensions, AnUnderscoreHidesAllButACamerasPhotos) {
  for (const char* photo : {"_MG_0417.JPG", "_DSC0417.jpg", "_1010417.JPG", "_DSC0417-Edit.png", "_DSC0417 (1).jpeg"})
    EXPECT_FALSE(Core::IsSteering(photo)) << photo;
  for (const char* other : {"_background.jpg", "_background16_9.jpg", "_Jan2025.jpg", "_MG_0417.pdf", "_MG_0417",
                            "_DSC04170.jpg", "_toolbox", "_icon.png"})
    EXPECT_TRUE(Core::IsSteering(other)) << other;
  EXPECT_FALSE(Core::IsSteering("Plan_2025.jpg"));
}

TEST_F(ItemsOfAUniverse, KnowTheirBackgrounds) {
  WriteEmpty({"_BackGround.pdf", "_background16_9.pdf", "background.pdf"});
  Open();
  EXPECT_TRUE(IsBackground(*At("_background.pdf")));
  EXPECT_FALSE(IsBackground(*At("_background16_9.pdf")));
  EXPECT_TRUE(HasBackgroundName(*At("_background16_9.pdf")));
  EXPECT_FALSE(HasBackgroundName(*At("background.pdf")));
}

TEST_F(ItemsOfAUniverse, TakeTheNearestTheme) {
  WriteEmpty({"plain.pdf", "red/deep/a.pdf", "red/blue.pdf"});
  Write("red/_meta.txt", "themeColor = 255, 0, 0");
  Write("red/blue_meta.txt", "themeColor = #8080FF");
  Open();
  EXPECT_EQ(At("plain.pdf")->Theme(), Theme::Default());
  source->SetTheme(Theme("#00FF00"));
  EXPECT_EQ(At("plain.pdf")->Theme(), Theme("#00FF00"));
  EXPECT_EQ(At("red/deep/a.pdf")->Theme(), Theme(Qt::red, true));
  EXPECT_EQ(At("red/blue.pdf")->Theme(), Theme(QColor(0x80, 0x80, 0xFF), true));
}

TEST_F(ItemsOfAUniverse, FindTheirPictures) {
  WriteEmpty({"both.pdf", "both_icon.png", "both_preview.png", "folder/1 bare.pdf", "folder/2.pdf",
              "folder/2_preview.JPG", "named/01 Intro.pdf", "named/_meta/Intro_preview.png", "icons/a.pdf",
              "icons/a_icon.webp", "years/1 - 2024 Plan.pdf", "years/2 - 2025 Plan.pdf", "years/3 - 2026 Plan.pdf",
              "years/_meta/2024 Plan_preview.png", "years/_meta/2025 Plan_preview.png", "parts/2.1 Intro.pdf",
              "parts/_meta/2.1 Intro_preview.png", "secret/_a.pdf", "secret/b.pdf"});
  Open();
  const struct {
    const char *Why, *Id, *Icon, *Preview;
  } cases[] = {
      {"an icon rules out the preview", "both.pdf", "both_icon.png", ""},
      {"the first child that has one", "folder", "", "2_preview.JPG"},
      {"a child's icon", "icons", "a_icon.webp", ""},
      {"under its name in the folder's _meta", "named/01 intro.pdf", "", "Intro_preview.png"},
      {"under its whole name, numbered since", "years/2 - 2025 plan.pdf", "", "2025 Plan_preview.png"},
      {"not that of another year", "years/3 - 2026 plan.pdf", "", ""},
      {"behind a number with a dot", "parts/2.1 intro.pdf", "", "2.1 Intro_preview.png"},
      {"none anywhere", "secret", "", ""},
  };
  const auto nameOf = [](const std::shared_ptr<ImageInfo>& image) { return image ? image->StorageFile()->Name() : ""; };
  for (const auto& c : cases) {
    WaitFor(At(c.Id)->EnsurePreviewLoadedAsync());
    EXPECT_EQ(nameOf(At(c.Id)->Icon()), c.Icon) << c.Why;
    EXPECT_EQ(nameOf(At(c.Id)->Preview()), c.Preview) << c.Why;
  }
}

struct Deck final : Sdk::IItemExtension {
  Task<std::shared_ptr<ImageInfo>> GetPreviewAsync() override { return FirstSlide.GetTask(); }
  TaskSource<std::shared_ptr<ImageInfo>> FirstSlide;
};

TEST_F(ItemsOfAUniverse, OpenTheirFolderBeforeItsFirstDeckIsDrawn) {
  const auto kind = MakeKind("Deck", ResourceStoreType::File, {"pptx"});
  kind->SetExtension<Deck>();
  service->RegisterItemExtension(kind);
  Write("talks/a.pptx");
  Open();
  const Task<> tile = At("talks")->EnsurePreviewLoadedAsync();
  WaitFor(At("talks")->EnsurePreparedAsync());
  EXPECT_EQ(At("talks")->State(), ItemState::Prepared);

  const auto slide = ImageInfo::Of(disk.File("Show/talks/a.pptx"));
  At("talks/a.pptx")->Extension<Deck>()->FirstSlide.SetResult(slide);
  WaitFor(tile);
  EXPECT_EQ(At("talks")->Preview(), slide);
}

TEST_F(ItemsOfAUniverse, WearTheirOwnMaskOrTheirFolders) {
  WriteEmpty({"a.png", "b.png", "deep/c.png"});
  Write("_mask.kvxaml", "<Ellipse/>");
  Write("b_mask.KVXAML", "<Rectangle/>");
  Open();
  for (const auto& item : source->RootItem()->AllContentItems()) WaitFor(item->EnsurePreparedAsync());
  EXPECT_EQ(At("a.png")->UIMask()->GetXaml(), "<Ellipse/>");
  EXPECT_EQ(At("b.png")->UIMask()->GetXaml(), "<Rectangle/>");
  EXPECT_EQ(At("deep/c.png")->UIMask(), nullptr);
}

TEST_F(ItemsOfAUniverse, ClearTheirTreeOnlyForAnExtensionThatHandlesIt) {
  Write("a/b/c.pdf");
  const auto root = Open(), inner = At("a/b");
  EXPECT_THAT(Ids(root->AllContentItems()), ElementsAre("a/b/c.pdf", "a/b", "a"));
  EXPECT_THROW(root->ClearContent(), InvalidOperationException);
  EXPECT_EQ(root->Content().Count(), 1);

  root->ContentHandledByExtension = true;
  root->ClearContent();
  EXPECT_TRUE(root->Content().IsEmpty() && inner->Content().IsEmpty());
}

TEST(DebugCounter, CountsTheLivingAndTellsOnceOfManyChanges) {
  auto& counter = Core::DebugCounter::Instance();
  int announcements = 0;
  const Subscription listening = counter.Changed.Subscribe([&] { ++announcements; });
  const Core::DebugCounter::Ref staying("Counted");
  {
    const Core::DebugCounter::Ref passing("Counted");
    EXPECT_EQ(counter["Counted"], 2);
  }
  Settle();
  EXPECT_EQ(counter["Counted"], 1);
  EXPECT_EQ(announcements, 1);
}

}  // namespace
}  // namespace Ivra::Testing
