#include "Ivra.UI/Services/Shell/NoticeService.h"

namespace Ivra::UI {
namespace {

constexpr Milliseconds TimeToRead = 15s;

}  // namespace

void NoticeService::Tell(QString message) {
  if (Message() == message || _waiting.contains(message)) return;
  _waiting.append(std::move(message));
  if (Message().isEmpty()) Dismiss();
}

void NoticeService::TakeBack(const QString& message) {
  _waiting.removeAll(message);
  if (!message.isEmpty() && Message() == message) Dismiss();
}

void NoticeService::Dismiss() {
  _reading.Stop();
  SetMessage(_waiting.isEmpty() ? QString() : _waiting.takeFirst());
  if (!Message().isEmpty()) _reading.Start(TimeToRead, [this] { Dismiss(); });
}

}  // namespace Ivra::UI
