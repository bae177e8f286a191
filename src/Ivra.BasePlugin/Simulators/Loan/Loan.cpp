#include "Ivra.BasePlugin/Simulators/Loan/Loan.h"

#include <cmath>
#include <numeric>

#include "Ivra.BasePlugin/Simulators/Amounts.h"

namespace Ivra::BasePlugin {
namespace {

constexpr double OneMonth = 1.0 / 12;

double Within(double least, double value, double most) { return std::max(least, std::min(value, most)); }

/// The share of the amount that an annuity pays back each month, with interest.
double Annuity(double monthlyRate, double months) {
  // With expm1 and log1p, since 1 - (1 + r)^-n loses its digits for small rates.
  return monthlyRate > 0 ? monthlyRate / -std::expm1(-months * std::log1p(monthlyRate)) : 1 / months;
}

}  // namespace

Loan::Loan(const MetadataContainer& metadata) {
  const auto read = [&](const char* key, double fallback, double most, double least = 0) {
    return Checked(metadata.GetValue(key, fallback), fallback, most, least);
  };
  const auto rate = [&](const char* key, double fallback) {
    return Checked(metadata.GetRelativeValue(key, 1, fallback), fallback, 1);
  };

  // An end that the settings don't give reaches at least to the value with which they begin.
  const double firstCredit = read("simulator.creditDefaultValue", 0, MostMoney);
  CreditMaxValue = read("simulator.creditMaxValue", std::max(800'000.0, firstCredit), MostMoney, LeastStep);
  CreditTickFrequency = read("simulator.creditTickFrequency", 5'000, MostMoney, LeastStep);
  const double credit = metadata.GetValue("simulator.creditDefaultValue", Cut(CreditMaxValue / 4, CreditTickFrequency));
  _credit = Checked(credit, 0, CreditMaxValue);

  const double firstDuration = read("simulator.durationDefaultValue", 5, MostYears, OneMonth);
  DurationMinValue = read("simulator.durationMinValue", std::min(5.0, firstDuration), MostYears, OneMonth);
  DurationMaxValue = read("simulator.durationMaxValue", std::max(30.0, firstDuration), MostYears, OneMonth);
  DurationTickFrequency = read("simulator.durationTickFrequency", 1, MostYears, LeastStep);
  const double duration = Cut(DurationMaxValue * 2 / 3, DurationTickFrequency);
  _duration = Within(DurationMinValue, read("simulator.durationDefaultValue", duration, MostYears), DurationMaxValue);

  _rate = rate("simulator.rateDefaultValue", 0.0275);
  RateMaxValue = rate("simulator.rateMaxValue", std::max(0.05, _rate));
  _rate = std::min(_rate, RateMaxValue);
  _insuranceRate = rate("simulator.insuranceRateDefaultValue", 0.0035);
  InsuranceRateMaxValue = rate("simulator.insuranceRateMaxValue", std::max(0.006, _insuranceRate));
  _insuranceRate = std::min(_insuranceRate, InsuranceRateMaxValue);

  AdditionalCostsRateMinValue = rate("simulator.additionalCostsRateMinValue", 0);
  AdditionalCostsRateMaxValue = rate("simulator.additionalCostsRateMaxValue", 0.5);
  AdditionalCostsRateTickFrequency = std::max(1.0, read("simulator.additionalCostsRateTickFrequency", 1, 100));
  _additionalCostsRate = Within(AdditionalCostsRateMinValue, rate("simulator.additionalCostsRateDefaultValue", 0),
                                AdditionalCostsRateMaxValue);

  InFine = metadata.GetValue("simulator.infineDefaultValue", false);
}

void Loan::SetCredit(double amount) { _credit = Checked(amount, _credit, MostMoney); }
void Loan::SetDuration(double years) { _duration = Checked(years, _duration, MostYears, OneMonth); }
void Loan::SetRate(double rate) { _rate = Checked(rate, _rate, 1); }
void Loan::SetInsuranceRate(double rate) { _insuranceRate = Checked(rate, _insuranceRate, 1); }
void Loan::SetAdditionalCostsRate(double rate) { _additionalCostsRate = Checked(rate, _additionalCostsRate, 1); }

/// The payment for an amount of 1: each of its parts is proportional to the amount.
double Loan::paymentShare() const {
  const double base = InFine ? _rate / 12 : Annuity(_rate / 12, months());
  return _additionalCostsRate / months() + _insuranceRate / 12 + base;
}

void Loan::SetMonthlyPayment(double payment) {
  if (const double share = paymentShare(); share > 0) SetCredit(payment / share);
}

double Loan::TotalCost() const { return MonthlyPayment() * months() - (InFine ? 0 : _credit); }

double Loan::MonthlyPaymentMax() const { return std::nearbyint(GetPaymentFromCredit(CreditMaxValue)); }

double Loan::MonthlyPaymentTickFrequency() const {
  const double highest = MonthlyPaymentMax();
  return highest > 100'000 ? 1'000 : highest > 10'000 ? 100 : 10;
}

std::vector<std::vector<double>> Loan::Payments() const {
  const double payment = MonthlyPayment();
  const double insurance = _credit * _insuranceRate / 12;
  const double costs = _credit * _additionalCostsRate / months();
  std::vector<std::vector<double>> payments;
  double owed = _credit;
  for (int month = 0; month < months(); ++month) {
    const double interest = owed * _rate / 12;
    const double repaid = InFine ? 0 : std::min(owed, payment - interest - insurance - costs);
    payments.push_back({repaid, interest, insurance, costs});
    owed -= repaid;
  }
  return payments;
}

}  // namespace Ivra::BasePlugin
