/*
 * Plays whole sessions with fingers, pen, mouse and keys. One runs from the first start to a
 * package opened without its source files, once for each language and window size; another turns
 * pages while a note is typed; the last makes random moves until its time is up. Items, animations
 * and exports finish in their own time, so the steps wait for a state they can observe before they
 * go on. Places are mostly given as shares of the window or of an item, which lets the same steps
 * fit different sizes.
 */
#include <QGuiApplication>
#include <QInputMethod>
#include <QProcess>
#include <QRandomGenerator>

#include "Ivra.Core.UI/Services/ProjectService.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Presenter.h"
#include "Support/Memory.h"

namespace Ivra::Testing {
namespace {

struct Place {
  const char* Language;
  QSize Size;
};

// GoogleTest finds this overload by the argument's namespace and prints the language where it
// names the parameter.
void PrintTo(const Place& place, std::ostream* out) { *out << place.Language; }

class Day : public Presenter, public testing::WithParamInterface<Place> {
 protected:
  // The default locale belongs to the whole process. It is set before any application starts, and
  // the destructor puts the system's back for the tests that follow.
  Day() { QLocale::setDefault(QLocale(GetParam().Language)); }
  ~Day() override { QLocale::setDefault(QLocale::system()); }

  void Start(QStringList arguments = {}) { Presenter::Start(GetParam().Size, std::move(arguments)); }
  static QPointF At(double x, double y) { return UI::PointIn(GetParam().Size, {x, y}); }

  /// Also of one that sticks to another.
  static QPointF CentreOf(const UI::BoardItem& item) { return item.mapToScene(item.boundingRect().center()); }

