#pragma once
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::Core {
class MetadataContainer;
}

namespace Ivra::Sdk {

class ISettings;

/// A setting's key and default. The default serves where no layer of settings has the key, or where its value is no
/// `T`. Lists and optionals are empty by default.
template <class T>
struct Setting {
  QStringView Key;
  std::conditional_t<std::is_scalar_v<T>, T, const char*> Default{};

  /// Whether the setting may have changed, given the key that `ParameterChanged` has told.
  bool IsAffectedBy(QStringView changed) const {
    return changed == u"*" || changed.compare(Key, Qt::CaseInsensitive) == 0;
  }
};

/// A setting that the user can change.
template <class T>
struct UserSetting : Setting<T> {};

/// A setting that has no value of its own, but follows from others.
template <class T>
struct DerivedSetting {
  T (*Read)(const ISettings&);
};

/// The application's settings, by the keys of Settings.h: `settings->Get(Settings::Workspace::DisablePen)`.
/// Reading is cheap: keep no copy.
class ISettings {
 public:
  virtual ~ISettings() = default;

  template <class T>
  T Get(const Setting<T>& setting) const {
    if (const Json stored = value(setting.Key); !stored.IsNull()) {
      if (std::optional<T> converted = TryFromJson<T>(stored)) return *std::move(converted);
      onWrongKind(setting.Key);
    }
    if constexpr (std::is_scalar_v<T> || std::same_as<T, QString>)
      return setting.Default;
    else
      return {};
  }

  template <class T>
  T Get(const DerivedSetting<T>& setting) const {
    return setting.Read(*this);
  }

  /// Stores the user's choice. It holds at once and in later runs, over all other layers. An empty text or optional
  /// takes the choice back.
  template <class T>
  void Set(const UserSetting<T>& setting, const std::type_identity_t<T>& value) {
    const Json stored = ToJson(value, {.EnumsAsNumbers = true});
    setValue(setting.Key.toString(), stored == Json(QString()) ? Json() : stored);
  }

  /// Whether others use this computer too.
  virtual bool IsSharedMode() const = 0;

  /// A plug-in's own top-level object of the settings. Always the same container, which follows the layers.
  virtual std::shared_ptr<const Core::MetadataContainer> RequestPluginSettingsSection(const QString& name) = 0;

  /// Raised with the key of the setting that was changed, or "*" when any may have been.
  Event<QString> ParameterChanged;

 private:
  virtual Json value(QStringView key) const = 0;
  virtual void setValue(const QString& key, const Json& value) = 0;
  /// The default was taken, as the setting's value is no `T`.
  virtual void onWrongKind(QStringView /*key*/) const {}
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ISettings;
}
