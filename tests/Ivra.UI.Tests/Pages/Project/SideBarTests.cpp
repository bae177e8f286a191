#include <gmock/gmock.h>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"
#include "Ivra.UI/Pages/Project/SideBar/Activities/ActivitiesDashboardViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/Palette/PalettePanelViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/Settings/SettingsPanelViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/Templates/TemplatesPanelViewModel.h"
#include "SideBars.h"
#include "Support/Audience/AudiencePlugin.h"
#include "Support/Audience/Phone.h"
#include "Support/ManualClock.h"

namespace Ivra::UI {
namespace {

using Panel = SideBarViewModel::Panel;
using testing::ElementsAre;
using Testing::Settle;
namespace Workspace = Settings::Workspace;

TEST_F(SideBars, FadesAndClosesWhenLeftAloneUnlessTouchedOrPinned) {
  _app.Open();
  Testing::ManualClock clock;
  left().ToggleOpen();
  right().ToggleOpen();
  right().PinMenuCommand()->Execute();

  clock.Advance(10s);
  EXPECT_EQ(left().State(), SideBarState::Faded);
  left().OnUserInteraction();
  clock.Advance(9s);
  EXPECT_EQ(left().State(), SideBarState::Open);
  clock.Advance(3500ms);
  EXPECT_EQ(left().State(), SideBarState::Close);
  EXPECT_EQ(right().State(), SideBarState::Pinned);

  for (SideBarViewModel* bar : {&right(), &right(), &left()}) bar->ToggleOpen();
  EXPECT_EQ(right().State(), SideBarState::Pinned) << "its side's pin is kept";
  EXPECT_EQ(left().State(), SideBarState::Open);
}

TEST_F(SideBars, NoNoticeCoversThem) {
  _app.Open();
  Resolve<INoticeService>()->Tell("The film is on the board.");
  open(left());
  open(right());
  const QQuickItem* close = _app.Find("Close");
  close->window()->resize(1080, 1920);
  Testing::WaitUntil([&] { return close->mapToScene({close->width(), 0}).x() < 1080 - 250; });
  EXPECT_GT(_app.Find("The film is on the board.")->mapToScene({}).x(), 250);
}

TEST_F(SideBars, TheyBringTheWayOutOfFullScreen) {
  _app.Open();
  _app.Tap("Full screen");
  Testing::WaitUntil([&] { return !_app.TryFind("Leave full screen"); });
  open(right());
  _app.Tap("Leave full screen");
  EXPECT_FALSE(_app.Shell().IsFullscreen());
}

TEST_F(SideBars, TwoPeopleTakeNotesAndChangeInkAtTheSameTime) {
  _app.Open();
  open(left());
  open(right());
  EXPECT_FALSE(_app.Project->ModifiedSinceLastSave()) << "looking into the toolbox changes nothing";
  _app.SavePicture("side-bars");

  pressTogether(in(left(), "Note: Yellow"), in(right(), "Landscape sheet"));
  ASSERT_EQ(_app.Project->Workspace().Count(), 2);
  EXPECT_EQ(_app.Project->Workspace()[0]->Data().GetValue("noteColor", ""), "#FDD924");
  EXPECT_LT(_app.Project->Workspace()[0]->ShowSource()->RelativePosition.x(), 0.2);
  EXPECT_GT(_app.Project->Workspace()[1]->ShowSource()->RelativePosition.x(), 0.8);

  pressTogether(in(left(), "Ink"), in(right(), "Ink"));
  pressTogether(in(left(), "Red"), in(right(), "Marker"));
  EXPECT_EQ(_app.Project->DefaultInk(), (Ink::Ink{Ink::Pen::Marker(), Ink::InkColor::Red}));
  _app.SavePicture("palettes");
}

TEST_F(SideBars, ASwipeTowardsItsEdgeClosesIt) {
  _app.Open();
  open(right());
  const QPointF start = in(right(), "Share");

  _app.Drag(start, start - QPointF(150, 0));
  EXPECT_TRUE(right().IsOpen());
  _app.Drag(start, start + QPointF(100, 0));
  EXPECT_FALSE(right().IsOpen());
  EXPECT_FALSE(_app.Shell().HasOpenPopups());
}

TEST_F(SideBars, TheEraserIsNeverKeptAndGivesTheSizeBack) {
  _app.Open();
  InkPalette& palette = *panel<PalettePanelViewModel>(left(), Panel::Palette).Palette();

  palette.ChangeSize(1);
  palette.ChangeTool(false);
  EXPECT_EQ(_app.Project->DefaultInk().Pen, Ink::Pen::Eraser());
  EXPECT_EQ(Resolve<ISettings>()->Get(Workspace::Ink::PenName), "Thick");

  palette.ChangeTool(true);
  EXPECT_EQ(_app.Project->DefaultInk().Pen, Ink::Pen::Thick());
}

TEST_F(SideBars, TheEraserHoldsThePaletteOpenAndEndsWithIt) {
  _app.Open();
  InkPalette& palette = *panel<PalettePanelViewModel>(left(), Panel::Palette).Palette();
  palette.ChangeSize(2);
  palette.ChangeTool(false);
  EXPECT_TRUE(left().IsPinned()) << "somebody may be at it for long";

  left().ToggleOpen();
  EXPECT_EQ(_app.Project->DefaultInk().Pen, Ink::Pen::Marker());
}

TEST_F(SideBars, FingerInkingHoldsPalettesOpenAndEndsWithTheLast) {
  _app.Open();
  panel<PalettePanelViewModel>(right(), Panel::Palette);
  right().PinMenuCommand()->Execute();
  panel<PalettePanelViewModel>(left(), Panel::Palette).Palette()->ChangeFingerInking(true);
  EXPECT_TRUE(left().IsPinned());
  EXPECT_FALSE(left().IsPinButtonEnabled());

  left().ToggleOpen();
  EXPECT_EQ(left().State(), SideBarState::Close);
  EXPECT_EQ(_app.Project->DefaultInk().Input, Ink::InkInput::Touch);

  right().ShowPanel(Panel::Settings);
  EXPECT_EQ(_app.Project->DefaultInk().Input, Ink::InkInput::Pen);
  EXPECT_TRUE(right().IsPinned() && right().IsPinButtonEnabled()) << "the user had pinned it";
  left().ToggleOpen();
  EXPECT_EQ(left().State(), SideBarState::Open);
}

TEST_F(SideBars, TheToolboxListsFoldersBackwardsAndMergesNotes) {
  for (const char* file : {"A/one.png", "B/two.png", "NOTES/mine.png"})
    _app.Project.Write(QString("_toolbox/") + file, EncodePng(QImage(8, 8, QImage::Format_Mono)));
  _app.Project.Register<BasePlugin::ImagePlugin>();
  _app.Project.Write("_toolbox/A/_meta.json", R"({"toolbox": {"startOpened": true}})");
  _app.Open();
  configure(R"({"ui": {"disableIntegratedToolbox": true}})");

  QStringList groups;
  for (const auto& group : panel<TemplatesPanelViewModel>(left(), Panel::Templates).ActionGroups().Snapshot())
    groups << Format("{0} {1}{2}", group->Key(), group->Actions().Count(), group->IsExpanded() ? "" : " folded");

  EXPECT_THAT(groups, ElementsAre("B 1 folded", "A 1", "Boards 2", "Sheets 2", "Notes 6"));
}

TEST_F(SideBars, SettingsFollowTheOtherBarAndTheChosenSideIsGivenUp) {
  _app.Open();
  auto& mine = panel<SettingsPanelViewModel>(left(), Panel::Settings);
  auto& theirs = panel<SettingsPanelViewModel>(right(), Panel::Settings);
  _app.SavePicture("settings");

  mine.ChangeTape(false);
  mine.ChangePresenterPositionCommand()->Execute(true);
  Settle();
  EXPECT_FALSE(theirs.EnableTape());
  EXPECT_TRUE(theirs.IsPresenterPositionRight());

  theirs.ChangePresenterPositionCommand()->Execute(true);
  EXPECT_FALSE(mine.IsPresenterPositionRight() || mine.IsPresenterPositionLeft());
  EXPECT_FALSE(mine.IsHelpEnabled()) << "there is no support address";
  EXPECT_FALSE(mine.SaveAsCommand()->Enabled()) << "it was never saved";
}

struct Source final : Sdk::IImportSource {
  explicit Source(QString name, bool isAvailable = true) : Label(std::move(name)), Available(isAvailable) {}
  QString Label;
  bool Available;
  int Imports = 0;

