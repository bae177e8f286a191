#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorViewModel.h"

#include "Ivra.BasePlugin/Simulators/Amounts.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Sdk/Items/IPendingInput.h"

namespace Ivra::BasePlugin {
namespace {

// Of the project's data.
constexpr auto BudgetKey = "finance.budget";
constexpr auto SimulatedBudgetKey = "finance.simulatedBudget";  // The last that came from a simulator.

// Instance data.
constexpr auto CreditKey = "calculatorCredit";
constexpr auto FollowsBudgetKey = "calculatorFollowsBudget";  // Until somebody moves the amount.
constexpr auto InsuranceRateKey = "calculatorInsuranceRate";
constexpr auto RateKey = "calculatorRate";
constexpr auto DurationKey = "calculatorDuration";
constexpr auto AdditionalCostsRateKey = "additionalCostsRate";
constexpr auto InFineKey = "calculatorInFine";

}  // namespace

void LoanSimulatorViewModel::OnInitialize() {
  SimulatorViewModel::OnInitialize();
  const MetadataContainer& metadata = Instance().Metadata();
  MetadataContainer& data = Instance().Data();
  _loan.emplace(metadata);
  SetAdditionalCostsRateLabel(
      metadata.GetValue("simulator.additionalCostsRateLabel", Res::Get("LoanSimulator.AdditionalCosts")));
  SetShowInFineOption(!metadata.GetValue("simulator.hideInfine", false));
  SetHasAdditionalCostsRate(_loan->HasAdditionalCostsRate());

  _loan->SetCredit(data.GetValue(CreditKey, _loan->Credit()));
  _simulatedBudget.emplace(Instance().Project(), SimulatedBudgetKey);  // Before the budget, which asks it at a change.
  _budget.emplace(Instance().Project(), BudgetKey);
  const bool isNew = !data.HasValue(CreditKey);
  // Projects of older versions don't tell. There, every loan took the budget whenever it was shown.
  const bool hasBudget = isNew || _loan->Credit() == _budget->Amount();
  // A picture for an export stores nothing, and showing an old project doesn't change it.
  if (!IsStill()) data.AddInitialValue(FollowsBudgetKey, data.GetValue(FollowsBudgetKey, hasBudget));
  if (isNew || followsBudget()) takeBudget();
  if (!IsStill()) data.AddInitialValue(CreditKey, _loan->Credit());
  Listening += _budget->Changed.Subscribe([this] { onBudgetChanged(); });
  _loan->SetInsuranceRate(data.GetValue(InsuranceRateKey, _loan->InsuranceRate()));
  _loan->SetRate(data.GetValue(RateKey, _loan->Rate()));
  _loan->SetDuration(data.GetValue(DurationKey, _loan->Duration()));
  _loan->SetAdditionalCostsRate(data.GetValue(AdditionalCostsRateKey, _loan->AdditionalCostsRate()));
  _loan->InFine = data.GetValue(InFineKey, _loan->InFine);
  computePaymentSeries();
}

void LoanSimulatorViewModel::onBudgetChanged() {
  if (IsStill()) return;
  const auto budget = _budget->Amount();
  const bool isTyped = ProjectValue::IsAnswering() && budget && budget != _simulatedBudget->Get<double>();
  if (isTyped) _simulatedBudget->Remove();  // The same amount may be typed next.
  if (!followsBudget() && !(isTyped && isOnlyLoan())) return;
  takeBudget();
  Instance().Data().ChangeValue(CreditKey, _loan->Credit());
  Q_EMIT figuresChanged();
  computePaymentSeries();
}

void LoanSimulatorViewModel::StoreTypedBudget() {
  if (const auto project = Instance().Project()) Sdk::IPendingInput::StoreAll(*project, BudgetKey);
}

/// Not where another simulator has moved the budget: variants stay beside each other, also once there is none.
bool LoanSimulatorViewModel::followsBudget() const {
  const auto budget = _budget->Amount(), simulated = _simulatedBudget->Get<double>();
  return Instance().Data().GetValue(FollowsBudgetKey, false) && (budget ? budget != simulated : !simulated);
}

/// There are no variants that somebody compares.
bool LoanSimulatorViewModel::isOnlyLoan() const {
  const auto isLoan = [this](const auto& each) { return each->Item()->TypeId() == Instance().Item()->TypeId(); };
  return std::ranges::count_if(Instance().Project()->AllWorkspaceInstances(), isLoan) == 1;
}

/// Without one that can be lent, the amount is as at first, and not the last client's.
void LoanSimulatorViewModel::takeBudget() {
  _loan->SetCredit(Loan(Instance().Metadata()).Credit());
  if (const auto budget = _budget->Amount()) _loan->SetCredit(*budget);
}

void LoanSimulatorViewModel::computePaymentSeries() {
  QStringList series{Res::Get("Simupret.PayingOff"), Res::Get("Simupret.Interest"), Res::Get("Simupret.Insurance"),
                     Res::Get("Simupret.AdditionalCosts")};
  std::vector<DataPoint> points = PointsOverYears(_loan->Payments(), 12, _loan->Duration(), AverageOf);
  if (!HasAdditionalCostsRate()) {
    series.removeLast();
    for (DataPoint& point : points) point.Values.pop_back();
  }
  SetSeries(ColumnChart(series, points, ColumnGroupLayout::Stack));
}

SimulatorInput LoanSimulatorViewModel::Credit() const {
  return {_loan->Credit(), 0, _loan->CreditMaxValue, _loan->CreditTickFrequency, ShortAmountText(_loan->Credit())};
}

SimulatorInput LoanSimulatorViewModel::Duration() const {
  return {_loan->Duration(), _loan->DurationMinValue, _loan->DurationMaxValue, _loan->DurationTickFrequency,
          TextOf(_loan->Duration(), u"{0:0.##}")};
}

SimulatorInput LoanSimulatorViewModel::Rate() const {
  return {_loan->Rate() * RateUnits, 0, _loan->RateMaxValue * RateUnits, /*Step=*/5, TextOf(_loan->Rate(), u"{0:P2}")};
}

SimulatorInput LoanSimulatorViewModel::InsuranceRate() const {
  return {_loan->InsuranceRate() * RateUnits, 0, _loan->InsuranceRateMaxValue * RateUnits, /*Step=*/1,
          TextOf(_loan->InsuranceRate(), u"{0:P2}")};
}

SimulatorInput LoanSimulatorViewModel::AdditionalCostsRate() const {
  const double percent = _loan->AdditionalCostsRate() * 100;
  return {percent, _loan->AdditionalCostsRateMinValue * 100, _loan->AdditionalCostsRateMaxValue * 100,
          _loan->AdditionalCostsRateTickFrequency, TextOf(_loan->AdditionalCostsRate(), u"{0:P2}")};
}

SimulatorInput LoanSimulatorViewModel::MonthlyPayment() const {
  const double payment = std::round(_loan->MonthlyPayment());
  return {payment, 0, _loan->MonthlyPaymentMax(), _loan->MonthlyPaymentTickFrequency(), ShortAmountText(payment)};
}

QString LoanSimulatorViewModel::TotalCost() const { return AmountText(_loan->TotalCost()); }

void LoanSimulatorViewModel::SetCredit(double amount) {
  if (amount == _loan->Credit()) return;
  _loan->SetCredit(amount);
  storeCredit();
}

void LoanSimulatorViewModel::SetMonthlyPayment(double payment) {
  if (payment == std::round(_loan->MonthlyPayment())) return;
  _loan->SetMonthlyPayment(payment);
  storeCredit();
}

void LoanSimulatorViewModel::storeCredit() {
  const double budget = std::round(_loan->Credit());
  _simulatedBudget->Set(budget);
  _budget->Set(budget, AmountText(budget));
  Instance().Data().ChangeValue(FollowsBudgetKey, false);
  Store(CreditKey, _loan->Credit());
}

void LoanSimulatorViewModel::SetDuration(double years) {
  _loan->SetDuration(years);
  Store(DurationKey, _loan->Duration());
}

void LoanSimulatorViewModel::SetRate(double hundredths) {
  _loan->SetRate(hundredths / RateUnits);
  Store(RateKey, _loan->Rate());
}

void LoanSimulatorViewModel::SetInsuranceRate(double hundredths) {
  _loan->SetInsuranceRate(hundredths / RateUnits);
  Store(InsuranceRateKey, _loan->InsuranceRate());
}

void LoanSimulatorViewModel::SetAdditionalCostsRate(double percent) {
  _loan->SetAdditionalCostsRate(percent / 100);
  Store(AdditionalCostsRateKey, _loan->AdditionalCostsRate());
}

void LoanSimulatorViewModel::SetInFine(bool isInFine) {
  if (isInFine == InFine()) return;
  _loan->InFine = isInFine;
  Store(InFineKey, isInFine);
  computePaymentSeries();
}

}  // namespace Ivra::BasePlugin
