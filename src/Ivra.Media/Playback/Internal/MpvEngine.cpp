#include "Ivra.Media/Playback/Internal/MpvEngine.h"

#include <QCoreApplication>
#include <QLocalSocket>
#include <QOffscreenSurface>
#include <QScopeGuard>

#include "Ivra.Media/Playback/Internal/MpvFrames.h"
#include "Ivra.Media/Playback/Internal/MpvStream.h"

namespace Ivra::Media {
namespace {

constexpr std::pair<const char*, const char*> options[] = {
    {"vo", "libmpv"},
    {"keepaspect", "no"},
    {"audio-display", "no"},
    {"pause", "yes"},
    {"keep-open", "yes"},
    {"keep-open-pause", "no"},
    {"video-timing-offset", "0"},
    // Or it blends four pixels however much it shrinks a film, and letters break.
    {"dscale", "spline64"},
    {"correct-downscaling", "yes"},
    // No filter may blend six pixels, as spline36 does, and as newer versions of mpv do by themselves. It leaves a part
    // of their weights unset, which draws black lines or nothing but black.
    {"scale", "bilinear"},
    {"cscale", "bilinear"},
    // Newer versions would shrink films to brighter pictures.
    {"linear-downscaling", "no"},
    {"sigmoid-upscaling", "no"},
    {"gpu-hwdec-interop", "no"},  // Or each film begins by trying the drivers of all graphics cards.
    {"vd-lavc-dr", "no"},
    {"vd-lavc-threads", "4"},
    {"demuxer-max-bytes", "32MiB"},
    {"demuxer-max-back-bytes", "8MiB"},
    // With mpv's own list of outputs, a machine without a sound server hangs.
    {"ao", "pulse,alsa"},
    {"audio-fallback-to-null", "yes"},
    // A file is played, and nothing that it names or that lies beside it.
    {"demuxer", "lavf"},
    {"access-references", "no"},
    {"sub-auto", "no"},
    {"audio-file-auto", "no"},
    {"cover-art-auto", "no"},
    // None of these scripts, each of which has a thread.
    {"load-scripts", "no"},
    {"load-stats-overlay", "no"},
    {"load-osd-console", "no"},
    {"load-auto-profiles", "no"},
    {"osc", "no"},
    {"ytdl", "no"},
};

/// Tells the films of camcorders, DVDs and television.
constexpr auto interlaced = "video-frame-info/interlaced";

/// The engines' threads. They end before the application does, whose display they use. Never destroyed: where the
/// display dies, the program ends without its application's destructor, and nobody has stopped them.
struct Threads {
  QThreadPool Pool;
  std::stop_source Ending;

  static Threads& Get() {
    static Threads& threads = *new Threads;
    return threads;
  }

