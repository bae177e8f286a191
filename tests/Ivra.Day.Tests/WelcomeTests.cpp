/*
 * Lets visitors sign a guestbook, turn a picture sequence and open a product sheet, exports all
 * three, and checks that the state survives a restart. The exports are judged from outside, by
 * command-line PDF tools and by pixels. Export relies on the fake pickers to name the target file,
 * and Find on the project now open, so its references must be fetched again after Start.
 */
#include <QProcess>

#include "Ivra.BasePlugin/Guestbook/GuestbookViewModel.h"
#include "Ivra.BasePlugin/Sequence/SequenceViewModel.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "ShowroomProject.h"
#include "Support/FakePickers.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

/// The Showroom's guestbook, the lighthouse that turns, and its product sheets.
struct Welcome : ShowroomProject {
  // Waits until an instance on the board has a view model of that type and returns the first one
  // found, so it can be called right after an item is shown or a project opened.
  template <class ViewModel>
  ViewModel& Find() const {
    ViewModel* found = nullptr;
    WaitUntil([&] {
      for (const auto& instance : App->Project->AllWorkspaceInstances())
        if (!found) found = dynamic_cast<ViewModel*>(instance->ExtensionView().get());
      return found != nullptr;
    });
    return *found;
  }
  // Runs of spaces and line breaks become single spaces, so callers can look for words that the
  // tool prints in separate columns or lines.
  QString Read(const QString& program, QStringList arguments) const {
    QProcess reader;
    reader.start(program, std::move(arguments));
    EXPECT_TRUE(reader.waitForFinished());
    return QString::fromUtf8(reader.readAllStandardOutput()).simplified();
  }
  /// Whether somebody wrote on the page that begins there, in fractions of the width.
  static bool HasInk(const QImage& spread, double left) {
    // Leaves out the top and bottom tenth. On a spread 600 wide, 0.1 covers columns 60 to about
    // 260 and 0.6 covers 360 to about 560, so the two halves are tested apart.
    const QRect page(qRound(spread.width() * left), spread.height() / 10, spread.width() / 3, spread.height() * 8 / 10);
    for (int y = page.top(); y < page.bottom(); ++y)
      for (int x = page.left(); x < page.right(); ++x)
        if (qGray(spread.pixel(x, y)) < 100) return true;
    return false;
  }
  // The key is the item's path in lower case.
  QString StoredPages() { return App->Project->Data().GetValue("meet/our guests.guestbook", ""); }
  FilePath Export(const UI::BoardItem& item, const QString& name) {
    Pickers->Answer = {Out / name};
    WaitFor(Resolve<IExportService>()->ExportContentAsync(
        DefaultShareTargets::WindowsFilePickerTarget, App->Project.Get(),
        {.ItemInstances = {item.Instance().Instance()}, .ConcatInPdf = false}));
    return Out / name;
  }

  TempFolder Out;
  std::shared_ptr<FakePickers> Pickers = FakePickers::Install();
};

TEST_F(Welcome, VisitorsSignTheBookTurnTheLighthouseAndTakeASheetHome) {
  Start();
  CopyShowroom();
  App->Open();

  const UI::BoardItem& book = App->ShowAt("Meet/Our guests.guestbook", {{500, 300}, {780, 520}});
  for (const double y : {200.0, 330.0}) {
    // The height changes every second point, by 0 or 24, which draws a zigzag 200 long.
    for (int x = 0; x <= 200; x += 10) App->PenTo({600.0 + x, y + (x % 40 < 20 ? 0 : 24)});
    App->LiftPen();
    Tap("Save this page");
    // An empty writing surface shows that the page was stored; the next visitor's strokes would
    // otherwise mix with it.
    WaitUntil([&] { return !Find<GuestbookViewModel>().HasAnnotation(); });
  }
  App->Find("2 of 2");
  Tap("Previous page");
  App->Find("1 of 2");

  const UI::BoardItem& tower = App->ShowAt("Explore/Around the lighthouse.sequence", {{1400, 300}, {700, 525}});
  Tap("Walk around it");
  // The tap has put one more item on the board, last in the snapshot, and it is taken away before
  // the slider is used.
  App->Project->RemoveFromWorkspace(App->Project->Workspace().Snapshot().back());
  const QPointF slider = App->CentreOf("turn");
  App->Drag(slider - QPointF(200, 0), slider);
  Tap("By night");
  const int view = Find<SequenceViewModel>().Index();
  EXPECT_GT(view, 2);

  const UI::BoardItem& sheet = App->ShowAt("Plan/Bergen by sea.productsheet", {{1000, 690}, {700, 400}});
  App->SavePicture("welcome");
  // Counted before the tap, so that exactly one new item is asked for.
  const qsizetype before = App->Project->Workspace().Count();
  Tap("Fjord");
  WaitUntil([&] { return App->Project->Workspace().Count() == before + 1; });

  const QString pages = Export(book, "book.pdf").ToString();
  // Both guests' pages share one sheet. The space after the 1 keeps 10 or more pages from
  // matching.
  EXPECT_TRUE(Read("pdfinfo", {pages}).contains("Pages: 1 "));
  // The tool adds ".png" to the name it is given, hence "book" here and "book.png" below.
  Read("pdftoppm", {"-png", "-singlefile", "-scale-to", "600", pages, (Out / "book").ToString()});
  const QImage spread((Out / "book.png").ToString());
  EXPECT_TRUE(HasInk(spread, 0.1));
  EXPECT_TRUE(HasInk(spread, 0.6));
  EXPECT_EQ(QImage(Export(tower, "tower.jpg").ToString()).size(), QSize(800, 600));
  const QString leaflet = Export(sheet, "sheet.pdf").ToString();
  EXPECT_TRUE(Read("pdftotext", {leaflet, "-"}).contains("Bergen by sea Norway Nights 7"));
  EXPECT_TRUE(Read("pdfinfo", {leaflet}).contains("Pages: 2 "));

  const QString written = StoredPages();
  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  WaitUntil([&] { return Find<GuestbookViewModel>().PageCount() == 2; });
  // The stored pages must come back letter for letter, not just in the same number.
  EXPECT_EQ(StoredPages(), written);
  EXPECT_EQ(Find<SequenceViewModel>().Index(), view);
  EXPECT_EQ(Find<SequenceViewModel>().LayerIndex(), 1);
  App->SavePicture("welcome-again");
}

}  // namespace
}  // namespace Ivra::Testing
