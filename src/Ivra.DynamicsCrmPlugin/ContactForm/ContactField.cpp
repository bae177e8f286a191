#include "Ivra.DynamicsCrmPlugin/ContactForm/ContactField.h"

#include <cmath>

#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::DynamicsCrmPlugin {
ContactField::ContactField(const std::shared_ptr<Sdk::IProject>& project, const QString& key, bool canWrite,
                           QObject* parent)
    : ObservableObject(parent), _value(project, key), _canWrite(canWrite) {
  _listening = _value.Changed.Subscribe([this] { Leave(); });
}

void ContactField::Type(const QString& text) {
  if (!_canWrite) return;
  _value.Set(text);
  SetText(text);
}

BudgetField::BudgetField(const std::shared_ptr<Sdk::IProject>& project, double most, bool canWrite, QObject* parent)
    : ContactField(project, Core::ProjectDataKeys::Budget, canWrite, parent), _most(std::max(most, 0.0)) {}

QString BudgetField::storedText() const {
  const double budget = _value.Get<double>().value_or(0);
  QLocale culture = Res::GetCurrentCulture();
  culture.setNumberOptions(QLocale::OmitGroupSeparator);
  return culture.toString(std::isfinite(budget) ? budget : 0, 'g', 15);
}

void BudgetField::Type(const QString& text) {
  if (!_canWrite) return;
  SetText(text);
  bool isNumber = false;
  const double typed = Res::GetCurrentCulture().toDouble(text, &isNumber);  // In English, "12,50" is none.
  SetIsRefused(!isNumber && !text.isEmpty());
  if (!isNumber || !std::isfinite(typed)) return;  // The stored one comes back when the field is left.
  const double budget = std::clamp(typed, 0.0, _most);
  if (budget != _value.Get<double>()) _value.Set(budget);
  if (budget != typed) Leave();
}

}  // namespace Ivra::DynamicsCrmPlugin
