#pragma once
#include <map>

#include "Ivra.Framework/Services/Analytics/UIAction.h"

namespace Ivra::Framework {

enum class AnalyticsPolicy { Enabled, EnabledAnonymous, Disabled };

/// What the user has consented to, and what every analytics event carries. A service.
class IvraAnalyticsData {
 public:
  AnalyticsPolicy Policy() const { return _policy; }
  /// Turning anonymous drops the personal properties stored so far.
  void SetPolicy(AnalyticsPolicy policy);

  bool AnalyticsAllowed() const { return _policy != AnalyticsPolicy::Disabled; }
  bool AnalyticsAnonymized() const { return _policy == AnalyticsPolicy::EnabledAnonymous; }

  /// The properties that all events share.
  UIProperties Data() const;
  /// An empty value removes the property. `EnabledAnonymous` marks it as personal: never kept while anonymous.
  void Set(const QString& key, const QString& value, AnalyticsPolicy policy = AnalyticsPolicy::Enabled);

  /// Where the user is (the project, the universe). It leads every user action, and wins over its properties.
  const UIActionProperties& UIContext() const { return _uiContext; }
  void SetUIContext(UIActionProperties context) { _uiContext = std::move(context); }

 private:
  struct Property {
    QString Value;
    bool IsPersonal;
  };

  void dropPersonalIfAnonymous();

  AnalyticsPolicy _policy = AnalyticsPolicy::Enabled;
  std::map<QString, Property> _data;
  UIActionProperties _uiContext;
};

}  // namespace Ivra::Framework
