#pragma once
#include <QDateTime>
#include <QMap>

#include "Ivra.Framework/Storage/ApplicationDataContainer.h"

namespace Ivra::UI {

enum class NotificationResultStatus { Completed, CanceledByUser, InProgress, Failed };

struct NotificationResult {
  QDateTime AnswerDate;
  NotificationResultStatus Status;
  /// When one that failed is offered again. Without it, never.
  std::optional<QDateTime> NextDate{};
};

/// How each notification ended when it was last shown, by its key.
class NotificationsStore {
 public:
  /// What cannot be read is removed, and counts as never shown.
  QMap<QString, NotificationResult> GetHistory() const;
  void Save(const QString& key, const NotificationResult& result) const;
  void Remove(const QString& key) const { _container.SetValue(key, {}); }

 private:
  ApplicationDataContainer _container{"kova.notifications"};
};

}  // namespace Ivra::UI
