#pragma once
#include <vector>

#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::BasePlugin {

/// How often a savings plan is paid into, and its interest is added. Any other number counts as `Year`.
enum class DepositFrequencyType { Month, Quarter, Year };
constexpr auto NamesOf(DepositFrequencyType) {
  using enum DepositFrequencyType;
  return EnumNames<DepositFrequencyType>({{Month, "Month"}, {Quarter, "Quarter"}, {Year, "Year"}});
}

/// How savings grow. The term is in years, the rate a fraction a year. The sliders' ranges and the first values come
/// from the item's metadata.
class SavingsPlan {
 public:
  explicit SavingsPlan(const Core::MetadataContainer& metadata);

  double StartingDepositMinValue, StartingDepositMaxValue, StartingDepositTickFrequency;
  double RegularDepositMinValue, RegularDepositMaxValue, RegularDepositTickFrequency;
  int SavingsTermMinValue, SavingsTermMaxValue, SavingsTermTickFrequency;
  double InterestRateMinValue, InterestRateMaxValue;

  double StartingDeposit() const { return _startingDeposit; }
  double RegularDeposit() const { return _regularDeposit; }
  int SavingsTerm() const { return _savingsTerm; }
  double InterestRate() const { return _interestRate; }
  DepositFrequencyType DepositFrequency = DepositFrequencyType::Month;

  // These keep what they had for a value that makes no sense. The ranges of the sliders don't bind them: a project may
  // have been saved under others.
  void SetStartingDeposit(double amount);
  void SetRegularDeposit(double amount);
  void SetSavingsTerm(double years);
  void SetInterestRate(double rate);

  /// In cents, after so many deposits. Each is paid at the end of its period.
  double ComputeBalance(int periods) const;
  double FinalBalance() const { return ComputeBalance(_savingsTerm * periodsPerYear()); }

  /// At the end of each year: what was paid in, and the interest on it. A term of 0 has the starting deposit alone.
  std::vector<std::vector<double>> YearlyBalances() const;

 private:
  int periodsPerYear() const;

  double _startingDeposit = 0;
  double _regularDeposit = 0;
  int _savingsTerm = 0;
  double _interestRate = 0;
};

}  // namespace Ivra::BasePlugin
