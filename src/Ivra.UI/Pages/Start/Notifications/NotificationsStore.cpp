#include "Ivra.UI/Pages/Start/Notifications/NotificationsStore.h"

#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::UI {

static constexpr auto NamesOf(NotificationResultStatus) {
  using enum NotificationResultStatus;
  return EnumNames<NotificationResultStatus>(
      {{Completed, "Completed"}, {CanceledByUser, "CanceledByUser"}, {InProgress, "InProgress"}, {Failed, "Failed"}});
}

namespace {

QString textOf(const QDateTime& date) { return date.toOffsetFromUtc(date.offsetFromUtc()).toString(Qt::ISODate); }
QDateTime dateOf(const Json& text) { return QDateTime::fromString(text.ToText(), Qt::ISODate); }

std::optional<NotificationResult> fromCompositeValue(const Json& value) {
  const auto status = ParseEnum<NotificationResultStatus>(value["Status"].ToText());
  if (!status || status == NotificationResultStatus::InProgress) return std::nullopt;
  NotificationResult result{dateOf(value["AnswerDate"]), *status};
  if (!value["NextDate"].IsNull()) result.NextDate = dateOf(value["NextDate"]);
  if (!result.AnswerDate.isValid() || (result.NextDate && !result.NextDate->isValid())) return std::nullopt;
  return result;
}

}  // namespace

QMap<QString, NotificationResult> NotificationsStore::GetHistory() const {
  QMap<QString, NotificationResult> history;
  for (const auto& [key, value] : _container.Values()) {
    if (const auto result = fromCompositeValue(value))
      history.insert(key, *result);
    else
      Remove(key);
  }
  return history;
}

void NotificationsStore::Save(const QString& key, const NotificationResult& result) const {
  JsonObject value{{"AnswerDate", textOf(result.AnswerDate)}, {"Status", NameOf(result.Status)}};
  if (result.NextDate) value.Set("NextDate", textOf(*result.NextDate));
  _container.SetValue(key, value);
}

}  // namespace Ivra::UI
