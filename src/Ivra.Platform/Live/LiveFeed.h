#pragma once
#include <QImage>
#include <functional>
#include <memory>

namespace Ivra::Platform {

/// Takes a live picture's frames, on any thread.
using FrameSink = std::function<void(QImage)>;

/// Brings frames to the main thread for as long as it lives. Of those that come while that is busy, only the newest
/// is kept.
class LiveFeed {
 public:
  explicit LiveFeed(std::function<void(const QImage&)> onFrame);
  LiveFeed(const LiveFeed&) = delete;
  ~LiveFeed();

  /// It may outlive the feed.
  FrameSink Sink() const;

 private:
  struct Mailbox;
  std::shared_ptr<Mailbox> _mailbox;
};

}  // namespace Ivra::Platform