  QString TargetId() const override { return Label; }
  QString Icon() const override { return "folder"; }
  QString Name() const override { return Label; }
  bool IsAvailable() const override { return Available; }
  Task<> ImportAsync(std::shared_ptr<ISessionService>) override {
    ++Imports;
    return CompletedTask();
  }
};

struct Collection final : Sdk::IImportSourceCollection {
  explicit Collection(QString name) : Label(std::move(name)) {}
  QString Label;
  ObservableCollection<std::shared_ptr<Sdk::IImportSource>> All;

  QString TargetId() const override { return Label; }
  QString Icon() const override { return "videocam"; }
  QString Name() const override { return Label; }
  const ObservableCollection<std::shared_ptr<Sdk::IImportSource>>& Sources() override { return All; }
};

struct Imports final : Sdk::IImportService {
  std::shared_ptr<Collection> Captures = std::make_shared<Collection>("Captures");

  void AddImportSourceCollection(std::shared_ptr<Sdk::IImportSourceCollection>) override {}
  std::vector<std::shared_ptr<Sdk::IImportSource>> GetImportSources() override {
    return {std::make_shared<Source>("Files"), std::make_shared<Source>("Absent", false)};
  }
  std::shared_ptr<Sdk::IImportSourceCollection> GetCaptureCollection() override { return Captures; }
  std::shared_ptr<Sdk::IImportSourceCollection> GetStreamableSourceCollection() override {
    return std::make_shared<Collection>("Streams");
  }
};

/// They are registered before the application starts.
struct StandIns {
  std::shared_ptr<Imports> _imports = std::make_shared<Imports>();

