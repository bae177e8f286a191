#include <QPointer>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Media/Items/MediaFile.h"
#include "Ivra.Media/Playback/IMediaPlayer.h"
#include "Ivra.Media/Playback/Internal/MpvEngine.h"
#include "Ivra.Platform/OpenGLTurn.h"

namespace Ivra::Media {
namespace {

/// How far before its target a seek begins to read in a film without an index, to find the key frame that it needs.
/// Most films have one in each second, and some only in each 250th frame.
constexpr Milliseconds usualLead = 2s, longestLead = 12s;

/// The engine as home sees it: turns its status into events, and leaves out what later orders have overtaken.
class MpvPlayer final : public QObject, public IMediaPlayer {
 public:
  ~MpvPlayer() override { _engine->Stop(); }

  void Open(std::shared_ptr<IIvraFile> file, Milliseconds start) override {
    SetPlaying(false);
    _phase = Phase::Fetching;
    _position = start;
    _duration = {};
    Safe::Forget("initSource", loadAsync(std::move(file), _loading.Restart()));
  }

  void SetPlaying(bool isPlaying) override {
    _isPlaying = isPlaying;
    _engine->Set("pause", isPlaying ? "no" : "yes");
    // There, blending all pixels of a film that shrinks would cost most of its frames.
    if (Platform::OpenGLTurn::IsSoftware()) _engine->Set("gpu-dumb-mode", isPlaying ? "yes" : "no");
    if (isPlaying) PostHome(newsReader());  // If it stands at the end, there will be no news.
  }

  void Seek(Milliseconds position) override {
    _position = position;
    _awaited = _engine->Seek(position);
    _isSeeking = true;
  }

  void SetLooping(bool isLooping) override { _engine->Set("loop-file", isLooping ? "inf" : "no"); }
  void SetMuted(bool isMuted) override { _engine->Set("mute", isMuted ? "yes" : "no"); }
  void SetFrameSize(QSize size) override { _engine->SetFrameSize(size); }
  Milliseconds Position() const override { return _position; }
  Milliseconds Duration() const override { return _duration; }

 private:
  enum class Phase { Closed, Fetching, Loading, Open };

  // The player may die at any await, which stops the run.
  Task<> loadAsync(std::shared_ptr<IIvraFile> file, std::stop_token run) {
    try {
      co_await Yield();
      if (!file) throw ArgumentException("There is no file.");
      const auto stream = co_await OpenForStreamingAsync(file);
      if (run.stop_requested()) co_return;
      _stream = stream;
      const bool hasIndex = !QStringList{".mpg", ".mpeg", ".ts"}.contains(file->FileType());
      setLead(hasIndex ? 0s : usualLead);
      _load = _awaited = _engine->Load(stream->Blocking(), _position);
      _isSeeking = true;
      _phase = Phase::Loading;
      readNews();  // An engine that could not start has said so once.
    } catch (const std::exception& failure) {
      if (!run.stop_requested()) fail(failure.what());
    }
  }

  std::function<void()> newsReader() {
    return [self = QPointer(this)] {
      if (self) self->readNews();
    };
  }

  void readNews() {
    const MpvEngine::Status status = _engine->TakeStatus();
    if (_phase == Phase::Closed || _phase == Phase::Fetching) return;
    if (!status.Frame.isNull()) FrameReady.Raise(status.Frame);
    if (status.Arrival < (status.Failure.isEmpty() ? _awaited : _load)) return;
    if (!status.Failure.isEmpty()) return fail(status.Failure);
    // Of a seek that has landed behind its key frame, a much later frame comes, or none.
    const bool hasMissed = status.IsAtEnd || status.Position > _position + 1s;
    if (std::exchange(_isSeeking, false) && hasMissed && _lead == usualLead) {
      setLead(longestLead);
      return Seek(_position);
    }

    _position = status.Position;
    _duration = status.Duration;
    if (std::exchange(_phase, Phase::Open) == Phase::Loading) return Opened.Raise();
    if (!status.IsAtEnd || !_isPlaying) return;
    SetPlaying(false);
    Ended.Raise();
  }

  void setLead(Milliseconds lead) {
    _lead = lead;
    _engine->Set("hr-seek-demuxer-offset", QByteArray::number(lead / 1s));
  }

  void fail(const QString& cause) {
    _phase = Phase::Closed;
    _stream.reset();
    Failed.Raise(cause);
  }

  const std::shared_ptr<MpvEngine> _engine = MpvEngine::Start(newsReader());
  std::shared_ptr<ByteStream> _stream;
  Phase _phase = Phase::Closed;
  quint64 _load = 0;     // The engine's numbers: of the latest load,
  quint64 _awaited = 0;  // and of the latest load or seek.
  bool _isPlaying = false, _isSeeking = false;
  Milliseconds _lead{0};
  Milliseconds _position{0};
  Milliseconds _duration{0};
  LatestRun _loading;
};

}  // namespace

std::unique_ptr<IMediaPlayer> CreateMediaPlayer() { return std::make_unique<MpvPlayer>(); }

}  // namespace Ivra::Media
