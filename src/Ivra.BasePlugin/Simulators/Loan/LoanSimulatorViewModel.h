#pragma once
#include "Ivra.BasePlugin/Simulators/ColumnChart.h"
#include "Ivra.BasePlugin/Simulators/Loan/Loan.h"
#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// A loan under people's hands. Rates are in hundredths of a percent, as the sliders count them; additional costs are
/// in percent. The figures follow every move; the chart follows `computePaymentSeries`.
class LoanSimulatorViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, AdditionalCostsRateLabel, additionalCostsRateLabel)
  IVRA_READONLY_PROPERTY(bool, ShowInFineOption, showInFineOption)
  IVRA_READONLY_PROPERTY(bool, HasAdditionalCostsRate, hasAdditionalCostsRate)
  /// Only drawn for an export: nothing moves.
  IVRA_READONLY_PROPERTY(bool, IsStill, isStill)
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::ColumnChart, Series, series)

  Q_PROPERTY(double creditMaxValue READ CreditMaxValue CONSTANT)
  Q_PROPERTY(double creditTickFrequency READ CreditTickFrequency CONSTANT)
  Q_PROPERTY(double durationMinValue READ DurationMinValue CONSTANT)
  Q_PROPERTY(double durationMaxValue READ DurationMaxValue CONSTANT)
  Q_PROPERTY(double durationTickFrequency READ DurationTickFrequency CONSTANT)
  Q_PROPERTY(double rateMaxValue READ RateMaxValue CONSTANT)
  Q_PROPERTY(double insuranceRateMaxValue READ InsuranceRateMaxValue CONSTANT)
  Q_PROPERTY(double additionalCostsRateMinValue READ AdditionalCostsRateMinValue CONSTANT)
  Q_PROPERTY(double additionalCostsRateMaxValue READ AdditionalCostsRateMaxValue CONSTANT)
  Q_PROPERTY(double additionalCostsRateTickFrequency READ AdditionalCostsRateTickFrequency CONSTANT)

  Q_PROPERTY(double credit READ Credit WRITE SetCredit NOTIFY figuresChanged)
  Q_PROPERTY(double duration READ Duration WRITE SetDuration NOTIFY figuresChanged)
  Q_PROPERTY(double rate READ Rate WRITE SetRate NOTIFY figuresChanged)
  Q_PROPERTY(double insuranceRate READ InsuranceRate WRITE SetInsuranceRate NOTIFY figuresChanged)
  Q_PROPERTY(double additionalCostsRate READ AdditionalCostsRate WRITE SetAdditionalCostsRate NOTIFY figuresChanged)
  Q_PROPERTY(double monthlyPayment READ MonthlyPayment WRITE SetMonthlyPayment NOTIFY figuresChanged)
  Q_PROPERTY(double monthlyPaymentMax READ MonthlyPaymentMax NOTIFY figuresChanged)
  Q_PROPERTY(double monthlyPaymentTickFrequency READ MonthlyPaymentTickFrequency NOTIFY figuresChanged)
  Q_PROPERTY(bool inFine READ InFine WRITE SetInFine NOTIFY figuresChanged)

  // The same as texts.
  Q_PROPERTY(QString creditText READ CreditText NOTIFY figuresChanged)
  Q_PROPERTY(QString durationText READ DurationText NOTIFY figuresChanged)
  Q_PROPERTY(QString rateText READ RateText NOTIFY figuresChanged)
  Q_PROPERTY(QString insuranceRateText READ InsuranceRateText NOTIFY figuresChanged)
  Q_PROPERTY(QString additionalCostsRateText READ AdditionalCostsRateText NOTIFY figuresChanged)
  Q_PROPERTY(QString monthlyPaymentText READ MonthlyPaymentText NOTIFY figuresChanged)
  Q_PROPERTY(QString totalCostText READ TotalCostText NOTIFY figuresChanged)

 public:
  double CreditMaxValue() const { return _loan->CreditMaxValue; }
  double CreditTickFrequency() const { return _loan->CreditTickFrequency; }
  double DurationMinValue() const { return _loan->DurationMinValue; }
  double DurationMaxValue() const { return _loan->DurationMaxValue; }
  double DurationTickFrequency() const { return _loan->DurationTickFrequency; }
  double RateMaxValue() const { return _loan->RateMaxValue * 10'000; }
  double InsuranceRateMaxValue() const { return _loan->InsuranceRateMaxValue * 10'000; }
  double AdditionalCostsRateMinValue() const { return _loan->AdditionalCostsRateMinValue * 100; }
  double AdditionalCostsRateMaxValue() const { return _loan->AdditionalCostsRateMaxValue * 100; }
  double AdditionalCostsRateTickFrequency() const { return _loan->AdditionalCostsRateTickFrequency; }

  double Credit() const { return _loan->RoundCredit(); }
  double Duration() const { return _loan->Duration(); }
  double Rate() const { return _loan->Rate() * 10'000; }
  double InsuranceRate() const { return _loan->InsuranceRate() * 10'000; }
  double AdditionalCostsRate() const { return _loan->AdditionalCostsRate() * 100; }
  double MonthlyPayment() const;
  double MonthlyPaymentMax() const { return _loan->MonthlyPaymentMax(); }
  double MonthlyPaymentTickFrequency() const { return _loan->MonthlyPaymentTickFrequency(); }
  bool InFine() const { return _loan->InFine; }

  QString CreditText() const;
  QString DurationText() const;
  QString RateText() const;
  QString InsuranceRateText() const;
  QString AdditionalCostsRateText() const;
  QString MonthlyPaymentText() const;
  QString TotalCostText() const;

  // Each is stored at once. The amount is also the project's budget, which other items read.
  void SetCredit(double amount);
  void SetDuration(double years);
  void SetRate(double hundredths);
  void SetInsuranceRate(double hundredths);
  void SetAdditionalCostsRate(double percent);
  void SetMonthlyPayment(double payment);
  void SetInFine(bool isInFine);

  Q_INVOKABLE void computePaymentSeries();

  Q_SIGNAL void figuresChanged();

 private:
  void OnInitialize() override;
  void store(const char* key, const Json& value);

  std::optional<Loan> _loan;
  std::optional<Common::ProjectValue> _budget;
};

}  // namespace Ivra::BasePlugin
