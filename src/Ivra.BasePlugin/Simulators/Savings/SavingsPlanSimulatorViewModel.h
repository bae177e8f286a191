#pragma once
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlan.h"
#include "Ivra.BasePlugin/Simulators/SimulatorViewModel.h"

namespace Ivra::BasePlugin {

/// A savings plan under people's hands. The figures follow every move; the chart follows `computeSavingsSeries`.
class SavingsPlanSimulatorViewModel : public Ivra::BasePlugin::SimulatorViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")

  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput startingDeposit READ StartingDeposit NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput regularDeposit READ RegularDeposit NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput interestRate READ InterestRate NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput savingsTerm READ SavingsTerm NOTIFY figuresChanged)
  /// 0 monthly, 1 quarterly, 2 yearly.
  Q_PROPERTY(int depositFrequency READ DepositFrequency NOTIFY figuresChanged)
  Q_PROPERTY(QString finalBalance READ FinalBalance NOTIFY figuresChanged)

 public:
  SimulatorInput StartingDeposit() const;
  SimulatorInput RegularDeposit() const;
  SimulatorInput InterestRate() const;
  SimulatorInput SavingsTerm() const;
  int DepositFrequency() const { return static_cast<int>(_plan->DepositFrequency); }
  QString FinalBalance() const;

  // Each is stored at once.
  Q_INVOKABLE void SetStartingDeposit(double amount);
  Q_INVOKABLE void SetRegularDeposit(double amount);
  Q_INVOKABLE void SetInterestRate(double hundredths);
  Q_INVOKABLE void SetSavingsTerm(double years);
  Q_INVOKABLE void SetDepositFrequency(int frequency);

  Q_INVOKABLE void computeSavingsSeries();

 private:
  void OnInitialize() override;

  std::optional<SavingsPlan> _plan;
};

}  // namespace Ivra::BasePlugin
