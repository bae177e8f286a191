#pragma once
#include "Ivra.BasePlugin/Simulators/ColumnChart.h"
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlan.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// A savings plan under people's hands. The rate is in hundredths of a percent, as the slider counts it. The figures
/// follow every move; the chart follows `computeSavingsSeries`.
class SavingsPlanSimulatorViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  /// Only drawn for an export: nothing moves.
  IVRA_READONLY_PROPERTY(bool, IsStill, isStill)
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::ColumnChart, Series, series)

  Q_PROPERTY(double startingDepositMinValue READ StartingDepositMinValue CONSTANT)
  Q_PROPERTY(double startingDepositMaxValue READ StartingDepositMaxValue CONSTANT)
  Q_PROPERTY(double startingDepositTickFrequency READ StartingDepositTickFrequency CONSTANT)
  Q_PROPERTY(double regularDepositMinValue READ RegularDepositMinValue CONSTANT)
  Q_PROPERTY(double regularDepositMaxValue READ RegularDepositMaxValue CONSTANT)
  Q_PROPERTY(double regularDepositTickFrequency READ RegularDepositTickFrequency CONSTANT)
  Q_PROPERTY(double savingsTermMinValue READ SavingsTermMinValue CONSTANT)
  Q_PROPERTY(double savingsTermMaxValue READ SavingsTermMaxValue CONSTANT)
  Q_PROPERTY(double savingsTermTickFrequency READ SavingsTermTickFrequency CONSTANT)
  Q_PROPERTY(double interestRateMinValue READ InterestRateMinValue CONSTANT)
  Q_PROPERTY(double interestRateMaxValue READ InterestRateMaxValue CONSTANT)

  Q_PROPERTY(double startingDeposit READ StartingDeposit WRITE SetStartingDeposit NOTIFY figuresChanged)
  Q_PROPERTY(double regularDeposit READ RegularDeposit WRITE SetRegularDeposit NOTIFY figuresChanged)
  Q_PROPERTY(double savingsTerm READ SavingsTerm WRITE SetSavingsTerm NOTIFY figuresChanged)
  Q_PROPERTY(double interestRate READ InterestRate WRITE SetInterestRate NOTIFY figuresChanged)
  /// 0 monthly, 1 quarterly, 2 yearly.
  Q_PROPERTY(int depositFrequency READ DepositFrequency WRITE SetDepositFrequency NOTIFY figuresChanged)

  // The same as texts.
  Q_PROPERTY(QString startingDepositText READ StartingDepositText NOTIFY figuresChanged)
  Q_PROPERTY(QString regularDepositText READ RegularDepositText NOTIFY figuresChanged)
  Q_PROPERTY(QString savingsTermText READ SavingsTermText NOTIFY figuresChanged)
  Q_PROPERTY(QString interestRateText READ InterestRateText NOTIFY figuresChanged)
  Q_PROPERTY(QString finalBalanceText READ FinalBalanceText NOTIFY figuresChanged)

 public:
  double StartingDepositMinValue() const { return _plan->StartingDepositMinValue; }
  double StartingDepositMaxValue() const { return _plan->StartingDepositMaxValue; }
  double StartingDepositTickFrequency() const { return _plan->StartingDepositTickFrequency; }
  double RegularDepositMinValue() const { return _plan->RegularDepositMinValue; }
  double RegularDepositMaxValue() const { return _plan->RegularDepositMaxValue; }
  double RegularDepositTickFrequency() const { return _plan->RegularDepositTickFrequency; }
  double SavingsTermMinValue() const { return _plan->SavingsTermMinValue; }
  double SavingsTermMaxValue() const { return _plan->SavingsTermMaxValue; }
  double SavingsTermTickFrequency() const { return _plan->SavingsTermTickFrequency; }
  double InterestRateMinValue() const { return _plan->InterestRateMinValue * 10'000; }
  double InterestRateMaxValue() const { return _plan->InterestRateMaxValue * 10'000; }

  double StartingDeposit() const;
  double RegularDeposit() const { return _plan->RegularDeposit(); }
  double SavingsTerm() const { return _plan->SavingsTerm(); }
  double InterestRate() const { return _plan->InterestRate() * 10'000; }
  int DepositFrequency() const { return static_cast<int>(_plan->DepositFrequency); }

  QString StartingDepositText() const;
  QString RegularDepositText() const;
  QString SavingsTermText() const;
  QString InterestRateText() const;
  QString FinalBalanceText() const;

  // Each is stored at once.
  void SetStartingDeposit(double amount);
  void SetRegularDeposit(double amount);
  void SetSavingsTerm(double years);
  void SetInterestRate(double hundredths);
  void SetDepositFrequency(int frequency);

  Q_INVOKABLE void computeSavingsSeries();

  Q_SIGNAL void figuresChanged();

 private:
  void OnInitialize() override;
  void store(const char* key, const Json& value);

  std::optional<SavingsPlan> _plan;
};

}  // namespace Ivra::BasePlugin
