#pragma once
#include <QString>
#include <functional>

#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Framework {

/// Tells the user what needs no answer. There is none without a window.
class INoticeService {
 public:
  virtual ~INoticeService() = default;

  /// Shows it for a while, after those that came before. With `onClosed`, it comes back until its user has closed it.
  virtual void Tell(QString message, std::function<void()> onClosed = {}) = 0;
  /// What it speaks of is over: it is shown no longer, or never.
  virtual void TakeBack(const QString& message) = 0;
};

// Both do nothing where there is no window.

void TellNotice(const QString& message);
/// Takes it back when the subscription ends.
Subscription ShowNotice(const QString& message, std::function<void()> onClosed = {});

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::INoticeService, Framework::ShowNotice, Framework::TellNotice;
}
