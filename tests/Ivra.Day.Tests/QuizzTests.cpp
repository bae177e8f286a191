/*
 * Plays two quizzes at once while a third finger drags a picture, restarts the program halfway,
 * finishes both quizzes and reads the text of one exported as PDF. Left, Right and Photo point
 * into the running program, so they have to be set again after each Start before In or TapBoth is
 * used. Held carries the dragging finger's position from one step to the next.
 */
#include <QProcess>
#include <filesystem>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Support/App/PresentedProject.h"
#include "Support/FakePickers.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

constexpr int drag = 0, left = 1, right = 2;  // The fingers.

/// The whole program with two quizzes, whose players sit opposite one another, and a picture between them.
class TwoPlayers : public testing::Test {
 protected:
  // The old program ends before the pickers are replaced and the new one is built.
  void Start() {
    App.reset();
    Pickers = FakePickers::Install();
    App.emplace(AppOptions{.Plugins = UI::ProgramPlugins(), .Size = {1920, 1080}});
  }
  // The name serves as both folder and label, and the bands are put in as they are, so they must
  // be valid XML. Only the first question carries scores, 1 and 5.
  void Define(const QString& name, const QByteArray& bands) {
    App->Project.Write(name + ".quiz/_questions.xml", "<quizz label='" + name.toUtf8() + R"('><pages>
          <questionPage text="First?"><answer score="1">Low one</answer><answer score="5">High one</answer></questionPage>
          <questionPage text="Second?" allowMultiple="true"><answer>Paris, France</answer><answer>Rome</answer></questionPage>
          <scoresResultPage>)" + bands + "</scoresResultPage></pages></quizz>");
  }
  /// Where that stands in one of the items. It waits until it is there, and still.
  QPointF In(const UI::BoardItem& item, const QString& name) {
    QPointF place;
    WaitUntil([&] {
      for (int frame = 0; frame < 2; ++frame) WaitFor(App->Shell().NextFrameAsync());
      // A match is by object name or by text. The first visible and enabled one decides the round,
      // even if it still moves, so a name should occur once per item.
      for (const QQuickItem* each : FindChildrenImplementing<QQuickItem>(const_cast<UI::BoardItem*>(&item)))
        if (each->isVisible() && each->isEnabled() && (each->objectName() == name || each->property("text") == name)) {
          const QPointF now = each->mapToScene(each->boundingRect().center());
          // Stores the new centre and compares it with the one of the round before, so a moving
          // button needs another round.
          return std::exchange(place, now) == now;
        }
      return false;
    });
    return place;
  }
  /// The two press at once, and let go in the other order.
  void TapBoth(const QString& ofLeft, const QString& ofRight) {
    // Both places are found before a finger goes down, since In waits for frames and would
    // otherwise hold the first press for long.
    const QPointF a = In(*Left, ofLeft), b = In(*Right, ofRight);
    App->Press(left, a);
    App->Press(right, b);
    // While there is a photo, its finger moves 10 further between the presses and the releases.
    if (Photo) App->Move(drag, Held += QPointF(10, 0));
    App->Lift(right);
    App->Lift(left);
  }

  std::shared_ptr<FakePickers> Pickers;
  std::optional<PresentedProject> App;
  UI::BoardItem* Left = nullptr;
  UI::BoardItem* Right = nullptr;
  UI::BoardItem* Photo = nullptr;
  QPointF Held;
};

TEST_F(TwoPlayers, AnswerAtOnceAndResumeAndLeaveTheirAnswers) {
  Start();
  Define("Ann", "<scoreResult scoreMax='3' title='Calm'/><scoreResult scoreMax='9' title='Bold'/>");
  Define("Bob", "<scoreResult scoreMax='3' title='Slow'/><scoreResult scoreMax='9' title='Fast'/>");
  const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Showroom";
  std::filesystem::copy_file((samples / "Alps.jpg").ToString().toStdString(),
                             (App->Project.Folder() / "Alps.jpg").ToString().toStdString());
  App->Open();
  Left = &App->ShowAt("Ann.quiz", {{480, 300}, {800, 450}});
  Right = &App->ShowAt("Bob.quiz", {{1440, 300}, {800, 450}, 180});
  Photo = &App->ShowAt("Alps.jpg", {{900, 780}, {360, 240}});

  const QPointF from = Held = Photo->Geometry().Center;
  App->Press(drag, Held);
  App->Slide({{drag, Held += QPointF(40, 0)}});
  TapBoth("Low one", "High one");
  App->SavePicture("quiz-two-players");
  TapBoth("next", "next");
  TapBoth("Paris, France", "Rome");
  App->Pause(1s);
  App->Lift(drag);
  // The slide gave 40 and the three calls of TapBoth 10 each, which makes 70. The second's pause
  // before the lift lets go of the photo at rest.
  EXPECT_NEAR(Photo->Geometry().Center.x(), from.x() + 70, 3);
  EXPECT_FALSE(Left->IsManipulatedOrAnimated() || Right->IsManipulatedOrAnimated());

  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  // No finger holds the photo in the new program, so TapBoth must not move one.
  Photo = nullptr;
  for (const auto& instance : App->Project->Workspace().Snapshot()) {
    if (instance->Item()->Name() == u"Ann") Left = &App->ItemOf(*instance);
    if (instance->Item()->Name() == u"Bob") Right = &App->ItemOf(*instance);
  }
  // Each player adds the answer that the other chose before the restart. As the second question
  // allows several, both now have both, provided that the page and the first choice were restored.
  TapBoth("Rome", "Paris, France");
  TapBoth("next", "next");
  // Ann's low answer scores 1, within the band up to 3; Bob's scores 5, which is beyond 3 and
  // falls in the band up to 9.
  In(*Left, "Calm");
  In(*Right, "Fast");
  App->SavePicture("quiz-two-bands");

  const TempFolder out;
  const FilePath sheet = out / "sheet.pdf";
  // The answer has to be set before the export, whose target asks the file picker where to write.
  Pickers->Answer = {sheet};
  WaitFor(Resolve<IExportService>()->ExportContentAsync(
      DefaultShareTargets::WindowsFilePickerTarget, App->Project.Get(),
      {.ItemInstances = {Right->Instance().Instance()}, .ConcatInPdf = false}));
  QProcess reader;
  reader.start("pdftotext", {"-layout", sheet.ToString(), "-"});
  ASSERT_TRUE(reader.waitForFinished());
  const QString text = QString::fromUtf8(reader.readAllStandardOutput()).simplified();
  // "High one" and "Rome" were chosen before the restart and "Paris, France" after it, yet the
  // sheet lists the answers in the order of the definition. The layout's spaces and line breaks
  // were folded by simplified().
  EXPECT_EQ(text, "Bob 1. First? High one 2. Second? Paris, France Rome 3. Fast");
}

}  // namespace
}  // namespace Ivra::Testing
