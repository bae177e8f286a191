#pragma once
#include <QDate>
#include <QFile>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::UI {

struct RollingLimits {
  size_t WaitingEntries = 10'000;
  qint64 BytesPerFile = qint64{1} << 30;
  int Files = 31;
};

/// One file a day, written by a thread of its own: "logs/kova.log" stands for "logs/kova20240131.log" and its sisters.
/// Nobody who writes waits for the disk or hears of its troubles: what goes beyond a limit is dropped.
class RollingFile {
 public:
  explicit RollingFile(FilePath basePath, RollingLimits limits = {});
  /// Writes what is still waiting.
  ~RollingFile();

  /// From any thread.
  void Append(QDate day, QByteArray text);

  /// Both block until all that was appended is in its file.
  void Flush();
  /// Oldest first.
  std::vector<FilePath> Files();

 private:
  struct Entry {
    QDate Day;
    QByteArray Text;
  };

  void keepWriting();
  void write(const Entry& entry);
  void open(QDate day);
  std::vector<FilePath> list() const;

  const FilePath _basePath;
  const RollingLimits _limits;
  QFile _file;  // With `_day`, the writer's alone.
  QDate _day;

  std::mutex _guard;
  std::condition_variable _changed;
  std::vector<Entry> _waiting;
  quint64 _appended = 0;
  quint64 _written = 0;
  bool _isEnding = false;
  std::thread _writer;
};

}  // namespace Ivra::UI
