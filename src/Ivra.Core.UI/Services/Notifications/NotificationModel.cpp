#include "Ivra.Core.UI/Services/Notifications/NotificationModel.h"

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core::UI {
namespace {

enum class NotificationType { InApp, WebPopup };
enum class TriggerType { Version, Date, Recurring };

constexpr auto NamesOf(NotificationType) {
  using enum NotificationType;
  return EnumNames<NotificationType>({{InApp, "InApp"}, {WebPopup, "WebPopup"}});
}

constexpr auto NamesOf(TriggerType) {
  using enum TriggerType;
  return EnumNames<TriggerType>({{Version, "Version"}, {Date, "Date"}, {Recurring, "Recurring"}});
}

/// Reads `{"type": …, "details": …}` as the kind that has the type's number.
template <class Type, class... Kinds>
void readTyped(const Json& json, std::variant<std::monostate, Kinds...>& result) {
  const Json& details = json["details"];
  const std::optional<Type> type = TryFromJson<Type>(json["type"].ToText());
  if (!type || details.IsNull()) return;

  const Json members = details.AsString() ? ParseJson(*details.AsString()) : details;
  int number = 0;
  const bool isKnown = ((static_cast<Type>(number++) == *type && (result = FromJson<Kinds>(members), true)) || ...);
  if (!isKnown) throw JsonException(Format("Type : {0} is not supported", static_cast<int>(*type)));
}

}  // namespace

bool InAppNotificationStep::IsValid() const {
  return std::ranges::any_of(Translations, [](const auto& translation) { return !translation.Message.isEmpty(); });
}

bool VersionTrigger::IsDue(Platform::PackageVersion installed) const {
  if (!Version) return false;
  switch (Mode) {
    case VersionMode::After:
      return installed > *Version;
    case VersionMode::AfterOrEquals:
      return installed >= *Version;
    case VersionMode::Before:
      return installed < *Version;
    case VersionMode::BeforeOrEquals:
      return installed <= *Version;
    default:
      return installed == *Version;
  }
}

std::optional<QDateTime> DateTrigger::DayConverter::Read(const Json& json) {
  const QDate day = QDate::fromString(json.ToText(), u"dd/MM/yyyy");
  return day.isValid() ? day.startOfDay() : FromJson<QDateTime>(json);
}

NotificationModel NotificationModel::Read(const Json& definition) {
  NotificationModel model{.Key = definition["Key"].ToText()};
  readTyped<TriggerType>(definition["Trigger"], model.Trigger);
  if (const JsonArray* steps = definition["Steps"].AsArray()) {
    model.Steps.emplace();
    for (const Json& step : *steps) readTyped<NotificationType>(step, model.Steps->emplace_back());
  }
  if (const auto delay = JsonTimespanConverter::Read(definition["RetryAfterDaysOnFailure"]))
    model.RetryAfterDaysOnFailure = *delay;
  return model;
}

bool NotificationModel::IsValid() const {
  return Steps && std::ranges::all_of(*Steps, [](const NotificationStep& step) {
           if (const auto* message = std::get_if<InAppNotificationStep>(&step)) return message->IsValid();
           const auto* popup = std::get_if<WebPopupNotificationStep>(&step);
           return popup && popup->IsValid();
         });
}

bool NotificationModel::IsTriggerabled() const {
  using Platform::ApplicationPackage;
  const QDateTime now = Clock::Current().Now();
  if (const auto* version = std::get_if<VersionTrigger>(&Trigger))
    return version->IsDue(ApplicationPackage::Current().Version);
  if (const auto* date = std::get_if<DateTrigger>(&Trigger)) return !date->Date || now >= *date->Date;
  const auto* recurring = std::get_if<RecurringTrigger>(&Trigger);
  return recurring &&
         LastAnswerDate.value_or(ApplicationPackage::InstalledDate()).addDays(recurring->Interval.count()) < now;
}

}  // namespace Ivra::Core::UI