  Threads() {
    Pool.setMaxThreadCount(std::numeric_limits<int>::max());
    Pool.setExpiryTimeout(0);
    qAddPostRoutine([] {
      Get().Ending.request_stop();
      while (!Get().Pool.waitForDone(10)) QCoreApplication::processEvents();  // A read may be waiting for home.
    });
  }
};

QByteArray inSeconds(Milliseconds time) { return QByteArray::number(static_cast<double>(time.count()) / 1000, 'f', 3); }

Milliseconds timeOf(const mpv_event_property& property) {
  constexpr double longestInSeconds = 1e9;
  const double seconds = *static_cast<double*>(property.data);
  return Milliseconds(seconds > 0 ? qRound64(std::min(seconds, longestInSeconds) * 1000) : 0);
}

/// Whether a sound server takes connections. One on another computer is not asked.
bool hasSoundServer() {
  const QString door = "unix:" + qEnvironmentVariable("XDG_RUNTIME_DIR") + "/pulse/native";
  const QString server = qEnvironmentVariable("PULSE_SERVER", door);
  if (!server.startsWith("unix:")) return true;
  QLocalSocket connection;
  connection.connectToServer(server.sliced(5));
  return connection.state() == QLocalSocket::ConnectedState;
}

void read(const mpv_event_property& property, MpvEngine::Status& status) {
  if (property.format == MPV_FORMAT_NONE) return;
  const std::string_view name = property.name;
  if (name == "time-pos") status.Position = timeOf(property);
  if (name == "duration") status.Duration = timeOf(property);
  if (name == "eof-reached") status.IsAtEnd = *static_cast<int*>(property.data);
}

}  // namespace

// At home.

std::shared_ptr<MpvEngine> MpvEngine::Start(std::function<void()> onNews) {
  const auto engine = std::make_shared<MpvEngine>();
  engine->_onNews = std::move(onNews);
  auto* const surface = new QOffscreenSurface;  // May be a hidden window, and so belongs to home.
  surface->create();

  Threads::Get().Pool.start([engine, surface] {
    const std::stop_callback ending(Threads::Get().Ending.get_token(), [&] { engine->Stop(); });
    try {
      engine->run(*surface);
    } catch (const std::exception& failure) {
      engine->report([&](Status& status) {
        status = {.Arrival = std::numeric_limits<quint64>::max(), .Failure = failure.what()};
      });
    }
    surface->deleteLater();
  });
  return engine;
}

quint64 MpvEngine::Load(Framework::BlockingReader file, Milliseconds start) {
  {
    const std::scoped_lock lock(_mutex);
    _file = std::move(file);
  }
  Set("start", inSeconds(start));
  send({"loadfile", "ivra://file"}, ++_lastNumber);
  return _lastNumber;
}

quint64 MpvEngine::Seek(Milliseconds position) {
  send({"seek", inSeconds(position), "absolute+exact"}, ++_lastNumber);
  return _lastNumber;
}

void MpvEngine::SetFrameSize(QSize size) {
  const std::scoped_lock lock(_mutex);
  if (size.isEmpty() || std::exchange(_frameSize, size) == size) return;
  _hasWork = true;
  _woken.notify_one();
}

MpvEngine::Status MpvEngine::TakeStatus() {
  const std::scoped_lock lock(_mutex);
  const Status status = _status;
  _status.Frame = {};
  _hasNews = false;
  return status;
}

void MpvEngine::send(QByteArrayList words, quint64 number) {
  const std::scoped_lock lock(_mutex);
  _commands.push_back({std::move(words), number});
  _hasWork = true;
  _woken.notify_one();
}

// On its thread. Whoever draws for mpv must never wait for it: all calls after the set-up are asynchronous ones.

void MpvEngine::wake() {
  const std::scoped_lock lock(_mutex);
  _hasWork = true;
  _woken.notify_one();
}

void MpvEngine::run(QSurface& surface) {
  const MpvLibrary& mpv = MpvLibrary::Get();
  const std::unique_ptr<mpv_handle, decltype(mpv.mpv_terminate_destroy)> player(mpv.mpv_create(),
                                                                                mpv.mpv_terminate_destroy);
  if (!player) throw InvalidOperationException("The player could not be created.");
  configure(*player);
  MpvFrames frames(*player, surface, [this] { wake(); });

  for (const std::stop_token stop = _stop.get_token();;) {
    std::unique_lock lock(_mutex);
    _woken.wait(lock, stop, [this] { return std::exchange(_hasWork, false); });
    const std::vector<Command> commands = std::exchange(_commands, {});
    const QSize frameSize = _frameSize;
    lock.unlock();

    if (stop.stop_requested()) return execute(*player, {{"stop"}});
    for (const Command& command : commands) execute(*player, command);
    while (const mpv_event* event = mpv.mpv_wait_event(player.get(), 0)) {
      if (event->event_id == MPV_EVENT_NONE) break;
      handle(*player, *event);
    }
    if (_soundOutput == "null") findSoundOutput(*player);
    if (const QImage frame = frames.DrawIfChanged(frameSize, _isCurrent && _isAtFrame); !frame.isNull())
      report([&](Status& status) { status.Frame = frame; });
  }
}

void MpvEngine::configure(mpv_handle& player) {
  const MpvLibrary& mpv = MpvLibrary::Get();
  for (const auto& [name, value] : options) mpv.mpv_set_option_string(&player, name, value);
  if (const int error = mpv.mpv_initialize(&player); error < 0) throw Exception(mpv.mpv_error_string(error));

  // It never gets a path, so that a file in a zip or a cloud plays like any other.
  mpv.mpv_stream_cb_add_ro(&player, "ivra", this, [](void* self, char*, mpv_stream_cb_info* stream) {
    auto& engine = *static_cast<MpvEngine*>(self);
    const std::scoped_lock lock(engine._mutex);
    ServeStream(engine._file, *stream);
    return 0;
  });
  mpv.mpv_observe_property(&player, 0, "time-pos", MPV_FORMAT_DOUBLE);
  mpv.mpv_observe_property(&player, 0, "duration", MPV_FORMAT_DOUBLE);
  mpv.mpv_observe_property(&player, 0, "eof-reached", MPV_FORMAT_FLAG);
  mpv.mpv_observe_property(&player, 0, "current-ao", MPV_FORMAT_STRING);
  mpv.mpv_observe_property(&player, 0, interlaced, MPV_FORMAT_FLAG);
  mpv.mpv_set_wakeup_callback(&player, [](void* self) { static_cast<MpvEngine*>(self)->wake(); }, this);
}

void MpvEngine::execute(mpv_handle& player, const Command& command) {
  if (command.Words.front() == "loadfile") {
    ++_loads;
    _isCurrent = false;
  }
  std::vector<const char*> words;
  for (const QByteArray& word : command.Words) words.push_back(word.constData());
  words.push_back(nullptr);
  MpvLibrary::Get().mpv_command_async(&player, command.Number, words.data());
}

void MpvEngine::handle(mpv_handle& player, const mpv_event& event) {
  const MpvLibrary& mpv = MpvLibrary::Get();
  if (event.event_id == MPV_EVENT_COMMAND_REPLY) _accepted = std::max<quint64>(_accepted, event.reply_userdata);
  if (event.event_id == MPV_EVENT_START_FILE) {
    _isCurrent = static_cast<mpv_event_start_file*>(event.data)->playlist_entry_id == _loads;
    _isAtFrame = false;
  }
  if (event.event_id == MPV_EVENT_PROPERTY_CHANGE) {
    const auto& property = *static_cast<mpv_event_property*>(event.data);
    followSoundOutput(player, property);
    // Or whatever moves has comb teeth. Other films do without the filter, as each seek takes longer with it.
    if (property.name == std::string_view(interlaced) && property.format == MPV_FORMAT_FLAG &&
        *static_cast<int*>(property.data))
      execute(player, {{"set", "file-local-options/vf", "bwdif=mode=send_field:deint=interlaced"}});
  }
  if (!_isCurrent) return;

  switch (event.event_id) {
    case MPV_EVENT_COMMAND_REPLY:
      if (event.error >= 0 || event.reply_userdata == 0) break;
      [[fallthrough]];  // A file that cannot seek stays where it is.
    case MPV_EVENT_PLAYBACK_RESTART:
      _isAtFrame = true;
      // Observed values lag behind. Ask, and count the last answer as the arrival.
      mpv.mpv_get_property_async(&player, 0, "time-pos", MPV_FORMAT_DOUBLE);
      mpv.mpv_get_property_async(&player, 0, "duration", MPV_FORMAT_DOUBLE);
      mpv.mpv_get_property_async(&player, _accepted, "eof-reached", MPV_FORMAT_FLAG);
      break;
    case MPV_EVENT_PROPERTY_CHANGE:
    case MPV_EVENT_GET_PROPERTY_REPLY:
      report([&](Status& status) {
        read(*static_cast<mpv_event_property*>(event.data), status);
        if (event.reply_userdata == 0) return;
        status.Arrival = event.reply_userdata;
        status.Failure.clear();
      });
      break;
    case MPV_EVENT_END_FILE:  // One that has played to its end is kept open.
      _isCurrent = false;
      report([&](Status& status) {
        const int error = static_cast<mpv_event_end_file*>(event.data)->error;
        status.Failure = mpv.mpv_error_string(error < 0 ? error : MPV_ERROR_NOTHING_TO_PLAY);
        status.Arrival = _accepted;
      });
      break;
    default:
      break;
  }
}

/// Where the output goes while a film starts, or is about to end, mpv stands still until the next seek. It only tells
/// the latest output: one that has come and gone at once may never be heard of, so each word that there is none counts.
void MpvEngine::followSoundOutput(mpv_handle& player, const mpv_event_property& property) {
  if (property.name != std::string_view("current-ao")) return;
  _soundOutput = property.format == MPV_FORMAT_NONE ? nullptr : *static_cast<char**>(property.data);
  if (!_soundOutput.isEmpty() && _soundOutput != "null")
    _nextSoundSearch = {};
  else if (_isCurrent)
    execute(player, {{"seek", "0", "relative+exact"}});
}

/// When the sound server ends, mpv goes over to its null output, and never looks for another by itself. A look holds up
/// the film for a third of a second: there is none on a computer without a server, and few where that refuses.
void MpvEngine::findSoundOutput(mpv_handle& player) {
  if (!_nextSoundSearch.hasExpired()) return;
  const bool mayBeBack = hasSoundServer();
  _nextSoundSearch.setRemainingTime(mayBeBack ? 1min : 1s);
  if (mayBeBack) execute(player, {{"ao-reload"}});
}

void MpvEngine::report(const std::function<void(Status&)>& change) {
  const std::scoped_lock lock(_mutex);
  change(_status);
  if (!std::exchange(_hasNews, true)) PostHome(_onNews);
}

}  // namespace Ivra::Media
