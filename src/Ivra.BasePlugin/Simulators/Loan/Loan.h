#pragma once
#include <vector>

#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::BasePlugin {

/// What a loan costs. Durations are in years, rates are fractions a year. Its sliders' ranges and its first values come
/// from the item's metadata.
class Loan {
 public:
  explicit Loan(const Core::MetadataContainer& metadata);

  double CreditMaxValue, CreditTickFrequency;
  double DurationMinValue, DurationMaxValue, DurationTickFrequency;
  double RateMaxValue;
  double InsuranceRateMaxValue;
  double AdditionalCostsRateMinValue, AdditionalCostsRateMaxValue;
  double AdditionalCostsRateTickFrequency;  // In percent.

  double Credit() const { return _credit; }
  double Duration() const { return _duration; }
  double Rate() const { return _rate; }
  double InsuranceRate() const { return _insuranceRate; }
  double AdditionalCostsRate() const { return _additionalCostsRate; }

  // These keep what they had for a value that makes no sense. The ranges of the sliders don't bind them: a project may
  // have been saved under others.
  void SetCredit(double amount);
  void SetDuration(double years);
  void SetRate(double rate);
  void SetInsuranceRate(double rate);
  void SetAdditionalCostsRate(double rate);
  /// Nothing is paid back before the end.
  bool InFine;

  double MonthlyPayment() const { return GetPaymentFromCredit(_credit); }
  double GetPaymentFromCredit(double amount) const { return amount * paymentShare(); }
  /// Borrows as much as that payment pays for. Where payments don't depend on the amount, it stays.
  void SetMonthlyPayment(double payment);

  double TotalCost() const;
  double MonthlyPaymentMax() const;
  double MonthlyPaymentTickFrequency() const;
  bool HasAdditionalCostsRate() const { return AdditionalCostsRateMaxValue > AdditionalCostsRateMinValue; }

  /// Of what each month's payment consists: capital, interest on what is still owed, insurance, and additional costs.
  std::vector<std::vector<double>> Payments() const;

 private:
  double months() const { return _duration * 12; }
  double paymentShare() const;

  double _credit = 0;
  double _duration = 20;
  double _rate = 0;
  double _insuranceRate = 0;
  double _additionalCostsRate = 0;
};

}  // namespace Ivra::BasePlugin
