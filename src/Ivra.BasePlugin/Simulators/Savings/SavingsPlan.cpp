#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlan.h"

#include <cmath>

#include "Ivra.BasePlugin/Simulators/Amounts.h"

namespace Ivra::BasePlugin {
namespace {

constexpr double HighestInterestRate = 0.1;
constexpr double LeastRegularDeposit = 10;

/// English names as they are stored, their numbers, or French words in any letter case.
DepositFrequencyType FrequencyOf(const QString& text) {
  using enum DepositFrequencyType;
  bool isNumber = false;
  if (const int number = text.toInt(&isNumber); isNumber) return static_cast<DepositFrequencyType>(number);
  for (const DepositFrequencyType frequency : {Month, Quarter, Year})
    if (text == NameOf(frequency)) return frequency;
  const QString word = text.toLower();
  return word == "trimestre" ? Quarter : word == "année" || word == "an" ? Year : Month;
}

}  // namespace

SavingsPlan::SavingsPlan(const MetadataContainer& metadata) {
  const auto read = [&](const char* key, double fallback, double most, double least = 0) {
    return Checked(metadata.GetValue(key, fallback), fallback, most, least);
  };
  const auto readYears = [&](const char* key, int fallback, int least = 0) {
    return static_cast<int>(read(key, fallback, MostYears, least));
  };
  const auto rate = [&](const char* key, double fallback) {
    return Checked(metadata.GetRelativeValue(key, 1, fallback), fallback, HighestInterestRate);
  };

  StartingDepositMaxValue = read("simulator.startingDepositMaxValue", 800'000, MostMoney);
  StartingDepositMinValue = read("simulator.startingDepositMinValue", 0, MostMoney);
  StartingDepositTickFrequency = read("simulator.startingDepositTickFrequency", 5'000, MostMoney, LeastStep);
  // A plan with a least deposit begins with that.
  const double deposit = Cut(StartingDepositMaxValue / 4, StartingDepositTickFrequency);
  _startingDeposit =
      std::max(StartingDepositMinValue,
               std::min(read("simulator.startingDepositMinValue", deposit, MostMoney), StartingDepositMaxValue));

  SavingsTermMinValue = readYears("simulator.savingsTermMinValue", 0);
  SavingsTermMaxValue =
      readYears("simulator.savingsTermMaxValue", std::max(30, readYears("simulator.savingsTermDefaultValue", 0)));
  SavingsTermTickFrequency = readYears("simulator.savingsTermTickFrequency", 1, 1);
  const int term = 2 * SavingsTermMaxValue / 3 / SavingsTermTickFrequency * SavingsTermTickFrequency;
  _savingsTerm = std::max(SavingsTermMinValue,
                          std::min(readYears("simulator.savingsTermDefaultValue", term), SavingsTermMaxValue));

  InterestRateMaxValue = rate("simulator.interestRateMaxValue", HighestInterestRate);
  InterestRateMinValue = rate("simulator.interestRateMinValue", 0);
  _interestRate = std::max(InterestRateMinValue,
                           std::min(rate("simulator.interestRateDefaultValue", 0.0275), InterestRateMaxValue));

  RegularDepositMaxValue = read("simulator.regularDepositMaxValue", 20'000, MostMoney);
  RegularDepositMinValue = std::max(LeastRegularDeposit, read("simulator.regularDepositMinValue", 10, MostMoney));
  RegularDepositTickFrequency = read("simulator.regularDepositTickFrequency", 100, MostMoney, LeastStep);
  _regularDeposit = std::min(RegularDepositMinValue, RegularDepositMaxValue);

  DepositFrequency = FrequencyOf(metadata.GetValue("simulator.depositFrequencyDefault", "Month"));
}

void SavingsPlan::SetStartingDeposit(double amount) { _startingDeposit = Checked(amount, _startingDeposit, MostMoney); }
void SavingsPlan::SetRegularDeposit(double amount) { _regularDeposit = Checked(amount, _regularDeposit, MostMoney); }
void SavingsPlan::SetSavingsTerm(double years) {
  _savingsTerm = static_cast<int>(Checked(years, _savingsTerm, MostYears));
}
void SavingsPlan::SetInterestRate(double rate) { _interestRate = Checked(rate, _interestRate, 1); }

int SavingsPlan::periodsPerYear() const {
  return DepositFrequency == DepositFrequencyType::Month     ? 12
         : DepositFrequency == DepositFrequencyType::Quarter ? 4
                                                             : 1;
}

double SavingsPlan::ComputeBalance(int periods) const {
  const double rate = _interestRate / periodsPerYear();
  const double growth = std::expm1(periods * std::log1p(rate));  // Keeps its digits for small rates.
  const double deposits = rate > 0 ? growth / rate : periods;
  return std::round((_startingDeposit * (1 + growth) + _regularDeposit * deposits) * 100) / 100;
}

std::vector<std::vector<double>> SavingsPlan::YearlyBalances() const {
  if (_savingsTerm == 0) return {{_startingDeposit, 0}};
  std::vector<std::vector<double>> balances;
  for (int year = 1; year <= _savingsTerm; ++year) {
    const int periods = year * periodsPerYear();
    const double deposited = _startingDeposit + periods * _regularDeposit;
    balances.push_back({deposited, ComputeBalance(periods) - deposited});
  }
  return balances;
}

}  // namespace Ivra::BasePlugin