  StandIns() { Ioc::Instance().RegisterInstance<Sdk::IImportService>(_imports); }
};
class ServedSideBars : protected StandIns, public SideBars {};

TEST_F(ServedSideBars, TheImportMenuListsWhatIsOfferedAndHoldsTheBarOpen) {
  const auto camera = std::make_shared<Source>("Camera");
  _imports->Captures->All.Add(camera);
  _app.Open();
  open(left());
  Testing::ManualClock clock;

  _app.Tap(in(left(), "Import"));
  EXPECT_FALSE(_app.Find("Streams")->isEnabled());
  EXPECT_FALSE(_app.TryFind("Absent"));
  _app.SavePicture("import-menu");
  clock.Advance(60s);
  EXPECT_EQ(left().State(), SideBarState::Open);

  const QPointF captures = _app.CentreOf("Captures");
  const auto asking = Resolve<Framework::IDialogService>()->AskTextAsync({.Title = "Name"});
  _app.Find("Name");
  _app.SavePicture("import-menu-below-a-dialog");
  _app.Tap(captures);
  _app.Key(Qt::Key_Escape);
  Testing::WaitUntil([&] { return asking.IsDone(); });
  EXPECT_FALSE(_app.TryFind("Camera")) << "the dialog lies above the menu";

  _app.Tap("Captures");
  _app.Tap("Camera");
  Testing::WaitUntil([&] { return camera->Imports == 1; });
  clock.Advance(13s);
  EXPECT_EQ(left().State(), SideBarState::Close);
}

TEST_F(SideBars, WhoeverTypesKeepsTheKeyboardWhateverOthersDo) {
  _app.Open();
  _app.Project.Save("Review");
  open(left());
  open(right());  // The keyboard on the screen lies over the other.
  _app.Tap(in(left(), "Note: Yellow"));
  const auto note = _app.Project->Workspace()[0];
  _app.ItemOf(*note);
  Testing::WaitUntil([&] { return !note->InteractionState().IsManipulationOrAnimation; });
  _app.Key(Qt::Key_T, Qt::ControlModifier);

  const std::pair<const char*, std::function<void()>> deeds[] = {
      {"a colour", [&] { _app.Tap(in(right(), "Ink")), Settle(), _app.Tap(in(right(), "Red")); }},
      {"a menu", [&] { _app.Tap(in(right(), "Import")); }},
      {"a save", [&] { Testing::WaitFor(right().SaveProjectAction()->ExecuteAsync()); }},
      {"the loading cover",
       [&] {
         const Subscription cover = Resolve<Framework::IDialogService>()->OnLoading("Saving…");
         _app.Find("Saving…");
       }},
      {"a dialog",
       [&] {
         const auto asking = Resolve<Framework::IDialogService>()->AskTextAsync({.Title = "Name"});
         _app.Find("Name");
         _app.Key(Qt::Key_Escape);
         Testing::WaitFor(asking);
       }},
  };
  QString typed;
  for (const auto& [what, deed] : deeds) {
    deed();
    Testing::WaitUntil([&] { return !_app.Shell().HasOpenPopups(); });
    _app.Type("x");
    EXPECT_EQ(note->Data().GetValue("text", ""), typed += 'x') << what;
  }
}

TEST_F(SideBars, AreUsedByTheKeyboardAlone) {
  _app.Open();
  _app.Project.Save("Review");
  Testing::ManualClock clock;
  const auto focused = [this] { return _app.Window().activeFocusItem()->property("accessibleName").toString(); };
  _app.Find("leftMenu")->forceActiveFocus(Qt::TabFocusReason);
  _app.Key(Qt::Key_Return);
  for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Backtab}) {
    clock.Advance(9s);
    _app.Key(key);
  }
  EXPECT_EQ(left().State(), SideBarState::Open);
  EXPECT_EQ(focused(), "Review");
  _app.Key(Qt::Key_Return);
  for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Down}) {
    _app.Key(key);
    EXPECT_EQ(focused(), "Rename") << "in the menu beside the bar";
  }
  _app.Key(Qt::Key_Escape);
  EXPECT_EQ(focused(), "Review");
  _app.Key(Qt::Key_Escape);
  EXPECT_EQ(left().State(), SideBarState::Close);
  EXPECT_EQ(_app.Window().activeFocusItem(), _app.Find("leftMenu"));
}

