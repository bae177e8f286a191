#pragma once
#include <QThread>
#include <list>
#include <stop_token>

#include "Ivra.Framework/Core/Subscription.h"
#include "Ivra.NdiPlugin/Runtime/INdiLibrary.h"

namespace Ivra::NdiPlugin {

/// The library, set up for as long as any work uses it, and the threads of that work.
class NdiRuntime {
 public:
  using Work = std::function<void(INdiLibrary&, std::stop_token)>;

  /// The library may be null.
  explicit NdiRuntime(std::shared_ptr<INdiLibrary> library) : _library(std::move(library)) {}
  /// The one place that waits for the threads: the program's end.
  ~NdiRuntime();

  /// Whether there is a library that has not failed yet.
  bool IsUsable() const { return _library && !_failure; }

  /// Runs the work on a thread of its own, and asks it to stop when the subscription ends.
  /// Where the library cannot be set up this fails, with a text for the user, and so does every later call.
  Subscription Run(const QString& threadName, Work work);

 private:
  struct Worker {
    std::stop_source Stop;
    std::unique_ptr<QThread> Thread;
  };

  void initializeNdiLibs();
  void onFinished(std::list<Worker>::iterator worker);

  std::shared_ptr<INdiLibrary> _library;
  std::optional<QString> _failure;
  std::list<Worker> _workers;
  QObject _home;
};

}  // namespace Ivra::NdiPlugin
