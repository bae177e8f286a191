#include "Ivra.DynamicsCrmPlugin/ContactForm/ContactField.h"

#include <cmath>

#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

QLocale Ungrouped() {
  QLocale culture = Res::GetCurrentCulture();
  culture.setNumberOptions(QLocale::OmitGroupSeparator | QLocale::RejectGroupSeparator);
  return culture;
}

/// Whether `text` is `before` without one piece.
bool IsDeletion(const QString& text, const QString& before) {
  const auto start = std::ranges::mismatch(text, before).in1 - text.begin();
  return text.size() < before.size() && before.endsWith(text.sliced(start));
}

}  // namespace

ContactField::ContactField(const std::shared_ptr<Sdk::IProject>& project, const QString& key, bool canWrite,
                           QObject* parent)
    : ObservableObject(parent), _value(project, key), _canWrite(canWrite) {
  _listening = _value.Changed.Subscribe([this] { Leave(); });
}

bool ContactField::Type(const QString& text) {
  if (!_canWrite) return false;
  _value.Set(text);
  SetText(text);
  return true;
}

BudgetField::BudgetField(const std::shared_ptr<Sdk::IProject>& project, double most, bool canWrite, QObject* parent)
    : ContactField(project, Core::ProjectDataKeys::Budget, canWrite, parent), _most(std::max(most, 0.0)) {}

QString BudgetField::storedText() const {
  const double budget = _value.Get<double>().value_or(0);
  return Ungrouped().toString(std::isfinite(budget) ? budget : 0, 'g', 15);
}

bool BudgetField::Type(const QString& text) {
  const bool isDigits = std::ranges::all_of(text, [](QChar c) { return c >= '0' && c <= '9'; });
  if (!_canWrite || !(isDigits || IsDeletion(text, Text()))) return false;
  SetText(text);
  bool isNumber = false;
  const double typed = Ungrouped().toDouble(text, &isNumber);
  if (!isNumber || !std::isfinite(typed)) return true;  // Not yet. The stored one comes back when the field is left.
  const double budget = std::clamp(typed, 0.0, _most);
  if (budget != _value.Get<double>()) _value.Set(budget);
  if (budget != typed) Leave();
  return true;
}

}  // namespace Ivra::DynamicsCrmPlugin
