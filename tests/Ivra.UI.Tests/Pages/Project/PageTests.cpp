#include <QClipboard>
#include <QDropEvent>
#include <QGuiApplication>
#include <QMimeData>

#include "Ivra.BasePlugin/Calculator/CalculatorPlugin.h"
#include "Ivra.BasePlugin/Form/FormPlugin.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Items/CorkBoard/CorkBoardPlugin.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "ProjectPageTest.h"
#include "Support/TempFolder.h"
#include "Support/UI/HeldText.h"

namespace Ivra::UI {
namespace {

using namespace Testing;

/// A kind whose preparation never ends unless it is cancelled.
struct EndlessPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Endless";
  struct Extension final : Sdk::IItemExtension {
    Task<> PrepareAsync(ItemProgressInfo progress) override { co_await Delay(1h, progress.CancellationToken); }
  };
  void Initialize(Sdk::ItemExtensionInfo& kind) override {
    kind.SetExtension<Extension>();
    kind.AddIdentifier(ResourceStoreType::File, {"endless"});
  }
};

/// A square that keeps its shape.
struct PosterPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Poster";
  struct ViewModel final : QObject, Sdk::IItemInstanceExtensionView {
    void Initialize(const std::shared_ptr<IWorkspaceItemInstance>& shown) override {
      shown->SetDesiredSize({{90, 90}});
    }
  };
  void Initialize(Sdk::ItemExtensionInfo& kind) override {
    const FilePath view = Views.Write("Poster.qml",
                                      "import QtQuick; import Ivra.Framework.UI; ItemView { required property QtObject "
                                      "viewModel; isInitialized: true }");
    kind.SetExtension<Sdk::IItemExtension, ViewModel>("file:" + view.ToString());
    kind.AddIdentifier(ResourceStoreType::File, {"poster"});
  }
  TempFolder Views;
};

class ProjectPage : public ProjectPageTest {
 protected:
  /// Unsaved work as a crash leaves it.
  void leaveWorkBehind() {
    openAndChange();
    WaitFor(service().CloseProjectAsync(UnsavedWork::Keep));
    service().OpenProject(WaitFor(service().RecoverLastProjectAsync()).value());
  }
  qsizetype recoveredItems() {
    const auto kept = WaitFor(service().RecoverLastProjectAsync());
    return kept ? _app.Project.Open(*kept)->Workspace().Count() : 0;
  }
  QColor colorAt(QPoint point) { return _app.Picture().pixelColor(point); }
};

TEST_F(ProjectPage, ACancelledOpeningGoesBackAndKeepsRecoveredWork) {
  leaveWorkBehind();
  _app.Project.Register<EndlessPlugin>();
  _app.Project.Write("Film.endless");
  const FilePath preloading = _app.Project.Write("_meta.json", R"({"preload": true})");

  _app.Shell().NavigateTo<ProjectLoadingPageViewModel>();
  _app.Find("Preparing the board…");
  _app.SavePicture("loading");
  tap("Cancel");

  _app.WaitForPage<StartPageViewModel>();
  EXPECT_FALSE(service().CurrentProject());
  EXPECT_FALSE(hasLogged("Failed to prepare project"));
  QFile::remove(preloading.ToString());
  EXPECT_EQ(recoveredItems(), 1);
}

TEST_F(ProjectPage, AnOpeningThatFailsSaysSoAndGoesBack) {
  openAndChange();
  const ProjectInfo stored = _app.Project.Save();
  _app.Project.Close();
  QFile::resize(stored.ProjectFile->StorageFile()->Path().ToString(), 10);

  service().OpenProject(stored);
  _app.Shell().NavigateTo<ProjectLoadingPageViewModel>();
  _app.Find("That didn’t work");
  _app.Key(Qt::Key_Escape);

  _app.WaitForPage<StartPageViewModel>();
  EXPECT_FALSE(service().CurrentProject());
  _app.Shell().GoBack();
  EXPECT_TRUE(_app.Page<StartPageViewModel>()) << "A closed project is no way back.";
}

