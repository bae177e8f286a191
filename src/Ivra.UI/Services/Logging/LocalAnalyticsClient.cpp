/*
 * Writes each event or error as one JSON line with its time to a rolling file.
 */
#include "Ivra.UI/Services/Logging/LocalAnalyticsClient.h"

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::UI {
namespace {

void append(RollingFile& file, JsonObject record) {
  // One reading serves both the time and the day's file, so they agree even at midnight; the
  // record's time is UTC, while the file goes by the clock's own date.
  const QDateTime now = Clock::Current().Now();
  record.Set("time", now.toUTC().toString(Qt::ISODate));
  file.Append(now.date(), PrintJson(std::move(record)) + '\n');
}

}  // namespace

LocalAnalyticsClient::LocalAnalyticsClient() : _file(ApplicationData::LocalCacheFolder() / "analytics/events.jsonl") {}

void LocalAnalyticsClient::TrackEvent(const QString& name, const UIProperties& properties) {
  JsonObject values;
  for (const auto& [key, value] : properties) values.Set(key, value);
  append(_file, {{"event", name}, {"properties", values}});
}

void LocalAnalyticsClient::TrackError(const std::exception_ptr& failure) {
  append(_file, {{"error", Framework::Describe(failure)}});
}

}  // namespace Ivra::UI
