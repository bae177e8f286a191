#include "Ivra.Framework/Services/Analytics/UIAction.h"

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/DiscreetLog.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Analytics/IAnalyticsClient.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"

namespace Ivra::Framework {
namespace {

constexpr qsizetype longestValue = 125;

bool hasKey(const UIProperties& properties, const QString& key) {
  return std::ranges::any_of(properties, [&](const auto& each) { return each.first == key; });
}

void addAll(UIProperties& properties, const UIActionProperties& reported, bool isAnonymous) {
  for (const auto& [key, value, anonymous] : reported)
    if (!isAnonymous || !anonymous || !anonymous->isEmpty())
      properties.emplace_back(key, isAnonymous ? anonymous.value_or(value) : value);
}

void addItem(UIProperties& properties, const QString& key, const UIActionItem& item, bool isAnonymous) {
  QString name = item.Name;
  if (isAnonymous && item.StoreId) name = item.StoreId->isEmpty() ? "item_no_id" : *item.StoreId;
  properties.emplace_back(key + "Id", isAnonymous ? name : item.Id);
  properties.emplace_back(key, name);
  properties.emplace_back(key + "Extension", item.Extension);
}

void addFailure(UIProperties& properties, const QString& prefix, const std::exception_ptr& failure) {
  const QString name = Describe(failure).section(": ", 0, 0).section('.', -1);
  properties.emplace_back(prefix + "ExceptionName", name.left(longestValue));
  properties.emplace_back(prefix + "Message", MessageOf(failure).left(longestValue));
}

std::exception_ptr innerOf(const std::exception_ptr& failure) {
  try {
    if (failure) std::rethrow_exception(failure);
  } catch (const std::nested_exception& outer) {
    return outer.nested_ptr();
  } catch (...) {
  }
  return nullptr;
}

QString lineOf(const QString& name, const UIProperties& properties) {
  QStringList parts;
  for (const auto& [key, value] : properties) parts.append('[' + key.toUpper() + ']' + value);
  return name + ' ' + parts.join(' ');
}

void trackEvent(const Logger& logger, const QString& name, UIProperties properties) {
  const auto data = TryResolve<IvraAnalyticsData>();
  const auto client = TryResolve<IAnalyticsClient>();
  if (!data || !client || !data->AnalyticsAllowed()) return;
  try {
    std::erase_if(properties, [](const auto& each) { return each.second.isEmpty(); });
    for (const auto& shared : data->Data()) {
      if (hasKey(properties, shared.first)) throw ArgumentException("'" + shared.first + "' is a shared property.");
      properties.push_back(shared);
    }
    client->TrackEvent(name, properties);
  } catch (...) {
    logger.Warn("Failed to track event " + name, std::current_exception());
  }
}

}  // namespace

void Logger::UIAction(const QString& action) const { UIAction(action, {}); }

void Logger::UIAction(const QString& action, const UIActionDetails& details) const {
  Q_ASSERT(IsHomeThread());
  const auto data = TryResolve<IvraAnalyticsData>();
  const bool isAnonymous = data && data->AnalyticsAnonymized();

  UIProperties own;
  if (details.Item) addItem(own, "item", *details.Item, isAnonymous);
  if (details.Instance) own.emplace_back("instance", *details.Instance);
  if (details.ShownItem) addItem(own, "showItem", *details.ShownItem, isAnonymous);
  addAll(own, details.Properties, isAnonymous);

  UIProperties merged;
  if (data) addAll(merged, data->UIContext(), isAnonymous);
  for (auto& property : own)
    if (!hasKey(merged, property.first)) merged.push_back(std::move(property));

  const QString name = "UI." + (details.Item ? details.Item->TypeName + '.' : QString()) + action;
  DiscreetLog::Write(_name, LogEntryLevel::Info, lineOf(name, merged), name);
  trackEvent(*this, name, std::move(merged));
}

void Logger::UIException(const std::exception_ptr& failure, const QString& catcherInfo) const {
  Q_ASSERT(IsHomeThread());
  UIProperties properties;
  addFailure(properties, "", failure);
  if (!catcherInfo.isEmpty()) properties.emplace_back("CatcherInfo", catcherInfo.left(longestValue));
  if (const auto inner = innerOf(failure)) addFailure(properties, "Inner", inner);

  const QString kind = properties.front().second;
  DiscreetLog::Write(_name, LogEntryLevel::Error, lineOf("UnHandledException", properties), kind);
  trackEvent(*this, "UnHandledException", std::move(properties));
}

}  // namespace Ivra::Framework
