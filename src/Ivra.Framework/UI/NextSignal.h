#pragma once
#include <QQmlProperty>
#include <QTimer>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Framework::UI {

/// Waits until one of the watched objects has said something, or has died.
class NextSignal {
 public:
  NextSignal() {
    _wake.setSingleShot(true);
    QObject::connect(&_wake, &QTimer::timeout, [heard = _heard] { heard.SetResult(); });
  }

  template <class Sender, class Signal>
    requires std::is_member_function_pointer_v<Signal>
  void Watch(Sender* sender, Signal signal) {
    QObject::connect(sender, signal, &_wake, qOverload<>(&QTimer::start));
    watchDeath(sender);
  }
  void Watch(QObject* owner, const char* property) {
    QQmlProperty(owner, property).connectNotifySignal(&_wake, SLOT(start()));
    watchDeath(owner);
  }

  Task<> WaitAsync(std::stop_token token = {}) const { return Framework::WaitAsync(_heard.GetTask(), token); }

 private:
  void watchDeath(QObject* object) {
    QObject::connect(object, &QObject::destroyed, &_wake, qOverload<>(&QTimer::start));
  }

  TaskSource<> _heard;
  QTimer _wake;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::NextSignal;
}
