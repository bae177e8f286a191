#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Form/FormPlugin.h"
#include "Ivra.BasePlugin/Simulators/Amounts.h"
#include "Ivra.BasePlugin/Simulators/ColumnChart.h"
#include "Ivra.BasePlugin/Simulators/Loan/Loan.h"
#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorPlugin.h"
#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorViewModel.h"
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlan.h"
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorPlugin.h"
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorViewModel.h"
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

MetadataContainer Settings(const char* json) { return MetadataContainer(*Framework::ParseJson(json).AsObject()); }

// The expected payments and balances were computed by a spreadsheet's PMT and FV.

TEST(Loan, PaymentsAreThoseOfASpreadsheet) {
  const struct {
    double Amount, Years, Rate, Payment;
  } cases[] = {{200'000, 20, 0.0275, 1084.3326},
               {800'000, 30, 0.05, 4294.5730},
               {500'000, 100, 0.0001, 418.7552},
               {12'345, 2.6, 0.0415, 418.0866},
               {8'400, 7, 0, 100}};
  for (const auto& c : cases) {
    Loan loan(Settings("{}"));
    loan.SetInsuranceRate(0);
    loan.SetDuration(c.Years);
    loan.SetRate(c.Rate);
    loan.SetCredit(c.Amount);
    EXPECT_NEAR(loan.MonthlyPayment(), c.Payment, 0.0001) << c.Amount;
    loan.SetCredit(1);
    loan.SetMonthlyPayment(c.Payment);
    EXPECT_NEAR(loan.Credit(), c.Amount, 0.1);
  }
}

TEST(Loan, ItsMonthsAddUpToTheAmountAndTheCost) {
  // From a table of all months, each with the interest on what the last one left.
  const struct {
    double Amount;
    int Months;
    double Rate, InsuranceRate, CostsRate;
    bool InFine;
    double Payment, Cost, Repaid, Interest;
  } cases[] = {{260'000, 300, 0.0275, 0.0035, 0, false, 1'275.24, 122'572.47, 260'000, 99'822.47},
               {237'500, 240, 0.0275, 0.0035, 0, false, 1'356.92, 88'159.79, 237'500, 71'534.79},
               {10'000, 1, 0.05, 0, 0.01, false, 10'141.67, 141.67, 10'000, 41.67},
               {12'000, 30, 0, 0, 0, false, 400, 0, 12'000, 0},
               {150'000, 120, 0.04, 0.003, 0.02, true, 562.50, 67'500, 0, 60'000}};
  for (const auto& c : cases) {
    Loan loan(Settings("{}"));
    loan.SetCredit(c.Amount);
    loan.SetDuration(c.Months / 12.0);
    loan.SetRate(c.Rate);
    loan.SetInsuranceRate(c.InsuranceRate);
    loan.SetAdditionalCostsRate(c.CostsRate);
    loan.InFine = c.InFine;
    EXPECT_NEAR(loan.MonthlyPayment(), c.Payment, 0.005) << c.Amount;
    EXPECT_NEAR(loan.TotalCost(), c.Cost, 0.005) << c.Amount;
    std::vector<double> sums(4);
    for (const std::vector<double>& month : loan.Payments())
      for (size_t i = 0; i < sums.size(); ++i) sums[i] += month[i];
    EXPECT_NEAR(sums[0], c.Repaid, 0.005) << c.Amount;
    EXPECT_NEAR(sums[1], c.Interest, 0.005) << c.Amount;
    EXPECT_NEAR(sums[0] + sums[1] + sums[2] + sums[3], c.Cost + (c.InFine ? 0 : c.Amount), 0.005) << c.Amount;
  }
}

TEST(Loan, AChosenPaymentIncludesInsuranceAndCosts) {
  Loan loan(Settings("{}"));
  loan.SetAdditionalCostsRate(0.1);
  for (const double payment : {4'000.0, 0.0, 1'500.0}) {
    loan.SetMonthlyPayment(payment);
    EXPECT_NEAR(loan.MonthlyPayment(), payment, 1e-6);
    loan.SetCredit(300'000);
  }
  loan.InFine = true;
  for (const auto set : {&Loan::SetRate, &Loan::SetInsuranceRate, &Loan::SetAdditionalCostsRate}) (loan.*set)(0);
  loan.SetMonthlyPayment(100);
  EXPECT_EQ(loan.Credit(), 300'000) << "no amount has that payment";
}

TEST(Loan, BeginsAtAWholeNumberOfSteps) {
  const struct {
    double Most, Step, First;
  } cases[] = {{800'000, 5'000, 200'000}, {790'000, 5'000, 195'000}, {1.2, 0.1, 0.3}};
  for (const auto& c : cases) {
    MetadataContainer settings;
    settings.SetValue("simulator.creditMaxValue", c.Most);
    settings.SetValue("simulator.creditTickFrequency", c.Step);
    EXPECT_NEAR(Loan(settings).Credit(), c.First, 1e-9);
  }
}

TEST(Loan, BeginsWithTheValuesOfItsSettings) {
  const Loan far(Settings(R"({"simulator": {"creditDefaultValue": 950000, "durationDefaultValue": 35,
      "rateDefaultValue": "6.5%", "insuranceRateDefaultValue": "0.8%"}})"));
  EXPECT_EQ(far.Credit(), 950'000);
  EXPECT_EQ(far.Duration(), 35);
  EXPECT_EQ(far.Rate(), 0.065);
  EXPECT_EQ(far.RateMaxValue, 0.065);
  EXPECT_EQ(far.InsuranceRate(), 0.008);
  EXPECT_EQ(Loan(Settings(R"({"simulator": {"durationDefaultValue": 2.5}})")).Duration(), 2.5);
  EXPECT_EQ(Loan(Settings(R"({"simulator": {"rateMaxValue": "4%", "rateDefaultValue": "6%"}})")).Rate(), 0.04);
  EXPECT_EQ(SavingsPlan(Settings(R"({"simulator": {"savingsTermDefaultValue": 40}})")).SavingsTerm(), 40);
}

TEST(Loan, NonsenseInSettingsAndProjectsIsNotBelieved) {
  Loan loan(Settings(R"({"simulator": {"creditMaxValue": "inf", "creditTickFrequency": 0, "durationMinValue": 0,
      "durationMaxValue": 1000000, "durationTickFrequency": -1, "rateMaxValue": "4%", "rateDefaultValue": "nan",
      "creditDefaultValue": -5}})"));
  EXPECT_EQ(loan.Credit(), 0);
  EXPECT_EQ(loan.CreditTickFrequency, 5'000);
  EXPECT_EQ(loan.DurationMinValue, 5);
  EXPECT_EQ(loan.DurationMaxValue, 100);
  EXPECT_EQ(loan.RateMaxValue, 0.04);
  loan.SetCredit(100'000);
  for (const double years : {0.0, -3.0, std::nan(""), 1e-300, 1e9}) {
    loan.SetDuration(years);
    EXPECT_TRUE(std::isfinite(loan.TotalCost())) << years;
    EXPECT_LE(loan.Payments().size(), 1'200) << years;
  }
}

TEST(SavingsPlan, BalancesAreThoseOfASpreadsheet) {
  using enum DepositFrequencyType;
  const struct {
    double Start, Deposit;
    DepositFrequencyType Frequency;
    double Rate;
    int Years;
    double Balance;
  } cases[] = {{200'000, 10, Month, 0.0275, 20, 349'627.44},
               {0, 100, Month, 0.12, 1, 1'268.25},
               {5'000, 1'500, Quarter, 0.1, 10, 114'529.15},
               {0, 1'000, Year, 0.03, 27, 40'709.63},
               {1'000, 50, Month, 0, 2, 2'200}};
  for (const auto& c : cases) {
    SavingsPlan plan(Settings("{}"));
    plan.SetStartingDeposit(c.Start);
    plan.SetRegularDeposit(c.Deposit);
    plan.DepositFrequency = c.Frequency;
    plan.SetInterestRate(c.Rate);
    plan.SetSavingsTerm(c.Years);
    EXPECT_EQ(plan.FinalBalance(), c.Balance);
    const std::vector<double> last = plan.YearlyBalances().back();
    EXPECT_NEAR(last[0] + last[1], c.Balance, 0.001);
  }
}

TEST(SavingsPlan, FrequenciesAreReadInTwoLanguages) {
  using enum DepositFrequencyType;
  const struct {
    const char* Text;
    int PaymentsInAYear;
  } cases[] = {{"Quarter", 4}, {"quarter", 12}, {"TRIMESTRE", 4}, {"an", 1},
               {"Année", 1},   {"1", 4},        {"7", 1},         {"?", 12}};
  for (const auto& c : cases) {
    MetadataContainer settings;
    settings.SetValue("simulator.depositFrequencyDefault", QString(c.Text));
    SavingsPlan plan(settings);
    plan.SetStartingDeposit(0);
    plan.SetInterestRate(0);
    plan.SetSavingsTerm(1);
    EXPECT_EQ(plan.FinalBalance(), 10 * c.PaymentsInAYear) << c.Text;
  }
}

TEST(ColumnChart, AScaleEndsAtARoundNumber) {
  const struct {
    double Highest, Maximum;
    int Steps;
    std::vector<qint64> Labels;
  } cases[] = {{1'234, 1'400, 7, {1'400, 1'200, 1'000, 800, 600, 400, 200}},
               {458.33, 500, 10, {500, 450, 400, 350, 300, 250, 200, 150, 100, 50}},
               {1'000, 1'000, 5, {1'000, 800, 600, 400, 200}},
               {1'001, 1'200, 6, {1'200, 1'000, 800, 600, 400, 200}},
               {7.3, 7.5, 3, {6, 4, 2}},
               {0.017, 0.018, 9, {}}};
  for (const auto& c : cases) {
    const ChartScale scale(c.Highest);
    EXPECT_NEAR(scale.Maximum, c.Maximum, 1e-9 * c.Maximum);
    EXPECT_EQ(scale.Steps, c.Steps) << c.Highest;
    EXPECT_EQ(scale.Labels(), c.Labels) << c.Highest;
  }
}

TEST(ColumnChart, BarsOfAllLayoutsAreMeasuredAgainstTheScale) {
  const std::vector<DataPoint> points{{"2027", {300, 100}}, {"2028", {0, 800}}};
  const struct {
    ColumnGroupLayout Layout;
    QRectF Second;  // The first group's second bar.
    const char* FirstLegend;
  } cases[] = {{ColumnGroupLayout::Overlap, {0.05, 0.875, 0.4, 0.125}, "a"},
               {ColumnGroupLayout::Cluster, {0.25, 0.875, 0.2, 0.125}, "a"},
               {ColumnGroupLayout::Stack, {0.05, 0.5, 0.4, 0.125}, "b"}};
  for (const auto& c : cases) {
    const ColumnChart chart({"a", "b"}, points, c.Layout);
    ASSERT_EQ(chart.Bars.size(), 3) << "a value of 0 has no bar";
    const QRectF bar = chart.Bars[1].Place;
    EXPECT_NEAR(bar.x(), c.Second.x(), 1e-9);
    EXPECT_NEAR(bar.y(), c.Second.y(), 1e-9);
    EXPECT_NEAR(bar.width(), c.Second.width(), 1e-9);
    EXPECT_NEAR(bar.height(), c.Second.height(), 1e-9);
    EXPECT_EQ(chart.Legends.front().Caption, c.FirstLegend);
    EXPECT_NEAR(chart.ScaleValues.front().Position, 0, 1e-9);
  }
}

TEST(ColumnChart, SavingsAreThoseAtTheEndOfAColumnsYears) {
  const ManualClock clock;  // In 2024.
  const struct {
    int Years;
    std::vector<QString> Categories;
    double First, Last;
  } cases[] = {{0, {"2024"}, 200'000, 200'000},
               {3, {"2024", "2025", "2026"}, 200'120, 200'360},
               {27, {"2024–28", "2029–33", "2034–38", "2039–43", "2044–48", "2049–50"}, 200'600, 203'240}};
  for (const auto& c : cases) {
    SavingsPlan plan(Settings("{}"));
    plan.SetSavingsTerm(c.Years);
    const std::vector<DataPoint> points = PointsOverYears(plan.YearlyBalances(), 1, c.Years, LastOf);
    std::vector<QString> categories;
    for (const DataPoint& point : points) categories.push_back(point.Category);
    EXPECT_EQ(categories, c.Categories);
    EXPECT_EQ(points.front().Values[0], c.First) << c.Years;
    EXPECT_EQ(points.back().Values[0], c.Last) << c.Years;
    EXPECT_NEAR(points.back().Values[0] + points.back().Values[1], plan.FinalBalance(), 0.001) << c.Years;
  }
}

TEST(Amounts, AreShortAndInTheUniversesCurrency) {
  const struct {
    const char* Culture;
    double Amount;
    const char* Text;
  } cases[] = {{"en-US", 9'999, "$9,999"},        {"en-US", 10'000, "$10K"},           {"en-US", 12'345.6, "$12.3K"},
               {"en-US", 2'500'000, "$2.5M"},     {"en-US", -20'000, "$-20K"},         {"en-US", 1.2345e9, "$1.235B"},
               {"fr-FR", 250'000, "250K\u00A0€"}, {"fr-FR", 237'500, "237,5K\u00A0€"}, {"fr-FR", 899.5, "900\u00A0€"}};
  for (const auto& c : cases) {
    Res::SetCurrentCulture(c.Culture);
    EXPECT_EQ(ShortAmountText(c.Amount), c.Text);
  }
  Res::ResetCurrentCulture();
}

TEST(Loans, BesideEachOtherKeepTheirAmounts) {
  ServedProject project;
  project.Register<LoanSimulatorPlugin>();
  project.Write("House.simupret/_meta.json", "{}");
  const auto loan = [&](int place) -> LoanSimulatorViewModel& {
    const auto shown = std::dynamic_pointer_cast<WorkspaceItemInstance>(project->AllWorkspaceInstances().at(place));
    WaitFor(shown->PrepareAsync());
    return dynamic_cast<LoanSimulatorViewModel&>(*shown->GetOrCreateExtensionView());
  };
  const auto amounts = [&] { return std::array{loan(0).Credit().Value, loan(1).Credit().Value}; };

  project->Data().SetValue("finance.budget.json", QString(R"({"value": 150000, "valueString": "150,000 €"})"));
  project.Show("House.simupret");
  project.Show("House.simupret");
  EXPECT_EQ(amounts(), (std::array{150'000.0, 150'000.0}));
  loan(1).SetMonthlyPayment(1'000);
  const double chosen = loan(1).Credit().Value;
  EXPECT_EQ(amounts(), (std::array{150'000.0, chosen}));
  const auto holdsWork = [&](int place) {
    return Core::UI::HoldsWork(*project->AllWorkspaceInstances().at(place)->Instance());
  };
  EXPECT_EQ(project->Data().GetValue("finance.budget", 0.0), std::round(chosen));
  EXPECT_EQ(project->Data().GetValue("finance.budget.valueString", ""), AmountText(chosen)) << "for reports";

  for (const double asked : {310'000.0, 320'000.0}) {
    project.SaveAndReopen();
    EXPECT_EQ(loan(1).MonthlyPayment().Value, 1'000);
    EXPECT_EQ(amounts()[1], chosen);
    EXPECT_FALSE(project->ModifiedSinceLastSave());
    project->Data().SetValue("finance.budget", asked);  // As a form does.
    EXPECT_EQ(amounts(), (std::array{asked, chosen})) << "nobody has moved the first";
    EXPECT_EQ(std::pair(holdsWork(0), holdsWork(1)), std::pair(false, true)) << "what somebody chose is asked for";
  }

  const auto first = project->AllWorkspaceInstances().front();
  project->RemoveFromWorkspace(first);
  project->Data().SetValue("finance.budget", 330'000.0);
  const auto picture =
      Core::UI::WorkspaceItemInstance::Create(Core::UI::ItemInstance::From(first->Instance()), {}, /*renderOnly=*/true);
  WaitFor(picture->PrepareAsync());
  EXPECT_EQ(dynamic_cast<LoanSimulatorViewModel&>(*picture->GetOrCreateExtensionView()).Credit().Value, 330'000);
  picture->Close();
  project->GetOrCreateWorkspaceInstance(first->Instance(), {});
  EXPECT_EQ(amounts(), (std::array{chosen, 330'000.0})) << "it was closed meanwhile";
}

TEST(Loans, KeepTheirAmountsAlsoWhereOneIsShownAfterTheOther) {
  ServedProject project;
  project.Register<LoanSimulatorPlugin>();
  project.Write("House.simupret/_meta.json", "{}");
  const auto view = [](const std::shared_ptr<WorkspaceItemInstance>& loan) -> LoanSimulatorViewModel& {
    return dynamic_cast<LoanSimulatorViewModel&>(*loan->GetOrCreateExtensionView());
  };
  const auto first = project.Show("House.simupret");
  view(first).SetCredit(150'000);
  project->RemoveFromWorkspace(first);
  const auto second = project.Show("House.simupret");
  ProjectValue(project.Get(), "finance.budget").Set(180'000);
  EXPECT_EQ(view(second).Credit().Value, 180'000);
  project->RemoveFromWorkspace(second);
  const auto again = project->GetOrCreateWorkspaceInstance(first->Instance(), {});
  EXPECT_EQ(view(WorkspaceItemInstance::From(again)).Credit().Value, 150'000);
}

TEST(Loans, ReadABudgetThatIsTypedAsAText) {
  ServedProject project;
  project.Register<LoanSimulatorPlugin>();
  project.Write("House.simupret/_meta.json", "{}");
  const auto loan = project.Show("House.simupret");
  const auto& view = dynamic_cast<LoanSimulatorViewModel&>(*loan->GetOrCreateExtensionView());
  const double first = view.Credit().Value;
  const struct {
    const char *Culture, *Text;
    double Amount;
  } cases[] = {{"de-DE", "250.000", 250'000},    {"de-DE", "€ 250.000,50", 250'000.5},
               {"fr-FR", "250.000", 250'000},    {"en-US", "$250,000.50", 250'000.5},
               {"en-US", "250000.5", 250'000.5}, {"de-CH", "250'000.-", 250'000},
               {"de-DE", "250.000,-", 250'000},  {"en-US", "250K", first}};
  for (const auto& c : cases) {
    Res::SetCurrentCulture(c.Culture);
    ProjectValue(project.Get(), "finance.budget").Set(QString(c.Text));
    EXPECT_EQ(view.Credit().Value, c.Amount) << c.Culture << ' ' << c.Text;
  }
  Res::ResetCurrentCulture();
}

struct Simulators : testing::Test {
  Simulators() {
    Board.Project.Register<LoanSimulatorPlugin>();
    Board.Project.Register<SavingsPlanSimulatorPlugin>();
    Board.Project.Write("House.simupret/_meta.json", "{}");
    Board.Project.Write("Pension.simuinvest/_meta.json", "{}");
  }
  UI::BoardItem& Show(const QString& path, QPointF centre = {640, 400}) {
    UI::BoardItem& item = Board.Show(path, {centre, {1100, 600}});
    Board.Rest();
    return item;
  }
  template <class ViewModel>
  ViewModel& Model(UI::BoardItem& item) {
    return dynamic_cast<ViewModel&>(*item.Instance().ExtensionView());
  }
  MetadataContainer& Shared() { return Board.Project->Data(); }

  OpenBoard Board{{1280, 800}};
};

TEST_F(Simulators, HoldWorkOnceAFigureHasChanged) {
  UI::BoardItem& item = Show("House.simupret");
  Board.Hands.Tap("Additional costs: less");
  EXPECT_FALSE(Core::UI::HoldsWork(*item.Instance().Instance())) << "they are 0";
  Board.Hands.Tap("Additional costs: more");
  EXPECT_TRUE(Core::UI::HoldsWork(*item.Instance().Instance()));
}

TEST_F(Simulators, SeveralFingersMoveSlidersAndNotTheItem) {
  UI::BoardItem& item = Show("House.simupret");
  auto& loan = Model<LoanSimulatorViewModel>(item);
  const QPointF centre = item.Geometry().Center;
  const ColumnChart before = loan.Series();
  const QPointF amount = Board.Hands.CentreOf("Amount"), years = Board.Hands.CentreOf("Duration in years");
  Board.Hands.Press(1, amount);
  Board.Hands.Press(2, years);
  Board.Hands.Slide({{1, amount + QPointF(60, 30)}, {2, years - QPointF(60, 40)}});
  EXPECT_GT(loan.Credit().Value, 400'000);
  EXPECT_LT(loan.Duration().Value, 17);
  EXPECT_EQ(loan.Series(), before) << "the chart waits for the release";
  Board.Hands.Lift(1);
  EXPECT_NE(loan.Series(), before);
  Board.Hands.Lift(2);
  Board.Rest();
  EXPECT_EQ(item.Geometry().Center, centre);
  EXPECT_EQ(Shared().GetValue("finance.budget", 0.0), loan.Credit().Value);

  const ColumnChart released = loan.Series();
  const double credit = loan.Credit().Value;
  Board.Hands.Tap("Amount: more");
  EXPECT_EQ(loan.Credit().Value, credit + 5'000);
  EXPECT_NE(loan.Series(), released);
  Board.Hands.SavePicture("loan");
}

TEST_F(Simulators, OfAnOlderProjectFollowTheBudgetOnlyWhereTheyHaveIt) {
  Shared().SetValue("finance.budget", 260'000.0);
  std::vector<LoanSimulatorViewModel*> loans;
  for (const double amount : {237'500.0, 260'000.0})
    loans.push_back(&Model<LoanSimulatorViewModel>(
        Board.Show("House.simupret", {{640, 400}, {1100, 600}}, {{"calculatorCredit", amount}})));
  Shared().SetValue("finance.budget", 300'000.0);
  EXPECT_EQ(loans[0]->Credit().Value, 237'500);
  EXPECT_EQ(loans[1]->Credit().Value, 300'000);
  loans[1]->SetCredit(310'000);
  Shared().SetValue("finance.budget", 320'000.0);
  EXPECT_EQ(loans[1]->Credit().Value, 310'000);
}

TEST_F(Simulators, AClientWithoutABudgetSeesNothingOfTheLastOnes) {
  const double first = Model<LoanSimulatorViewModel>(Show("House.simupret")).Credit().Value;
  const auto& closed =
      Model<LoanSimulatorViewModel>(Board.Show("House.simupret", {{640, 400}, {1100, 600}},
                                               {{"calculatorCredit", 260'000.0}, {"calculatorFollowsBudget", true}}));
  EXPECT_EQ(closed.Credit().Value, first) << "it was closed while the budget went";
  for (const Json& none : {Json(), Json(-5)}) {
    Shared().SetValue("finance.budget", 260'000.0);
    ASSERT_EQ(closed.Credit().Value, 260'000);
    Shared().SetValue("finance.budget", none);
    EXPECT_EQ(closed.Credit().Value, first);
  }

  Shared().SetValue("finance.budget", 260'000.0);
  Model<LoanSimulatorViewModel>(Show("House.simupret")).SetCredit(300'000);
  Shared().Remove("finance.budget");
  EXPECT_EQ(closed.Credit().Value, 260'000) << "a variant";
  Shared().SetValue("finance.budget", 320'000.0);
  Shared().Remove("finance");
  EXPECT_EQ(closed.Credit().Value, first);
}

TEST_F(Simulators, ALoanReckonsWithTheBudgetThatAFingerHasLeftInAForm) {
  Board.Project.Register<FormPlugin>();
  Board.Project.Write("Wishes.form/_questions.xml",
                      R"(<form><input type="number" text="Budget" valuekey="finance.budget"/></form>)");
  Board.Project->RemoveFromWorkspace(Show("House.simupret").Instance().shared_from_this());  // It is in the history.
  const auto& loan = Model<LoanSimulatorViewModel>(Board.Show("House.simupret", {{330, 400}, {640, 349}}));
  Board.Show("Wishes.form", {{980, 400}, {500, 500}});
  Board.Rest();
  const auto type = [&](const char* budget) {
    Board.Hands.Tap("Budget");
    Board.Hands.Key(Qt::Key_A, Qt::ControlModifier);
    Board.Hands.Type(budget);
  };
  type("250000");
  EXPECT_NE(loan.Credit().Value, 250'000) << "half a number could hide other questions";
  Board.Hands.Tap("Amount: more");
  EXPECT_EQ(loan.Credit().Value, 255'000);
  EXPECT_EQ(Shared().GetValue("finance.budget", 0.0), 255'000);
  type("300000");
  Board.Hands.Tap("Amount: more");
  EXPECT_EQ(loan.Credit().Value, 305'000) << "it was moved before";
  for (const double budget : {300'000.0, 305'000.0}) {
    ProjectValue(Board.Project.Get(), "finance.budget").Set(budget);  // As a form does.
    EXPECT_EQ(loan.Credit().Value, budget) << "also what a loan has set once";
  }
  Shared().SetValue("finance.budget", 200'000.0);
  EXPECT_EQ(loan.Credit().Value, 305'000) << "a web page may do so whenever it is loaded";
  Board.Hands.Tap("Amount");
  EXPECT_NEAR(loan.Credit().Value, 400'000, 5'000) << "the slider came later";
  EXPECT_EQ(Shared().GetValue("finance.budget", 0.0), loan.Credit().Value);
}

TEST_F(Simulators, APictureShowsItsOwnAmountAndWritesNothing) {
  const auto loan = Board.Project.Show("House.simupret", {{"calculatorCredit", 120'000.0}});
  Shared().SetValue("finance.budget", 300'000.0);
  Board.Project->MarkUnmodified();
  const auto picture =
      Core::UI::WorkspaceItemInstance::Create(Core::UI::ItemInstance::From(loan->Instance()), {}, /*renderOnly=*/true);
  WaitFor(picture->PrepareAsync());
  EXPECT_EQ(dynamic_cast<LoanSimulatorViewModel&>(*picture->GetOrCreateExtensionView()).Credit().Value, 120'000);
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
  picture->Close();
}

TEST_F(Simulators, ASliderStopsAtRoundAmountsWhereverItBegins) {
  auto& savings = Model<SavingsPlanSimulatorViewModel>(Show("Pension.simuinvest"));
  Board.Hands.Tap("Regular deposit");
  EXPECT_GT(savings.RegularDeposit().Value, 5'000);
  EXPECT_EQ(std::fmod(savings.RegularDeposit().Value, 100), 0) << "though the least is 10";
  savings.SetRegularDeposit(30'000);
  Board.Hands.Tap("Regular deposit: more");
  EXPECT_EQ(savings.RegularDeposit().Value, 30'000) << "though the most is 20,000";
}

TEST_F(Simulators, AChartHasAllLinesOfItsScaleWhateverItsSize) {
  for (const double width : {1100, 730, 610, 470}) {
    const UI::BoardItem& item = Board.Show("House.simupret", {{640, 400}, {width, width * 6 / 11}});
    Board.Rest();
    const auto& chart = dynamic_cast<LoanSimulatorViewModel&>(*item.Instance().ExtensionView()).Series();
    const QImage picture = Board.Hands.Picture();
    for (const ChartLabel& value : chart.ScaleValues) {
      const QQuickItem& label = *Board.Hands.Find(value.Text);
      const QRectF place = label.mapRectToScene(label.boundingRect());
      const int x = qRound(place.right() + 12 * width / 1100), y = qRound(place.center().y());
      const auto lightness = [&](int down) { return picture.pixelColor(x, y + down).lightness(); };
      EXPECT_LT(std::min({lightness(-1), lightness(0), lightness(1)}), lightness(4)) << width << ' ' << y;
    }
    Board.Project->RemoveFromWorkspace(item.Instance().shared_from_this());
    Board.Rest();
  }
}

TEST_F(Simulators, EachInstanceHasItsOwnSavings) {
  UI::BoardItem& first = Show("Pension.simuinvest");
  Model<SavingsPlanSimulatorViewModel>(first).SetInterestRate(275);
  Model<SavingsPlanSimulatorViewModel>(first).SetSavingsTerm(10);
  UI::BoardItem& second = Show("Pension.simuinvest");
  EXPECT_EQ(Model<SavingsPlanSimulatorViewModel>(second).SavingsTerm().Value, 20);
  Board.Hands.Tap("Every year");
  EXPECT_EQ(Model<SavingsPlanSimulatorViewModel>(second).DepositFrequency(), 2);
  EXPECT_EQ(second.Instance().Data().GetValue("simulator.depositFrequency", ""), "Year");
  EXPECT_EQ(Model<SavingsPlanSimulatorViewModel>(first).DepositFrequency(), 0);
  Board.Hands.SavePicture("savings");
}

}  // namespace
}  // namespace Ivra::Testing
