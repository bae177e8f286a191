#include "Ivra.Framework/Imaging/MediaProbe.h"

#include <QScopeGuard>
#include <QTransform>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/Internal/AvLibraries.h"

namespace Ivra::Framework {
namespace {

constexpr int bufferSize = 64 * 1024;
/// A video that has shown no frame after so many packets will show none.
constexpr int mostPackets = 2000;
constexpr qint64 mostPixels = 130'000'000;

int readFrom(void* device, uint8_t* buffer, int size) {
  const qint64 count = static_cast<QIODevice*>(device)->read(reinterpret_cast<char*>(buffer), size);
  return count > 0 ? static_cast<int>(count) : AVERROR_EOF;
}

int64_t seekIn(void* opaque, int64_t offset, int whence) {
  auto& device = *static_cast<QIODevice*>(opaque);
  if (whence & AVSEEK_SIZE) return device.size();
  whence &= ~AVSEEK_FORCE;
  offset += whence == SEEK_CUR ? device.pos() : whence == SEEK_END ? device.size() : 0;
  return offset >= 0 && device.seek(offset) ? offset : -1;
}

/// An open video or sound.
class Media {
 public:
  Media(const AvLibraries& av, QIODevice& device) : _av(av) {
    _io = av.avio_alloc_context(static_cast<uint8_t*>(av.av_malloc(bufferSize)), bufferSize, 0, &device, readFrom,
                                nullptr, seekIn);
    _format = av.avformat_alloc_context();
    _format->pb = _io;
    _format->protocol_whitelist = av.av_strdup("none");  // A playlist that poses as a video opens nothing else.
    if (av.avformat_open_input(&_format, "", nullptr, nullptr) == 0 &&
        av.avformat_find_stream_info(_format, nullptr) < 0)
      av.avformat_close_input(&_format);
  }
  Media(const Media&) = delete;
  ~Media() {
    _av.avformat_close_input(&_format);
    _av.av_freep(&_io->buffer);
    _av.avio_context_free(&_io);
  }

  std::optional<MediaFacts> Facts() const {
    if (!_format || isStillPicture()) return std::nullopt;
    MediaFacts facts{.Duration = std::chrono::milliseconds(std::max<int64_t>(0, _format->duration / 1000)),
                     .HasSound = best(AVMEDIA_TYPE_AUDIO) != nullptr};
    if (AVStream* video = best(AVMEDIA_TYPE_VIDEO); video && !isCover(*video))
      facts.VideoSize = turnOf(*video) % 180 == 0 ? sizeOf(*video) : sizeOf(*video).transposed();
    return facts;
  }

  std::optional<QImage> Still(int maxSize, std::optional<std::chrono::milliseconds> position) {
    AVStream* const video = _format ? best(AVMEDIA_TYPE_VIDEO) : nullptr;
    if (!video || sizeOf(*video).isEmpty()) return std::nullopt;
    AVFrame* frame = _av.av_frame_alloc();
    const QScopeGuard freeing([&] { _av.av_frame_free(&frame); });
    if (!(position && !isCover(*video) ? decodeAt(*video, *position, *frame) : decodeEarly(*video, *frame)))
      return std::nullopt;
    const QImage image = toImage(*frame, FitWithin(sizeOf(*video), maxSize));
    if (image.isNull()) return std::nullopt;
    return image.transformed(QTransform().rotate(turnOf(*video)));
  }

 private:
  static bool isCover(const AVStream& stream) { return stream.disposition & AV_DISPOSITION_ATTACHED_PIC; }
  bool isStillPicture() const { return QByteArrayView(_format->iformat->name).endsWith("_pipe"); }

  AVStream* best(AVMediaType type) const {
    const int index = _av.av_find_best_stream(_format, type, -1, -1, nullptr, 0);
    return index >= 0 ? _format->streams[index] : nullptr;
  }

  /// In square pixels, before it is turned.
  QSize sizeOf(AVStream& video) const {
    const AVRational pixel = _av.av_guess_sample_aspect_ratio(_format, &video, nullptr);
    const double stretch = pixel.num > 0 && pixel.den > 0 ? std::clamp(av_q2d(pixel), 0.1, 10.0) : 1.0;
    return {qRound(std::min(video.codecpar->width, 1 << 16) * stretch), video.codecpar->height};
  }

