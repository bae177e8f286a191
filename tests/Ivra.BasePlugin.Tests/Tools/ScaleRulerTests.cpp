#include <gtest/gtest.h>
#include <QPainter>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/ScaleRuler/Graduation.h"
#include "Ivra.BasePlugin/ScaleRuler/GraduationView.h"
#include "Ivra.BasePlugin/ScaleRuler/PlanScales.h"
#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerPlugin.h"
#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerViewModel.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Support/Board/OpenBoard.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

TEST(PlanScales, OffersWhatTheItemListsAndFallsBackWithinThat) {
  const struct {
    const char *Formats, *Scales;
    QStringList Offered;
    const char *Format, *Scale;  // For settings that name what is not offered.
  } cases[] = {{"",
                "",
                {"A0", "A1", "A2", "A3", "A4", "A5", "20", "50", "100", "250", "500", "1000", "1500", "2500"},
                "A4",
                "1:100"},
               {"a3!, A1, B5", "75!,150", {"A3", "A1", "75", "150"}, "A3", "1:75"},
               {"A2", "75", {"A2", "75"}, "A2", "1:75"},
               {"A5,a4,A3!", "50,100,200!", {"A5", "A4", "A3", "50", "100", "200"}, "A4", "1:100"},
               {"B5", "100,abc", {"20", "50", "100", "250", "500", "1000", "1500", "2500"}, "A4", "1:100"}};
  for (const auto& c : cases) {
    MetadataContainer settings;
    settings.SetValue("scaleruler.formats", QString(c.Formats));
    settings.SetValue("scaleruler.scales", QString(c.Scales));
    const PlanScales choices(settings);
    QStringList offered;
    for (const PaperFormat& format : choices.Formats()) offered.append(format.Name);
    for (const Scale& scale : choices.Scales()) offered.append(QString::number(scale.Ratio));
    EXPECT_EQ(offered, c.Offered);
    const ScaleRulerInfo unknown{.Format = "B0", .Scale = 3};
    EXPECT_EQ(choices.GetFormat(unknown).Name, c.Format) << c.Formats;
    EXPECT_EQ(choices.GetScale(unknown).Name, c.Scale) << c.Scales;
  }
}

