#include "Ivra.Framework/Imaging/PictureCache.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PackagedFiles.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"

namespace Ivra::Framework {
namespace {

constexpr int mostWorkers = 4;  // The pool also serves saving and loading.

Picture decode(QIODevice& device, const PictureSize& size) {
  const QSize full = ReadImageSize(device).expandedTo({1, 1});
  const QSize scaled = size.Of(full);
  device.seek(0);
  const QImage pixels = DecodeImage(device, std::max(scaled.width(), scaled.height()));
  return {pixels, full, pixels.size() != full};
}

Picture draw(const QString& resource, const PictureSize& size) {
  QImageReader reader(resource);
  const QSize full = reader.size().expandedTo({1, 1});
  reader.setScaledSize(size.Of(full));
  const QImage pixels = reader.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
  if (pixels.isNull()) throw InvalidDataException("The drawing " + resource + " cannot be read.");
  return {pixels, full, true};
}

Picture decodePackaged(const QString& address, const PictureSize& size) {
  const QString resource = address.startsWith("qrc:") ? address.mid(3) : ResolvePackagedFile(address).value_or("");
  QFile file(resource);
  if (resource.isEmpty() || !file.open(QIODevice::ReadOnly))
    throw ArgumentException("No picture comes with the program as " + address + ".");
  return resource.endsWith(".svg") ? draw(resource, size) : decode(file, size);
}

Task<Picture> decodeAsync(PictureSource source, PictureSize size) {
  if (const auto* file = std::get_if<std::shared_ptr<IIvraFile>>(&source.Content))
    co_return co_await ReadPictureAsync(*file, [size](QIODevice& device) { return decode(device, size); });
  co_return co_await RunInBackground([source, size] {
    if (const auto* address = std::get_if<QString>(&source.Content)) return decodePackaged(*address, size);
    QBuffer device;
    device.setData(std::get<QByteArray>(source.Content));
    device.open(QIODevice::ReadOnly);
    return decode(device, size);
  });
}

/// While its cloud does not answer, a file gives the content of an earlier version.
bool isOutdated(const PictureSource& source) {
  const auto* const file = std::get_if<std::shared_ptr<IIvraFile>>(&source.Content);
  return file && (*file)->Attributes().testFlag(FileAttribute::LocallyIncomplete);
}

/// What can't be told by its drive, as a cloud's file, might never come either.
quint64 driveOf(const PictureSource& source) {
  const auto* const file = std::get_if<std::shared_ptr<IIvraFile>>(&source.Content);
  if (!file) return Disk::OwnDrive();
  const std::optional<FilePath> path = (*file)->DiskPath();
  return path ? Disk::DriveOf(*path) : std::numeric_limits<quint64>::max();
}

/// The same text for the same content.
Task<QString> identityOfAsync(PictureSource source) {
  if (const auto* address = std::get_if<QString>(&source.Content)) co_return "address " + *address;
  if (const auto* bytes = std::get_if<QByteArray>(&source.Content))
    co_return QString("bytes %1 %2").arg(bytes->size()).arg(qHash(*bytes, QHashSeed::globalSeed()));

  const auto file = std::get<std::shared_ptr<IIvraFile>>(source.Content);
  const IvraBasicProperties facts = co_await file->GetBasicPropertiesAsync();
  const QString owner = file->DiskPath() ? "disk" : file->FolderRelativeId();
  co_return QString("file %1 %2 ").arg(facts.Size).arg(facts.DateModified.toMSecsSinceEpoch()) + owner + ' ' +
      file->DiskPath().value_or(file->Path()).ToString();
}

/// The bytes of a request's content; 0 for what comes with the program.
qint64 sizeOf(const QString& key) { return key.section(' ', 5, 5).toLongLong(); }

}  // namespace

QSize PictureSize::Of(QSize full) const {
  const double across = 1.0 * Box.width() / full.width();
  const double down = 1.0 * Box.height() / full.height();
  double factor = Covers ? std::max(across, down) : std::min(across, down);
  if (MaxHeight > 0) factor = std::min(factor, 1.0 * MaxHeight / full.height());
  factor = std::min(factor, 1.0 * PictureCache::LongestShownSide / std::max(full.width(), full.height()));
  return (full * factor).expandedTo({1, 1});
}

PictureCache& PictureCache::Shared() {
  static auto* cache = new PictureCache(256 << 20);  // Never destroyed: its tasks may outlast the event loop.
  return *cache;
}

Task<Picture> PictureCache::GetAsync(PictureSource source, PictureSize size, std::stop_token token, bool keep) {
  if (source.IsEmpty()) co_return {};
  if (const auto* pixels = std::get_if<QImage>(&source.Content)) co_return {*pixels, pixels->size()};

  const QString identity = co_await identityOfAsync(source);
  const QString key =
      QString("%1 %2 %3 %4 ").arg(size.Box.width()).arg(size.Box.height()).arg(int{size.Covers}).arg(size.MaxHeight) +
      identity;
  if (const Picture* kept = _pictures.object(key)) co_return *kept;

  const auto [request, isNew] = _requests.try_emplace(key, Request{.Source = source, .Size = size});
  request->second.Keep |= keep;
  request->second.Askers.push_back(token);
  const Task<Picture> answer = request->second.Answer.GetTask();
  Queue& queue = _queues[driveOf(source)];
  // Else a small document would come after a board's large scans, as would what somebody opens meanwhile.
  const auto canWait = [&](const QString& waiting) {
    return _requests.at(waiting).Keep || 4 * sizeOf(waiting) > sizeOf(key);
  };
  if (isNew) queue.Waiting.insert(keep ? queue.Waiting.end() : std::ranges::find_if(queue.Waiting, canWait), key);
  if (queue.Workers < mostWorkers) Safe::Forget(workAsync(queue));
  co_return co_await answer;
}

Task<> PictureCache::workAsync(Queue& queue) {
  ++queue.Workers;
  while (!queue.Waiting.empty()) {
    const QString key = queue.Waiting.front();
    queue.Waiting.pop_front();
    const Request& request = _requests.at(key);
    if (!std::ranges::all_of(request.Askers, &std::stop_token::stop_requested)) {
      const Task<Picture> decoding = decodeAsync(request.Source, request.Size);
      const std::exception_ptr failure = co_await FailureOf(decoding);
      if (!failure && request.Keep && !isOutdated(request.Source)) keep(key, decoding.Result());
      request.Answer.Follow(decoding);
    }
    _requests.erase(key);  // Cancels what is unanswered.
  }
  --queue.Workers;
}

/// Whoever pinches a large picture asks for it anew at each step of the way. Of these, one stays.
void PictureCache::keep(const QString& key, const Picture& picture) {
  constexpr qsizetype large = 4 << 20;
  const qsizetype size = picture.Pixels.sizeInBytes();
  if (size >= large) _pictures.remove(std::exchange(_large[key.section(' ', 4)], key));
  _pictures.insert(key, new Picture(picture), size);
}

}  // namespace Ivra::Framework
