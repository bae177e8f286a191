#include "Ivra.NdiPlugin/Runtime/INdiLibrary.h"

#ifdef IVRA_NDI_KIT
#include <Processing.NDI.Lib.h>
#include <QScopeGuard>

namespace Ivra::NdiPlugin {
namespace {

class Search final : public INdiSearch {
 public:
  using Handle = decltype(NDIlib_find_create_v2(nullptr));

  explicit Search(Handle handle) : _handle(handle) {}
  ~Search() override { NDIlib_find_destroy(_handle); }

  bool WaitForSources(std::chrono::milliseconds limit) override {
    return NDIlib_find_wait_for_sources(_handle, static_cast<uint32_t>(limit.count()));
  }

  QStringList CurrentSources() override {
    uint32_t count = 0;
    const NDIlib_source_t* sources = NDIlib_find_get_current_sources(_handle, &count);
    QStringList names;
    for (uint32_t i = 0; i < count; ++i) names.append(QString::fromUtf8(sources[i].p_ndi_name));
    return names;
  }

 private:
  Handle _handle;
};

class Reception final : public INdiReception {
 public:
  using Handle = decltype(NDIlib_recv_create_v3(nullptr));

  explicit Reception(Handle handle) : _handle(handle) {}
  ~Reception() override { NDIlib_recv_destroy(_handle); }

  void Capture(std::chrono::milliseconds limit, const Handlers& handlers) override {
    enum { Video = 1, Audio = 2, Metadata = 3, StatusChange = 100 };
    NDIlib_video_frame_v2_t video{};
    NDIlib_audio_frame_v2_t audio{};
    NDIlib_metadata_frame_t metadata{};
    const int kind = NDIlib_recv_capture_v2(_handle, &video, &audio, &metadata, static_cast<uint32_t>(limit.count()));
    if (kind == Video) {
      const auto release = qScopeGuard([&] { NDIlib_recv_free_video_v2(_handle, &video); });
      const qsizetype size = video.p_data ? std::max(0LL, 1LL * video.line_stride_in_bytes * video.yres) : 0;
      handlers.OnVideo({video.xres, video.yres, video.line_stride_in_bytes, video.picture_aspect_ratio,
                        QByteArrayView(video.p_data, size)});
    } else if (kind == Audio) {
      const auto release = qScopeGuard([&] { NDIlib_recv_free_audio_v2(_handle, &audio); });
      if (audio.p_data && audio.no_channels > 0 && audio.no_samples > 0) handlers.OnAudio(interleave(audio));
    } else if (kind == Metadata) {
      NDIlib_recv_free_metadata(_handle, &metadata);
    } else if (kind == StatusChange) {
      const char* address = NDIlib_recv_get_web_control(_handle);
      const QString text = QString::fromUtf8(address);
      if (address) NDIlib_recv_free_string(_handle, address);
      handlers.OnStatus(text);
    }
  }

 private:
  static Platform::Sound interleave(const NDIlib_audio_frame_v2_t& audio) {
    QByteArray samples(qsizetype(sizeof(float)) * audio.no_samples * audio.no_channels, 0);
    NDIlib_audio_frame_interleaved_32f_t target{};
    target.sample_rate = audio.sample_rate;
    target.no_channels = audio.no_channels;
    target.no_samples = audio.no_samples;
    target.timecode = audio.timecode;
    target.p_data = reinterpret_cast<float*>(samples.data());
    NDIlib_util_audio_to_interleaved_32f_v2(&audio, &target);
    return {audio.sample_rate, audio.no_channels, samples};
  }

  Handle _handle;
};

class KitLibrary final : public INdiLibrary {
 public:
  bool Initialize() override { return NDIlib_initialize(); }
  bool IsSupportedCpu() override { return NDIlib_is_supported_CPU(); }
  void Destroy() override { NDIlib_destroy(); }

  std::unique_ptr<INdiSearch> CreateSearch(const FindOptions& options) override {
    const QByteArray groups = options.Groups.value_or(QStringList()).join(',').toUtf8();
    const QByteArray addresses = options.ExtraIps.value_or(QStringList()).join(',').toUtf8();
    NDIlib_find_create_t settings{};
    settings.show_local_sources = options.ShowLocalSources;
    settings.p_groups = options.Groups ? groups.constData() : nullptr;
    settings.p_extra_ips = options.ExtraIps ? addresses.constData() : nullptr;
    const auto handle = NDIlib_find_create_v2(&settings);
    return handle ? std::make_unique<Search>(handle) : nullptr;
  }

  std::unique_ptr<INdiReception> CreateReception(const QString& source, const QString& receiverName) override {
    constexpr int bgra = 0, highest = 100;
    const QByteArray sourceBytes = source.toUtf8(), nameBytes = receiverName.toUtf8();
    NDIlib_recv_create_v3_t settings{};
    settings.source_to_connect_to.p_ndi_name = sourceBytes.constData();
    settings.color_format = static_cast<decltype(settings.color_format)>(bgra);
    settings.bandwidth = static_cast<decltype(settings.bandwidth)>(highest);
    settings.allow_video_fields = false;
    settings.p_ndi_recv_name = nameBytes.constData();
    const auto handle = NDIlib_recv_create_v3(&settings);
    return handle ? std::make_unique<Reception>(handle) : nullptr;
  }
};

}  // namespace

std::shared_ptr<INdiLibrary> CreateKitLibrary() { return std::make_shared<KitLibrary>(); }

}  // namespace Ivra::NdiPlugin
#else
std::shared_ptr<Ivra::NdiPlugin::INdiLibrary> Ivra::NdiPlugin::CreateKitLibrary() { return nullptr; }
#endif
