#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Slideshows.h"
#include "Support/ManualClock.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAreArray;

/// A player without a view, among the real services.
struct Session : testing::Test {
  Session() {
    RegisterImporter();
    RegisterKinds(Project);
  }
  ~Session() override { Stop(); }

  void Play(const QString& path, JsonObject data = {}) {
    Stop();
    Instance = Project.Show(path, std::move(data));
    Player = MakeShared<SlideshowViewModel>();
    Player->Initialize(Instance);
  }
  void Stop() {
    if (Player) std::exchange(Player, {})->Cleanup();
  }
  /// A folder whose only slide has these text boxes.
  void WriteForm(const QString& name, const QByteArray& boxes) {
    Project.Write(name + "/1.jpg", Jpeg(Qt::white));
    Project.Write(name + "/_pois.json", R"({"Slides": [{"TextBoxes": [)" + boxes + "]}]}");
  }

  LogRecorder Log;
  ServedProject Project;
  std::shared_ptr<WorkspaceItemInstance> Instance;
  std::shared_ptr<SlideshowViewModel> Player;
};

TEST_F(Session, HotspotsOpenItemsAndWebAddressesAndNothingElse) {
  for (const char* path : {"a.pdf", "b c.pdf", "C# basics.pdf"}) Project.Write(path, SamplePdf({{}, {}, {}}));
  using enum PoiActionType;
  const struct {
    PoiActionType Type;
    const char* Args;
    QStringList Shown;
  } cases[] = {
      {OpenFile, "b%20c.pdf#2", {"b c.pdf 1"}},
      {OpenFile, "b c.pdf", {}},  // It is on the board already.
      {OpenFile, "b c.pdf?newInstance=true#3", {"b c.pdf 2"}},
      {OpenFile, "C# basics.pdf", {"c# basics.pdf 0"}},
      {ZoomSpecificSlide, "2", {"a.pdf 2"}},
      {Hyperlink, "file:///bin/sh", {}},
      {Hyperlink, "httpx://example.org", {}},
  };
  Play("a.pdf");
  const auto tap = [&](PoiActionType type, const char* args) {
    Sdk::SlideshowSlideData record{.Pois = {{}}};
    record.Pois[0].Type = type;
    record.Pois[0].Args = args;
    Player->PoiAction(Slides::ToModel(record, {}).Pois[0], {});
    Settle();
  };
  for (const auto& c : cases) {
    const auto before = Project->Workspace().Count();
    tap(c.Type, c.Args);
    QStringList shown;
    for (const auto& instance : Project->Workspace() | std::views::drop(before))
      shown << instance->Item()->Id() + ' ' + instance->CurrentPageId();
    EXPECT_EQ(shown, c.Shown) << c.Args;
  }
  EXPECT_EQ(Log.Troubles().filter("does not seem to be a valid link").size(), 2);
  tap(Hyperlink, "https://example.org/a");
  EXPECT_TRUE(Log.Contains("Poi.OpenLink"));
}

TEST_F(Session, InCaptureModeAThumbnailIsImportedInsteadOfShown) {
  Project.Write("deck.pdf", SamplePdf({{}, {}}, "/PageLabels << /Nums [0 << /S /r >>] >>"));
  Play("deck.pdf");
  ActionOf(*Instance, "slides")->Invoke();
  ActionOf(*Instance, "slideCapture")->Invoke();
  Player->ChooseSlide(1, {});
  WaitUntil([&] { return Project->Workspace().Count() == 2; });
  WaitFor(Project->Workspace()[1]->PrepareAsync());

  EXPECT_THAT(Project->Captures().Items()[0]->Name(), Says("deck_ii"));
  EXPECT_TRUE(Player->IsSlideSelector());

  Play("deck.pdf", {{"pageCount", 3}, {"slide", JsonObject{{"captureMode", true}}}});
  EXPECT_FALSE(ActionOf(*Instance, "slideCapture")->IsChecked()) << "It was saved in that mode.";
  EXPECT_FALSE(Instance->Data().Modified) << "Opening a saved project changes nothing, though a page has gone since.";
  EXPECT_EQ(Instance->Data().GetValue("pageCount", 0), 2);
}

TEST_F(Session, ATextIsFoundUnderAFormerIdOnlyWhereThatIsBeyondDoubt) {
  const struct {
    const char *Why, *Boxes, *Key, *Text;
  } cases[] = {
      {"the box was moved", R"({"Id": "A_new"})", "textboxA_old", "Ann"},
      {"so was one with a longer name", R"({"Id": "A_b_new"})", "textboxA_b_old", "Ann"},
      {"two have that name", R"({"Id": "A_new"}, {"Id": "A_other"})", "textboxA_old", ""},
      {"the comma form", R"({"Id": "A_new", "CommaId": "A_old"}, {"Id": "A_other"})", "textboxA_old", "Ann"},
      {"no text box's value", R"({"Id": "lone"})", "author", ""},
  };
  for (const auto& c : cases) WriteForm(c.Why + QString(".slideshow"), c.Boxes);
  for (const auto& c : cases) {
    Play(c.Why + QString(".slideshow"), {{c.Key, "Ann"}});
    EXPECT_EQ(Player->CurrentSlide()->TextBoxes().Snapshot().at(0)->Text(), c.Text) << c.Why;
  }
}