  /// By its tile or its button.
  UI::BoardItem& Take(const QString& name) {
    // The new item is found by comparison, not by its position in the list. With one item more
    // than before, at least one pointer is missing from `before`, so find_if has a hit to
    // dereference.
    const std::vector<UI::BoardItem*> before = Board().AllItems();
    Tap(name);
    AwaitItems(std::ssize(before) + 1);
    const std::vector<UI::BoardItem*> after = Board().AllItems();
    return **std::ranges::find_if(after,
                                  [&](const UI::BoardItem* each) { return std::ranges::count(before, each) == 0; });
  }
  /// The same, and then with two fingers to its place and to that share of the window's width.
  UI::BoardItem& Put(const QString& name, QPointF place, double width) {
    UI::BoardItem& item = Take(name);
    // Both fingers start an eighth of the item's width from its centre and end an eighth of the
    // wanted width from `place`, so the spread scales the item by the ratio of the two. For a
    // width of 0.26 in a window of 1920, `wanted` is 62.4, which makes the item 8 * 62.4 = 499.2
    // wide.
    const QPointF from = CentreOf(item), reach(item.width() / 8, 0), wanted = At(width / 8, 0);
    App->Press(0, from - reach);
    App->Press(1, from + reach);
    App->Slide({{0, place - wanted}, {1, place + wanted}});
    App->Pause(1s);
    App->Lift(0);
    App->Lift(1);
    // Callers read the item's geometry right away, so it has to have come to rest.
    WaitUntil([&] { return !item.IsManipulatedOrAnimated(); });
    return item;
  }
  /// Scrolls the toolbox until it shows that button. `direction` is up or down, for as long as the list has yet to make
  /// it.
  QString InToolbox(const QString& name, int direction) {
    // Each round opens the side bar again and measures afresh, and only a round that finds the
    // button well inside the list ends the wait. The list is the nearest ancestor that clips;
    // while there is none to be found, the wheel makes the list go on.
    WaitUntil([&] {
      OpenSideBar();
      WaitFor(Delay(150ms));
      QQuickItem* list = App->TryFind(name);
      while (list && !list->clip()) list = list->parentItem();
      if (!list) {
        App->Wheel({100, At(0, 0.8).y()}, direction);
        return false;
      }
      const double y = list->mapFromScene(App->CentreOf(name)).y();
      if (y > 20 && y < list->height() - 20) return true;
      // Brings the button to the middle of the list. In a list 600 high with the button at 700,
      // contentY grows by 700 - 300 = 400, which leaves the button at 300. The next round checks
      // that.
      list->setProperty("contentY", list->property("contentY").toDouble() + y - list->height() / 2);
      return false;
    });
    return name;
  }
};

TEST_P(Day, FromTheFirstStartToTheSharedPdfAndPackage) {
  const FilePath universe = Files.MakeFolder("Shows/Showroom");
  std::filesystem::copy((Samples() / "Showroom").ToString().toStdString(), universe.ToString().toStdString(),
                        std::filesystem::copy_options::recursive);
  ApplicationDataContainer().SetValue("app.firstRun", true);
  Start();
  Look("01-tutorial");
  for (const char* key : {"Tutorial.Start.StartAction", "Tutorial.Analytics.Agree", "Tutorial.End.StartAction"})
    Choose(key);

  // The picker's answer has to be ready before the choice that opens the picker.
  Pickers->Answer = {universe};
  Choose("StartPage.AddLocation");
  Choose("StartPage.LocalFolder");
  App->Find("Showroom");
  Look("02-start");
  Tap("Showroom");
  App->WaitForPage<UI::ProjectPageViewModel>();

  // Content, and three people at once: one pages, one moves, one writes.
  UI::BoardItem& pdf = Put("Journeys", At(0.36, 0.19), 0.26);
  UI::BoardItem& deck = Put("Journeys deck", At(0.8, 0.17), 0.24);
  UI::BoardItem& photo = Put("Alps", At(0.33, 0.56), 0.2);
  Put("Night", At(0.84, 0.56), 0.2);
  // Both centres are noted before anybody moves, as the later strokes and the check of the deck's
  // shift are relative to them.
  const QPointF held = deck.Geometry().Center, pen = photo.Geometry().Center;
  App->Press(5, held);
  App->PenTo(pen - QPointF(60, 0));
  App->Slide({{5, held + QPointF(30, 10)}});
  App->Tap(pdf.mapToScene(UI::PointIn(pdf.size(), {0.22, 0.654})));  // The link to the dunes.
  // The remainder keeps its sign, so the heights are -30, 0, 30 and 0: the pen draws a bent line
  // and not a straight one.
  for (const int x : {-30, 0, 30, 60}) App->PenTo(pen + QPointF(x, x % 20 * 3));
  App->LiftPen();
  App->Pause(1s);
  App->Lift(5);
  WaitUntil([&] { return pdf.Instance().CurrentPageId() == "2" && photo.Instance().Instance()->HasAnnotation(); });
  // Finger 5 stayed down while the pen wrote and another finger tapped, and the deck must have
  // followed that finger alone.
  EXPECT_NEAR(deck.Geometry().Center.x(), held.x() + 30, 3);
  Look("03-board");

  // A note sticks to a cork board.
  OpenSideBar();
  Look("04-toolbox");
  const UI::BoardItem& cork = Put(InToolbox(Res::Get("ProjectPage.Templates.Board.Old"), 1), At(0.58, 0.55), 0.26);
  // The cork board is centred at 0.58 and 0.26 wide, so it reaches from 0.45 to 0.71 of the
  // window's width. The note at 0.53 and the photo at 0.655 both land on it.
  App->Drag(CentreOf(Take(InToolbox(Res::Format("ProjectPage.Templates.Note", Res::Get("Note.Color.Yellow")), -1))),
            At(0.53, 0.58));
  WaitUntil([&] { return cork.StickedItems().size() == 1; });
  Look("05-note");

  // What is done after saving survives a kill: a photo is pinned beside the note.
  SaveAs("Spring");
  Put("Dunes", At(0.655, 0.55), 0.09);
  Tap("pinButton");
  WaitUntil([&] { return cork.StickedItems().size() == 2; });
  // The first wait gives the backup its time, the second makes sure that it holds the latest
  // change. Starting again before that could lose the pinned photo.
  WaitFor(Delay(Core::UI::ProjectService::TimeUntilSafe));
  WaitUntil([] { return !Project()->ModifiedSinceLastAutoBackup(); });
  Start();
  // Journeys, its deck, Alps, Night, the cork board, the note and Dunes make seven.
  AwaitItems(7);
  EXPECT_EQ(Project()->Name(), "Spring");
  EXPECT_EQ(std::ranges::count_if(Board().AllItems(), &UI::BoardItem::IsHeld), 1);
  EXPECT_EQ(Res::GetCurrentCulture(), QLocale(GetParam().Language));
  Look("06-recovered");

  const FilePath out = Files.MakeFolder("Out");
  Pickers->Answer = {out};
  OpenSideBar();
  Choose("ProjectPage.SideBar.Action.Share");
  App->Find(Res::Get("ProjectPage.ShareFlyout.WholeBoard"));
  Look("07-share");
  Choose("ExportTarget.SaveAs.Name");
  WaitUntil([&] { return !App->Shell().HasOpenPopups(); });
  QProcess reader;
  // The dash sends the text to standard output, where pdftotext ends each page with a form feed.
  // Counting those counts the pages: 4 + 4 + 1 + 1 = 10 at least.
  reader.start("pdftotext", {(out / QDir(out.ToString()).entryList({"*.pdf"}).value(0)).ToString(), "-"});
  ASSERT_TRUE(reader.waitForFinished());
  const QByteArray text = reader.readAllStandardOutput();
  EXPECT_TRUE(text.contains("Three journeys"));
  EXPECT_GE(text.count('\f'), 10) << "four pages, four slides, the photo and the cork board";

  // A board of no universe travels as a package, to somebody who has none of its files.
  OpenSideBar();
  Choose("ProjectPage.SideBar.Action.Home");
  Choose("ProjectPage.QuitDialog.NoSave");
  App->Find(Res::Get("StartPage.AddLocation"));
  Start({(universe / "Alps.jpg").ToString()});
  AwaitItems(1);
  SaveAs("Postcard");
  const FilePath package = out / "Postcard.kova";
  Pickers->Answer = {package};
  OpenSideBar();
  Choose("ProjectPage.SideBar.Action.Home");
  App->Click(WhereStill("Postcard"), Qt::RightButton);
  Look("08-projects");
  Choose("Start.ProjectInfoViewModel.Share");
  Choose("ShareSheet.Save");
  WaitUntil([&] { return QFile::exists(package.ToString()) && !App->Shell().HasOpenPopups(); });

  TearDown();
  App.reset();
  // With the home folder and the pictures gone, the board can only open from what the package
  // carries. The application is closed first, and the package itself lies in "Out", which has to
  // survive this.
  for (const QString& folder : {QDir::homePath(), universe.ToString()}) QDir(folder).removeRecursively();
  Start({package.ToString()});
  AwaitItems(1);
  EXPECT_EQ(Board().AllItems().front()->Instance().Item()->Name(), "Alps");
  Look("09-package");
}

INSTANTIATE_TEST_SUITE_P(In, Day, testing::Values(Place{"en", {1920, 1080}}, Place{"fr", {1366, 768}}));

TEST_F(Presenter, AClickerTurnsTheTouchedDocumentWhileANoteIsTypedOnByTouch) {
  Start({1600, 900}, {(Samples() / "Showroom/01 - Journeys.pdf").ToString()});
  AwaitItems(1);
  UI::BoardItem& pdf = *Board().AllItems().front();
  // Noted while the document is alone on the board, for the touch that comes later.
  const QRectF place = pdf.mapRectToScene(pdf.boundingRect());
  Tap("leftMenu");
  Tap(Res::Format("ProjectPage.Templates.Note", Res::Get("Note.Color.Yellow")));
  AwaitItems(2);

  const auto note = Project()->Workspace().Snapshot().back();
  note->EnsureAction("addText", [](const auto&) {})->Invoke();
  Tap("H");
  Tap("i");
  Look("typing");
  const QRectF keyboard = QGuiApplication::inputMethod()->keyboardRectangle();
  const UI::BoardItem& item = *Board().ItemOf(*note);
  EXPECT_FALSE(keyboard.isEmpty());
  // The keyboard on the screen must leave the whole note visible.
  EXPECT_FALSE(keyboard.intersects(item.mapRectToScene(item.boundingRect())));

  for (const auto& [key, page] : {std::pair(Qt::Key_PageDown, "1"), {Qt::Key_PageUp, "0"}}) {
    App->Key(key);
    WaitUntil([&] { return pdf.Instance().CurrentPageId() == page; });
  }
  App->Tap(place.topLeft() + UI::PointIn(place.size(), {0.85, 0.6}));
  // Touching the document does not end the typing: the arrow still belongs to the note's text,
  // while the page keys turn the document.
  App->Key(Qt::Key_Right);
  EXPECT_EQ(pdf.Instance().CurrentPageId(), "0") << "it moves the cursor";
  App->Key(Qt::Key_PageDown);
  WaitUntil([&] { return pdf.Instance().CurrentPageId() == "1"; });
  EXPECT_TRUE(note->InteractionState().IsTextInput);
  EXPECT_EQ(note->Data().GetValue("text", ""), "Hi");

  App->Tap(QPointF(800, 15));
  WaitUntil([&] { return !note->InteractionState().IsTextInput; });
}

/// IVRA_PLAY_SECONDS makes it last longer.
TEST_F(Presenter, TheSampleBoardStandsBeingPlayedWithAtRandom) {
  const QSize size(1600, 900);
  QFile::copy((Samples() / "Showroom.kova").ToString(), (Files / "Showroom.kova").ToString());
  Start(size, {"Showroom.kova"});
  AwaitItems(6);
  Look("showroom");

  // The fixed seed repeats the draws, but not the whole run: which item is hit and how many moves
  // fit in also depend on timing.
  QRandomGenerator dice(1);
  const auto somewhere = [&] { return UI::PointIn(size, {0.15 + dice.bounded(0.7), 0.05 + dice.bounded(0.7)}); };
  const auto onAnItem = [&] {  // Or all would soon lie at the edges, where no finger comes.
    const std::vector<UI::BoardItem*> items = Board().AllItems();
    if (items.empty()) return somewhere();
    const UI::BoardItem& item = *items[dice.bounded(static_cast<int>(items.size()))];
    // Only the part of the item within the board's bounds is aimed at; an item with no such part
    // gives way to a place anywhere.
    const QRectF seen = item.mapRectToScene(item.boundingRect()) & Board().GetBounds(10);
    return seen.isEmpty() ? somewhere()
                          : seen.topLeft() + UI::PointIn(seen.size(), {dice.bounded(1.0), dice.bounded(1.0)});
  };
  // An unset or unreadable variable counts as 0, so the play lasts at least five seconds: 2 gives
  // 5, and 60 gives 60.
  const QDeadlineTimer end(1s * std::max(5, qEnvironmentVariableIntValue("IVRA_PLAY_SECONDS")));
  for (int move = 1; !end.hasExpired(); ++move) {
    const QPointF from = onAnItem(), to = somewhere();
    switch (dice.bounded(4)) {
      case 0:
        App->Tap(from);
        break;
      case 1:
        App->Drag(from, to);
        break;
      case 2:
        App->Press(0, from);
        App->Press(1, from + QPointF(80, 0));
        App->Slide({{0, to}, {1, to + QPointF(dice.bounded(40, 120), dice.bounded(40))}});
        App->Lift(0);
        App->Lift(1);
        break;
      default:
        // The last step is 7, so a stroke covers at most 7/40 of the way to `to`. Even moves erase
        // and odd ones write, and the pen is lifted as the same tool that was put down.
        for (int step = 0; step < 8; ++step) App->PenTo({.IsEraser = move % 2 == 0}, from + (to - from) * step / 40);
        App->LiftPen({.IsEraser = move % 2 == 0});
    }
    WaitFor(Delay(30ms));
    if (App->Shell().HasOpenPopups()) App->Key(Qt::Key_Escape);
    // Erasing and dragging may empty the board, so the latest item of the history returns, one for
    // each move, while fewer than five are left.
    if (Project()->Workspace().Count() < 5 && !Project()->History().IsEmpty())
      Resolve<ISessionService>()->ShowItemInstance(Project()->History().Snapshot().back());
    if (move % 500 == 0) qInfo("%.0f MB after %d moves", ResidentMegabytes(), move);
  }
}

}  // namespace
}  // namespace Ivra::Testing
