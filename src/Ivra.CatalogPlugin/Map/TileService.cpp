#include "Ivra.CatalogPlugin/Map/TileService.h"

#include <QBuffer>
#include <QImageReader>

#include "Ivra.CatalogPlugin/Map/Internal/TileClient.h"
#include "Ivra.CatalogPlugin/Map/MapSettings.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr Logger logger{"TileService"};

constexpr qsizetype decodedBytes = 24 << 20;  // Some 90 tiles: about two screens of them.
constexpr int longestSide = 1024;
constexpr int deepestZoom = 22;
constexpr int maxAttempts = 3;

/// Null for what is no tile.
QImage decodeTile(const QByteArray& bytes) {
  QBuffer buffer;
  buffer.setData(bytes);
  QImageReader reader(&buffer);
  reader.setDecideFormatFromContent(true);
  static const QList<QByteArray> formats{"png", "jpeg", "jpg", "webp", "gif"};
  if (!formats.contains(reader.format())) return {};  // Asked first: an SVG reads other files even for its size.
  const QSize size = reader.size();
  if (size.isEmpty() || size.width() > longestSide || size.height() > longestSide) return {};
  return reader.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

}  // namespace

TileService::TileService() : _decoded(decodedBytes) {}

TileService::~TileService() = default;

template <class T>
T TileService::get(const Sdk::Setting<T>& setting) {
  const auto settings = TryResolve<ISettings>();
  return settings ? settings->Get(setting) : T(setting.Default);
}

QUrl TileService::addressOf(TileId tile) {
  QString address = get(MapSettings::Tiles);
  address.replace("{z}", QString::number(tile.Zoom));
  address.replace("{x}", QString::number(tile.X));
  address.replace("{y}", QString::number(tile.Y));
  return QUrl(address);
}

bool TileService::IsAvailable() const {
  const QString pattern = get(MapSettings::Tiles);
  if (pattern.isEmpty()) return false;
  const bool isWeb = IsWebAddress(addressOf({}));
  if (!isWeb && std::exchange(_refusedAddress, pattern) != pattern)
    logger.Warn("The setting kova.map.tiles holds no web address, and there are no maps.");
  return isWeb;
}

QString TileService::Attribution() const { return get(MapSettings::Attribution); }

int TileService::MaxZoom() const { return std::clamp(get(MapSettings::MaxZoom), 0, deepestZoom); }

TileClient& TileService::client() {
  if (!_client) _client = std::make_unique<TileClient>(Platform::ApplicationData::LocalCacheFolder() / "mapTiles");
  return *_client;
}

QImage TileService::FindDecoded(TileId tile) const {
  const QImage* found = _decoded.object(tile);
  return found ? *found : QImage();
}

Task<TileService::Tile> TileService::GetTileAsync(TileId tile, bool onlyCached, std::stop_token token) {
  if (const QImage known = FindDecoded(tile); !known.isNull()) co_return Tile{known};
  onlyCached = onlyCached || get(Settings::Offline);
  const QUrl address = addressOf(tile);
  for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
    if (_pause && !onlyCached) co_await WaitAsync(*_pause, token);
    const TileAnswer answer = co_await client().AskAsync(address, onlyCached, token);
    if (!answer.Bytes.isEmpty()) {
      const QImage pixels = co_await RunInBackground([bytes = answer.Bytes] { return decodeTile(bytes); });
      if (pixels.isNull()) {
        logger.Warn("What came from " + address.host() + " is no map tile.");
        client().Forget(address);
        co_return Tile{};
      }
      _decoded.insert(tile, new QImage(pixels), pixels.sizeInBytes());
      co_return Tile{pixels};
    }
    if (answer.IsFinal()) {
      if (answer.Status == 403) logger.Warn(address.host() + " refuses map tiles.");
      co_return Tile{.IsRefused = true};
    }
    if (onlyCached || (answer.Status != 429 && answer.Status != 503)) co_return Tile{};
    if (!_pause) _pause = pauseAsync(answer.Status, answer.RetryAfter);
  }
  co_return Tile{};
}

/// All requests wait as long as one was told to.
Task<> TileService::pauseAsync(int status, QByteArray retryAfter) {
  const Framework::RetryPolicy policy{.DefaultDelay = std::chrono::seconds(5), .MaxRetries = 1};
  co_await FailureOf(Framework::HandleErrorAsync({status, retryAfter}, 1, policy, logger));
  _pause.reset();
}

Task<> TileService::ClearCacheAsync(ItemProgressInfo) {
  _decoded.clear();
  co_await client().ClearAsync();
}

}  // namespace Ivra::CatalogPlugin
