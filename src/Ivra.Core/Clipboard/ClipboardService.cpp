#include "Ivra.Core/Clipboard/ClipboardService.h"

#include <QBuffer>
#include <QMimeData>
#include <QRegularExpression>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Core {
namespace {

constexpr Logger logger{"ClipboardService"};

constexpr qsizetype LargePngSize = 0x80000;
constexpr qint64 LargestDownload = 256 << 20;
constexpr int MostSilenceInMs = 15'000;
constexpr int LongestBaseName = 60;

/// Encoded, or as pixels.
struct Picture {
  QByteArray Bytes;
  QString Extension;
  QImage Pixels;
  QString BaseName = "clipboard";
};

bool isSupported(const QString& extension) {
  return QStringList{".jpg", ".jpeg", ".png", ".webp"}.contains(extension, Qt::CaseInsensitive);
}

QString extensionOfType(const QString& mediaType) {
  return '.' + mediaType.section(';', 0, 0).section('/', -1).trimmed().toLower();
}

QStringList pictureTypes(const QMimeData& content) { return content.formats().filter(QRegularExpression("^image/")); }

bool hasBitmap(const QMimeData* content) {
  return content && (content->hasImage() || !pictureTypes(*content).isEmpty());
}

Task<std::shared_ptr<IIvraFile>> firstPictureFileAsync(const QMimeData* content) {
  for (const QUrl& url : content ? content->urls() : QList<QUrl>()) {
    const FilePath path = FilePath::FromUrl(url);
    if (!url.isLocalFile() || !isSupported(path.Extension())) continue;
    if (const auto item = co_await AskForItemAsync(path); item && item->AsFile()) co_return item->AsFile();
  }
  co_return nullptr;
}

Task<Picture> downloadAsync(QUrl address, Picture picture) {
  if (address.scheme() != "http" && address.scheme() != "https")
    throw NotSupportedException("Only web addresses are downloaded.");
  QNetworkRequest request(address);
  request.setTransferTimeout(MostSilenceInMs);
  const auto http = Resolve<Framework::HttpClientService>();
  QNetworkReply* const sent = http->Client().get(request);
  QObject::connect(sent, &QNetworkReply::downloadProgress, sent, [sent](qint64 received) {
    if (received > LargestDownload) sent->abort();
  });
  const HttpAnswer answer = co_await CompleteAsync(sent, {});
  if (!answer.Success()) throw IOException("The download failed: " + answer.Outcome());

  picture.Bytes = answer.Body;
  if (!answer.ContentType.isEmpty()) picture.Extension = extensionOfType(answer.ContentType);
  co_return picture;
}

/// The file behind a web page's picture: from the clipboard if that offers its format, else from the web.
Task<Picture> originalAsync(const QMimeData* content, QUrl address) {
  const QString name = address.fileName();
  Picture picture{.Extension = ExtensionOf(name).toLower()};
  if (!StemOf(name).isEmpty()) picture.BaseName = Tools::GetSafeFilename(StemOf(name), LongestBaseName);
  picture.Bytes = content->data("image/" + (picture.Extension == ".jpg" ? "jpeg" : picture.Extension.mid(1)));
  return picture.Bytes.isEmpty() ? downloadAsync(address, picture) : TaskFromResult(picture);
}

/// PNG, unless it is large and the JPEG saves half of it; else whatever there is.
Picture bitmapOf(const QMimeData& content) {
  const QByteArray png = content.data("image/png");
  if (png.isEmpty() || png.size() >= LargePngSize)
    if (const QByteArray jpeg = content.data("image/jpeg"); !jpeg.isEmpty())
      if (png.isEmpty() || png.size() >= 2 * jpeg.size()) return {.Bytes = jpeg, .Extension = ".jpg"};
  if (!png.isEmpty()) return {.Bytes = png, .Extension = ".png"};
  for (const QString& type : pictureTypes(content))
    if (QByteArray bytes = content.data(type); !bytes.isEmpty())
      return {.Bytes = bytes, .Extension = extensionOfType(type)};
  return {.Pixels = content.imageData().value<QImage>()};
}

/// Fails, and writes nothing, for what cannot be decoded.
Task<std::shared_ptr<IIvraFile>> saveAsync(Picture picture) {
  co_return FileAt(co_await RunInBackground([picture]() mutable {
    QBuffer encoded(&picture.Bytes);
    encoded.open(QIODevice::ReadOnly);
    const QImage pixels = picture.Pixels.isNull() ? DecodeImage(encoded) : picture.Pixels;
    const bool isKept = isSupported(picture.Extension);
    const FilePath path =
        ApplicationData::TemporaryFolder().Child(picture.BaseName + (isKept ? picture.Extension : ".jpg"));
    Disk::WriteSafely(path, isKept ? picture.Bytes : EncodeJpeg(pixels));
    return path;
  }));
}

}  // namespace

QUrl AddressOfPictureIn(const QString& html) {
  static const QRegularExpression tag(R"(<img\b[^>]*?\ssrc=(["'])(.*?)\1)");
  return QUrl(tag.match(html).captured(2).replace("&amp;", "&"));
}

ClipboardService::ClipboardService(std::shared_ptr<Platform::Clipboard> clipboard) : _clipboard(std::move(clipboard)) {
  QObject::connect(_clipboard.get(), &Platform::Clipboard::changed, &_listener, [this] { updateClipboardState(); });
  updateClipboardState();
}

void ClipboardService::updateClipboardState() {
  if (_clipboard->IsProgramInForeground()) Safe::Forget(checkClipboardContentAsync(_check.Restart()));
}

Task<> ClipboardService::checkClipboardContentAsync(std::stop_token run) {
  const bool canPaste = hasBitmap(_clipboard->Content()) || co_await firstPictureFileAsync(_clipboard->Content());
  if (!run.stop_requested() && std::exchange(_canPasteAsImage, canPaste) != canPaste) CanPasteAsImageChanged.Raise();
}

// The content is asked for anew after each wait, which it may not have survived.
Task<std::shared_ptr<IIvraFile>> ClipboardService::GetContentAsTempImageFileAsync() const {
  if (auto file = co_await firstPictureFileAsync(_clipboard->Content())) co_return file;

  if (const QMimeData* content = _clipboard->Content(); hasBitmap(content)) {
    try {
      if (const QUrl address = AddressOfPictureIn(content->html()); !address.isRelative())
        co_return co_await saveAsync(co_await originalAsync(content, address));
    } catch (const Exception&) {
      logger.Warn("The original of the copied picture is not to be had.", std::current_exception());
    }
  }

  const QMimeData* content = _clipboard->Content();
  co_return hasBitmap(content) ? co_await saveAsync(bitmapOf(*content)) : nullptr;
}

}  // namespace Ivra::Core
