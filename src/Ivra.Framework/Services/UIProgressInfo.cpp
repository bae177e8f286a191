#include "Ivra.Framework/Services/UIProgressInfo.h"

#include "Ivra.Framework/Core/Async/HomeThread.h"

namespace Ivra::Framework {

void UIProgressInfo::Report(std::optional<QString> message, std::optional<double> progress,
                            std::optional<QString> details) {
  if (!IsHomeThread()) {
    return PostHome([weak = weak_from_this(), message, progress, details] {
      if (const auto self = weak.lock()) self->Report(message, progress, details);
    });
  }
  if (message) _message = *message;
  if (message || details) _details = details.value_or(QString());
  if (progress) _progress = std::min(*progress, 1.0);
  Changed.Raise();
}

}  // namespace Ivra::Framework