TEST_F(SideBars, WhatAFingerHasTouchedIsNotHovered) {
  _app.Open();
  open(left());
  const QPointF ink = in(left(), "Ink");
  _app.MouseMove(ink);
  QEvent leave(QEvent::Leave);
  QCoreApplication::sendEvent(&_app.Window(), &leave);
  _app.Press(0, ink);
  for (const QPointF place : {ink, ink + QPointF(2, 0)}) {
    _app.Move(0, place);
    Testing::WaitFor(_app.Shell().NextFrameAsync());
  }
  _app.Lift(0);
  Testing::WaitFor(_app.Shell().NextFrameAsync());
  for (const auto* button : FindChildrenImplementing<Framework::UI::PressArea>(_app.Window().contentItem()))
    EXPECT_FALSE(button->IsHovered()) << button->property("accessibleName").toString().toStdString();
}

TEST_F(SideBars, BothDashboardsFollowTheSessionAndBuildOnlyTheRowsInView) {
  using enum ActivitiesDashboardViewModel::DashboardSessionState;
  Testing::AudienceService audience;
  _app.Open();
  auto& mine = panel<ActivitiesDashboardViewModel>(left(), Panel::Activities);
  auto& theirs = panel<ActivitiesDashboardViewModel>(right(), Panel::Activities);
  for (SideBarViewModel* bar : {&left(), &right()}) bar->PinMenuCommand()->Execute();
  const auto become = [&](auto state) {
    Testing::WaitUntil([&] { return mine.SessionState() == state && theirs.SessionState() == state; });
  };

  _app.Tap(in(left(), "Start a session"));
  become(Error);
  EXPECT_TRUE(mine.ErrorMessage().contains("set up")) << "no service is set";
  _app.SavePicture("no-service");
  Resolve<Sdk::ICoreActivitiesService>()->RegisterPlugin(std::make_shared<Testing::AudiencePlugin>(audience.Address()));
  _app.Tap(in(right(), "Start a session"));
  become(Connected);
  EXPECT_TRUE(mine.ShareCommand()->Enabled() && theirs.QRCodeCommand()->CanExecute());

  std::vector<std::unique_ptr<Testing::Phone>> phones;
  for (int i = 0; i < 60; ++i) {
    const QString name = i == 0 ? "<b>Ada</b>" : i == 1 ? QString(100'000, 'w') : "Guest " + QString::number(i);
    phones.push_back(std::make_unique<Testing::Phone>(audience, name));
    Testing::WaitFor(phones.back()->JoinAsync());
  }
  Testing::WaitUntil([&] { return _app.TryFind("60 participants") != nullptr; });
  EXPECT_EQ(_app.Property("<b>Ada</b>", "textFormat").toInt(), Qt::PlainText);
  EXPECT_FALSE(_app.TryFind("Guest 59"));
  _app.SavePicture("dashboard");
  const QPointF row = _app.CentreOf("Guest 5");
  Testing::WaitUntil([&] {
    _app.Wheel(row, -1);
    return _app.TryFind("Guest 59") != nullptr;
  });
  _app.SavePicture("dashboard-end");

  phones.clear();
  Testing::WaitUntil([&] { return _app.TryFind("Nobody has joined yet.") != nullptr; });
}

}  // namespace
}  // namespace Ivra::UI