  /// Clockwise degrees, in quarter turns.
  int turnOf(const AVStream& video) const {
    const uint8_t* matrix = _av.av_stream_get_side_data(&video, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    const double degrees = matrix ? -_av.av_display_rotation_get(reinterpret_cast<const int32_t*>(matrix)) : 0;
    return std::isfinite(degrees) ? qRound(degrees / 90) * 90 : 0;
  }

  // Times are microseconds since the film's start.
  int64_t start() const { return _format->start_time == AV_NOPTS_VALUE ? 0 : _format->start_time; }
  void seek(int64_t time) { _av.av_seek_frame(_format, -1, start() + time, AVSEEK_FLAG_BACKWARD); }

  double timeOf(const AVStream& video, const AVFrame& frame) const {
    return static_cast<double>(frame.best_effort_timestamp) * av_q2d(video.time_base) * 1e6 -
           static_cast<double>(start());
  }

  bool decodeEarly(const AVStream& video, AVFrame& frame) {
    if (!isCover(video) && _format->duration > 0) seek(_format->duration / 10);  // The very first is often black.
    return decode(video, frame, [] { return true; });
  }

  /// The frame that a player shows after a seek. Some containers seek past the key frame: then go further back.
  bool decodeAt(const AVStream& video, std::chrono::microseconds position, AVFrame& frame) {
    constexpr double rounding = 5000;
    const int64_t time = _format->duration > 0 ? std::min(position.count(), _format->duration) : position.count();
    for (int64_t lead = 0;; lead = lead * 4 + 1'000'000) {
      seek(std::max<int64_t>(0, time - lead));
      bool beganInTime = lead > time;
      const bool found = decode(video, frame, [&] {
        const double early = static_cast<double>(time) - timeOf(video, frame);
        beganInTime = beganInTime || early > -rounding;
        return early < rounding;
      });
      if (beganInTime) return found;
    }
  }

  /// Up to the frame that is wanted, else to the last. Whether there was any.
  bool decode(const AVStream& video, AVFrame& frame, const std::function<bool()>& isWanted) {
    const AVCodec* codec = _av.avcodec_find_decoder(video.codecpar->codec_id);
    if (!codec) return false;
    AVCodecContext* decoder = _av.avcodec_alloc_context3(codec);
    AVPacket* packet = _av.av_packet_alloc();
    AVFrame* next = _av.av_frame_alloc();
    const QScopeGuard freeing([&] {
      _av.av_frame_free(&next);
      _av.av_packet_free(&packet);
      _av.avcodec_free_context(&decoder);
    });
    decoder->max_pixels = mostPixels;
    if (_av.avcodec_parameters_to_context(decoder, video.codecpar) < 0 ||
        _av.avcodec_open2(decoder, codec, nullptr) < 0)
      return false;
    bool hasFrame = false;
    bool isOver = false;
    for (int barren = 0; !isOver;) {
      isOver = ++barren > mostPackets || _av.av_read_frame(_format, packet) != 0;
      // No packet asks for the frames that it holds back.
      if (isOver || packet->stream_index == video.index) _av.avcodec_send_packet(decoder, isOver ? nullptr : packet);
      _av.av_packet_unref(packet);
      while (_av.avcodec_receive_frame(decoder, next) == 0) {
        _av.av_frame_unref(&frame);
        _av.av_frame_move_ref(&frame, next);
        hasFrame = true;
        barren = 0;
        if (isWanted()) return true;
      }
    }
    return hasFrame;
  }

  static bool isInterlaced(const AVFrame& frame) {
#ifdef AV_FRAME_FLAG_INTERLACED
    return frame.flags & AV_FRAME_FLAG_INTERLACED;
#else
    return frame.interlaced_frame;
#endif
  }

  QImage toImage(const AVFrame& frame, QSize size) const {
    // A camcorder takes every second line a moment later: with all of them, what moves has comb teeth.
    const int step = isInterlaced(frame) ? 2 : 1, height = frame.height / step;
    int strides[AV_NUM_DATA_POINTERS];
    std::ranges::transform(frame.linesize, strides, [step](int stride) { return stride * step; });
    SwsContext* const scaler =
        _av.sws_getContext(frame.width, height, static_cast<AVPixelFormat>(frame.format), size.width(), size.height(),
                           AV_PIX_FMT_RGB32, SWS_AREA | SWS_FULL_CHR_H_INT, nullptr, nullptr, nullptr);
    const QScopeGuard freeing([&] { _av.sws_freeContext(scaler); });
    QImage padded(size.width() + 64, size.height() + 1, QImage::Format_ARGB32);  // The scaler writes whole vectors.
    if (!scaler || padded.isNull()) return {};

    const int unnamedColors = frame.height >= 720 ? SWS_CS_ITU709 : SWS_CS_DEFAULT;
    const int* colors =
        _av.sws_getCoefficients(frame.colorspace == AVCOL_SPC_UNSPECIFIED ? unnamedColors : frame.colorspace);
    _av.sws_setColorspaceDetails(scaler, colors, frame.color_range == AVCOL_RANGE_JPEG, colors, 1, 0, 1 << 16, 1 << 16);
    uint8_t* const planes[4] = {padded.bits()};
    const int lineSizes[4] = {static_cast<int>(padded.bytesPerLine())};
    _av.sws_scale(scaler, frame.data, strides, 0, height, planes, lineSizes);
    return padded.copy(QRect({}, size)).convertToFormat(QImage::Format_ARGB32_Premultiplied);
  }

  const AvLibraries& _av;
  AVIOContext* _io = nullptr;
  AVFormatContext* _format = nullptr;  // Null where it could not be opened.
};

}  // namespace

std::optional<MediaFacts> ReadMediaFacts(QIODevice& device) {
  const AvLibraries* av = AvLibraries::Get();
  return av ? Media(*av, device).Facts() : std::nullopt;
}

std::optional<QImage> ReadMediaStill(QIODevice& device, int maxSize,
                                     std::optional<std::chrono::milliseconds> position) {
  const AvLibraries* av = AvLibraries::Get();
  return av ? Media(*av, device).Still(maxSize, position) : std::nullopt;
}

}  // namespace Ivra::Framework
