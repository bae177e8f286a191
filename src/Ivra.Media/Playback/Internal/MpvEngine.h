#pragma once
#include <QByteArrayList>
#include <QDeadlineTimer>
#include <QImage>
#include <condition_variable>
#include <mutex>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

class QSurface;
struct mpv_event;
struct mpv_event_property;
struct mpv_handle;

namespace Ivra::Media {

/// One mpv on a thread of its own, which does all that takes time: loading the library, drawing, closing down.
/// Home sends it orders and reads its status. Neither ever waits for the other.
class MpvEngine {
 public:
  /// Loads and seeks are numbered from 1 in one sequence, so that home can tell old news from new.
  struct Status {
    /// The number of the latest load or seek that has reached its frame, or has failed.
    quint64 Arrival = 0;
    Milliseconds Position{0};
    Milliseconds Duration{0};
    bool IsAtEnd = false;
    QString Failure;
    /// The film's current frame; null if it was taken before.
    QImage Frame;
  };

  /// `onNews` runs on the home thread when the status has changed, and not again before `TakeStatus` was called.
  static std::shared_ptr<MpvEngine> Start(std::function<void()> onNews);
  /// Ends the engine's thread, which lets go of this object soon after.
  void Stop() { _stop.request_stop(); }

  /// Plays another file. This and `Seek` give the number by which `Status::Arrival` will tell of them.
  quint64 Load(Framework::BlockingReader file, Milliseconds start);
  quint64 Seek(Milliseconds position);
  void Set(const char* property, const QByteArray& value) { send({"set", property, value}); }
  void SetFrameSize(QSize size);
  Status TakeStatus();

 private:
  struct Command {
    QByteArrayList Words;
    quint64 Number = 0;
  };

  void send(QByteArrayList words, quint64 number = 0);
  void wake();

  // On the engine's thread.
  void run(QSurface& surface);
  void configure(mpv_handle& player);
  void execute(mpv_handle& player, const Command& command);
  void handle(mpv_handle& player, const mpv_event& event);
  void followSoundOutput(mpv_handle& player, const mpv_event_property& property);
  void findSoundOutput(mpv_handle& player);
  void report(const std::function<void(Status&)>& change);

  std::function<void()> _onNews;
  std::stop_source _stop;
  quint64 _lastNumber = 0;          // Home's.
  quint64 _accepted = 0;            // The thread's: the latest load or seek that mpv has begun.
  qint64 _loads = 0;                // The thread's. mpv numbers its files in the same way.
  bool _isCurrent = false;          // The thread's: mpv's events concern the latest file.
  bool _isAtFrame = false;          // The thread's: the latest file has come to a frame.
  QByteArray _soundOutput;          // The thread's: mpv's name for it; empty for none.
  QDeadlineTimer _nextSoundSearch;  // The thread's.

  std::mutex _mutex;  // Guards all below.
  std::condition_variable_any _woken;
  bool _hasWork = true;
  std::vector<Command> _commands;
  Framework::BlockingReader _file;
  QSize _frameSize{640, 360};
  Status _status;
  bool _hasNews = false;
};

}  // namespace Ivra::Media
