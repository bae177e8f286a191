#include "Ivra.Framework/Storage/IIvraFile.h"

#include <QMimeDatabase>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/MediaProbe.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"IvraFile"};

QStringView withoutDots(QStringView format) {
  while (format.startsWith('.')) format = format.sliced(1);
  return format;
}

/// On the pool: the first call reads the desktop's table of types.
QString contentTypeOf(const QString& name) {
  return QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension).name();
}

/// By any type that files of that name may have: ".ts" is that of films and of translations.
bool isMedia(const QString& name) {
  return std::ranges::any_of(QMimeDatabase().mimeTypesForFileName(name), [](const QMimeType& type) {
    return type.name().startsWith("video/") || type.name().startsWith("audio/") ||
           type.name() == "application/vnd.ms-asf";
  });
}

std::optional<QImage> thumbnailOf(QIODevice& device, const QString& name, int size) {
  if (isMedia(name)) return ReadMediaStill(device, size);
  return DecodeImage(device, size);
}

}  // namespace

bool IIvraFile::SupportFormat(const QString& format) const {
  return withoutDots(format).compare(withoutDots(FileType()), Qt::CaseInsensitive) == 0;
}

Task<StorageFile> IIvraFile::AsStorageFileAsync() { co_return StorageFile((co_await AsStorageItemAsync()).Path); }

Task<std::shared_ptr<ByteStream>> IIvraFile::OpenStreamForWriteAsync() {
  return NotSupported<std::shared_ptr<ByteStream>>("write");
}

Task<std::shared_ptr<ByteStream>> IIvraFile::OpenAsync(FileAccessMode mode) {
  return mode == FileAccessMode::Read ? OpenStreamForReadAsync() : OpenStreamForWriteAsync();
}

Task<std::shared_ptr<ByteStream>> IIvraFile::OpenReadWithContentTypeAsync() {
  const auto type = RunInBackground([name = Name()] { return contentTypeOf(name); });
  const auto stream = co_await OpenStreamForReadAsync();
  stream->SetContentType(co_await type);
  co_return stream;
}

Task<QByteArray> IIvraFile::ReadBytesAsync() { co_return co_await (co_await OpenStreamForReadAsync())->ToBytesAsync(); }

Task<QString> IIvraFile::ReadTextAsync() {
  const QByteArray bytes = co_await ReadBytesAsync();
  if (bytes.size() < 100'000) co_return DecodeText(bytes);  // Quicker than the trip.
  co_return co_await RunInBackground([bytes] { return DecodeText(bytes); });
}

Task<QStringList> IIvraFile::ReadLinesAsync() {
  const QByteArray bytes = co_await ReadBytesAsync();
  co_return co_await RunInBackground([bytes] { return SplitLines(DecodeText(bytes)); });
}

Task<> IIvraFile::WriteBytesAsync(QByteArray contents) {
  const auto stream = co_await OpenStreamForWriteAsync();
  co_await stream->WriteAsync(contents);
  if (stream->Size() > contents.size()) co_await stream->SetSizeAsync(contents.size());
  co_await stream->FlushAsync();
}

Task<> IIvraFile::WriteTextAsync(QString contents, UnicodeEncoding encoding) {
  return WriteBytesAsync(EncodeText(contents, encoding));
}

Task<std::optional<QImage>> IIvraFile::GetScaledImageAsThumbnailAsync(int requestedSize) {
  const QString name = Name();
  try {
    co_return co_await ReadPictureAsync(
        AsFile(), [name, requestedSize](QIODevice& device) { return thumbnailOf(device, name, requestedSize); });
  } catch (const std::exception&) {
    logger.Debug("No thumbnail for " + name, std::current_exception());
    co_return std::nullopt;
  }
}

Task<IvraImageProperties> IIvraFile::GetImagePropertiesAsync() {
  const QSize size = co_await ReadPictureAsync(AsFile(), &ReadImageSize);
  co_return {size.width(), size.height()};
}

Task<IvraVideoProperties> IIvraFile::GetVideoPropertiesAsync() {
  const auto facts = co_await ReadInBackground(co_await OpenStreamForReadAsync(), &ReadMediaFacts);
  if (!facts || facts->VideoSize.isEmpty()) co_return {};
  co_return {facts->Duration, facts->VideoSize.width(), facts->VideoSize.height()};
}

Task<std::optional<IvraMusicProperties>> IIvraFile::GetMusicPropertiesAsync() {
  const auto facts = co_await ReadInBackground(co_await OpenStreamForReadAsync(), &ReadMediaFacts);
  if (!facts || !facts->HasSound) co_return std::nullopt;
  co_return IvraMusicProperties{facts->Duration};
}

Task<std::shared_ptr<IIvraFile>> IIvraFile::CopyAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                                      NameCollisionOption option) {
  return destination->CreateFileCopyAsync(std::move(newName), option, AsFile());
}

Task<std::shared_ptr<IIvraFile>> IIvraFile::CopyAsync(std::shared_ptr<IIvraFolder> destination) {
  return CopyAsync(std::move(destination), Name(), DefaultCopyOption());
}

}  // namespace Ivra::Framework
