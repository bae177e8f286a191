#pragma once
#include <QString>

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

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::INoticeService;
}