TEST(Graduation, MarksRoundLengthsAndNamesTheirUnit) {
  const struct {
    double Length, Width, Height;
    int Ticks;
    QStringList Labels;
  } cases[] = {{1'050, 350, 60, 105, {"1m", "2", "3", "4", "5", "6", "7", "8", "9"}},
               {50, 600, 60, 50, {"10cm", "20", "30", "40"}},
               {50, 600, 12, 50, {}},
               {16'800, 630, 84, 168, {"20m", "40", "60", "80", "100", "120", "140"}},
               {50, 6000, 400, 500, {"5cm", "10", "15", "20", "25", "30", "35", "40", "45"}},
               {3e7,
                630,
                42,
                60,
                {"20km", "40", "60", "80", "100", "120", "140", "160", "180", "200", "220", "240", "260", "280"}},
               {0, 350, 60, 0, {}},
               {std::nan(""), 350, 60, 0, {}}};
  for (const auto& c : cases) {
    const Graduation graduation(c.Length, c.Width, c.Height);
    QStringList labels;
    for (const auto& label : graduation.Labels) labels.append(label.Text);
    EXPECT_EQ(labels, c.Labels) << c.Length;
    EXPECT_EQ(graduation.Ticks.size(), c.Ticks) << c.Length;
  }
}

TEST(GraduationView, HasTheMarksOfItsSizeInThePicture) {
  QQuickItem plan;
  GraduationView ruler(&plan);
  ruler.setSize({40, 2.5});
  ruler.setProperty("rulerSize", 1'000);
  const auto isMarked = [&] {
    QImage picture(400, 25, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.scale(10, 10);
    static_cast<QQuickPaintedItem&>(ruler).paint(&painter);
    return picture.pixelColor(0, 5) == Qt::black;
  };
  EXPECT_FALSE(isMarked());
  plan.setScale(10);
  WaitFor(ruler.SharpenAsync());
  EXPECT_TRUE(isMarked());
}

struct Rulers : testing::Test {
  Rulers() {
    Board.Project.Register<ImagePlugin>();
    Board.Project.Register<ScaleRulerPlugin>();
    QImage drawing(900, 600, QImage::Format_RGB32);
    drawing.fill(Qt::white);
    Board.Project.Write("Plan.png", EncodePng(drawing));
    Board.Project.Write("Ruler.scaleruler/_meta.json", "{}");
  }
  UI::BoardItem& ShowPlan(QPointF centre) { return Board.Show("Plan.png", {centre, {900, 600}}); }
  UI::BoardItem& ShowRuler(QPointF centre) { return Board.Show("Ruler.scaleruler", {centre, {420, 60}}); }
  /// The first finger rests.
  void Pinch(QPointF first, QPointF second, QPointF to) {
    Board.Hands.Press(1, first);
    Board.Hands.Press(2, second);
    Board.Hands.Slide({{2, to}});
    Board.Hands.Pause(1s);
    Board.Hands.Lift(1);
    Board.Hands.Lift(2);
    Board.Rest();
  }
  ScaleRulerViewModel& Model(UI::BoardItem& item) {
    return dynamic_cast<ScaleRulerViewModel&>(*item.Instance().ExtensionView());
  }

  OpenBoard Board{{1280, 800}};
};

TEST_F(Rulers, ReadsThePlanThatItIsDroppedOnAtAnyZoom) {
  UI::BoardItem& plan = ShowPlan({640, 360});
  UI::BoardItem& item = ShowRuler({640, 760});
  ScaleRulerViewModel& ruler = Model(item);
  EXPECT_EQ(ruler.RulerSize(), 0);
  Board.Hands.Drag({500, 745}, {500, 400});
  Board.Rest();
  ASSERT_EQ(item.Host(), &plan);
  const double length = 21 * 420.0 / 600 * 100;
  EXPECT_NEAR(ruler.RulerSize(), length, 0.01);
  Board.Hands.SavePicture("ruler");

  Pinch({300, 550}, {900, 550}, {780, 550});
  ASSERT_LT(plan.Geometry().Size.width(), 800);
  EXPECT_NEAR(ruler.RulerSize(), length, 0.01);

  Board.Hands.Tap("Scale");
  Board.Hands.SavePicture("ruler-scales");
  Board.Hands.Tap("1:50");
  EXPECT_NEAR(ruler.RulerSize(), length / 2, 0.01);
  for (int i = 0; i < 3; ++i) Board.Hands.Tap("Longer readings");
  EXPECT_NEAR(ruler.RulerSize(), 1.03 * length / 2, 0.01);
  EXPECT_EQ(ruler.AdjustmentString(), QStringLiteral("103\u2009%"));
  for (int i = 0; i < 200; ++i) ruler.DecreaseAdjustment()->Execute();
  EXPECT_GT(ruler.RulerSize(), 0);
}

TEST_F(Rulers, ReadsTheSameOnAPlanThatComesBackInAnotherSize) {
  UI::BoardItem& plan = ShowPlan({640, 360});
  ShowRuler({640, 760});
  Board.Hands.Drag({500, 745}, {500, 400});
  Board.Rest();
  const auto instance = plan.Instance().Instance();
  Board.Project->RemoveFromWorkspace(plan.Instance().shared_from_this());
  Board.Rest();
  const auto again = Board.Project->GetOrCreateWorkspaceInstance(instance, {});
  WaitFor(again->PrepareAsync());
  Board.Rest();
  ASSERT_EQ(again->Children().size(), 1);
  const auto& ruler = dynamic_cast<ScaleRulerViewModel&>(*again->Children()[0]->ExtensionView());
  EXPECT_NEAR(ruler.RulerSize(), 21 * 420.0 / 600 * 100, 0.01);
}

TEST_F(Rulers, ReadsAPlanAsItSaysThatItWasDrawnAlsoInAScaleThatIsNotOffered) {
  Board.Project.Write("Plan_meta.json", R"({"scaleruler": {"Format": "A0", "Scale": 200}})");
  Board.Project.Write("Ruler.scaleruler/_meta.json",
                      R"({"scaleruler": {"formats": "A4!, A3", "scales": "50,100!,500"}})");
  const auto lengthOn = [&](UI::BoardItem& plan) {
    UI::BoardItem& item = ShowRuler({640, 760});
    Board.Hands.Drag({500, 745}, {500, 400});
    Board.Rest();
    EXPECT_EQ(Model(item).Scales(), QStringList({"1:50", "1:100", "1:200", "1:500"}));
    const double length = Model(item).RulerSize();
    Board.Project->RemoveFromWorkspace(plan.Instance().shared_from_this());
    Board.Rest();
    return length;
  };
  // An older version has stored this, as it offered neither A0 nor 1:200.
  Board.Project->Data().SetValue("scaleruler.items.Plan.png", ScaleRulerInfo{.Format = "A4", .Scale = 100});
  EXPECT_NEAR(lengthOn(ShowPlan({640, 360})), 84.1 * 420 / 600 * 200, 0.01);
  Board.Project->Data().SetValue("scaleruler.items.Plan.png", ScaleRulerInfo{.Format = "A0", .Scale = 100});
  EXPECT_NEAR(lengthOn(ShowPlan({640, 360})), 84.1 * 420 / 600 * 100, 0.01) << "somebody has chosen that";
}

TEST_F(Rulers, BeginsWithItsOwnScaleWhereThePlanSaysNone) {
  Board.Project.Write("Plan_meta.json", R"({"scaleruler": {"Adjustment": 0.03}})");
  Board.Project.Write("Drawing.png", EncodePng(QImage(900, 600, QImage::Format_RGB32)));
  Board.Project.Write("Ruler.scaleruler/_meta.json", R"({"scaleruler": {"formats": "A3!", "scales": "1!,2,5,10"}})");
  Board.Project->Data().SetValue("scaleruler.global", ScaleRulerInfo{.Format = "A0", .Scale = 250});
  for (const char* plan : {"Plan.png", "Drawing.png"}) {
    UI::BoardItem& host = Board.Show(plan, {{640, 360}, {900, 600}});
    UI::BoardItem& item = ShowRuler({640, 760});
    Board.Hands.Drag({500, 745}, {500, 400});
    Board.Rest();
    ASSERT_EQ(item.Host(), &host);
    EXPECT_EQ(Model(item).SelectedFormat() + Model(item).SelectedScale(), "A31:1") << plan;
    Board.Project->RemoveFromWorkspace(host.Instance().shared_from_this());
    Board.Rest();
  }
}

TEST_F(Rulers, RemembersTheScaleOfEachSheetInASetOfPlans) {
  Board.Project.Write("Plan_meta.json", R"({"scaleruler": {"Scale": 200}})");
  UI::BoardItem& plan = ShowPlan({640, 360});
  const auto scaleOn = [&](const char* page, int chosen) {
    plan.Instance().ChangeCurrentPage(page);
    Board.Rest();
    if (plan.Instance().Children().empty()) {
      ShowRuler({640, 760});
      Board.Hands.Drag({500, 745}, {500, 400});
      Board.Rest();
    }
    auto& ruler = dynamic_cast<ScaleRulerViewModel&>(*plan.Instance().Children().at(0)->ExtensionView());
    if (chosen >= 0) ruler.SelectScale(chosen);
    return ruler.SelectedScale();
  };
  EXPECT_EQ(scaleOn("0", 1), "1:50");
  EXPECT_EQ(scaleOn("1", 2), "1:100");
  EXPECT_EQ(scaleOn("0", -1), "1:50");
  EXPECT_EQ(scaleOn("1", -1), "1:100");
  EXPECT_EQ(scaleOn("2", -1), "1:100") << "a new sheet begins like the last one";
}

TEST_F(Rulers, RemembersHowAPlanWasDrawnAndWritesNothingWhileItIsShown) {
  MetadataContainer& data = Board.Project->Data();
  const JsonObject stored = *Framework::ParseJson(R"({"Format": "A3", "Scale": 250.0, "Adjustment": 0.05})").AsObject();
  data.SetValue("scaleruler.items.Plan.png", stored);
  data.Modified = false;
  UI::BoardItem& plan = ShowPlan({640, 360});
  UI::BoardItem& item = ShowRuler({640, 760});
  EXPECT_FALSE(data.Modified);

  Board.Hands.Drag({500, 745}, {500, 400});
  Board.Rest();
  EXPECT_NEAR(Model(item).RulerSize(), 1.05 * 29.7 * 420 / 600 * 250, 0.01);
  EXPECT_EQ(data.GetValue<Json>("scaleruler.instances." + plan.Instance().Id()), Json(stored));
  data.Modified = false;
  Board.ShowAnew();
  EXPECT_FALSE(data.Modified);
}

TEST_F(Rulers, RemembersAPlanWhoseFoldersWereNumberedSince) {
  const auto folders = std::make_shared<Sdk::ItemExtensionInfo>();
  folders->Id = Sdk::CoreItemExtensionInfos::Folder;
  folders->SetExtension<Sdk::IItemExtension>();
  Board.Project.Register(folders);
  Board.Project.Write("3 - My_plans/2 - Site_plan.png", Board.Project.Files.Read("source/universe/Plan.png"));
  const JsonObject info = *Framework::ParseJson(R"({"Format": "A4", "Scale": 500.0, "Adjustment": 0})").AsObject();
  Board.Project->Data().SetValue("scaleruler.items.my_plans_site_plan.png", info);
  Board.Show("3 - My_plans/2 - Site_plan.png", {{640, 360}, {900, 600}});
  UI::BoardItem& item = ShowRuler({640, 760});
  Board.Hands.Drag({500, 745}, {500, 400});
  Board.Rest();
  EXPECT_EQ(Model(item).SelectedScale(), "1:500");
}

TEST_F(Rulers, TakesNoSettingsForAllRulersForARecordOfThePlan) {
  Board.Project.Write("_meta.json", R"({"*": {"scaleruler": {"scales": "50!,100"}}})");
  ShowPlan({640, 360});
  UI::BoardItem& item = ShowRuler({640, 760});
  Board.Hands.Drag({500, 745}, {500, 400});
  Board.Rest();
  EXPECT_EQ(Model(item).SelectedScale(), "1:50");
}

TEST_F(Rulers, APictureShowsItsReadingThoughItIsDrawnOfACopy) {
  UI::BoardItem& plan = ShowPlan({640, 360});
  UI::BoardItem& item = ShowRuler({640, 760});
  Board.Hands.Drag({500, 745}, {500, 400});
  Board.Rest();
  const auto original = Core::UI::ItemInstance::From(item.Instance().Instance());
  for (const bool isPlanClosed : {false, true}) {
    if (isPlanClosed) plan.Instance().Data().Remove("board.position");
    const auto copy = std::make_shared<Core::UI::ItemInstance>(
        original->Item(), Core::UI::ItemInstanceSetup{original->Data().GetInternalStore(), "0", original->Id()},
        original->OwningProject());
    const auto picture = Core::UI::WorkspaceItemInstance::Create(copy, {}, /*renderOnly=*/true);
    WaitFor(picture->PrepareAsync());
    const auto view = picture->GetOrCreateExtensionView();
    EXPECT_NEAR(dynamic_cast<ScaleRulerViewModel&>(*view).RulerSize(), 21 * 420.0 / 600 * 100, 0.01) << isPlanClosed;
    picture->Close();
  }
}

}  // namespace
}  // namespace Ivra::Testing
