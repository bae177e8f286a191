#pragma once
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::Testing {

/// Settings that say one thing, and leave all else at its default.
class OneSetting final : public ISettings {
 public:
  template <class T>
  OneSetting(const Sdk::Setting<T>& setting, const T& value) : _key(setting.Key.toString()), _value(ToJson(value)) {}

  bool IsSharedMode() const override { return false; }
  std::shared_ptr<const MetadataContainer> RequestPluginSettingsSection(const QString&) override { return {}; }

 private:
  Json value(QStringView key) const override { return key == _key ? _value : Json(); }
  void setValue(const QString&, const Json&) override {}

  const QString _key;
  const Json _value;
};

}  // namespace Ivra::Testing
