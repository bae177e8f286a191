#pragma once
#include "Ivra.BasePlugin/Simulators/Loan/Loan.h"
#include "Ivra.BasePlugin/Simulators/SimulatorViewModel.h"
#include "Ivra.Common/Data/ProjectValue.h"

namespace Ivra::BasePlugin {

/// A loan under people's hands. The figures follow every move; the chart follows `computePaymentSeries`.
class LoanSimulatorViewModel : public Ivra::BasePlugin::SimulatorViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QString, AdditionalCostsRateLabel, additionalCostsRateLabel)
  IVRA_READONLY_PROPERTY(bool, ShowInFineOption, showInFineOption)
  IVRA_READONLY_PROPERTY(bool, HasAdditionalCostsRate, hasAdditionalCostsRate)

  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput credit READ Credit NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput duration READ Duration NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput rate READ Rate NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput insuranceRate READ InsuranceRate NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput additionalCostsRate READ AdditionalCostsRate NOTIFY figuresChanged)
  Q_PROPERTY(Ivra::BasePlugin::SimulatorInput monthlyPayment READ MonthlyPayment NOTIFY figuresChanged)
  Q_PROPERTY(bool inFine READ InFine NOTIFY figuresChanged)
  Q_PROPERTY(QString totalCost READ TotalCost NOTIFY figuresChanged)

 public:
  SimulatorInput Credit() const;
  SimulatorInput Duration() const;
  SimulatorInput Rate() const;
  SimulatorInput InsuranceRate() const;
  SimulatorInput AdditionalCostsRate() const;  // In percent.
  SimulatorInput MonthlyPayment() const;
  bool InFine() const { return _loan->InFine; }
  QString TotalCost() const;

  // Each is stored at once. The amount is also the project's budget, which forms and reports show.
  Q_INVOKABLE void SetCredit(double amount);
  Q_INVOKABLE void SetDuration(double years);
  Q_INVOKABLE void SetRate(double hundredths);
  Q_INVOKABLE void SetInsuranceRate(double hundredths);
  Q_INVOKABLE void SetAdditionalCostsRate(double percent);
  Q_INVOKABLE void SetMonthlyPayment(double payment);
  Q_INVOKABLE void SetInFine(bool isInFine);

  Q_INVOKABLE void computePaymentSeries();
  /// Called first by each touch. A finger leaves the keyboard with whoever types, and a budget in a form counts by now.
  Q_INVOKABLE void StoreTypedBudget();

 private:
  void OnInitialize() override;
  void onBudgetChanged();
  bool followsBudget() const;
  bool isOnlyLoan() const;
  void takeBudget();
  void storeCredit();

  std::optional<Loan> _loan;
  std::optional<Common::ProjectValue> _budget, _simulatedBudget;
};

}  // namespace Ivra::BasePlugin
