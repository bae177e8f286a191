/*
 * Passes frames from any thread to the main one through a single locked slot, which the sinks keep
 * alive even after the feed is gone.
 */
#include "Ivra.Platform/Live/LiveFeed.h"

#include <QCoreApplication>
#include <mutex>

namespace Ivra::Platform {

struct LiveFeed::Mailbox {
  std::mutex Lock;
  std::optional<QImage> Waiting;
  std::function<void(const QImage&)> OnFrame;  // The main thread's alone.

  std::optional<QImage> Exchange(std::optional<QImage> frame) {
    const std::scoped_lock hold(Lock);
    return std::exchange(Waiting, std::move(frame));
  }
};

LiveFeed::LiveFeed(std::function<void(const QImage&)> onFrame) : _mailbox(std::make_shared<Mailbox>()) {
  _mailbox->OnFrame = std::move(onFrame);
}

LiveFeed::~LiveFeed() { _mailbox->OnFrame = nullptr; }

FrameSink LiveFeed::Sink() const {
  return [mailbox = _mailbox](QImage frame) {
    // An older frame still in the slot means that a delivery is already queued, and that one will
    // find this frame instead: of three sent while the main thread is busy, one event brings the
    // third.
    if (frame.isNull() || mailbox->Exchange(std::move(frame))) return;
    const auto deliver = [mailbox] {
      const QImage newest = *mailbox->Exchange(std::nullopt);
      if (const auto onFrame = mailbox->OnFrame) onFrame(newest);
    };
    QMetaObject::invokeMethod(qApp, deliver, Qt::QueuedConnection);
  };
}

}  // namespace Ivra::Platform
