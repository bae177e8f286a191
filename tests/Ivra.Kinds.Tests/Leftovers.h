#pragma once
#include <unistd.h>
#include <QDir>
#include <QMap>

#include "Ivra.Framework/Core/Clock.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// The system's clock, which also knows how many timers run.
class WatchedClock final : public Clock {
 public:
  WatchedClock() { SetCurrent(this); }
  ~WatchedClock() override { SetCurrent(nullptr); }

  /// Each timer holds one more.
  std::shared_ptr<void> Running = std::make_shared<int>();

  QDateTime Now() const override { return _system.Now(); }
  Milliseconds Elapsed() const override { return _system.Elapsed(); }
  Subscription After(Milliseconds delay, std::function<void()> action) override {
    return _system.After(delay, [action = std::move(action), running = Running] { action(); });
  }

 private:
  Clock& _system = Current();
};

/// The timers, threads, child processes and sockets that were there when this was made; and those that came since and
/// stay.
class Leftovers {
 public:
  explicit Leftovers(const WatchedClock& clock) : _clock(clock) {}

  void AwaitNone() const {
    WaitUntil([this] { return since().isEmpty(); });
  }

 private:
  using Counts = QMap<QString, long>;

  Counts count() const {
    Counts counts{{"timer", _clock.Running.use_count()}};
    for (const QString& thread : QDir("/proc/self/task").entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
      const QString name = read("/proc/self/task/" + thread + "/comm");
      // Pools end idle threads when they like.
      if (!name.isEmpty() && !name.contains("pool", Qt::CaseInsensitive)) ++counts[name];
      for (const QString& child : read("/proc/self/task/" + thread + "/children").split(' ', Qt::SkipEmptyParts))
        ++counts["process " + read("/proc/" + child + "/comm")];
    }
    for (const QString& open :
         QDir("/proc/self/fd").entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot)) {
      char target[64]{};
      if (readlink(qPrintable("/proc/self/fd/" + open), target, sizeof(target) - 1) > 0 &&
          QByteArrayView(target).startsWith("socket"))
        ++counts["socket"];
    }
    return counts;
  }
  static QString read(const QString& path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()).trimmed() : QString();
  }
  QStringList since() const {
    QStringList more;
    for (const auto& [name, number] : count().asKeyValueRange())
      if (number > _before.value(name)) more << name;
    return more;
  }

  const WatchedClock& _clock;
  Counts _before = count();
};

}  // namespace Ivra::Testing
