/*
 * Takes every kind of item through its life in the running program: opened, moved, saved, found
 * again, damaged, deleted, packed and read from a cloud. EveryKind runs once for each plugin name.
 * Its SetUp starts the program and copies a sample into the project's folder, and Path then leads
 * to the item, or stays empty for kinds without a file. ReasonToSkip lists the steps that a kind
 * can't take part in, and the tests ask it through Skips. Pictures are compared by Difference,
 * with a margin, because two drawings of the same item are rarely equal to the pixel.
 */
#include <gmock/gmock.h>
#include <QRegularExpression>
#include <filesystem>

#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.Sdk/Export/IExportHelper.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Ivra.UI.Editor/Items/Icon.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"
#include "Samples.h"
#include "WholeProgram.h"

namespace Ivra::Testing {
namespace {

using Shown = std::shared_ptr<IWorkspaceItemInstance>;

/// What a kind may do otherwise than all others.
enum class Step { Anything, Rest, Export, Picture, History, Engine, Damage };

/// Why it does. A kind that isn't here goes through the whole life.
const char* ReasonToSkip(const QString& kind, Step step) {
  // The keys hold the bare class name. An entry counts for its own step alone: Anything doesn't
  // imply the others, but SetUp skips the whole test for it.
  static const std::map<std::pair<QString, Step>, const char*> reasons{
      {{"HiddenFolderItemPlugin", Step::Anything}, "is never shown"},
      {{"IgnoreFolderItemPlugin", Step::Anything}, "is never shown"},
      {{"ActivityLinkPlugin", Step::Anything}, "closes itself without a session"},
      {{"VideoPlugin", Step::Rest}, "plays"},
      {{"VideoFolderPlugin", Step::Rest}, "plays"},
      {{"NotesActivityPlugin", Step::Export}, "has no notes yet"},
      {{"NotePlugin", Step::Picture}, "is blank until somebody writes"},
      {{"BlanksheetPlugin", Step::Picture}, "is blank until somebody writes"},
      {{"NotesActivityNotePlugin", Step::Picture}, "is blank until somebody writes"},
      {{"NotesActivitySheetPlugin", Step::Picture}, "is blank until somebody writes"},
      {{"FolderItemPlugin", Step::History}, "is only the way to others"},
      {{"MiracastPlugin", Step::History}, "shows what is live"},
      {{"WebPlugin", Step::Engine}, "shares one web engine"},
      {{"HtmlAppPlugin", Step::Engine}, "shares one web engine"},
      {{"PowerBIItemPlugin", Step::Engine}, "shares one web engine"},
      {{"WebPlugin", Step::Damage}, "shows whatever a page holds"},
      {{"HtmlAppPlugin", Step::Damage}, "shows whatever a page holds"},
      {{"VideoCapturePlugin", Step::Damage}, "has an empty file"},
      {{"NDIViewerPlugin", Step::Damage}, "has an empty file"},
      {{"FolderItemPlugin", Step::Damage}, "shows only what it holds"},
  };
  // Cuts the name behind its last dot, so "A.B.WebPlugin" is looked up as "WebPlugin".
  const auto found = reasons.find({kind.section('.', -1), step});
  return found == reasons.end() ? nullptr : found->second;
}

/// From 0 to 255, on average over a coarse picture: text may fall by half a pixel.
double Difference(const QImage& a, const QImage& b) {
  // A missing picture counts as the greatest difference, so it can't pass for a likeness.
  if (a.isNull() || b.isNull()) return 255;
  const auto coarse = [](const QImage& picture) {
    // Both pictures are forced to 48 by 48, whatever their shape, so that pictures of different
    // sizes can be compared pixel by pixel.
    return picture.scaled(48, 48, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(QImage::Format_RGB32);
  };
  const QImage first = coarse(a), second = coarse(b);
  double sum = 0;
  for (int y = 0; y < 48; ++y)
    for (int x = 0; x < 48; ++x) {
      const QRgb p = first.pixel(x, y), q = second.pixel(x, y);
      sum += std::abs(qRed(p) - qRed(q)) + std::abs(qGreen(p) - qGreen(q)) + std::abs(qBlue(p) - qBlue(q));
    }
  // The mean over three channels of 2304 pixels. If 108 of the pixels turn from black to white,
  // the result is 108 * 765 / 6912, or 11.95, just within the limit of 12 used below.
  return sum / (3 * 48 * 48);
}

bool IsBlank(const QImage& picture) {
  if (picture.isNull()) return true;
  std::set<QRgb> colors;
  // Despite its name, this picture keeps its alpha, which is part of the colours counted.
  const QImage opaque = picture.convertToFormat(QImage::Format_ARGB32);
  // Looks at every second pixel in both directions. Setting the low four bits of each channel
  // merges near shades: F3 and FA both become FF. Up to two such colours count as blank, say a
  // plain page with one frame.
  for (int y = 0; y < opaque.height(); y += 2)
    for (int x = 0; x < opaque.width(); x += 2) colors.insert(opaque.pixel(x, y) | 0x0f0f0f);
  return colors.size() < 3;
}

// Each test works on a copy of the sample in the project's folder, so it may damage, move or
// delete what it finds there.
class EveryKind : public WholeProgram, public testing::WithParamInterface<QString> {
 protected:
  void SetUp() override {
    // Stands before Start, so a skipped kind doesn't cost a start of the program.
    if (const char* reason = ReasonToSkip(GetParam(), Step::Anything)) GTEST_SKIP() << "It " << reason;
    Start();
    Kind = KindOf(GetParam());
    const auto sample = FindSample(Kind);
    // A kind that names resources must have a sample. One that names none may go without, and then
    // Path stays empty.
    ASSERT_TRUE(sample || Kind->ResourceIdentifiers.empty()) << "samples/ has none of them.";
    if (!sample) return;
    std::filesystem::copy(sample->Universe.ToString().toStdString(), Universe().ToString().toStdString(),
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    Path = sample->Path;
    // LibreOffice takes its time, even for their tiles.
    for (const Disk::Entry& entry : Disk::ListDeep(Universe()))
      if (entry.Path.Extension() == ".pptx" && !entry.Path.IsWithin(File())) Disk::Delete(entry.Path);
    // A quiz that begins with a film moves on by itself, between any two pictures.
    if (const FilePath quiz = File() / "_questions.xml"; Disk::Stat(quiz)) {
      static const QRegularExpression film("<videoPage [^>]*/>");
      Disk::WriteSafely(quiz, QString::fromUtf8(Disk::ReadAll(quiz)).remove(film).toUtf8());
    }
    if (!Path.contains("_toolbox/")) return;
    // What is a template there is an item like others elsewhere.
    const FilePath inToolbox = File();
    // File() is put together from Path, so the old place has to be kept before Path changes. From
    // here on, File() means the new place at the top of the universe.
    Path = inToolbox.Name();
    Disk::Move(inToolbox, File(), Disk::IfTaken::Fail);
  }
  void TearDown() override {
    // Has to come before the base class tears down, as it needs the program. App is checked
    // because a test can fail or be skipped before there is one.
    if (HasFailure() && App) App->SavePicture(GetParam().section('.', -1) + "-failed");
    WholeProgram::TearDown();
  }
  bool Skips(Step step) const { return ReasonToSkip(GetParam(), step) != nullptr; }

  FilePath Universe() const { return App->Project.Folder(); }
  FilePath File() const { return Universe() / Path; }
  std::shared_ptr<Core::Item> Item(const QString& path) const { return App->Project.Find(path); }
  /// One without a file is made by the program.
  std::shared_ptr<Core::Item> Item() const {
    return Path.isEmpty() ? App->Project->TryFindItem({.Origin = ItemRelativeOriginType::Plugin, .TypeId = Kind->Id})
                          : Item(Path);
  }

  /// Once it is whole, or says why not.
  Shown Await(Shown shown) {
    // On a busy machine, LibreOffice may draw a report for minutes.
    while (shown->State() < ItemInstanceState::Prepared) WaitFor(Delay(50ms));
    // The loop above ends once the state is no longer below Prepared, so Error must not rank below
    // it, or a failed item would be awaited forever. Then the board has to catch up: the item
    // needs a view, must have stopped moving and, unless it failed, its view must be initialized.
    WaitUntil([&] {
      const UI::BoardItem* item = App->Board().ItemOf(*shown);
      if (!item || !item->Content().View() || item->IsManipulatedOrAnimated()) return false;
      return shown->State() == ItemInstanceState::Error ||
             (shown->State() == ItemInstanceState::Prepared && item->Content().View()->IsInitialized());
    });
    return shown;
  }
  Shown Show(const std::shared_ptr<Core::Item>& item) {
    const Shown shown = Await(App->Project.App().ShowNewItemInstance(item));
    if (!Skips(Step::Rest)) AwaitStillness();  // A page of the web may bring its pictures late.
    return shown;
  }
  Shown OpenFromTile() {
    if (Path.isEmpty()) return Show(Item());
    // Collects the item and its parents up to the root, outermost first. For an item c in b in a,
    // the taps go to a, b and c.
    Core::Item::List way{Item()};
    while (way.front()->Parent() != App->Project->UniverseRootItem()) way.insert(way.begin(), way.front()->Parent());
    QQuickItem* tiles = App->Find("openBar");
    for (const auto& item : way) {
      App->Tap(CentreOfTile(*tiles, item->Name()));
      WaitUntil([&] { return !App->Project->Workspace().IsEmpty(); });
      // The first tap is on the bar; later ones are on the board item that this tap opened, which
      // is why that must be whole before its tiles are looked for.
      if (item == way.front()) tiles = &App->ItemOf(*Await(App->Project->Workspace()[0]));
    }
    WaitUntil([&] { return App->Project->Workspace().Snapshot().back()->Item() == Item(); });
    const auto shown = App->Project->Workspace().Snapshot();
    // The folder that led here is closed, so the item is alone on the board.
    if (shown.size() > 1) Close(shown.front());
    return Await(shown.back());
  }
  void Close(const Shown& shown) { WaitFor(App->Project.App().CloseItemInstanceAsync(shown)); }

  /// The only one on the board.
  Shown Reopen() {
    // Opening replaces the instances on the board, so callers must go on with the returned one,
    // which is null if nothing came back.
    App->Open(App->Project.Save());
    const auto shown = App->Project->Workspace().Snapshot();
    return shown.empty() ? nullptr : Await(shown.front());
  }
  QImage Look(const Shown& shown) const {
    return WaitFor(Resolve<IRenderService>()->RenderPageAsync(shown->CurrentPage(), {.MaxSize = 300}));
  }
  /// Soon, as a page of the web may get its pictures late.
  void ExpectToLookLike(const std::function<QImage()>& wanted, const Shown& shown) {
    const QDeadlineTimer patience(Patience);  // A busy machine takes its time to open another film.
    while (Difference(wanted(), Look(shown)) > 12 && !patience.hasExpired()) WaitFor(Delay(100ms));
    // Draws both again after the wait. The wanted picture comes from a function because it may
    // itself still change, as when an item is compared with its twin.
    EXPECT_LE(Difference(wanted(), Look(shown)), 12);
    // HasFailure also reports earlier failures of the same test, so pictures may be kept although
    // these two are alike.
    if (HasFailure()) Keep(wanted()), Keep(Look(shown));
  }
  void ExpectToLookLike(const QImage& wanted, const Shown& shown) {
    ExpectToLookLike([&wanted] { return wanted; }, shown);
  }
  void ExpectToBeExported(const std::shared_ptr<IItemInstance>& instance) {
    const auto helper = Resolve<IExportHelper>();
    const FilePath out = Out.Write("export." + helper->GetExportExtension(instance));
    WaitFor(helper->ExportInstanceToFileAsync(instance, FileAt(out)));
    EXPECT_GT(Disk::Stat(out)->Size, 0);
    const QImage picture(out.ToString());
    // An export that QImage can't read, such as a document, is checked by its size alone.
    if (!picture.isNull()) EXPECT_FALSE(IsBlank(Keep(picture)));
  }
  /// For a person to look at.
  const QImage& Keep(const QImage& picture) const {
    // Counts on through all tests of a run, so no picture overwrites an earlier one of that run.
    static int number = 0;
    if (const QString folder = qEnvironmentVariable("IVRA_PICTURES"); !folder.isEmpty())
      picture.save(QString("%1/%2-%3.png").arg(folder, GetParam().section('.', -1)).arg(++number));
    return picture;
  }

  // Path is relative to the universe, and empty if the program makes the item itself.
  ResourceService::Kind Kind;
  QString Path;
};

// The steps build on each other: the mark and the look taken before saving are compared after
// reopening, and the instance that closing leaves in the history is drawn, exported and shown
// again.
TEST_P(EveryKind, IsUsedSavedAndFoundAgain) {
  App->Open();
  const auto note = Core::UI::Project::From(App->Project.Get())
                        ->TryFindItem({.Origin = ItemRelativeOriginType::Plugin, .TypeId = UI::Items::NotePlugin::Id});
  Shown shown = OpenFromTile();
  ASSERT_EQ(shown->State(), ItemInstanceState::Prepared) << shown->ErrorDescription().toStdString();
  if (!Skips(Step::Rest)) AwaitStillness();
  App->SavePicture(GetParam().section('.', -1));

  // Two people: one drags a note, while the other drags, turns and pinches the item.
  const UI::Placement before = App->ItemOf(*shown).Geometry();
  // Puts the note on the other side of the board: with the item's centre at 500, it goes to 1700.
  const QPointF aside(before.Center.x() < 960 ? 1700 : 200, 200);
  MetadataContainer place;
  place.SetValue(Sdk::BoardTransform::PositionKey,
                 UI::Placement{aside, {200, 200}}.ToRecord(App->Board().Size()).Serialize());
  const Shown beside = Await(App->Project.App().ShowNewItemInstance(note, {{.Source = InitialStateSource::Session}},
                                                                    place.GetInternalStore()));
  // Turns a fraction of the item's width and height into a place in the scene. It asks the item
  // each time, so it holds after the item has moved or turned.
  const auto at = [&](double x, double y) {
    const UI::BoardItem& item = App->ItemOf(*shown);
    return item.mapToScene({x * item.width(), y * item.height()});
  };
  const auto placement = [&](const Shown& which) { return App->ItemOf(*which).Geometry(); };
  // Finger 0 stays on the note until both gestures on the item are over; fingers 1 and 2 belong to
  // the other person.
  App->Press(0, aside);
  App->Press(1, at(0.04, 0.04));
  App->Slide({{0, aside + QPointF(40, 60)}, {1, at(0.04, 0.04) + QPointF(60, 40)}});
  App->Pause(1s);
  App->Lift(1);
  Await(shown);
  EXPECT_NEAR(placement(shown).Center.x(), before.Center.x() + 60, 3);
  EXPECT_NEAR(placement(shown).Center.y(), before.Center.y() + 40, 3);
  App->Press(1, at(0.04, 0.04));
  App->Press(2, at(0.5, 0.04));
  // Finger 1 rests while finger 2 comes closer and moves 60 down. On an item 400 wide, their
  // distance falls from 184 to about 138 and the line between them turns by about 26 degrees, so
  // the item must become narrower and turn.
  App->Slide({{0, aside + QPointF(80, 120)}, {2, at(0.35, 0.04) + QPointF(0, 60)}});
  App->Pause(1s);
  App->Lift(1);
  App->Lift(2);
  Await(shown);
  EXPECT_GT(placement(shown).Angle, 5);
  EXPECT_LT(placement(shown).Size.width(), 0.97 * before.Size.width());
  App->Lift(0);
  Await(beside);
  // The note has followed its own finger through both slides, 120 down in all, undisturbed by the
  // other two.
  EXPECT_NEAR(placement(beside).Center.y(), aside.y() + 120, 3);
  Close(beside);

  if (shown->Item()->CanDuplicate) {
    WaitFor(Delay(200ms));  // Soon after it rests, a note sticks to what lies there: not to its twin.
    const Shown twin = Await(WaitFor(App->Project.App().DuplicateInstanceAndShowAsync(shown)));
    ExpectToLookLike([&] { return Look(shown); }, twin);
    Close(twin);
  }
  // These kinds start blank, so a pen line along the diagonal gives the pictures below something
  // to show.
  if (Skips(Step::Picture)) {
    for (const double x : {0.3, 0.5, 0.7}) App->PenTo(at(x, x));
    App->LiftPen();
    Settle();
  }
  // Stored with the instance, to tell after reopening whether its own data came back.
  shown->Data().SetValue("test.mark", 7);

  const QImage look = Look(shown);
  shown = Reopen();
  ASSERT_TRUE(shown);
  if (!Skips(Step::Rest)) AwaitStillness();
  // Loading must not write to the project, or it would ask to be saved after being merely looked
  // at.
  EXPECT_FALSE(App->Project->ModifiedSinceLastSave()) << "It was only opened.";
  EXPECT_EQ(shown->Data().GetValue("test.mark", 0), 7);
  if (!Skips(Step::Rest)) ExpectToLookLike(look, shown);

  // Closed, it is drawn without being shown.
  Close(shown);
  App->Project.Save();
  // Checks both ways: a closed item has to be in the history, and the kinds excepted from that
  // must leave it empty.
  EXPECT_EQ(App->Project->History().IsEmpty(), Skips(Step::History));
  const auto instance = Skips(Step::History) ? nullptr : App->Project->History()[0];
  if (instance) {
    // Listed before drawing and exporting, to show afterwards that neither left a file in the
    // universe.
    const QStringList files = FilesBelow(Universe());
    EXPECT_FALSE(
        IsBlank(Keep(WaitFor(Resolve<IRenderService>()->RenderPageAsync(instance->CurrentPage(), {.MaxSize = 300})))));
    if (instance->Item()->CanExport() && !Skips(Step::Export)) ExpectToBeExported(instance);
    // Lets work still pending finish first, so that a late change would be noticed too.
    Settle();
    EXPECT_FALSE(App->Project->ModifiedSinceLastSave()) << "It was only drawn.";
    EXPECT_EQ(FilesBelow(Universe()), files);
    // These are weak pointers: if they have expired, nothing holds a camera, microphone or sound
    // output for an item that isn't shown.
    EXPECT_TRUE(Media->Camera.expired() && Media->Microphone.expired() && Media->Output.expired());
    EXPECT_THAT(Resolve<FakeLauncher>()->Launched, testing::IsEmpty()) << "That would be a sign-in.";
  }

  const auto showAgain = [&] {
    shown = instance ? Await(App->Project.App().ShowItemInstance(instance)) : Show(Item());
  };
  // Watches for what outlives the item. It is optional so that the watch can start afresh below.
  std::optional<Leftovers> leftovers(Time);
  showAgain();
  if (!Skips(Step::Rest) && instance) ExpectToLookLike(look, shown);
  // The shared engine comes up with the first showing and stays. Starting the watch after that
  // keeps it from being counted as left over by the item.
  if (Skips(Step::Engine)) {
    Close(shown);
    leftovers.emplace(Time);
    showAgain();
  }
  Close(shown);
  // The test's own pointer would otherwise keep the instance alive.
  shown.reset();
  AwaitStillness();
  leftovers->AwaitNone();
}

// The project is saved while the file is damaged and again while it is gone. Each time the file is
// then put back, and the item must return with its mark.
TEST_P(EveryKind, SaysWhatIsDamagedOrGoneAndKeepsItsData) {
  if (Path.isEmpty()) GTEST_SKIP() << "It has no file.";
  App->Open();
  Shown shown = Show(Item());
  shown->Data().SetValue("test.mark", 7);
  // Kept to recognize a message about the damage later: it is a text that wasn't there before.
  const QStringList texts = TextsOn(App->ItemOf(*shown));
  ProjectInfo saved = App->Project.Save();
  const QImage look = Look(shown);
  App->Project.Close();

  const FilePath safe = Out / "safe";
  Disk::Copy(File(), safe, Disk::IfTaken::Fail);
  // Closes the project first, so that the file is not replaced under an open item.
  const auto restore = [&] {
    App->Project.Close();
    Disk::Copy(safe, File(), Disk::IfTaken::Replace);
  };
  // The ASSERT inside leaves this lambda only; the test goes on after it.
  const auto expectWhole = [&] {
    restore();
    App->Open(saved);
    ASSERT_EQ(App->Project->Workspace().Count(), 1);
    shown = Await(App->Project->Workspace()[0]);
    EXPECT_EQ(shown->Data().GetValue("test.mark", 0), 7);
    if (!Skips(Step::Rest)) ExpectToLookLike(look, shown);
  };

  // Damage returns false if it did nothing to the file, and then this part is left out.
  if (Damage(File())) {
    App->Open(saved);
    ASSERT_EQ(App->Project->Workspace().Count(), 1);
    shown = Await(App->Project->Workspace()[0]);
    const auto isNew = [&](const QString& text) { return !texts.contains(text); };
    if (!Skips(Step::Damage)) WaitUntil([&] { return std::ranges::any_of(TextsOn(App->ItemOf(*shown)), isNew); });
    App->SavePicture(GetParam().section('.', -1) + "-damaged");
    // Changes the project while the item is damaged, so that the save writes a project whose item
    // couldn't be read.
    App->Project->Data().SetValue("any", 1);
    saved = App->Project.Save();
    expectWhole();
  }

  App->Project.Close();
  Disk::Delete(File());
  App->Open(saved);
  // An item without its file is not put on the board but listed as missing, which must be enough
  // to save it again with its data.
  EXPECT_EQ(App->Project->Workspace().Count(), 0);
  EXPECT_EQ(App->Project->Missing.Items.size(), 1);
  App->Project->Data().SetValue("any", 2);
  saved = App->Project.Save();
  expectWhole();
}

TEST_P(EveryKind, ComesFromAPackageAndFromACloud) {
  if (Path.isEmpty()) GTEST_SKIP() << "It has no file.";
  const FilePath package = Pack(File());
  App->Open();
  // The second argument tells whether the package holds a single file rather than a folder.
  const Shown original = Show(Item()), unpacked = Show(ItemIn(package, !Disk::Stat(File())->IsFolder));
  EXPECT_EQ(unpacked->State(), ItemInstanceState::Prepared) << unpacked->ErrorDescription().toStdString();
  if (!Skips(Step::Rest)) ExpectToLookLike([&] { return Look(original); }, unpacked);
  // Taken now because the project is closed before the cloud's copy is shown.
  const QImage look = Look(original);
  App->Project.Close();

  // Uploads the same tree, so Path leads to the item there as well and Item() works unchanged.
  Org.Cloud.AddTree(Universe(), Org.Cloud.AddFolder("Universe", Org.Cloud.AddFolder("Kovalis")));
  App->Project.App().OpenNewProject(SignInAndFind("Universe"));
  App->OpenCurrent();
  const Shown remote = Show(Item());
  EXPECT_EQ(remote->State(), ItemInstanceState::Prepared) << remote->ErrorDescription().toStdString();
  if (!Skips(Step::Rest)) ExpectToLookLike(look, remote);
}

// Goes through the kinds in one run, as a single start of the program is enough for names, icons
// and previews.
TEST_F(WholeProgram, KnowsHowEachKindIsCalledAndLooks) {
  Start();
  for (const auto& kind : Resolve<ResourceService>()->TypeExtensionsInfos()) {
    SCOPED_TRACE(kind->Name.toStdString());
    EXPECT_TRUE(Res::TryGet("Kind." + kind->ItemTypeName));
    // ValidIcon has to return the name unchanged, so a kind can't name an icon that would be
    // replaced by another.
    if (!kind->Icon.isEmpty()) EXPECT_EQ(UI::Editor::ValidIcon(kind->Icon), kind->Icon);
    if (!kind->Preview.isEmpty()) EXPECT_TRUE(WaitFor(Core::PackagedImage(kind->Preview)->EnsureSizeLoadedAsync()));
  }
}

// A test's name may not contain dots, so it is the class name without "Plugin": "A.B.NotePlugin"
// becomes "Note". Two kinds with the same class name would clash here.
INSTANTIATE_TEST_SUITE_P(, EveryKind, testing::ValuesIn(KindPlugins()),
                         [](const auto& kind) { return kind.param.section('.', -1).remove("Plugin").toStdString(); });

}  // namespace
}  // namespace Ivra::Testing
