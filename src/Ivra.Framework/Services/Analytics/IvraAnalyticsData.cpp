#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"

namespace Ivra::Framework {

void IvraAnalyticsData::SetPolicy(AnalyticsPolicy policy) {
  _policy = policy;
  dropPersonalIfAnonymous();
}

UIProperties IvraAnalyticsData::Data() const {
  UIProperties data;
  for (const auto& [key, property] : _data) data.emplace_back(key, property.Value);
  return data;
}

void IvraAnalyticsData::Set(const QString& key, const QString& value, AnalyticsPolicy policy) {
  if (value.isEmpty())
    _data.erase(key);
  else
    _data[key] = {value, policy == AnalyticsPolicy::EnabledAnonymous};
  dropPersonalIfAnonymous();
}

void IvraAnalyticsData::dropPersonalIfAnonymous() {
  if (AnalyticsAnonymized()) std::erase_if(_data, [](const auto& entry) { return entry.second.IsPersonal; });
}

}  // namespace Ivra::Framework