TEST_F(ProjectPage, ASetUpThatFailsKeepsRecoveredWork) {
  leaveWorkBehind();
  const auto opened = service().ProjectOpened.Subscribe([&, failing = std::make_shared<Subscription>()] {
    *failing = service().CurrentProject()->Workspace()[0]->CurrentInkChanged.Subscribe([] { throw Exception("Dry."); });
  });
  Resolve<ISettings>()->Set(Settings::Workspace::Ink::Color, Ink::InkColor::Red);

  _app.Shell().NavigateTo<ProjectLoadingPageViewModel>();
  _app.Find("Dry.");
  _app.Key(Qt::Key_Escape);

  _app.WaitForPage<StartPageViewModel>();
  EXPECT_EQ(recoveredItems(), 1);
}

TEST_F(ProjectPage, LiesOnTheUniversesBackgroundOrOnItsChromaKey) {
  _app.Project.Write("_background.png", picture(Qt::gray));
  for (const char* ratio : {"16_9", "16_10"})  // The one for this screen wins.
    _app.Project.Write(QString("_background%1.png").arg(ratio), picture(Qt::red));
  const FilePath pattern = _app.Project.Write("_mainbartile.png", picture(Qt::blue));
  _app.Open();
  WaitUntil([&] { return colorAt({5, 5}) == Qt::red && colorAt({5, 795}) == Qt::blue; });
  QFile::remove(pattern.ToString());

  _app.Project.Write("_meta.json", R"({"studio": {"chromakey": {"enabled": true, "basecolor": "#00FF00"}}})");
  _app.Open();
  EXPECT_EQ(colorAt({5, 5}), Qt::green);
  EXPECT_EQ(colorAt({5, 795}), Qt::green) << "The bar has no tint.";
}

TEST_F(ProjectPage, ScalesABackgroundItemToFitAndKeepsItOutOfTheBar) {
  _app.Project.Register<PosterPlugin>();
  _app.Project.Write("_background.poster");
  _app.Open();

  const QQuickItem* view = _app.Find("backgroundItem");
  WaitUntil([&] { return view->property("view").value<QQuickItem*>() != nullptr; });
  EXPECT_EQ(view->mapRectToScene(view->boundingRect()), QRectF(240, 0, 800, 800));
  EXPECT_EQ(_app.Page().BottomBar()->Current()->Links()->Count(), 2);
}

TEST_F(ProjectPage, GivesASheetOnlyToANewProjectWithoutAUniverse) {
  _app.Project.Register<Items::BlanksheetPlugin>();
  EXPECT_TRUE(_app.Open().Project()->Workspace().IsEmpty());

  _app.Project.Close();
  service().OpenNewProject();
  const auto project = _app.OpenCurrent().Project();
  ASSERT_EQ(project->Workspace().Count(), 1);
  EXPECT_EQ(project->Workspace()[0]->Item()->TypeId(), Items::BlanksheetPlugin::Id);

  WaitFor(service().CloseItemInstanceAsync(project->Workspace()[0]));
  WaitFor(service().RefreshUniverseAsync());
  EXPECT_TRUE(_app.OpenCurrent().Project()->Workspace().IsEmpty()) << "It comes back as it was left.";
}

TEST_F(ProjectPage, ARefreshKeepsWhatAPenIsJustWriting) {
  _app.Project.Register<Items::BlanksheetPlugin>();
  service().OpenNewProject();
  _app.OpenCurrent();
  const auto before = service().CurrentProject();
  WaitUntil([&] { return !before->Workspace()[0]->InteractionState().IsManipulationOrAnimation; });
  for (const QPointF place : {QPointF(600, 400), QPointF(640, 420), QPointF(680, 400)}) _app.PenTo(place);
  _app.Page().RefreshUniverseCommand()->Execute();
  WaitUntil([&] { return service().CurrentProject() != before && _app.RunningApp::Page<ProjectPageViewModel>(); });
  _app.LiftPen();

  const auto sheet = _app.Page().Project()->Workspace()[0];
  EXPECT_EQ(WaitFor(sheet->Annotation()->GetStrokesAsync()).size(), 1u);
}

TEST_F(ProjectPage, IsCoveredWhileAnExportRuns) {
  const auto project = _app.Open().Project();
  Resolve<IExportService>()->ExportStarted.Raise();
  tap("Tower");
  EXPECT_TRUE(project->Workspace().IsEmpty());

  Resolve<IExportService>()->ExportEnded.Raise();
  tap("Tower");
  EXPECT_EQ(project->Workspace().Count(), 1);
}

TEST_F(ProjectPage, BeginsWithTheUniversesInkElseTheUsers) {
  using enum Ink::InkColor;
  const struct {
    const char* Metadata;
    const char* Pen;
    Ink::InkColor Color;
  } cases[] = {
      {"{}", "Thick", Blue},
      {R"({"ink": {"penName": "marker", "color": "Green"}})", "Marker", Green},
      {R"({"ink": {"penName": "Eraser", "color": "Mauve"}})", "Thick", Blue},
      {R"({"ink": {"color": 1}})", "Thick", Orange},
  };
  Resolve<ISettings>()->Set(Settings::Workspace::Ink::Color, Blue);
  Resolve<ISettings>()->Set(Settings::Workspace::Ink::PenName, "Thick");
  for (const auto& c : cases) {
    _app.Project.Write("_meta.json", c.Metadata);
    const Ink::Ink ink = _app.Open().Project()->DefaultInk();
    EXPECT_EQ(ink.Pen.Name, c.Pen) << c.Metadata;
    EXPECT_EQ(ink.InkColor, c.Color) << c.Metadata;
  }
}

TEST_F(ProjectPage, PastesUnlessADialogIsOpenOrImportsAreForbidden) {
  QGuiApplication::clipboard()->setImage(QImage::fromData(picture(Qt::red)));
  _app.Project.Write("_meta.json", R"({"noImported": true})");
  _app.Open();
  _app.Key(Qt::Key_V, Qt::ControlModifier);

  _app.Project.Write("_meta.json", "{}");
  const auto project = _app.Open().Project();
  const auto message = Resolve<IDialogService>()->ShowMessageAsync("Wait");
  _app.Key(Qt::Key_V, Qt::ControlModifier);
  _app.Key(Qt::Key_Escape);
  WaitFor(message);
  EXPECT_FALSE(hasLogged("Clipboard.Paste.Shortcut"));

  _app.Key(Qt::Key_V, Qt::ControlModifier);
  WaitUntil([&] { return project->ImportedItems().Count() == 1; });
  EXPECT_EQ(project->Workspace().Count(), 1);

  QKeyEvent down(QEvent::KeyPress, Qt::Key_V, Qt::ControlModifier), up(QEvent::KeyRelease, Qt::Key_V, {});
  for (QKeyEvent* event : {&down, &up})
    QCoreApplication::sendEvent(&_app.Window(), event);  // Control was lifted first.
  WaitUntil([&] { return project->ImportedItems().Count() == 2; });
  QGuiApplication::clipboard()->clear();
}

TEST_F(ProjectPage, TakesFilesWhereTheyAreDroppedOnTheBoard) {
  const TempFolder elsewhere;
  const auto project = _app.Open().Project();
  QPoint point(700, 300);
  const auto drop = [&](const QList<QUrl>& dropped) {
    QMimeData data;
    data.setUrls(dropped);
    QDragEnterEvent enter(point, Qt::CopyAction, &data, Qt::LeftButton, {});
    QDropEvent release(point, Qt::CopyAction, &data, Qt::LeftButton, {});
    for (QEvent* event : std::initializer_list<QEvent*>{&enter, &release})
      QCoreApplication::sendEvent(&_app.Window(), event);
  };
  const auto place = [&](int index) { return _app.ItemOf(*project->Workspace()[index]).Geometry().Center; };
  drop({QUrl("https://example.org/a%20link%20of%20a%20page.png")});
  drop({elsewhere.Write("Guest.png", picture(Qt::red)).ToUrl()});
  WaitUntil([&] { return project->ImportedItems().Count() == 1; });
  EXPECT_EQ(project->ImportedItems().Snapshot().front()->Name(), "Guest");
  EXPECT_EQ(place(0).toPoint(), point);

  drop({elsewhere.Write("Left.png", picture(Qt::red)).ToUrl(), elsewhere.Write("Right.png", picture(Qt::red)).ToUrl()});
  WaitUntil([&] { return project->ImportedItems().Count() == 3; });
  EXPECT_GT(place(2).x(), place(1).x() + 100) << "neither hides the other";
  EXPECT_LT(QLineF((place(1) + place(2)) / 2, point).length(), 2);

  point = {_app.Window().width() - 20, _app.Window().height() / 2};
  QList<QUrl> files;
  for (const char* name : {"1.png", "2.png", "3.png"}) files << elsewhere.Write(name, picture(Qt::red)).ToUrl();
  drop(files);
  WaitUntil([&] { return project->ImportedItems().Count() == 6; });
  for (int i : {3, 4}) EXPECT_GT(place(i + 1).x(), place(i).x() + 20) << "nor does the edge push them together";
}

TEST_F(ProjectPage, TakesAPictureThatIsDroppedFromABrowserAndNotTheLinkAroundIt) {
  const auto project = _app.Open().Project();
  QMimeData data;
  data.setUrls({QUrl("https://example.org/page")});
  data.setHtml(R"(<a href="https://example.org/page"><img src="https://example.org/sea.png"></a>)");
  data.setData("image/png", picture(Qt::red));
  const QPoint point(700, 300);
  QDragEnterEvent enter(point, Qt::CopyAction, &data, Qt::LeftButton, {});
  QDropEvent release(point, Qt::CopyAction, &data, Qt::LeftButton, {});
  for (QEvent* event : std::initializer_list<QEvent*>{&enter, &release})
    QCoreApplication::sendEvent(&_app.Window(), event);
  WaitUntil([&] { return project->Workspace().Count() == 1; });
  UI::BoardItem& item = _app.ItemOf(*project->Workspace()[0]);
  EXPECT_EQ(item.Geometry().Center.toPoint(), point);
  EXPECT_NE(item.Instance().Item()->Name(), "example.org");
}

TEST_F(ProjectPage, ATapBetweenTheItemsEndsTypingWhateverOtherFingersDidBefore) {
  _app.Project.Register<BasePlugin::FormPlugin>();
  _app.Project.Write("Wishes.form/_questions.xml", R"(<form><input type="singlelinetext" text="Name"/></form>)");
  _app.Open();
  _app.ShowAt("Wishes.form", {{300, 300}, {400, 300}});
  _app.ShowAt("Tower.png", {{960, 240}, {320, 200}});
  const auto isTyping = [&] { return _app.Window().activeFocusItem()->inherits("QQuickTextInput"); };
  const QPointF between(650, 100), beside(700, 60);  // Above the keyboard on the screen.

  for (const QPointF strayed : {QPointF(650, 200), QPointF(652, 101)}) {  // One finger slides, or trembles.
    _app.Tap("Name");
    ASSERT_TRUE(isTyping());
    _app.Press(0, {960, 240});
    _app.Press(1, between);
    _app.Slide({{0, {980, 260}}});
    _app.Press(2, beside);
    _app.Slide({{1, strayed}});
    _app.Lift(2);
    _app.Slide({{0, {960, 240}}, {1, between}});
    _app.Lift(1);
    _app.Lift(0);
    EXPECT_TRUE(isTyping()) << "none of them tapped alone";
    _app.Tap(between);
    EXPECT_FALSE(isTyping());
  }
}

TEST_F(ProjectPage, AClickOnAnotherItemEndsTypingAndNoMoveAndNoFingerDoes) {
  _app.Project.Register<BasePlugin::CalculatorPlugin>();
  _app.Project.Register<Items::CorkBoardPlugin>();
  _app.Project.Register<BasePlugin::FormPlugin>();
  _app.Project.Write("Sums.calculator/_meta.json");
  _app.Project.Write("Wishes.form/_questions.xml", R"(<form><input type="singlelinetext" text="Name"/></form>)");
  _app.Project.Write("Ways.form/_questions.xml",
                     R"(<form><input type="singlechoice"><choice text="Sea" value="sea"/></input></form>)");
  _app.Open();
  const auto cork = _app.Project->GetOrCreatePluginItem<Items::CorkBoardExtension>(Items::CorkBoardPlugin::Id);
  WaitFor(cork->EnsurePreparedAsync());
  _app.ItemOf(*_app.Project.App().ShowNewItemInstance(cork));  // In the middle, 600 pixels wide.
  BoardItem& form = _app.ShowAt("Wishes.form", {{560, 360}, {300, 200}});
  form.BringToFront();
  _app.Tap("pinButton");
  ASSERT_TRUE(form.IsHeld());
  _app.ShowAt("Tower.png", {{960, 140}, {320, 200}});
  _app.ShowAt("Sums.calculator", {{960, 440}, {219, 300}});
  _app.ShowAt("Ways.form", {{160, 140}, {240, 200}});
  Settle();
  const QPointF picture(960, 140), display(960, 350);
  const auto isTyping = [&] { return _app.Window().activeFocusItem()->inherits("QQuickTextInput"); };
  const auto move = [&](QPointF from) {
    _app.MousePress(from);
    _app.MouseMove(from + QPointF(30, 20));
    _app.MouseMove(from);
    _app.MouseRelease();
  };

  _app.Click("Name");
  _app.Tap(picture);
  _app.Tap("7");
  move(picture);
  move(display);
  EXPECT_TRUE(isTyping());
  for (const QPointF other : {picture, _app.CentreOf("7")}) {
    _app.Click("Name");
    ASSERT_TRUE(isTyping());
    _app.Click(other);
    EXPECT_FALSE(isTyping());
  }

  QQuickItem& button = *_app.Find("7");
  button.forceActiveFocus();
  _app.Click("Sea");
  EXPECT_FALSE(button.hasActiveFocus()) << "Return would press it again";
  _app.Click("Name");
  _app.Click("Sea");
  EXPECT_TRUE(isTyping()) << "a choice elsewhere ends no text";

  _app.Tap("Name");
  _app.Click(picture);
  EXPECT_TRUE(isTyping()) << "on the screen's keyboard, another hand types";

  button.forceActiveFocus();
  _app.Click({1098, 62});
  EXPECT_EQ(_app.Project->AllWorkspaceInstances().size(), 4) << "the picture is closed";
  EXPECT_TRUE(button.hasActiveFocus()) << "a web page may be played by keys";
}

TEST_F(ProjectPage, AClickElsewhereKeepsAWordThatIsStillConverted) {
  _app.Project.Register<Items::BlanksheetPlugin>();
  _app.Open();
  _app.ShowAt("Tower.png", {{1100, 140}, {160, 100}});
  const auto kind = _app.Project->GetOrCreatePluginItem<Items::BlanksheetExtension>(Items::BlanksheetPlugin::Id);
  const BoardItem& sheet = _app.ItemOf(*_app.Project.App().ShowNewItemInstance(kind));
  Settle();
  _app.Click(sheet.Geometry().Center);
  _app.Key(Qt::Key_T, Qt::ControlModifier);
  WaitUntil([&] { return sheet.Instance().InteractionState().IsTextInput; });
  _app.Type("Kim");
  const auto rest = HoldBack("chi");
  _app.Click(QPointF(1100, 140));
  EXPECT_EQ(sheet.Instance().Data().GetValue(ItemDataKeys::Text, ""), "Kimchi");
}

TEST_F(ProjectPage, ADialogLetsAStrokeAndAMoveEndWell) {
  _app.Open();
  BoardItem& moved = _app.ShowAt("Harbour.png", {{320, 240}, {320, 200}});
  BoardItem& inked = _app.ShowAt("Tower.png", {{960, 240}, {320, 200}});
  WaitFor(_app.Shell().NextFrameAsync());
  _app.Press(0, {320, 240});
  _app.Slide({{0, {360, 300}}});
  _app.PenTo({900, 240});
  _app.PenTo({940, 250});

  const auto closing = _app.Page().RequestCloseProjectAsync({}, true);
  _app.Find("Save your changes?");
  _app.PenTo({1000, 260});
  _app.LiftPen();
  _app.Pause(1s);
  _app.Lift(0);
  _app.Key(Qt::Key_Escape);
  WaitFor(closing);

  WaitUntil([&] { return !moved.Instance().InteractionState().IsManipulationOrAnimation; });
  const auto record = Sdk::BoardTransform::Deserialize(moved.Instance().Data().GetValue("board.position", ""));
  EXPECT_GT(record.value().Y, 0.34);
  EXPECT_TRUE(inked.Instance().Instance()->HasAnnotation());
}

TEST_F(ProjectPage, AsksForItsDriveUntilThatIsBack) {
  const TempFolder drive;
  drive.Write(QString(StorageNames::ProductFolder) + "/Show/Pier.png", picture(Qt::blue));
  const auto& drives = Resolve<FakeDriveWatcher>()->Report;
  const auto plug = [&] {
    drives.Added("stick", drive.Path().ToString());
    Settle();
  };
  plug();
  service().OpenNewProject(WaitFor(service().TryFindUniverseInfoAsync("RemovableDevice/stick/Show")));
  const auto source = _app.OpenCurrent().Project()->UniverseInfo()->Source();

  drives.Removed("stick");
  _app.Find("A drive was removed");
  _app.SavePicture("drive");
  EXPECT_EQ(source->Availability(), SourceAvailability::Unplugged);

  plug();
  WaitUntil([] { return !Resolve<DialogService>()->IsOpen(); });
  EXPECT_EQ(source->Availability(), SourceAvailability::Available);
}

TEST_F(ProjectPage, F5LeadsToTheSettingsAndTheBackKeysToTheWorkAsItWas) {
  openAndChange();
  for (const Qt::Key back : {Qt::Key_Back, Qt::Key_Escape}) {
    BottomBarViewModel* bar = _app.Page().BottomBar();
    bar->ToggleBottomBarCommand()->Execute();
    const bool isCompact = bar->BottomBarCompactMode();

    _app.Key(Qt::Key_F5);
    _app.Find("kioskSwitch");
    _app.Key(back);
    EXPECT_EQ(_app.Page().Project()->Workspace().Count(), 1);
    EXPECT_EQ(_app.Page().BottomBar()->BottomBarCompactMode(), isCompact);
  }
}

TEST_F(ProjectPage, HearsItsKeysAgainAfterAMenu) {
  _app.Open();
  tap("leftMenu");
  tap("Import");
  const auto* menu = _app.Page().LeftBar()->ImportActionGroup();
  EXPECT_TRUE(menu->IsActive());
  _app.Key(Qt::Key_Escape);
  EXPECT_FALSE(menu->IsActive());

  for (int press = 0; press < 2; ++press) _app.Key(Qt::Key_D, Qt::ControlModifier);

  EXPECT_TRUE(_app.Page().ShowDebug());
}

TEST_F(ProjectPage, LeavesNothingOfAClosedProject) {
  openAndChange();
  const std::weak_ptr project = _app.Page().Project();
  const auto closing = _app.Page().RequestCloseProjectAsync({}, true);
  tap("Don’t save");
  WaitFor(closing);
  WaitUntil([&] { return project.expired(); });
}

TEST(Shortcuts, WantSomeKeysTwiceWhileControlStaysHeld) {
  // Small letters are keys with Control, "." is Control itself, "5" is F5. The actions are named after their keys.
  const std::pair<QString, QString> cases[] = {
      {"r", ""},   {"rr", "R"},  {"rrr", "RR"},  {"rvr", "VR"}, {"rxr", ""}, {"r.r", ""},
      {"dd", "D"}, {"ddd", "D"}, {"dddd", "DD"}, {"dvd", "V"},  {"5", "5"},  {"RRV", ""},
  };
  for (const auto& [keys, expected] : cases) {
    Shortcuts shortcuts;
    QString actions;
    for (const QChar key : keys) {
      const int code = key == '5' ? Qt::Key_F5 : key == '.' ? Qt::Key_Control : Qt::Key(key.toUpper().unicode());
      actions += QStringList{"", "V", "R", "D", "5"}[static_cast<int>(shortcuts.OnKeyUp(code, key.isLower()))];
    }
    EXPECT_EQ(actions, expected) << keys.toStdString();
  }
}

}  // namespace
}  // namespace Ivra::UI
