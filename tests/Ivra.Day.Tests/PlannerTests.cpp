/*
 * Takes one HTML page item through its working life on a board: it is turned, used by one finger
 * while another drags a photo, written on, saved, opened again and exported. Each stage relies on
 * what the earlier ones left, so the order counts: the place chosen and the stroke drawn on the
 * first page are what the reopened project and the PDF's pixels are checked for.
 */
#include <gmock/gmock.h>
#include <QElapsedTimer>

#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "ShowroomProject.h"

namespace Ivra::Testing {
namespace {

using DocumentConversionPlugin::ReadPdf, DocumentConversionPlugin::DrawPdfPage;

constexpr auto PlannerPath = "Plan/Trip planner.htmlapp";

// Returns only once the page has a view that reports "isInitialized"; a view without that property
// reads as false and keeps the wait going.
UI::BoardItem& show(PresentedProject& app, const QString& path, const UI::Placement& place) {
  UI::BoardItem& item = app.ShowAt(path, place);
  WaitUntil([&] { return item.Content().View() && item.Content().View()->property("isInitialized").toBool(); });
  return item;
}

struct Planner : ShowroomProject {};

TEST_F(Planner, IsTurnedUsedInkedSavedReopenedAndExported) {
  Start();
  CopyShowroom();
  App->Open();
  UI::BoardItem& planner = show(*App, PlannerPath, {{600, 460}, {900, 675}, 20});
  UI::BoardItem& photo = show(*App, "Alps.jpg", {{1500, 400}, {450, 300}});

  const auto values = [&]() -> Core::MetadataContainer& { return planner.Instance().Data(); };

  // One person moves the photo while another chooses.
  const QPointF held = photo.mapToScene({200, 150});
  const QPointF dunes = planner.mapToScene({650, 200});
  App->Press(0, held);
  App->Slide({{0, held + QPointF(60, 120)}});
  QElapsedTimer tapped;  // A page feels its first fingers only some frames after it has loaded.
  // The first round taps at once, because the timer is not yet valid; later taps come at least
  // 1500 ms apart. Finger 0 moves while finger 1 is down, so the choice has to work in the middle
  // of a drag.
  WaitUntil([&] {
    if (values().GetValue<QString>("trip.place") == u"The dunes") return true;
    if (!tapped.isValid() || tapped.elapsed() > 1500) {
      App->Press(1, dunes);
      App->Slide({{0, held + QPointF(80, 160)}});
      App->Lift(1);
      tapped.start();
    }
    return false;
  });
  App->Lift(0);
  EXPECT_GT(photo.mapToScene({200, 150}).y(), held.y() + 100);
  // The points are in the planner's own coordinates, so mapToScene keeps the stroke level on the
  // page although the item is turned.
  for (const double x : {100, 300, 500}) App->PenTo(planner.mapToScene({x, 600}), 1);
  App->LiftPen();
  App->SavePicture("planner-used");
  App->Tap(Res::Get("Slideshow.Next"));
  WaitUntil([&] { return planner.Instance().CurrentPageId() == u"when"; });
  // Ink belongs to a page: the stroke was made on "where", so "when" must start empty.
  EXPECT_TRUE(planner.Instance().Annotation()->IsEmpty());

  const ProjectInfo saved = App->Project.Save();
  App->Open(saved);
  WaitUntil([&] { return App->Board().AllItems().size() == 2; });
  const auto instances = App->Project->AllInstances();
  // The result is an iterator into instances, so that list has to live until the last use of
  // again.
  const auto again =
      std::ranges::find(instances, QString("Trip planner"), [](const auto& each) { return each->Name(); });
  ASSERT_NE(again, instances.end());
  EXPECT_EQ((*again)->Data().GetValue<QString>("trip.place"), "The dunes");
  EXPECT_FALSE((*again)->FindPage("where")->Annotation()->IsEmpty());
  App->SavePicture("planner-again");

  // On a crowded machine a page may come too late, and is left out.
  FilePath file;
  // IsEmpty comes first so that no PDF is read before one is written. A third file that is still
  // short goes on to the assertion below and fails there.
  for (int attempt = 0; attempt < 3 && (file.IsEmpty() || ReadPdf(file).size() < 2); ++attempt) {
    const auto output = std::make_shared<MemoryStream>();
    WaitFor(Resolve<UI::ExportHelper>()->ExportInstanceAsync(*again, {.Stream = output}));
    file = App->Project.Write("../out.pdf", output->Bytes());
  }
  ASSERT_EQ(ReadPdf(file).size(), 2);
  const QImage where = DrawPdfPage(file, 0, 1000), when = DrawPdfPage(file, 1, 1000);
  if (const QString folder = qEnvironmentVariable("IVRA_PICTURES"); !folder.isEmpty()) {
    where.save(folder + "/export-where.png");
    when.save(folder + "/export-when.png");
  }
  // The stroke ran from x 100 to 500 at height 600 on a page of 900 by 675, so a third of the
  // width, x 300, falls in its middle.
  EXPECT_LT(qGray(where.pixel(where.width() / 3, where.height() * 600 / 675)), 20) << "the ink";
  EXPECT_NE(where, when);
}

}  // namespace
}  // namespace Ivra::Testing
