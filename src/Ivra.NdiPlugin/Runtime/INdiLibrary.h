#pragma once
#include <QByteArrayView>
#include <QStringList>
#include <chrono>
#include <optional>

#include "Ivra.Platform/Live/ILiveMedia.h"

// The NDI runtime in our own types. A search or a reception is used by one thread, which it may keep waiting.
namespace Ivra::NdiPlugin {

struct FindOptions {
  bool ShowLocalSources = true;
  /// Without them, the runtime's default groups.
  std::optional<QStringList> Groups;
  std::optional<QStringList> ExtraIps;
};

class INdiSearch {
 public:
  virtual ~INdiSearch() = default;
  /// Whether the sources changed within that time.
  virtual bool WaitForSources(std::chrono::milliseconds limit) = 0;
  /// Their full names: "STUDIO (Camera 1)".
  virtual QStringList CurrentSources() = 0;
};

/// As the sender describes it: nothing of this is checked yet.
struct NdiVideoFrame {
  int Width = 0;
  int Height = 0;
  int Stride = 0;  ///< Bytes from one row to the next.
  double AspectRatio = 0;
  QByteArrayView Bgra;  ///< Valid during the call.
};

class INdiReception {
 public:
  struct Handlers {
    std::function<void(const NdiVideoFrame&)> OnVideo;
    Platform::SoundSink OnAudio;
    std::function<void(QString webControlUrl)> OnStatus;
  };

  virtual ~INdiReception() = default;
  /// Hands on one frame of any kind, if one comes within that time.
  virtual void Capture(std::chrono::milliseconds limit, const Handlers& handlers) = 0;
};

class INdiLibrary {
 public:
  virtual ~INdiLibrary() = default;

  virtual bool Initialize() = 0;
  virtual bool IsSupportedCpu() = 0;
  virtual void Destroy() = 0;

  /// Either may give null.
  virtual std::unique_ptr<INdiSearch> CreateSearch(const FindOptions& options) = 0;
  virtual std::unique_ptr<INdiReception> CreateReception(const QString& source, const QString& receiverName) = 0;
};

/// Null unless the program was built with IVRA_NDI_KIT.
std::shared_ptr<INdiLibrary> CreateKitLibrary();

}  // namespace Ivra::NdiPlugin
