#pragma once
#include <QDateTime>
#include <QMap>
#include <variant>

#include "Ivra.Framework/Core/Json/JsonConverters.h"

// Messages that the application shows of its own accord, as the setting "notifications" defines them. A step or a
// trigger is written `{"type": "InApp", "details": {…}}`.
namespace Ivra::Core::UI {

struct InAppMessageTranslation {
  QString Message;
  QString CancelText;
  QString OkText;

  static void Fields(auto& field, auto& self) {
    field("Message", self.Message);
    field("CancelText", self.CancelText);
    field("OkText", self.OkText);
  }
};

struct InAppNotificationStep {
  /// By language code.
  QMap<QString, InAppMessageTranslation> Translations;
  double Duration = 0;

  bool IsValid() const;
  static void Fields(auto& field, auto& self) {
    field("Translations", self.Translations);
    field("Duration", self.Duration);
  }
};

struct WebPopupNotificationStep {
  /// The page's address, or else its text.
  QString Source;
  QString Content;
  double Width = 0;
  double Height = 0;
  QColor Color = Qt::transparent;
  bool RequiresResult = false;
  bool AutoClose = false;
  bool DisableClose = false;

  bool IsValid() const { return !Content.isEmpty() || !Source.isEmpty(); }
  static void Fields(auto& field, auto& self) {
    field("Source", self.Source);
    field("Content", self.Content);
    field("Width", self.Width);
    field("Height", self.Height);
    field("Color", self.Color, JsonColorConverter{});
    field("RequiresResult", self.RequiresResult);
    field("AutoClose", self.AutoClose);
    field("DisableClose", self.DisableClose);
  }
};

enum class VersionMode { After, AfterOrEquals, Before, BeforeOrEquals, Equals };

constexpr auto NamesOf(VersionMode) {
  using enum VersionMode;
  return EnumNames<VersionMode>({{After, "After"},
                                 {AfterOrEquals, "AfterOrEquals"},
                                 {Before, "Before"},
                                 {BeforeOrEquals, "BeforeOrEquals"},
                                 {Equals, "Equals"}});
}

struct VersionTrigger {
  std::optional<Platform::PackageVersion> Version;
  VersionMode Mode = VersionMode::After;

  bool IsDue(Platform::PackageVersion installed) const;
  static void Fields(auto& field, auto& self) {
    field("Version", self.Version, JsonPackageVersionConverter{});
    field("Mode", self.Mode);
  }
};

struct DateTrigger {
  /// "dd/MM/yyyy" or ISO 8601, in local time. Anything else fails the notification.
  struct DayConverter {
    static std::optional<QDateTime> Read(const Json& json);
  };

  /// Without one it is due at once.
  std::optional<QDateTime> Date;

  static void Fields(auto& field, auto& self) { field("Date", self.Date, DayConverter{}); }
};

struct RecurringTrigger {
  std::chrono::days Interval{0};

  static void Fields(auto& field, auto& self) { field("Interval", self.Interval, JsonTimespanConverter{}); }
};

/// The first alternative stands for one that names no known type. The others are in the order of their stored numbers.
using NotificationStep = std::variant<std::monostate, InAppNotificationStep, WebPopupNotificationStep>;
using TriggerDescription = std::variant<std::monostate, VersionTrigger, DateTrigger, RecurringTrigger>;

struct NotificationModel {
  QString Key;
  TriggerDescription Trigger;
  std::optional<std::vector<NotificationStep>> Steps;
  std::chrono::days RetryAfterDaysOnFailure{0};
  /// Not part of the definition. Without one, a recurring trigger counts from the installation.
  std::optional<QDateTime> LastAnswerDate;

  /// Throws a `JsonException` for a value that does not fit.
  static NotificationModel Read(const Json& definition);

  bool IsValid() const;
  /// It is due now.
  bool IsTriggerabled() const;
};

}  // namespace Ivra::Core::UI
