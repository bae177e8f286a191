#pragma once
#include <QImage>

#include "Ivra.Framework/Storage/IIvraStoreItem.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Framework {

/// In pixels, as the picture is shown: turned by its orientation tag.
struct IvraImageProperties {
  int Width = 0;
  int Height = 0;
};

struct IvraVideoProperties {
  std::chrono::milliseconds Duration{0};
  int Width = 0;
  int Height = 0;
};

struct IvraMusicProperties {
  std::chrono::milliseconds Duration{0};
};

/// A kind of file has to supply its facts and `OpenStreamForReadAsync`: all other reading follows from that.
class IIvraFile : public IIvraStoreItem {
 public:
  bool IsOfType(StorageItemTypes type) const final { return type == StorageItemTypes::File; }

  /// The extension with its dot, in lower case.
  QString FileType() const { return ExtensionOf(Name()).toLower(); }
  /// With or without a dot, in any letter case.
  virtual bool SupportFormat(const QString& format) const;
  /// The format in which a cloud should deliver its cached copy. Other kinds ignore it.
  virtual QString PreferedFormat() const { return {}; }
  virtual void SetPreferedFormat(const QString&) {}

  virtual QDateTime DateCreated() const = 0;
  virtual Task<StorageFile> AsStorageFileAsync();

  virtual Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() = 0;
  /// Writes in place, from the start. To replace the content whole and safely, use `WriteBytesAsync`.
  virtual Task<std::shared_ptr<ByteStream>> OpenStreamForWriteAsync();
  virtual Task<std::shared_ptr<ByteStream>> OpenAsync(FileAccessMode mode);
  /// The stream's `ContentType` follows from the file's name.
  Task<std::shared_ptr<ByteStream>> OpenReadWithContentTypeAsync();

  virtual Task<QByteArray> ReadBytesAsync();
  /// UTF-8, unless a byte-order mark says otherwise.
  Task<QString> ReadTextAsync();
  Task<QStringList> ReadLinesAsync();

  /// The old content stays until the new is whole.
  virtual Task<> WriteBytesAsync(QByteArray contents);
  virtual Task<> WriteTextAsync(QString contents, UnicodeEncoding encoding = UnicodeEncoding::Utf8);

  /// A picture, a video's frame or a song's cover, its longer side at most `requestedSize`. Never fails.
  virtual Task<std::optional<QImage>> GetScaledImageAsThumbnailAsync(int requestedSize);
  /// Fails for what is no picture.
  virtual Task<IvraImageProperties> GetImagePropertiesAsync();
  /// All zero for what is no video.
  virtual Task<IvraVideoProperties> GetVideoPropertiesAsync();
  virtual Task<std::optional<IvraMusicProperties>> GetMusicPropertiesAsync();

  virtual Task<std::shared_ptr<IIvraFile>> CopyAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                                     NameCollisionOption option);
  /// Under its own name. A brokered file replaces what has that name; any other fails.
  Task<std::shared_ptr<IIvraFile>> CopyAsync(std::shared_ptr<IIvraFolder> destination);

 protected:
  virtual NameCollisionOption DefaultCopyOption() const { return NameCollisionOption::FailIfExists; }
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IvraImageProperties, Framework::IvraMusicProperties, Framework::IvraVideoProperties;
}
