#include "Ivra.UI/Services/Shell/NoticeService.h"

namespace Ivra::UI {
namespace {

constexpr Milliseconds TimeToRead = 15s;

}  // namespace

void NoticeService::Tell(QString message, std::function<void()> onClosed) {
  if (onClosed) _untilClosed[message] = std::move(onClosed);
  if (Message() == message || _waiting.contains(message)) return;
  _waiting.append(std::move(message));
  if (Message().isEmpty()) showNext();
}

void NoticeService::TakeBack(const QString& message) {
  _untilClosed.remove(message);
  _waiting.removeAll(message);
  if (!message.isEmpty() && Message() == message) showNext();
}

void NoticeService::Dismiss() {
  const auto onClosed = _untilClosed.take(Message());
  showNext();
  if (onClosed) onClosed();
}

void NoticeService::showNext() {
  SetMessage(_waiting.isEmpty() ? QString() : _waiting.takeFirst());
  if (Message().isEmpty()) return _reading.Stop();
  _reading.Start(TimeToRead, [this] {
    if (_untilClosed.contains(Message())) _waiting.append(Message());
    showNext();
  });
}

}  // namespace Ivra::UI