TEST_F(Session, AReportShowsTheProjectsValuesAndChangedOnesInRed) {
  WriteForm("a.slideshow", R"({"OriginalText": "@@ client\t:upper", "Id": "A_1"})");
  const struct {
    const char *Value, *Text;
    bool IsRed;
  } cases[] = {
      {"null", "", false},
      {R"("Bob")", "Bob", false},
      {R"({"originalvalue": "7"})", "7", false},
      {R"({"value": "Ann", "originalvalue": "Anne"})", "Ann", true},
      {R"({"value": 12, "valuestring": "12.00", "originalvalue": "12.00"})", "12.00", false},
      {R"({"value": "", "valuestring": "x"})", "", false},
      {R"({"value": ["a", {"Value": "b"}, 3]})", "a, b, 3", false},
  };
  for (const auto& c : cases) {
    Project.Open();
    Play("a.slideshow");
    const auto block = Player->CurrentSlide()->ReportTextblocks().Snapshot().at(0);
    Project->Data().SetValue("CLIENT", ParseJson(c.Value));
    EXPECT_EQ(block->Text(), c.Text) << c.Value;
    EXPECT_EQ(block->FontColor() == Qt::red, c.IsRed) << c.Value;
  }

  Stop();
  Project->Data().SetValue("client", JsonObject{{"value", "Eve"}});
  EXPECT_EQ(Instance->Data().GetValue<QString>("textboxA_1"), "a, b, 3");
}

TEST_F(Session, AReportFollowsWhatIsWrittenAboveAndBelowItsKey) {
  WriteForm("a.slideshow", R"({"OriginalText": "@@client.name", "Id": "A_1"})");
  Play("a.slideshow");
  const auto block = Player->CurrentSlide()->ReportTextblocks().Snapshot().at(0);
  Project->Data().SetValue("client", JsonObject{{"name", "Ann"}});
  EXPECT_EQ(block->Text(), "Ann");
  Project->Data().SetValue("client.name.valuestring", "Dr Ann");
  EXPECT_EQ(block->Text(), "Dr Ann");
}

TEST_F(Session, AKiosksReportStaysAsItsVisitorReadsItUntilTheNextOneAnswers) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  WriteForm("a.slideshow", R"({"OriginalText": "@@name", "Id": "A_1"}, {"OriginalText": "@@town", "Id": "B_1"})");
  Play("a.slideshow");
  const auto texts = [&] {
    QStringList all;
    for (const auto& block : Player->CurrentSlide()->ReportTextblocks().Snapshot()) all << block->Text();
    return all.join(u' ');
  };
  {
    ProjectValue name(Project.Get(), "name"), town(Project.Get(), "town");
    name.Set("Ann");
    town.Set("Lyon");
  }
  EXPECT_TRUE(Project->Data().IsEmpty()) << "the next form is blank";
  EXPECT_EQ(texts(), "Ann Lyon");
  ProjectValue(Project.Get(), "name", ProjectValue::Lasts::WithProject).Set("Bob");
  EXPECT_EQ(texts(), "Bob ");
}

TEST_F(Session, AReportKeepsTheDayOnWhichItWasFirstShown) {
  WriteForm("a.slideshow", R"({"OriginalText": "@@@creationdate", "Id": "A_1"})");
  const ManualClock clock;
  const auto restore = qScopeGuard(Res::ResetCurrentCulture);
  Play("a.slideshow");  // This opens the project, which chooses the culture.
  for (const auto& [culture, day] :
       {std::pair("fr-FR", "17/05/2024"), {"de-DE", "17.05.2024"}, {"en-US", "5/17/2024"}, {"sv-SE", "2024-05-17"}}) {
    Res::SetCurrentCulture(culture);
    Play("a.slideshow");
    EXPECT_EQ(Instance->Data().GetValue<QString>("textboxA_1"), day);
  }
  Play("a.slideshow", {{"textboxA_1", "05/03/2020"}});
  EXPECT_EQ(Instance->Data().GetValue<QString>("textboxA_1"), "05/03/2020");
  EXPECT_FALSE(HoldsWork(*Instance->Instance())) << "Nobody has typed that.";
}

}  // namespace
}  // namespace Ivra::Testing
