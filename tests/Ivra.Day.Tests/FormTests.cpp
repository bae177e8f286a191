#include <gmock/gmock.h>
#include <filesystem>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Support/App/PresentedProject.h"

namespace Ivra::Testing {
namespace {

/// The whole program with the Showroom's form, "Plan your journey", and the dark one behind its link.
class Journey : public testing::Test {
 protected:
  void Start() {
    App.reset();
    App.emplace(AppOptions{.Plugins = UI::ProgramPlugins(), .Size = {1920, 1080}});
  }
  void CopyShowroom() {
    const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Showroom";
    std::filesystem::copy(samples.ToString().toStdString(), App->Project.Folder().ToString().toStdString(),
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
  }
  QString Answer(const char* key) const { return App->Project->Data().GetValue(key, ""); }
  void Tap(const QString& name) {
    App->Find(name);
    Settle();
    App->Tap(name);
    Settle();
  }

  std::optional<PresentedProject> App;
};

TEST_F(Journey, OnePersonTypesWhileAnotherChoosesAndNothingIsLost) {
  Start();
  CopyShowroom();
  App->Open();
  const QString plan = "Plan your journey.form";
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
