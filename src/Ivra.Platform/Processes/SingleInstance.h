#pragma once
#include <QDeadlineTimer>
#include <QFile>

#include "Ivra.Platform/Processes/LineServer.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// What a start of the program was given.
struct Invocation {
  QStringList Arguments;
  FilePath WorkingFolder;
  /// Lets whoever takes the invocation bring its window to the front; may be empty.
  QString ActivationToken{};

  bool operator==(const Invocation&) const = default;
};

/// Lets one process at a time use a profile. The lock is the kernel's: it ends with its process, however that ends.
class SingleInstance {
 public:
  /// Hears of later starts, from the event loop. False makes such a start wait until the profile is free.
  using Listener = std::function<bool(const Invocation&)>;
  enum class Outcome { Claimed, HandedOver, NoAnswer };

  SingleInstance(const FilePath& profile, Listener listener);

  /// False while another has the profile. Where its disk knows no locks, everybody gets it.
  bool TryClaim();
  /// Blocks until the profile is ours, or its owner has taken the invocation.
  Outcome ClaimOrHandOver(const Invocation& invocation, QDeadlineTimer patience);
  /// Keeps the profile, but lets later starts wait for it.
  void StopListening() { _server.reset(); }

 private:
  bool tryHandOver(const Invocation& invocation, QDeadlineTimer patience);

  Listener _listener;
  QFile _lock;  // Holds the address of its owner's socket.
  std::optional<LineServer> _server;
};

}  // namespace Ivra::Platform
