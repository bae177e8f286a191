#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorViewModel.h"

#include "Ivra.BasePlugin/Simulators/Amounts.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {
namespace {

// Instance data.
constexpr auto StartingDepositKey = "simulator.startingDeposit";
constexpr auto InterestRateKey = "simulator.interestRate";
constexpr auto SavingsTermKey = "simulator.savingsTerm";
constexpr auto RegularDepositKey = "simulator.regularDeposit";
constexpr auto DepositFrequencyKey = "simulator.depositFrequency";

}  // namespace

void SavingsPlanSimulatorViewModel::OnInitialize() {
  SimulatorViewModel::OnInitialize();
  const MetadataContainer& data = Instance().Data();
  _plan.emplace(Instance().Metadata());
  _plan->SetStartingDeposit(data.GetValue(StartingDepositKey, _plan->StartingDeposit()));
  _plan->SetInterestRate(data.GetValue(InterestRateKey, _plan->InterestRate()));
  _plan->SetSavingsTerm(data.GetValue<double>(SavingsTermKey, _plan->SavingsTerm()));
  _plan->SetRegularDeposit(data.GetValue(RegularDepositKey, _plan->RegularDeposit()));
  _plan->DepositFrequency = data.GetValue(DepositFrequencyKey, _plan->DepositFrequency);
  computeSavingsSeries();
}

void SavingsPlanSimulatorViewModel::computeSavingsSeries() {
  SetSeries(ColumnChart({Res::Get("SavingsSimulator.Capital"), Res::Get("SavingsSimulator.Interest")},
                        PointsOverYears(_plan->YearlyBalances(), 1, _plan->SavingsTerm(), LastOf),
                        ColumnGroupLayout::Stack));
}

SimulatorInput SavingsPlanSimulatorViewModel::StartingDeposit() const {
  return {_plan->StartingDeposit(), _plan->StartingDepositMinValue, _plan->StartingDepositMaxValue,
          _plan->StartingDepositTickFrequency, ShortAmountText(_plan->StartingDeposit())};
}

SimulatorInput SavingsPlanSimulatorViewModel::RegularDeposit() const {
  return {_plan->RegularDeposit(), _plan->RegularDepositMinValue, _plan->RegularDepositMaxValue,
          _plan->RegularDepositTickFrequency, ShortAmountText(_plan->RegularDeposit())};
}

SimulatorInput SavingsPlanSimulatorViewModel::InterestRate() const {
  return {_plan->InterestRate() * RateUnits, _plan->InterestRateMinValue * RateUnits,
          _plan->InterestRateMaxValue * RateUnits, /*Step=*/5, TextOf(_plan->InterestRate() * 100, u"{0:F} %")};
}

SimulatorInput SavingsPlanSimulatorViewModel::SavingsTerm() const {
  const auto count = [](int years) { return static_cast<double>(years); };
  return {count(_plan->SavingsTerm()), count(_plan->SavingsTermMinValue), count(_plan->SavingsTermMaxValue),
          count(_plan->SavingsTermTickFrequency), QString::number(_plan->SavingsTerm())};
}

QString SavingsPlanSimulatorViewModel::FinalBalance() const { return AmountText(_plan->FinalBalance()); }

void SavingsPlanSimulatorViewModel::SetStartingDeposit(double amount) {
  _plan->SetStartingDeposit(amount);
  Store(StartingDepositKey, _plan->StartingDeposit());
}

void SavingsPlanSimulatorViewModel::SetRegularDeposit(double amount) {
  _plan->SetRegularDeposit(amount);
  Store(RegularDepositKey, _plan->RegularDeposit());
}

void SavingsPlanSimulatorViewModel::SetSavingsTerm(double years) {
  _plan->SetSavingsTerm(years);
  Store(SavingsTermKey, _plan->SavingsTerm());
}

void SavingsPlanSimulatorViewModel::SetInterestRate(double hundredths) {
  _plan->SetInterestRate(hundredths / RateUnits);
  Store(InterestRateKey, _plan->InterestRate());
}

void SavingsPlanSimulatorViewModel::SetDepositFrequency(int frequency) {
  if (frequency == DepositFrequency()) return;
  _plan->DepositFrequency = static_cast<DepositFrequencyType>(frequency);
  Store(DepositFrequencyKey, ToJson(_plan->DepositFrequency));
  computeSavingsSeries();
}

}  // namespace Ivra::BasePlugin
