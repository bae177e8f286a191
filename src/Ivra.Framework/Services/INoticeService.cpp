#include "Ivra.Framework/Services/INoticeService.h"

#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::Framework {

void TellNotice(const QString& message) {
  if (const auto notices = TryResolve<INoticeService>()) notices->Tell(message);
}

Subscription ShowNotice(const QString& message, std::function<void()> onClosed) {
  const auto notices = TryResolve<INoticeService>();
  if (!notices) return {};
  notices->Tell(message, std::move(onClosed));
  return Subscription([notices, message] { notices->TakeBack(message); });
}

}  // namespace Ivra::Framework
