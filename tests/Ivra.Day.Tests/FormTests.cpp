#include "Ivra.Framework/Services/Res.h"
#include "ShowroomProject.h"

namespace Ivra::Testing {
namespace {

/// With the Showroom's form, "Plan your journey", and the dark one behind its link.
struct Journey : ShowroomProject {
  QString Answer(const char* key) const { return App->Project->Data().GetValue(key, ""); }
};

TEST_F(Journey, OnePersonTypesWhileAnotherChoosesAndNothingIsLost) {
  Start();
  CopyShowroom();
  App->Open();
  const QString plan = "Plan/Plan your journey.form";
  UI::BoardItem& travellers = App->ShowAt(plan + "/Travellers.form", {{480, 400}, {600, 500}});
  App->ShowAt(plan, {{1400, 480}, {600, 900}, 180});
  App->SavePicture("forms-both");

  // The one types; the other sits opposite, and takes a list and a calendar in between.
  const QDate day = QDate::currentDate().addDays(1 - QDate::currentDate().day()).addMonths(1).addDays(14);
  const struct {
    const char* Letters;
    std::function<void()> Meanwhile;
  } steps[] = {
      {"Ad", [&] { Tap("Where do you set out from?"); }},
      {"a ", [&] { Tap("Bergen"); }},
      {"Lo", [&] { Tap("When do you leave?"); }},
      {"ve", [&] { Tap("Next month"); }},
      {"la", [&] { App->SavePicture("forms-calendar"); }},
      {"ce", [&] { Tap(Res::GetCurrentCulture().toString(day, QLocale::LongFormat)); }},
  };
  Tap("Your name");
  for (const auto& step : steps) {
    App->Type(step.Letters);
    step.Meanwhile();
  }
  EXPECT_EQ(App->Property("Your name", "text"), "Ada Lovelace");
  EXPECT_EQ(Answer("journey.place"), "Bergen");
  EXPECT_EQ(Answer("journey.start"), day.toString(Qt::ISODate));
  EXPECT_FALSE(travellers.IsManipulatedOrAnimated());

  Tap("Mountains");
  Tap("Hiking");
  const double height = travellers.height();
  Tap("Yes");
  WaitUntil([&] { return App->TryFind("What should we know about them?") && travellers.height() > height; });

  const ProjectInfo saved = App->Project.Save();  // With the caret still in the name.
  Start();
  App->Open(saved);
  EXPECT_EQ(Answer("journey.name"), "Ada Lovelace");
  EXPECT_EQ(Answer("journey.sports.valueString"), "Hiking");
  EXPECT_TRUE(App->TryFind("Ada Lovelace")) << "the link shows what was answered behind it";
  App->SavePicture("forms-again");
}

}  // namespace
}  // namespace Ivra::Testing
