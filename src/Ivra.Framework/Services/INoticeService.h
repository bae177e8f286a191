#pragma once
#include <QString>

#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Framework {

/// Tells the user what needs no answer. There is none without a window.
class INoticeService {
 public:
  virtual ~INoticeService() = default;

  /// Shows it for a while, after those that came before.
  virtual void Tell(QString message) = 0;
  /// What it speaks of is over: it is shown no longer, or never.
  virtual void TakeBack(const QString& message) = 0;
};

// Both do nothing where there is no window.

void TellNotice(const QString& message);
/// Takes it back when the subscription ends.
Subscription ShowNotice(const QString& message);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::INoticeService, Framework::ShowNotice, Framework::TellNotice;
}
