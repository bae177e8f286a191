#pragma once
#include <QMap>
#include <QString>
#include <QVariant>
#include <optional>

namespace Ivra::Sdk {

struct UserInfo {
  QString Id;
  QString Fullname;

  bool operator==(const UserInfo&) const = default;
  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("Fullname", self.Fullname);
  }
};

/// One person as several providers know them, by the provider's key.
using UserInfos = QMap<QString, UserInfo>;

/// The keys of the data providers. They stand in users' projects and content: never rename one.
namespace DataProviderKeys {
constexpr auto Project = "project";
constexpr auto Universe = "universe";
constexpr auto MicrosoftAccount = "msaccount";
constexpr auto Account = "account";
constexpr auto Device = "windows";
}  // namespace DataProviderKeys

/// Offers values to which content refers as "kova.<key>.<name>".
class IDataProvider {
 public:
  virtual ~IDataProvider() = default;

  virtual QString Key() const = 0;
  /// The value of that name, or an invalid one if this provider has none. A value that exists in several forms comes as
  /// the type that is `wanted`.
  virtual QVariant FindValue(const QString& name, QMetaType wanted) const = 0;
  /// Who is using the application, from a provider that knows.
  virtual std::optional<UserInfo> CurrentUser() const { return std::nullopt; }

  /// The value of that name if it is a `T`. Values of other types are not converted, and count as missing.
  template <class T>
  std::optional<T> TryGetValue(const QString& name) const {
    const QVariant value = FindValue(name, QMetaType::fromType<T>());
    return value.metaType() == QMetaType::fromType<T>() ? std::optional(value.value<T>()) : std::nullopt;
  }
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IDataProvider, Sdk::UserInfo, Sdk::UserInfos;
}
